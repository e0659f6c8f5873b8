#include "common/Classes.h"

#include "hud/HUDInfo.h"
#include "hud/TopUnits.h"
#include "hud/UIHUDManager.h"
#include "hud/controls/KeyCap.h"
#include "hud/controls/SkillInfo.h"
#include "hud/controls/UIJoysticControl.h"

namespace game {

std::span<const ClassInfo* const> HudClasses() {
    static const ClassInfo* const classes[] = {
        &CharacterUnitUI::s_Class,  &DropItemHelper::s_Class, &HUDInfo::s_Class,   &IndicatorInfo::s_Class,
        &KeyCap::s_Class,           &ShowHUDInfo::s_Class,    &SkillInfo::s_Class, &UIHUDManager::s_Class,
        &UIJoysticControl::s_Class, &UITalkHud::s_Class,
    };
    return classes;
}

}  // namespace game
