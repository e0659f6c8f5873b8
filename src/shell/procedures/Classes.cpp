#include "shell/procedures/Classes.h"

#include "shell/procedures/FirstSteps.h"
#include "shell/procedures/LuaScripts.h"
#include "shell/procedures/Preload.h"
#include "shell/procedures/ProcedureChangeScene.h"
#include "shell/procedures/ProcedureChangeToLogin.h"
#include "shell/procedures/ProcedureCheckVersion.h"
#include "shell/procedures/ProcedureMain.h"
#include "shell/procedures/ProcedureUpdateResource.h"

namespace game {

std::span<const ClassInfo* const> ProcedureClasses() {
    static const ClassInfo* const classes[] = {
        &ProcedureLaunch::s_Class,         &ProcedureSplash::s_Class,
        &ProcedureInItSDK::s_Class,        &ProcedureCheckVersion::s_Class,
        &ProcedureUpdateResource::s_Class, &ProcedureLoadHotFix::s_Class,
        &ProcedureInitStartPath::s_Class,  &ProcedurePreload::s_Class,
        &ProcedureLoadLuaScripts::s_Class, &ProcedureExecLuaScripts::s_Class,
        &ProcedureMain::s_Class,           &ProcedureChangeScene::s_Class,
        &ProcedureChangeToLogin::s_Class,  &ProcedureNone::s_Class,
    };
    return classes;
}

}  // namespace game
