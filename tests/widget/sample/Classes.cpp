#include "widget/sample/Classes.h"

#include "widget/Classes.h"
#include "widget/sample/Bag.h"
#include "widget/sample/BattleHud.h"

namespace game {

std::span<const ClassInfo* const> GameClasses() {
    static const std::vector<const ClassInfo*> classes = [] {
        std::vector<const ClassInfo*> all{&Bag::s_Class, &BattleHud::s_Class, &SkillButton::s_Class};
        const auto widgets = WidgetClasses();
        all.insert(all.end(), widgets.begin(), widgets.end());
        return all;
    }();
    return classes;
}

}  // namespace game
