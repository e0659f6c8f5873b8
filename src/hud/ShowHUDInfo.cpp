#include "hud/ShowHUDInfo.h"

#include "character/Character.h"

namespace game {

const ClassOf<ShowHUDInfo> ShowHUDInfo::s_Class{
    "ShowHUDInfo",
    Field("Owner", &ShowHUDInfo::Owner),
    Field("HudType", &ShowHUDInfo::HudType),
    Field("DamageType", &ShowHUDInfo::DamageType),
    Field("Content", &ShowHUDInfo::Content),
    Field("SenderData", &ShowHUDInfo::SenderData),
    Field("IsWeapon", &ShowHUDInfo::IsWeapon),
    Field("BIsShieldAbsorb", &ShowHUDInfo::BIsShieldAbsorb),
};

}  // namespace game
