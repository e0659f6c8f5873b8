#include "common/Classes.h"

#include "hud/BossPanels.h"
#include "hud/DamageNumbers.h"
#include "hud/HUDInfo.h"
#include "hud/PlayerPanels.h"
#include "hud/TopUnits.h"
#include "hud/UIHUDManager.h"
#include "hud/UIMonsterHud.h"
#include "hud/UIPlayerHUDPanel.h"
#include "hud/controls/KeyCap.h"
#include "hud/controls/PetButton.h"
#include "hud/controls/SkillInfo.h"
#include "hud/controls/UIIndicatorPanel.h"
#include "hud/controls/UIJoysticControl.h"
#include "hud/controls/UISkillPanel.h"
#include "hud/controls/UIWeaponPanel.h"

namespace game {

std::span<const ClassInfo* const> HudClasses() {
    static const ClassInfo* const classes[] = {
        &CharacterUnitUI::s_Class,  &DoubleEnemyHPPanel::s_Class,
        &DropItemHelper::s_Class,   &EnemyHPPanel::s_Class,
        &HUDInfo::s_Class,          &IndicatorInfo::s_Class,
        &KeyCap::s_Class,           &NumberPlace::s_Class,
        &PetButton::s_Class,        &ShowHUDInfo::s_Class,
        &SkillInfo::s_Class,        &TeamDoubleHPPanel::s_Class,
        &UIBulletPanel::s_Class,    &UIHUDManager::s_Class,
        &UIIndicatorPanel::s_Class, &UIJoysticControl::s_Class,
        &UIMonsterHud::s_Class,     &UIPlayerHPPanel::s_Class,
        &UIPlayerHUDPanel::s_Class, &UISkillPanel::s_Class,
        &UITalkHud::s_Class,        &UIWeaponPanel::s_Class,
    };
    return classes;
}

}  // namespace game
