/*
 * Carries the game from one level to another, driven by events and by the update. OnEnter reads
 * the target from the machine's data and tells the scripts; their answer clears the world and
 * loads a common and a main map. The scene events set flags, which Follow turns into a progress,
 * and at 100 Finish hands over to the next procedure. Failures are only noted in m_Problem, and
 * OnUpdate turns them into a return to the login. A newer request while loading sets
 * m_IsNeedReUnLoad, and the next Follow starts over with it.
 */
#include "shell/procedures/ProcedureChangeScene.h"

#include "character/CharacterManager.h"
#include "common/AssetUtility.h"
#include "common/Constant.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/OtherTool.h"
#include "config/tables/SceneTables.h"
#include "framework/EventModule.h"
#include "framework/ObjectPoolModule.h"
#include "framework/SceneModule.h"
#include "scene/CameraComponent.h"
#include "scene/SceneDataManager.h"
#include "shell/Sixtieths.h"
#include "shell/procedures/ClearWorld.h"
#include "shell/procedures/FirstSteps.h"
#include "shell/procedures/ProcedureChangeToLogin.h"
#include "shell/procedures/ProcedureMain.h"
#include "ui/UIPanelComponent.h"

namespace game {
namespace {

constexpr int32_t kMostWhileLoading = 90;  // percent

// Outside a tower, the wanted map is a position in NEXT_MAP_ID, counted from 1. With
// "201|202|203", 2 gives 202, while 4 or -1 is not listed and gives MAP_ID, as 0 does.
int32_t ChooseMap(const ConfigModel::LevelConfigInfo& level, int32_t wanted) {
    if (wanted == 0) return level.MAP_ID;
    if (level.LEVEL_TYPE == Constant::SceneType::Tower) return wanted;  // its maps are asked for by id
    const std::vector<int32_t> next = OtherTool::SplitToInt(level.NEXT_MAP_ID, "|");
    const bool isListed = wanted > 0 && static_cast<size_t>(wanted) <= next.size();
    return isListed ? next[static_cast<size_t>(wanted) - 1] : level.MAP_ID;
}

}  // namespace

const ClassOf<ProcedureChangeScene, Procedure> ProcedureChangeScene::s_Class{"ProcedureChangeScene"};

void ProcedureChangeScene::OnEnter(ProcedureModule& machine) {
    // ReadSceneInfo resets the other fields but not these, because it also runs in the middle of a
    // visit.
    m_IsStarted = m_IsNeedReUnLoad = false;
    m_Problem.clear();
    GameEntry::Event->Subscribe(kSceneLoaded, On(&ProcedureChangeScene::OnSceneLoaded, this));
    GameEntry::Event->Subscribe(kSceneLoadFailed, On(&ProcedureChangeScene::OnSceneLoadFailed, this));
    GameEntry::Event->Subscribe(kSceneUnloaded, On(&ProcedureChangeScene::OnSceneUnloaded, this));
    Hear(EVENT_SCENE_STARTLOADED, &ProcedureChangeScene::OnStartLoadScene);
    Hear(EVENT_SCENE_BackToLogin, &ProcedureChangeScene::OnBackToLogin);
    ReadSceneInfo();
    // Needs the level id just read. An exception here is noted in m_Problem, and the first update
    // acts on it.
    Attempt([&] { GameEntry::UI->ProcessUIBeforeChangeScene(m_NextLevelId); });
    if (!machine.IsCurrent<ProcedureChangeScene>()) return;  // the scripts have gone elsewhere
    LogErrors("the change's start",
              [&] { BGEvent.SendEvent(EVENT_FIGHT_SCENE_CHANGE_START, m_NextLevelId); });
    Hear(EVENT_SCENE_LOADNEXTLEVEL, &ProcedureChangeScene::OnLoadNextLevel);
}

void ProcedureChangeScene::OnLeave(ProcedureModule&, bool) {
    // Event and handler must match the Subscribe calls in OnEnter, so one added there needs its
    // counterpart here.
    GameEntry::Event->Unsubscribe(kSceneLoaded, On(&ProcedureChangeScene::OnSceneLoaded, this));
    GameEntry::Event->Unsubscribe(kSceneLoadFailed, On(&ProcedureChangeScene::OnSceneLoadFailed, this));
    GameEntry::Event->Unsubscribe(kSceneUnloaded, On(&ProcedureChangeScene::OnSceneUnloaded, this));
}

void ProcedureChangeScene::ReadSceneInfo() {
    const auto number = [&](const char* key) {
        return static_cast<int32_t>(m_ProcedureOwner->GetData(key).ToInt());
    };
    // The fields are a copy of the machine's data. A newer request changes that data first, and
    // this method then brings the fields into line and puts the progress back to 0.
    m_NextLevelId = number(Constant::ProcedureData::NextLevelId);
    m_NextMapId = number(Constant::ProcedureData::NextMapId);
    m_NextProcedureName = m_ProcedureOwner->GetData(Constant::ProcedureData::NextProcedureId).ToText();
    m_NextSceneName.clear();
    m_IsChangeSceneComplete = m_CommonMapComplete = m_PrestrainRoleComplete = false;
    m_IsCheckMainPlayer = true;
    m_LoadingProgress = 0;
}

void ProcedureChangeScene::OnStartLoadScene() {
    // Reached by the scripts' event and again by Follow for a newer request, so the flags of the
    // level before are cleared here once more.
    m_IsStarted = true;
    m_IsChangeSceneComplete = m_CommonMapComplete = m_PrestrainRoleComplete = false;
    ClearWorld(ClearFor::NextLevel);
    LogErrors("LuaUtil", [] { GameEntry::UI->TriggerGC(); });
    StartLoad();
}

// Runs again whenever an old scene has gone: a map that was still there can be loaded only then.
void ProcedureChangeScene::StartLoad() {
    // LoadLevel can run several times for the same level, so whatever is added to it has to bear
    // repeating. Until the scripts have answered, a scene that unloads starts nothing.
    if (m_IsStarted) Attempt([&] { LoadLevel(); });
}

void ProcedureChangeScene::LoadLevel() {
    GameEntry::ObjectPool->ReleaseUnused();
    const auto* level = DataConfigLevelConfigInfoList::Singleton().GetInfoById(m_NextLevelId);
    // A missing level is noted directly. A missing map throws in LoadMap, and Attempt notes it in
    // the same way.
    if (!level) return Fail("There is no level " + std::to_string(m_NextLevelId));
    // What both maps say of the level, the main one says last.
    if (level->COMMON_MAP_ID == 0) m_CommonMapComplete = true;
    else if (!LoadMap(level->COMMON_MAP_ID, true)) return;
    // The result may be dropped: if the main scene is still unloading, m_IsChangeSceneComplete
    // stays false, and the unload event brings this method round again.
    LoadMap(ChooseMap(*level, m_NextMapId), false);
    // 0 means there is no role to preload. Otherwise the flag stays false until Follow sees the
    // preloading finished.
    m_PrestrainRoleComplete = level->PrestrainRole == 0;
    if (m_PrestrainRoleComplete) return;
    GameEntry::SceneData->PreLoadLevelCharacter(m_NextLevelId);
    GameEntry::SceneData->PreLoadPlayerSkill();
}

bool ProcedureChangeScene::LoadMap(int32_t mapId, bool isCommon) {
    const auto* map = DataConfigMapConfigInfoList::Singleton().GetInfoById(mapId);
    if (!map) throw std::invalid_argument("There is no map " + std::to_string(mapId));
    m_IsCheckMainPlayer = map->AOISync_Type != 0;
    const std::string scene = AssetUtility::Scene::GetSceneAsset(map->SCENE_ID);
    if (!isCommon) m_NextSceneName = scene;
    SceneModule& scenes = *GameEntry::Scene;
    // Returns before the scene data and the camera are touched. The attempt after the unload event
    // sets them.
    if (scenes.IsUnloading(scene)) return false;
    GameEntry::SceneData->InitSceneData(mapId);
    GameEntry::Camera->SetCameraFilter(map->CAMERA_FILTER);
    if (!scenes.IsLoading(scene) && !scenes.IsLoaded(scene))  // both maps may have the same
        scenes.Load(scene, Constant::AssetPriority::SceneAsset, LoadSceneData{isCommon});
    return true;
}

void ProcedureChangeScene::OnSceneLoaded(const SceneLoaded& scene) {
    const auto* load = scene.m_Data.Find<const LoadSceneData>();
    // Scenes without the marker were not loaded from here, and with a newer request pending the
    // scene belongs to a level no longer wanted.
    if (!load || m_IsNeedReUnLoad) return;
    if (load->IsCommonMap) m_CommonMapComplete = true;
    // If both maps share a scene, it is loaded once, with IsCommonMap true, because the common map
    // goes first. Comparing the key as well lets that one event complete both maps.
    if (scene.m_Key == m_NextSceneName) m_IsChangeSceneComplete = true;  // both may be one
    if (!m_CommonMapComplete || !m_IsChangeSceneComplete) return;
    const Ptr<Object> main = GameEntry::Scene->Find(SceneModule::NameOf(m_NextSceneName));
    if (!main) return;
    GameEntry::Scene->SetActive(*main);
    BGEvent.SendEvent(EVENT_FIGHT_SCENE_CHANGE_FINISH, m_NextLevelId);
}

void ProcedureChangeScene::OnSceneLoadFailed(const SceneLoadFailed& scene) {
    if (scene.m_Data.Find<const LoadSceneData>()) Fail(scene.m_Key + ": " + scene.m_Message);
}

// The newest request counts. What is loading for the one before goes with the next update.
void ProcedureChangeScene::OnLoadNextLevel(const Value& request) {
    const std::optional<LevelRequest> level = LevelRequest::Read(request);
    const Value wanted = m_ProcedureOwner->GetData(Constant::ProcedureData::NextLevelId);
    // Only the level id is compared: while 20101 is wanted, another request for 20101 changes
    // nothing, whatever map it names.
    if (!level || level->m_LevelId == wanted.ToInt()) return;
    level->Keep(*m_ProcedureOwner);
    // Once loading has begun, the fields stay as they are until Follow restarts. Before that
    // nothing is under way, and reading them anew is enough.
    if (m_IsStarted) m_IsNeedReUnLoad = true;
    else ReadSceneInfo();
}

void ProcedureChangeScene::OnBackToLogin() { m_ProcedureOwner->ChangeTo<ProcedureChangeToLogin>(); }

// What prevents the load leads back to the login, with the next update.
template <class F>
void ProcedureChangeScene::Attempt(const F& work) {
    try {
        work();
    } catch (const std::exception& error) {
        Fail(error.what());
    }
}

void ProcedureChangeScene::Fail(const std::string& why) {
    // The first problem is kept, as later ones may only follow from it. Entering again or
    // restarting clears it.
    if (m_Problem.empty()) m_Problem = why;
}

bool ProcedureChangeScene::IsWaitingForPlayer() const {
    for (const char* withoutPlayer : {"ProcedureCreateRole", "ProcedureLogin", "ProcedureSelectRole"})
        if (m_NextProcedureName == withoutPlayer) return false;
    // Maps whose AOISync_Type is 0 do not wait either, and the main map has the last word on that.
    return m_IsCheckMainPlayer && !GameEntry::Character->GetMainPlayer();
}

void ProcedureChangeScene::OnUpdate(ProcedureModule& machine, float, float unscaledSeconds) {
    bool isReady = false;
    // If Follow throws, isReady stays false and the problem is noted for the check below.
    Attempt([&] { isReady = Follow(CountSixtieths(unscaledSeconds)); });
    if (!machine.IsCurrent<ProcedureChangeScene>()) return;  // the scripts have gone elsewhere
    if (!m_Problem.empty()) return ProcedureChangeToLogin::GoBack(machine, m_Problem);
    // Scripts called by Follow may have asked for another level just now. Then the next update
    // restarts instead of finishing this one.
    if (isReady && !m_IsNeedReUnLoad) Finish();
}

// Moves the loading screen on; true when the level may begin.
bool ProcedureChangeScene::Follow(int32_t sixtieths) {
    // The flag is taken down before the restart, so a request that arrives during it raises the
    // flag again and is not lost. A problem of the abandoned level is forgotten, since it says
    // nothing of the new one.
    if (std::exchange(m_IsNeedReUnLoad, false)) {
        ReadSceneInfo();
        m_Problem.clear();
        OnStartLoadScene();
    }
    if (!m_PrestrainRoleComplete && m_IsStarted)
        m_PrestrainRoleComplete = GameEntry::SceneData->IsAllPreLoadFinished();
    const bool isComplete = m_IsChangeSceneComplete && m_CommonMapComplete && m_PrestrainRoleComplete;
    // From 0, one sixtieth gives 1, which is raised to 10; two more give 12. While anything is
    // missing the value stops at 90, and afterwards it climbs on to 100.
    m_LoadingProgress = std::clamp(m_LoadingProgress + sixtieths, 10, isComplete ? 100 : kMostWhileLoading);
    // The value stays at 100, so each update asks again for the player, and the loading screen is
    // not told 100 before he is there.
    if (m_LoadingProgress == 100 && IsWaitingForPlayer()) return false;
    LogErrors("LuaUtil", [&] { GameEntry::UI->CallLuaSetLoadingProgressValue(m_LoadingProgress); });
    return m_LoadingProgress == 100;
}

void ProcedureChangeScene::Finish() {
    LogErrors("LuaUtil", [] { GameEntry::UI->CallLuaHideUI("UILoadingPanel"); });
    // Hiding the panel runs scripts, which may have changed the procedure already. Another change
    // from here would override theirs.
    if (!m_ProcedureOwner->IsCurrent<ProcedureChangeScene>()) return;
    if (m_IsNeedReUnLoad)
        return m_ProcedureOwner->ChangeTo<ProcedureChangeScene>();  // covers the screen again
    // ProcedureMain reads the name from the machine's data itself; here it only matters whether
    // there is one.
    if (m_NextProcedureName.empty()) m_ProcedureOwner->ChangeTo<ProcedureNone>();
    else m_ProcedureOwner->ChangeTo<ProcedureMain>();
}

}  // namespace game
