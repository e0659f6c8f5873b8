#pragma once

#include "engine/Routine.h"
#include "framework/Events.h"
#include "scene/LevelScripts.h"
#include "scene/LevelState.h"
#include "scene/LevelVolumes.h"
#include "scene/Preloads.h"
#include "scene/SceneEvents.h"
#include "scene/SceneUnits.h"
#include "schema/ConfigModel/SceneTransform.h"

namespace game {

class Character;
class WidgetCamera;

// The running level: what everybody asks of it and what its scripts do to it. Behind most operations stands
// one of the classes included here.
class SceneDataManager final : public LevelState {
public:
    static const ClassOf<SceneDataManager, Module> s_Class;

    // With a scene's load: all maps lie at the same place, and this one stays hidden until it is its turn.
    static constexpr std::string_view kForLater = "for later";

    // A level's course. The procedures call these in this order, InitSceneData for each map.
    void ClearData();
    void ResetPlayerSkill();  // notes whose effects the next level preloads
    void ClearAllPreLoad() { m_Preloads.Clear(); }
    void InitSceneData(int32_t mapId);
    void LeaveSceneData(int32_t mapId);  // the map goes, but for what all maps of the level have in common
    void PreLoadLevelCharacter(int32_t levelId);
    void PreLoadPlayerSkill();
    bool IsAllPreLoadFinished() const { return m_Preloads.IsFinished(); }
    void InitData(int32_t levelId);  // scripts say so when they enter the level
    void StartScript(int32_t levelId);
    void ClearSkills() { m_SkillIDs.clear(); }

    const ConfigModel::SceneTransform* GetRelivePoint() const {
        return RelivePoint ? &*RelivePoint : nullptr;
    }
    int32_t GetMonsterId(std::string_view code) const;  // "B2": the second boss; 0 when there is none
    int32_t GetStoryId(const std::string& key);         // 0 when there is none

    void ResetPlayerState();  // full weapon and power, no skill cools down

    // Scripts.
    void DoLevelScriptGroup(std::string_view table, int32_t group);
    Ptr<LevelScriptBase> DoLevelScripts(const Shared<LevelScriptTable>& table, int32_t stage) {
        return m_Scripts.Start(table, stage);
    }
    Shared<LevelScriptTable> GetLevelScriptTable();  // the level's own; none without one
    void StopLevelScriptStage(int32_t stage) { m_Scripts.StopStage(stage); }
    void UpdateScripts(float seconds) { m_Scripts.Update(seconds); }
    void ClearScripts();
    int32_t GetScriptGroupId() { return m_Scripts.NewGroup(); }
    size_t GetScriptCount() const { return m_Scripts.GetCount(); }

    // Developers' commands and keys: Z a monster, F one script, N a table, Space a fresh player.
    bool IsEnableF() const;
    void ExecuteScript(const std::string& command);  // "kind$Num1$...$Num6"
    void KillAllMonster();
    void QucikLevel(const std::string& levelId);

    // Trigger volumes of the map, air walls and locks.
    void InitTrigger();  // those volumes that are missing
    std::optional<std::vector<Ref<Object>>> GetTriggerObjById(int32_t id) const {
        return m_Volumes.GetInside(id);
    }
    void ProgressNodeLock(int32_t id, int32_t type, bool isTrigger, bool updatePaths, int32_t lockType,
                          bool destroyBullet);  // type 0 takes it away
    void ProgressNodeLock(Character& character, int32_t type, Vec3 position, Vec3 scale);
    void ProgressNodeLock(Ptr<Character> character, int32_t type, float x, float y, float z, float wide,
                          float high, float deep);  // for scripts
    Ptr<Object> GetNodeLock(int32_t id) const { return m_Volumes.GetLock(id); }
    std::optional<std::vector<Ref<TriggerTag>>> GetAllWallTags() const { return m_Volumes.GetWallTags(); }
    void ClearSceneLock() { m_Volumes.ClearLocks(); }
    void ClearTriggers() { m_Volumes.ClearTriggers(); }
    void ClearCharacterLock(Character& character) { m_Volumes.RemoveCharacterLock(character); }
    void ClearCharacterLock() { m_Volumes.ClearCharacterLocks(); }

