#include "widget/sample/Classes.h"

#include "engine/physics/Classes.h"
#include "engine/picture/Classes.h"
#include "widget/Classes.h"
#include "widget/sample/Bag.h"

namespace game {

std::span<const ClassInfo* const> GameClasses() {
    static const std::vector<const ClassInfo*> classes = [] {
        std::vector<const ClassInfo*> all{&Bag::s_Class};
        for (const auto& more : {PhysicsClasses(), PictureClasses(), WidgetClasses()})
            all.insert(all.end(), more.begin(), more.end());
        return all;
    }();
    return classes;
}

}  // namespace game
