/*
 * Moves a level from map to map, loads maps ahead, marks the start of the fight and opens the
 * panel for a win. A change of map unloads the old scene and prepares the data of the next one;
 * then it either finishes at once or waits for the event that the scene is loaded. Finish makes
 * the new scene active, releases pooled objects and lets the next stages begin.
 */
#include "levelscript/LevelFlow.h"

#include "character/CharacterManager.h"
#include "common/AssetUtility.h"
#include "common/GameEntry.h"
#include "common/ObjectTools.h"
#include "common/OtherTool.h"
#include "config/tables/SceneTables.h"
#include "framework/EventModule.h"
#include "framework/SceneModule.h"
#include "hud/UIHUDManager.h"
#include "scene/CameraComponent.h"
#include "scene/SceneDataManager.h"
#include "ui/UIPanelComponent.h"

namespace game {
namespace {

// None without a level, or when it has no such map.
const ConfigModel::MapConfigInfo* FindMap(int32_t index) {
    const ConfigModel::LevelConfigInfo* level = GameEntry::SceneData->GetCurrentLevelData();
    if (!level) return nullptr;
    // Index 0 is MAP_ID itself, so with "12|15" in NEXT_MAP_ID index 2 means map 15. An index
    // outside the list gives null.
    std::vector<int32_t> maps = {level->MAP_ID};
    if (!level->NEXT_MAP_ID.empty())
        for (const int32_t map : OtherTool::SplitToIntList(level->NEXT_MAP_ID, "|")) maps.push_back(map);
    if (index < 0 || index >= static_cast<int32_t>(maps.size())) return nullptr;
    return DataConfigMapConfigInfoList::Singleton().GetInfoById(maps[static_cast<size_t>(index)]);
}

std::string SceneOf(const ConfigModel::MapConfigInfo& map) {
    return AssetUtility::Scene::GetSceneAsset(map.SCENE_ID);
}

}  // namespace

void SceneScriptLoadSceneMap::OnEnter() {
    // Comes before the load begins, so that its end cannot be missed.
    GameEntry::Event->Subscribe(kSceneLoaded, On(&SceneScriptLoadSceneMap::OnSceneLoaded, this));
    if (!GameEntry::SceneData->GetCurrentLevelData()) return ChangeToNext();
    const auto* old = FindMap(GetInt(2));
    if (!old) return;
    GameEntry::Scene->Unload(SceneOf(*old));
    GameEntry::SceneData->LeaveSceneData(old->MAP_ID);
    const auto* next = FindMap(GetInt(1));
    if (!next) return;
    m_Scene = SceneOf(*next);
    GameEntry::SceneData->InitSceneData(next->MAP_ID);
    GameEntry::Camera->SetCameraFilter(next->CAMERA_FILTER);
    // A scene that LoadMapAhead has already brought in is used at once. One still loading is not
    // asked for again: its event leads to Finish.
    if (GameEntry::Scene->IsLoaded(m_Scene)) return Finish();
    if (!GameEntry::Scene->IsLoading(m_Scene)) GameEntry::Scene->Load(m_Scene);
}

void SceneScriptLoadSceneMap::OnSceneLoaded(const SceneLoaded& scene) {
    // The event also comes for other scenes, such as those loaded ahead, so the key has to match.
    if (IsEnabled() && scene.m_Key == m_Scene) Finish();
}

void SceneScriptLoadSceneMap::Finish() {
    const Ptr<Object> scene = GameEntry::Scene->Find(SceneModule::NameOf(m_Scene));
    if (!scene) return;
    scene->SetActive(true);
    GameEntry::Scene->SetActive(*scene);
    ObjectPoolExtension::RelaseAllCanRelease(*GameEntry::ObjectPool, true, 1);
    ChangeToNext();
}

void SceneScriptLoadSceneMap::OnLevel() {
    GameEntry::Event->Unsubscribe(kSceneLoaded, On(&SceneScriptLoadSceneMap::OnSceneLoaded, this));
}

void LoadMapAhead(const LevelScriptBase& script) {
    if (const auto* map = FindMap(script.GetInt(1)))
        GameEntry::Scene->Load(SceneOf(*map), 0, SceneDataManager::kForLater);
}

// Runs on entering and on each update, so the game counts as started as soon as the main player
// exists.
void ScriptWaitGameInit::Check() {
    if (!GameEntry::Character->GetMainPlayer()) return;
    GameEntry::SceneData->IsGameStart = true;
    ChangeToNext();
}

void EndGame(const LevelScriptBase& script) {
    if (script.GetInt(1) != 1) return;
    if (const Ptr<UIHUDManager> hud = UIHUDManager::Singleton()) hud->SetHudRootActive(false);
    GameEntry::UI->CallLuaShowUI("UIBattleEndWinPanel", {});
}

}  // namespace game