    // Things that stand or lie about; see SceneUnits for more. Those spawned give the entity's id.
    using Place = ConfigModel::SceneTransform;
    SceneUnits& GetUnits() { return m_Units; }
    int32_t SpawnSceneUnit(int32_t rowId, const Place& place, int32_t label, bool isDropped,
                           int32_t serverId) {
        return m_Units.Spawn(rowId, place, label, isDropped, serverId);
    }
    int32_t SpawnSceneUnit_Pickup(const Place& place, const SceneUnitRow& row, bool isDropped,
                                  int32_t durability, int32_t label, int32_t serverId);
    int32_t SpawnSceneUnit_DropAndDestory(const Place& place, const SceneUnitRow& row, int32_t label);
    void HideSceneUnit(int32_t entityId, const Value& userData = {}) { m_Units.Hide(entityId, userData); }
    void HideSceneUnitDelay(int32_t entityId, float seconds, const Value& userData = {});
    void ClearSceneUnitDataByType(SceneUnitType type) { m_Units.Clear(type); }
    std::vector<SceneUnit*> GetAllSceneUnit() const { return m_Units.GetAll(); }
    std::vector<Shared<SceneUnitData>> GetAllSceneUnitData() const { return m_Units.GetAllData(); }
    bool IsClearing() const { return m_Units.IsClearing(); }  // the level: nothing new may come of anything

    std::optional<ConfigModel::SceneTransform> RelivePoint;  // ends with the level

    float GetCurrentFPS() const { return m_CurrentFPS; }

private:
    void OnCreated() override;
    void OnStart() override;
    void OnUpdate() override;
    void MeasureFrameRate();
    void OnShowFailed(const EntityShowFailed& failure) { m_Units.Hide(failure.m_Id); }
    // For scripts: each of their operations names a kind.
    template <SceneUnitType type>
    int32_t SpawnAs(const Place& place, const SceneUnitRow& row, int32_t label, int32_t serverId);
    int32_t SpawnWithData(const std::string& model, const std::string& logic, const Place& place,
                          const Shared<SceneUnitData>& data, bool isNew, int32_t label);
    int32_t SpawnAutoPickup(const Place& place, const SceneUnitRow& row, bool isDropped, int32_t durability,
                            int32_t label);
    void ReadDeveloperKeys();
    void RunKeyScript();
    void SpawnKeyMonster();
    void ToggleInterface();
    Routine HideLater(int32_t entityId, float seconds, Value userData);

    void OnStopInput(bool stop) { IsStopInput = stop; }
    void OnHandleStopAI(const StopAIInfo& info);
    void OnAutoFight(bool on) { AutoFight = on; }
    void OnShowAutoFightButton(bool show) { ShowAutoFightButton = show; }
    void OnSceneLoaded(const SceneLoaded& scene);
    void OnSceneUnitState(const Value& argument);
    void OnHandleSettingChange(const TarnDebuggerSettingChangeEventArgs& command);

    std::optional<std::map<std::string, int32_t>> m_Stories;  // read when first asked for
    std::vector<int32_t> m_SkillIDs;

    LevelScripts m_Scripts;
    LevelVolumes m_Volumes{*this};
    SceneUnits m_Units;
    Preloads m_Preloads;

    int32_t m_KeyMonster = 0, m_KeyLabel = 0, m_KeyScript = 0;
    Vec3 m_KeyPlace;
    std::string m_Num1, m_Num2, m_Num3, m_Num4, m_Num5, m_Num6, m_KeyTable;
    std::vector<std::pair<Ref<WidgetCamera>, int>> m_InterfaceDepths;  // while the interface is hidden

    float m_CurrentFPS = 0;
    int m_Frames = 0;
    float m_Accumulator = 0, m_TimeLeft = 0;  // of the present measure, in real seconds
};

// Asks for another level, or for the way back to the start.
namespace SceneExtension {

void StartLoadLevel(const std::string& procedure, int32_t levelId, int32_t mapIndex);
void BackToLogin();

}  // namespace SceneExtension
}  // namespace game
