/*
 * Keeps one record for each requested scene and moves it from Loading to Loaded to Unloading. Load
 * and Unload change the records and queue serials in m_Work; Complete empties that queue in order
 * and hands each serial to LoadNeeds and FinishLoad, or to FinishUnload. The events fired on the
 * way can call back into Load, Unload or CancelLoads, which add or erase records, so the code
 * works on copies and looks a record up by its serial again after such calls. FirstLoad does
 * without all of this and copies a single scene straight into the world.
 */
#include "framework/SceneModule.h"

#include <algorithm>
#include <chrono>

#include "engine/picture/Picture.h"
#include "framework/EventModule.h"
#include "framework/Events.h"
#include "framework/ResourceModule.h"

namespace game {

const ClassOf<SceneModule, Module> SceneModule::s_Class{
    "SceneModule",
    Method("IsLoading", &SceneModule::IsLoading),
    Method("IsLoaded", &SceneModule::IsLoaded),
    Method("IsUnloading", &SceneModule::IsUnloading),
    Method("GetLoaded", &SceneModule::GetLoaded),
};

void SceneModule::SetActive(Object& scene) {
    m_Active = &scene;
    GetWorld().Get<Picture>().SetScene(&scene);
}

// A scene that is unloading but asked for again answers yes to both Unloading and Loading.
bool SceneModule::Is(const std::string& key, State state) const {
    return std::any_of(m_Scenes.begin(), m_Scenes.end(), [&](const Scene& scene) {
        return scene.m_Key == key &&
               (scene.m_State == state || (state == State::Loading && scene.m_ComesBack));
    });
}

// The pointer holds only until m_Scenes grows or shrinks.
SceneModule::Scene* SceneModule::Find(uint64_t serial) {
    for (Scene& scene : m_Scenes)
        if (scene.m_Serial == serial) return &scene;
    return nullptr;
}

SceneModule::Scene* SceneModule::FindKey(const std::string& key) {
    for (Scene& scene : m_Scenes)
        if (scene.m_Key == key) return &scene;
    return nullptr;
}

void SceneModule::Load(const std::string& key, int, const Value& data) {
    if (Scene* known = FindKey(key)) {
        // A second request for a scene that already comes back is dropped together with its data;
        // the first one's data stays.
        if (known->m_State != State::Unloading || known->m_ComesBack) return;
        known->m_ComesBack = true;
        known->m_NextData = data;
        return;
    }
    m_Scenes.push_back({key, State::Loading, ++m_LastSerial, data, GetWorld().GetClock().m_RealTime});
    m_Work.push_back(m_LastSerial);
    GetWorld().Prepare(ResourceModule::NameInContent(key));
}

void SceneModule::Unload(const std::string& key, const Value& data) {
    Scene* scene = FindKey(key);
    if (!scene) return;
    // For a scene that is already unloading this is the whole effect: it takes back the wish to
    // return.
    scene->m_ComesBack = false;
    if (scene->m_State == State::Loading) {
        // The serial stays behind in m_Work; Complete finds no record for it and passes over it.
        m_Scenes.erase(m_Scenes.begin() + (scene - m_Scenes.data()));
    } else if (scene->m_State == State::Loaded) {
        scene->m_State = State::Unloading;
        // Replaces the load's data, so kSceneUnloaded carries what the unload was given.
        scene->m_Data = data;
        m_Work.push_back(scene->m_Serial);
    }
}

void SceneModule::CancelLoads() {
    std::erase_if(m_Scenes, [](const Scene& scene) { return scene.m_State == State::Loading; });
    // Scenes that are unloading still go, but no longer come back.
    for (Scene& scene : m_Scenes) scene.m_ComesBack = false;
}

std::vector<std::string> SceneModule::GetLoaded() const {
    std::vector<std::string> keys;
    for (const Scene& scene : m_Scenes)
        if (scene.m_State == State::Loaded) keys.push_back(scene.m_Key);
    return keys;
}

std::string SceneModule::NameOf(const std::string& key) { return std::filesystem::path(key).stem().string(); }

Ptr<Object> SceneModule::Find(std::string_view name) const {
    // When two keys share a file name, the one asked for first wins.
    for (const Scene& scene : m_Scenes)
        if (scene.m_State == State::Loaded && NameOf(scene.m_Key) == name) return scene.m_Root.Get();
    return nullptr;
}

// What handlers and the scenes' own components ask for waits for the next frame.
void SceneModule::Complete() {
    // Emptying m_Work first lets handlers append to it while this loop walks its own list.
    const std::vector<uint64_t> work = std::exchange(m_Work, {});
    for (auto serial = work.begin(); serial != work.end(); ++serial) {
        const Scene* scene = Find(*serial);
        if (!scene) continue;  // cancelled
        // Copied, because the record may be gone once handlers have run.
        const std::string key = scene->m_Key;
        const bool isLoad = scene->m_State == State::Loading;
        // Changes only when LoadNeeds returns, so a call that breaks off by an exception does not
        // count as waiting.
        bool isReady = true;
        if (isLoad) LogErrors(key, [&] { isReady = LoadNeeds(*serial); });
        if (!isReady) {  // the others wait, too: scenes come in the order of the requests
            // Unfinished work goes before what handlers have added: with 4, 5, 6 in work and 5 not
            // ready, m_Work begins with 5, 6.
            m_Work.insert(m_Work.begin(), serial, work.end());
            return;
        }
        if (Find(*serial)) LogErrors(key, [&] { isLoad ? FinishLoad(*serial) : FinishUnload(*serial); });
    }
}

// Loads what the scene needs one by one, until this frame has no more time for it. True when all of it is
// there.
bool SceneModule::LoadNeeds(uint64_t serial) {
    using Clock = std::chrono::steady_clock;
    const auto start = Clock::now();
    // m_LoadedNeeds in this copy is where the last frame stopped, and it stays fixed during the
    // loop, so the time check can tell the first need of this frame.
    const Scene asked = *Find(serial);
    ResourceModule& resources = *GetModule<ResourceModule>();
    EventModule& events = *GetModule<EventModule>();
    const std::vector<std::string> needs =
        GetWorld().GetAssets().GetContent().GetNeeds(ResourceModule::NameInContent(asked.m_Key));
    for (size_t i = asked.m_LoadedNeeds; i < needs.size(); ++i) {
        const float seconds = std::chrono::duration<float>(Clock::now() - start).count();
        // A budget of zero or less sets no limit.
        const bool isLate = resources.GetTimeBudget() > 0 && seconds > resources.GetTimeBudget();
        if (isLate && i > asked.m_LoadedNeeds) return false;  // one at least in each frame
        if (resources.HasToWait(needs[i])) return false;
        resources.Preload(needs[i]);
        // Stored before the events, so the next frame goes on after this need.
        Find(serial)->m_LoadedNeeds = i + 1;
        const int loaded = static_cast<int>(i) + 1, total = static_cast<int>(needs.size());
        events.FireNow(kSceneLoadDependency, {asked.m_Key, needs[i], loaded, total, asked.m_Data});
        // The extra one leaves the last step to FinishLoad: three needs give 0.25, 0.5 and 0.75,
        // and 1 follows there.
        const float progress = static_cast<float>(loaded) / static_cast<float>(total + 1);
        if (Find(serial)) events.FireNow(kSceneLoadProgress, {asked.m_Key, progress, asked.m_Data});
        if (!Find(serial)) break;  // cancelled
    }
    return true;
}

void SceneModule::FinishLoad(uint64_t serial) {
    const Scene asked = *Find(serial);
    EventModule& events = *GetModule<EventModule>();
    const std::string name = ResourceModule::NameInContent(asked.m_Key);
    const Ptr<Object> original = name.empty() ? nullptr : GetWorld().LoadTemplate(name);
    if (!original) {
        // The record goes before the event, so a handler can ask for the same key again.
        std::erase_if(m_Scenes, [&](const Scene& scene) { return scene.m_Serial == serial; });
        return events.FireNow(kSceneLoadFailed, {asked.m_Key, "there is no such scene", asked.m_Data});
    }
    events.FireNow(kSceneLoadProgress, {asked.m_Key, 1, asked.m_Data});
    if (!Find(serial)) return;
    const Ref<Object> root = &original->Copy(GetWorld().GetRoot());
    // The record still reads Loading while the copy is made, so an Unload from there erases it,
    // and a Load may move it in memory.
    Scene* scene = Find(serial);
    if (!scene) {  // cancelled by one of its own components
        if (root) root->Destroy();
        return;
    }
    // Set before kSceneLoaded, so that IsLoaded and Find already know the scene in its handlers.
    scene->m_State = State::Loaded;
    scene->m_Root = root;
    const double seconds = GetWorld().GetClock().m_RealTime - asked.m_StartTime;
    events.FireNow(kSceneLoaded, {asked.m_Key, root, static_cast<float>(seconds), asked.m_Data});
}

void SceneModule::FinishUnload(uint64_t serial) {
    const Scene gone = *Find(serial);
    if (gone.m_Root) gone.m_Root->Destroy();
    // Read after Destroy, so a Load or Unload made meanwhile still counts. The record is there: no
    // other method removes one that is unloading.
    const Scene* scene = Find(serial);
    const bool comesBack = scene->m_ComesBack;
    const Value nextData = scene->m_NextData;
    // Must precede Load, which would otherwise find the old record and merely mark it to come
    // back.
    m_Scenes.erase(m_Scenes.begin() + (scene - m_Scenes.data()));
    if (comesBack) Load(gone.m_Key, 0, nextData);
    GetModule<EventModule>()->FireNow(kSceneUnloaded, {gone.m_Key, gone.m_Data});
}

bool FirstLoad::IsReady() {
    // Only the second poll loads; later ones just answer true.
    if (++m_Polls == 2) m_Scene = m_World.LoadTemplate(ResourceModule::NameInContent(m_Key));
    return m_Polls >= 2;  // the first poll lets one more picture out before the work
}

Ptr<Object> FirstLoad::Activate() {
    // Runs at most twice, so Activate also works without earlier polls, but then loads on the
    // spot.
    while (!IsReady()) {
    }
    return m_Scene ? &m_Scene->Copy(m_World.GetRoot()) : nullptr;
}

}  // namespace game
