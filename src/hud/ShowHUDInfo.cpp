#include "hud/ShowHUDInfo.h"

#include "engine/Component.h"

namespace game {

const ClassOf<ShowHUDInfo> ShowHUDInfo::s_Class{
    "ShowHUDInfo",
    Field("HudType", &ShowHUDInfo::HudType),
    Field("Content", &ShowHUDInfo::Content),
    Field("SenderData", &ShowHUDInfo::SenderData),
    Field("IsWeapon", &ShowHUDInfo::IsWeapon),
    Field("BIsShieldAbsorb", &ShowHUDInfo::BIsShieldAbsorb),
};

}  // namespace game
