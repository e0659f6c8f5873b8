/*
 * Runs the script table whose name and level stand in the machine's data. EnterModule calls the
 * table's OnEnter and starts the level's script; it is tried on entry and with each update,
 * because it has to wait while PauseProcedure is set. m_Visits tells it whether those scripts have
 * left the procedure meanwhile. LevelRequest turns an event's text into data that the next
 * procedures read.
 */
#include "shell/procedures/ProcedureMain.h"

#include "common/Constant.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/StringUtil.h"
#include "engine/picture/Picture.h"
#include "framework/ResourceModule.h"
#include "hud/UIHUDManager.h"
#include "scene/SceneDataManager.h"
#include "shell/lua/LuaComponent.h"
#include "shell/procedures/ProcedureChangeScene.h"
#include "shell/procedures/ProcedureChangeToLogin.h"
#include "shell/procedures/ProcedureCheckVersion.h"
#include "ui/UIPrefabLoader.h"

namespace game {

const ClassOf<ProcedureMain, Procedure> ProcedureMain::s_Class{"ProcedureMain"};

std::optional<LevelRequest> LevelRequest::Read(const Value& request) {
    // The kind is tested before the text is taken, so a missing value or one of another kind
    // counts as no request.
    if (!request || request.GetType()->m_Kind != Kind::Text) return std::nullopt;
    const std::vector<std::string> pieces = StringUtil::Split(request.ToText(), "|");
    if (pieces.size() != 3) return std::nullopt;
    return LevelRequest{pieces[0], StringUtil::ToInt(pieces[1]), StringUtil::ToInt(pieces[2])};
}

void LevelRequest::Keep(ProcedureModule& machine) const {
    // The machine's data outlasts the change of procedure: ProcedureChangeScene reads all three
    // values, and OnEnter below the first two.
    machine.SetData(Constant::ProcedureData::NextProcedureId, m_Procedure);
    machine.SetData(Constant::ProcedureData::NextLevelId, m_LevelId);
    machine.SetData(Constant::ProcedureData::NextMapId, m_MapId);
}

void ProcedureMain::OnEnter(ProcedureModule& machine) {
    LogErrors("the HUD", [] {
        if (const Ptr<UIHUDManager> hud = UIHUDManager::Singleton()) hud->SetHudRootActive(true);
    });
    m_ProcedureName = machine.GetData(Constant::ProcedureData::NextProcedureId).ToText();
    m_LevelId = static_cast<int32_t>(machine.GetData(Constant::ProcedureData::NextLevelId).ToInt());
    m_LuaModule = GameEntry::Lua->GetTable(m_ProcedureName);
    if (m_LuaModule && !m_LuaModule->Get("OnEnter")) m_LuaModule = {};  // some other table, or a function
    if (m_LuaModule) return EnterModule();
    // A missing login table must not lead back to the login: ProcedureChangeToLogin would come
    // straight here with the same name, round and round.
    if (m_ProcedureName != "ProcedureLogin")
        ProcedureChangeToLogin::GoBack(machine, "There is no procedure " + m_ProcedureName);
}

// The table's OnEnter and the level's script may leave this procedure at once, and even come back to it. What
// fails in them does not keep the player here.
void ProcedureMain::EnterModule() {
    if (!m_LuaModule || m_IsEnter || GameEntry::SceneData->PauseProcedure) return;
    Hear(EVENT_UI_CHECKVERSION, &ProcedureMain::OnCheckVersion);
    // Set before the scripts run, so that an update cannot enter the table a second time.
    m_IsEnter = true;
    // If m_Visits is 4 and a script leaves, OnLeave makes it 5. Even when the game is back in this
    // procedure by then, 4 no longer matches, and this older call stops.
    const int32_t visit = m_Visits;
    // The lambda holds its own reference, since a nested visit may replace m_LuaModule during the
    // call.
    if (m_LevelId != -1) LogErrors(m_ProcedureName, [module = m_LuaModule] { module->CallOwn("OnEnter"); });
    if (m_LevelId > 0 && visit == m_Visits)
        LogErrors("the level's script", [&] { GameEntry::SceneData->StartScript(m_LevelId); });
    if (visit != m_Visits) return;
    if (m_LevelId > 0)
        m_ProcedureOwner->GetWorld().Get<Picture>().Rehearse(
            UIPrefabLoader::Singleton().GetShaders("Assets/Asset/Shader/CharacterShader/"));
    Hear(EVENT_SCENE_LOADNEXTLEVEL, &ProcedureMain::OnLoadNextLevel);
    Hear(EVENT_SCENE_BackToLogin, &ProcedureMain::OnBackToLogin);
}

void ProcedureMain::OnLeave(ProcedureModule&, bool) {
    if (const ScriptRef module = m_LuaModule) LogErrors(m_ProcedureName, [&] { module->CallOwn("OnLeave"); });
    m_IsEnter = false;
    ++m_Visits;
}

void ProcedureMain::OnLoadNextLevel(const Value& request) {
    const std::optional<LevelRequest> level = LevelRequest::Read(request);
    if (!level) return;
    // Must precede the change, because ProcedureChangeScene reads the data as it is entered.
    level->Keep(*m_ProcedureOwner);
    m_ProcedureOwner->ChangeTo<ProcedureChangeScene>();
}

void ProcedureMain::OnBackToLogin() { m_ProcedureOwner->ChangeTo<ProcedureChangeToLogin>(); }

// The check compares with what is installed now.
void ProcedureMain::OnCheckVersion() {
    ResourceModule& resources = *GameEntry::Resource;
    // Read before ResetMode, so that Initialize gets the mode that was in force.
    const ResourceMode mode = resources.GetMode();
    resources.ResetMode();
    resources.Initialize(mode);
    m_ProcedureOwner->ChangeTo<ProcedureCheckVersion>();
}

}  // namespace game
