#include "character/Character.h"
#include "character/CharacterManager.h"
#include "character/CreateCharacterData.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/StringUtil.h"
#include "config/LuaTables.h"
#include "engine/picture/Camera.h"
#include "framework/DebuggerModule.h"
#include "framework/ProcedureModule.h"
#include "scene/SceneDataManager.h"
#include "ui/UIPanelComponent.h"
#include "widget/Root.h"

// What developers can do to a running level, while their windows are open; the key for pictures is for all.
namespace game {

bool SceneDataManager::IsEnableF() const { return GameEntry::Debugger && GameEntry::Debugger->IsOpen(); }

static void KillPlayer() {
    const Ptr<Character> player = GameEntry::Character->GetMainPlayer();
    if (!player || player->IsInState(CHARACTER_STATE::CS_DIE)) return;
    player->GetAI().SendStateMessage(CHARACTER_STATE::CS_DIE);
    if (player->IsInState(CHARACTER_STATE::CS_DIE))
        BGEvent.SendEvent(EVENT_FIGHT_CHARACTER_DIE, player->GetCharacterData());
}

void SceneDataManager::ReadDeveloperKeys() {
    const Input& input = GetWorld().GetInput();
    if (input.WentDown(Key::B)) KillPlayer();
    if (input.WentUp(Key::Z)) SpawnKeyMonster();
    if (input.WentUp(Key::F)) RunKeyScript();
    if (input.WentUp(Key::N)) DoLevelScriptGroup(m_KeyTable, 0);
    if (input.WentUp(Key::Space)) ResetPlayerState();
}

void SceneDataManager::RunKeyScript() {
    const std::array<std::string, 6> parameters = {m_Num1, m_Num2, m_Num3, m_Num4, m_Num5, m_Num6};
    if (!IsUseLuaScript) {
        m_Scripts.StartKind(m_KeyScript, parameters);
        return;
    }
    std::string text = std::to_string(m_KeyScript);
    for (const std::string& parameter : parameters) text += "|" + parameter;
    BGEvent.SendEvent(EVENT_SCENE_SCRIPT_DoLevelScriptID, text);
}

void SceneDataManager::SpawnKeyMonster() {
    const Shared<CreateCharacterData> request = new CreateCharacterData;
    request->nConfigId = m_KeyMonster;
    request->campType = CampType::Enemy;
    request->nLabel = m_KeyLabel;
    request->nAIInitState = 1;
    request->sceneTransform = PlaceAt(m_KeyPlace);
    DataConfigMonsterLevelPropertyInfoList::Singleton().SetSingleMonsterAttr(*request, true, nullptr);
    GameEntry::Character->SpawnMonster(*request);
}

// For pictures without buttons: all of the interface goes, and comes back. Its cameras are still switched on
// and off and set before each other by others meanwhile.
void SceneDataManager::ToggleInterface() {
    constexpr int kHidden = -200;
    if (!m_InterfaceDepths.empty()) {
        for (const auto& [view, depth] : std::exchange(m_InterfaceDepths, {}))
            if (view) {
                if (view->GetCamera().GetDepth() == kHidden) view->GetCamera().SetDepth(depth);
                view->SetEnabled(true);
            }
        return;
    }
    const Object& all = GameEntry::UI->GetWorld().GetRoot();
    for (WidgetCamera* view : all.GetAllBelow<WidgetCamera>()) {
        m_InterfaceDepths.emplace_back(view, view->GetCamera().GetDepth());
        view->GetCamera().SetDepth(kHidden);
        view->SetEnabled(false);
    }
}

void SceneDataManager::ExecuteScript(const std::string& command) {
    const std::vector<std::string> parts = StringUtil::Split(command, "$");
    if (parts.size() < 7) return;
    if (IsUseLuaScript) {
        BGEvent.SendEvent(EVENT_SCENE_SCRIPT_DoLevelScriptID, command);
        return;
    }
    std::array<std::string, 6> parameters;
    std::copy_n(parts.begin() + 1, 6, parameters.begin());
    m_Scripts.StartKind(StringUtil::ToInt(parts[0]), parameters);
}

void SceneDataManager::KillAllMonster() { m_Scripts.StartKind(93); }

void SceneDataManager::QucikLevel(const std::string& levelId) {
    const std::optional<int32_t> level = StringUtil::Find<int32_t>(levelId);
    const Ptr<Procedure> now = GameEntry::Procedure->GetCurrent();
    if (level && now && now->GetClass()->m_Name == std::string_view("ProcedureMain"))
        SceneExtension::StartLoadLevel("ProcedureLevel", *level, 0);
}

void SceneDataManager::OnHandleSettingChange(const TarnDebuggerSettingChangeEventArgs& command) {
    switch (command.m_Command) {
        case CommandType::QuickLevel: return QucikLevel(command.m_Param);
        case CommandType::KillAllMonster: return KillAllMonster();
        case CommandType::ExecuteScript: return ExecuteScript(command.m_Param);
        default: return;
    }
}

}  // namespace game
