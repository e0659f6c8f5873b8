#include "hud/HUDInfo.h"

#include "framework/EntityLogic.h"

namespace game {

const ClassOf<HUDInfo> HUDInfo::s_Class{
    "HUDInfo",
    Field("Owner", &HUDInfo::Owner),
    Field("IsShow", &HUDInfo::IsShow),
    Field("enable", &HUDInfo::enable),
};

}  // namespace game
