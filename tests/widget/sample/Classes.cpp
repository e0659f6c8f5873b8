#include "widget/sample/Classes.h"

#include "common/Classes.h"
#include "engine/World.h"
#include "engine/model/Classes.h"
#include "engine/physics/Classes.h"
#include "engine/picture/Classes.h"
#include "shell/InitForm.h"
#include "shell/PictureCarousel.h"
#include "widget/Classes.h"
#include "widget/sample/Bell.h"

namespace game {

const ClassOf<Bell, Component> Bell::s_Class{"Bell", Method("OnRing", &Bell::OnRing)};

std::span<const ClassInfo* const> SampleClasses() {
    static const std::vector<const ClassInfo*> classes = [] {
        std::vector<const ClassInfo*> all{&Bell::s_Class, &InitForm::s_Class, &PictureCarousel::s_Class};
        for (const auto& more :
             {HudClasses(), ModelClasses(), PhysicsClasses(), PictureClasses(), UiClasses(), WidgetClasses()})
            all.insert(all.end(), more.begin(), more.end());
        return all;
    }();
    return classes;
}

}  // namespace game
