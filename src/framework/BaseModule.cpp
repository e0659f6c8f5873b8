#include "framework/BaseModule.h"

namespace game {

const ClassOf<BaseModule, Module> BaseModule::s_Class{
    "BaseModule",
    Property("GameSpeed", &BaseModule::GetGameSpeed, &BaseModule::SetGameSpeed),
    Property("FrameRate", &BaseModule::GetFrameRate, &BaseModule::SetFrameRate),
    Property("IsNeedInitStart", &BaseModule::IsNeedInitStart, &BaseModule::SetIsNeedInitStart),
    Property("IsDeveloperResourceMode", &BaseModule::IsDeveloperResourceMode),
    Property("IsShutdown", &BaseModule::IsShutdown),
    Method("ResetGameSpeed", &BaseModule::ResetGameSpeed),
    Method("Quit", &BaseModule::Quit),
};

}  // namespace game
