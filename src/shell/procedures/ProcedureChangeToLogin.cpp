/*
 * Clears the world, names the login as the next procedure in the machine's data and passes
 * straight on to ProcedureMain.
 */
#include "shell/procedures/ProcedureChangeToLogin.h"

#include "common/Constant.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "config/UILanguage.h"
#include "framework/ObjectPoolModule.h"
#include "shell/lua/LuaComponent.h"
#include "shell/procedures/ClearWorld.h"
#include "shell/procedures/ProcedureMain.h"

namespace game {

const ClassOf<ProcedureChangeToLogin, Procedure> ProcedureChangeToLogin::s_Class{"ProcedureChangeToLogin"};

void ProcedureChangeToLogin::GoBack(ProcedureModule& machine, const std::string& why) {
    // The reason goes to the log, while the tip shows the fixed text "NO_WAY".
    LogError(why);
    machine.ChangeTo<ProcedureChangeToLogin>();
    BGEvent.SendEvent(EVENT_UI_SHOW_UITIP, UILanguage::GetText("NO_WAY"));
}

void ProcedureChangeToLogin::OnEnter(ProcedureModule& machine) {
    ClearWorld(ClearFor::Login);
    LogErrors("ObjectPool", [] { GameEntry::ObjectPool->ReleaseUnused(); });
    LogErrors("LuaGC", [] { GameEntry::Lua->LuaGC(); });
    machine.SetData(Constant::ProcedureData::NextProcedureId, "ProcedureLogin");
    // With 0, ProcedureMain still calls the table's OnEnter, which only -1 prevents, but starts no
    // level script.
    machine.SetData(Constant::ProcedureData::NextLevelId, 0);
    machine.ChangeTo<ProcedureMain>();
}

}  // namespace game
