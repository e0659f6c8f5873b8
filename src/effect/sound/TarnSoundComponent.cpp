/*
 * Takes requests for sounds, loads their files and hands a loaded clip to an agent of the named
 * group. A request gets a number, waits in m_Delayed if it has a delay, and goes through Play to
 * the resource module or, one at a time, to the web request module; both ways lead to OnLoaded or
 * OnLoadFailed. m_Loading holds the numbers still wanted: stopping a sound while it loads just
 * removes its number, which later steps look for. Success and failure are told by events. OnStart
 * builds the groups of the settings, which must exist before sounds are asked for.
 */
#include "effect/sound/TarnSoundComponent.h"

#include <algorithm>
#include <stdexcept>

#include "core/PlainMembers.h"
#include "engine/sound/AudioListener.h"
#include "framework/EventModule.h"
#include "framework/Events.h"
#include "framework/ResourceModule.h"
#include "framework/WebRequestModule.h"
#include "script/Lua.h"

namespace game {

const ClassOf<SoundGroupSettings> SoundGroupSettings::s_Class{
    "SoundGroupSettings",
    Field("Name", &SoundGroupSettings::m_Name),
    Field("AvoidBeingReplacedBySamePriority", &SoundGroupSettings::m_AvoidBeingReplacedBySamePriority),
    Field("Mute", &SoundGroupSettings::m_Mute),
    Field("Volume", &SoundGroupSettings::m_Volume),
    Field("AgentHelperCount", &SoundGroupSettings::m_AgentHelperCount),
};

// One of the ways in which scripts may ask for a sound: the arguments after the asset and the group.
template <class... A>
static Member PlayForm() {
    return Method("PlaySound",
                  Overload<const std::string&, const std::string&, A...>(&TarnSoundComponent::PlaySound));
}

const ClassOf<TarnSoundComponent, Module> TarnSoundComponent::s_Class{
    "TarnSoundComponent",
    Field("SoundGroups", &TarnSoundComponent::m_SoundGroups),
    Field("AudioMixer", &TarnSoundComponent::m_AudioMixer),
    Field("InstanceRoot", &TarnSoundComponent::m_InstanceRoot),
    Property(
        "DefaultPriority", +[] { return kDefaultPriority; }),
    Field("UseStreamingAssetsPath", &TarnSoundComponent::m_UseStreamingAssetsPath),
    Field("EnablePlaySoundUpdateEvent", &TarnSoundComponent::m_EnablePlaySoundUpdateEvent),
    Field("EnablePlaySoundDependencyAssetEvent", &TarnSoundComponent::m_EnablePlaySoundDependencyAssetEvent),
    Property("SoundGroupCount", &TarnSoundComponent::GetSoundGroupCount),
    Property("IsUseStreamingAssetsPath", &TarnSoundComponent::IsUseStreamingAssetsPath),
    Method("HasSoundGroup", &TarnSoundComponent::HasSoundGroup),
    Method("GetSoundGroup", &TarnSoundComponent::GetSoundGroup),
    Method(
        "GetAllSoundGroups",
        +[](const TarnSoundComponent& self, const ScriptRef& list) {
            // Scripts get the groups both in the list they pass and as the result.
            FillList(list, self.GetAllSoundGroups());
            return self.GetAllSoundGroups();
        }),
    Method("AddSoundGroup", Overload<const std::string&, int32_t>(&TarnSoundComponent::AddSoundGroup)),
    Method("AddSoundGroup",
           Overload<const std::string&, bool, bool, float, int32_t>(&TarnSoundComponent::AddSoundGroup)),
    Method(
        "GetAllLoadingSoundSerialIds",
        +[](const TarnSoundComponent& self, const ScriptRef& list) {
            FillList(list, self.GetAllLoadingSoundSerialIds());
            return self.GetAllLoadingSoundSerialIds();
        }),
    Method("IsLoadingSound", &TarnSoundComponent::IsLoadingSound),
    PlayForm<>(),
    PlayForm<int32_t>(),
    PlayForm<const PlaySoundParams&>(),
    PlayForm<Ptr<EntityLogic>>(),
    PlayForm<Vec3>(),
    PlayForm<const Value&>(),
    PlayForm<int32_t, Params>(),
    PlayForm<int32_t, Params, Ptr<EntityLogic>>(),
    PlayForm<int32_t, Params, Vec3>(),
    PlayForm<int32_t, Params, const Value&>(),
    PlayForm<int32_t, Params, Ptr<EntityLogic>, const Value&>(),
    PlayForm<int32_t, Params, Vec3, const Value&>(),
    PlayForm<float, int32_t, Params, Ptr<EntityLogic>, const Value&>(),
    Method("StopSound", Overload<int32_t>(&TarnSoundComponent::StopSound)),
    Method("StopSound", Overload<int32_t, float>(&TarnSoundComponent::StopSound)),
    Method("StopAllLoadedSounds", Overload<>(&TarnSoundComponent::StopAllLoadedSounds)),
    Method("StopAllLoadedSounds", Overload<float>(&TarnSoundComponent::StopAllLoadedSounds)),
    Method("StopAllLoadingSounds", &TarnSoundComponent::StopAllLoadingSounds),
    Method("PauseSound", Overload<int32_t>(&TarnSoundComponent::PauseSound)),
    Method("PauseSound", Overload<int32_t, float>(&TarnSoundComponent::PauseSound)),
    Method("ResumeSound", Overload<int32_t>(&TarnSoundComponent::ResumeSound)),
    Method("ResumeSound", Overload<int32_t, float>(&TarnSoundComponent::ResumeSound)),
};

// Whatever a scene brings along to hear with takes the place of the component's own ears.
void TarnSoundComponent::OnStart() {
    EventModule& events = *GetModule<EventModule>();
    events.Subscribe(kSceneLoaded, On(&TarnSoundComponent::RefreshAudioListener, this));
    events.Subscribe(kSceneUnloaded, On(&TarnSoundComponent::RefreshAudioListener, this));
    // These events can tell of web requests made by others, so both handlers compare the number
    // with m_Streamed.
    events.Subscribe(kWebRequestSucceeded, On(&TarnSoundComponent::OnStreamed, this));
    events.Subscribe(kWebRequestFailed, On(&TarnSoundComponent::OnStreamFailed, this));
    // RefreshAudioListener uses the listener of this object without asking whether it exists, so
    // it is added first.
    GetObject().GetOrAdd<AudioListener>();
    RefreshAudioListener();
    for (const SoundGroupSettings& group : m_SoundGroups)
        AddSoundGroup(group.m_Name, group.m_AvoidBeingReplacedBySamePriority, group.m_Mute, group.m_Volume,
                      group.m_AgentHelperCount);
}

void TarnSoundComponent::RefreshAudioListener() {
    // The component's own listener is meant to be in the count: 1 leaves it on, and one more from
    // a scene makes 2 and turns it off.
    const size_t count = GetWorld().GetRoot().GetAllBelow<AudioListener>().size();
    GetObject().Get<AudioListener>()->SetEnabled(count < 2);
}

Ptr<SoundGroup> TarnSoundComponent::GetSoundGroup(const std::string& name) const {
    // An empty name is an error of the caller, while an unknown one gives null.
    if (name.empty()) throw std::invalid_argument("Sound group name is invalid.");
    for (const Ref<SoundGroup>& group : m_Groups)
        if (group->m_Name == name) return group.Get();
    return nullptr;
}

bool TarnSoundComponent::AddSoundGroup(const std::string& name, int32_t agentCount) {
    return AddSoundGroup(name, false, false, 1, agentCount);
}

// Gives false, and changes nothing, when the name is taken. A count of 0 still makes a group, but
// Play refuses its sounds with SoundGroupHasNoAgent.
bool TarnSoundComponent::AddSoundGroup(const std::string& name, bool avoidBeingReplacedBySamePriority,
                                       bool mute, float volume, int32_t agentCount) {
    constexpr int32_t kMostAgents = 1000;
    // Checked before anything is created, so a refused count leaves no half-built group behind.
    if (agentCount > kMostAgents) throw std::invalid_argument("so many sounds at once cannot be meant");
    if (HasSoundGroup(name)) return false;
    if (!m_InstanceRoot) m_InstanceRoot = &GetObject().AddChild("Sound Instances");
    SoundGroup& group = m_InstanceRoot->AddChild("Sound Group - " + name).Add<SoundGroup>();
    group.m_Name = name;
    group.m_AvoidBeingReplacedBySamePriority = avoidBeingReplacedBySamePriority;
    group.SetMute(mute);
    group.SetVolume(volume);
    // The group's bus, or "Master" when the mixer has none of that name. It may be null without a
    // mixer.
    const Ptr<AudioBus> bus = FindBus("Master/" + name, FindBus("Master", nullptr));
    for (int32_t i = 0; i < agentCount; ++i) {
        const std::string number = std::to_string(i);
        Object& object = group.GetObject().AddChild("Sound Agent Helper - " + name + " - " + number);
        SoundAgent& agent = object.Add<SoundAgent>();
        // The most exact bus wins: agent 0 of "Music" looks for "Master/Music/0", then falls back
        // to "Master/Music" and then to "Master".
        agent.GetSource().SetBus(Shared<AudioBus>(FindBus("Master/" + name + "/" + number, bus)));
        group.AddAgent(agent);
    }
    // Listed last, so GetSoundGroup finds the group only with its agents in place.
    m_Groups.push_back(&group);
    return true;
}

Ptr<AudioBus> TarnSoundComponent::FindBus(const std::string& path, Ptr<AudioBus> otherwise) const {
    const Ptr<AudioBus> bus = m_AudioMixer ? m_AudioMixer->Find(path) : nullptr;
    return bus ? bus : otherwise;
}

// A refusal by Play is told by the event kPlaySoundFailure and not by the result. Without params
// the defaults of PlaySoundParams hold, and without an entity the sound is placed at the default
// position.
int32_t TarnSoundComponent::PlaySound(const std::string& asset, const std::string& group,
                                      int32_t loadPriority, Params params, Ptr<EntityLogic> entity,
                                      const Value& userData) {
    Play(
        {++m_Serial, asset, group, loadPriority, params.value_or(PlaySoundParams()), {entity, {}, userData}});
    return m_Serial;
}

// The null entity makes OnLoaded use the position.
int32_t TarnSoundComponent::PlaySound(const std::string& asset, const std::string& group,
                                      int32_t loadPriority, Params params, Vec3 position,
                                      const Value& userData) {
    Play({++m_Serial,
          asset,
          group,
          loadPriority,
          params.value_or(PlaySoundParams()),
          {nullptr, position, userData}});
    return m_Serial;
}

// The group is looked up when the delay is over, so an unknown one is reported then and not here.
// Until that time the number is not in m_Loading, and IsLoadingSound gives false.
int32_t TarnSoundComponent::PlaySound(const std::string& asset, const std::string& group, float delay,
                                      int32_t loadPriority, Params params, Ptr<EntityLogic> entity,
                                      const Value& userData) {
    m_Delayed.push_back({++m_Serial,
                         asset,
                         group,
                         loadPriority,
                         params.value_or(PlaySoundParams()),
                         {entity, {}, userData},
                         delay});
    return m_Serial;
}

// Both checks come before the number enters m_Loading, so a refused request leaves nothing to
// clean up. An empty group name throws from GetSoundGroup instead of firing the failure event.
void TarnSoundComponent::Play(const Request& request) {
    const Ptr<SoundGroup> group = GetSoundGroup(request.m_Group);
    if (!group)
        return Fail(request, PlaySoundError::SoundGroupNotExist,
                    "Sound group '" + request.m_Group + "' is not exist.");
    if (group->GetSoundAgentCount() == 0)
        return Fail(request, PlaySoundError::SoundGroupHasNoAgent,
                    "Sound group '" + request.m_Group + "' is have no sound agent.");
    // Must come before the load begins: OnLoaded and StreamNext treat a number that is not listed
    // as stopped.
    m_Loading.push_back(request.m_SerialId);
    if (IsUseStreamingAssetsPath()) {
        // Queued even when nothing is being read, since StreamNext takes its work from this queue
        // alone.
        m_WaitLoad.push_back(request);
        return StreamNext();
    }
    LoadCallbacks callbacks{On(&TarnSoundComponent::OnLoaded, this),
                            On(&TarnSoundComponent::OnLoadFailed, this)};
    // Progress and dependencies are asked for only when switched on; otherwise their events never
    // fire.
    if (m_EnablePlaySoundUpdateEvent) callbacks.m_Progress = On(&TarnSoundComponent::OnProgress, this);
    if (m_EnablePlaySoundDependencyAssetEvent)
        callbacks.m_Dependency = On(&TarnSoundComponent::OnDependency, this);
    // The request travels with the load and comes back in the callbacks, so no table from asset to
    // request is needed. Two requests for one asset stay apart by their numbers.
    GetModule<ResourceModule>()->Load(request.m_Asset, request.m_LoadPriority, callbacks, request);
}

void TarnSoundComponent::Fail(const Request& request, PlaySoundError error, const std::string& message) {
    GetModule<EventModule>()->Fire(
        kPlaySoundFailure, {request.m_SerialId, request.m_Asset, request.m_Group, request.m_Params, error,
                            message, request.m_Position.m_UserData});
}

// A request that was stopped in the meantime is no longer there.
bool TarnSoundComponent::TakeLoading(int32_t serialId) { return std::erase(m_Loading, serialId) > 0; }

// One at a time. What was stopped while it waited is never read.
void TarnSoundComponent::StreamNext() {
    // m_Streamed is the number of the running web request, 0 when there is none. The loop goes on
    // past stopped requests until one is started or the queue is empty.
    while (m_Streamed == 0 && !m_WaitLoad.empty()) {
        // A copy, since pop_front destroys the element that a reference would point to.
        const Request request = m_WaitLoad.front();
        m_WaitLoad.pop_front();
        if (IsLoadingSound(request.m_SerialId))
            m_Streamed = GetModule<WebRequestModule>()->Add(request.m_Asset, request);
    }
}

void TarnSoundComponent::OnStreamed(const WebAnswer& answer) {
    // Without this, the answer to another's web request would be taken for a sound.
    if (answer.m_Request != m_Streamed) return;
    // Cleared before the clip is handled, so that StreamNext can start the next request.
    m_Streamed = 0;
    const Request& request = *answer.m_Data.Find<const Request>();
    Shared<AudioClip> clip;
    // Bytes that cannot be read as a sound are logged and leave clip empty, which is then reported
    // as LoadStatus::Damaged.
    LogErrors(request.m_Asset, [&] { clip = AudioClip::FromFile(request.m_Asset, answer.m_Bytes); });
    // The 0 stands in the place of the loading time, which is not measured on this way. A sound
    // stopped while it was read is turned away in OnLoaded.
    if (clip) OnLoaded(request.m_Asset, *clip, 0, request);
    else OnLoadFailed(request.m_Asset, LoadStatus::Damaged, "it is no sound", request);
    StreamNext();
}

// A failed file must not hold up the queue, so the next one is started here too.
void TarnSoundComponent::OnStreamFailed(const WebAnswer& answer) {
    if (answer.m_Request != m_Streamed) return;
    m_Streamed = 0;
    const Request& request = *answer.m_Data.Find<const Request>();
    OnLoadFailed(request.m_Asset, LoadStatus::Missing, answer.m_Message, request);
    StreamNext();
}

void TarnSoundComponent::OnLoaded(const std::string& key, Live& asset, float seconds,
                                  const Request& request) {
    ResourceModule& resources = *GetModule<ResourceModule>();
    // The sound was stopped while it loaded: the asset is given back, and neither success nor
    // failure is announced.
    if (!TakeLoading(request.m_SerialId)) return resources.Unload(&asset);
    // The group is used without a null check because Play has already found it by this name.
    const auto [agent, error] =
        GetSoundGroup(request.m_Group)->PlaySound(request.m_SerialId, asset, request.m_Params);
    if (!agent) {
        // No agent has kept the asset, so it is given back before the failure is told.
        resources.Unload(&asset);
        return Fail(request, error,
                    "Sound group '" + request.m_Group + "' play sound '" + key + "' failure.");
    }
    const PlaySoundPosition& position = request.m_Position;
    // A binding that was never set means a fixed place. One whose entity has gone takes the other
    // branch, where Get gives null and the agent drops the sound instead of playing it at the
    // default position.
    const bool isFree = position.m_BindingEntity.Is(nullptr);  // not so when its entity has gone meanwhile
    if (isFree) agent->SetWorldPosition(position.m_WorldPosition);
    else agent->SetBindingEntity(position.m_BindingEntity.Get());
    // Fired after the agent has its place, so a listener may use the agent from the event. It is
    // fired even when the entity had gone.
    GetModule<EventModule>()->Fire(
        kPlaySoundSuccess,
        {request.m_SerialId, key, static_cast<SoundAgent*>(agent), seconds, position.m_UserData});
}

void TarnSoundComponent::OnLoadFailed(const std::string& key, LoadStatus status, const std::string& message,
                                      const Request& request) {
    // Whoever stopped the sound is not told that its loading failed.
    if (!TakeLoading(request.m_SerialId)) return;
    Fail(request, PlaySoundError::LoadAssetFailure,
         "Load sound failure, asset name '" + key + "', status '" + NameOf(status) + "', error message '" +
             message + "'.");
}

// m_Loading is not asked here, so progress may still be reported for a sound that was stopped
// meanwhile.
void TarnSoundComponent::OnProgress(const std::string& key, float progress, const Request& request) {
    GetModule<EventModule>()->Fire(kPlaySoundUpdate,
                                   {request.m_SerialId, key, request.m_Group, request.m_Params, progress,
                                    request.m_Position.m_UserData});
}

void TarnSoundComponent::OnDependency(const std::string& key, const std::string& dependency, int32_t loaded,
                                      int32_t total, const Request& request) {
    GetModule<EventModule>()->Fire(
        kPlaySoundDependency, {request.m_SerialId, key, request.m_Group, request.m_Params, dependency, loaded,
                               total, request.m_Position.m_UserData});
}

void TarnSoundComponent::OnUpdate() {
    const float seconds = GetWorld().GetClock().m_FrameTime;
    // With frames of 0.02 seconds a delay of 0.05 goes to 0.03, 0.01 and -0.01, so the sound is
    // due in the third frame. A delay of 0 or less is due at the next update.
    for (Request& request : m_Delayed) request.m_Delay -= seconds;
    const auto isWaiting = [](const Request& request) { return request.m_Delay > 0; };
    const auto firstDue = std::stable_partition(m_Delayed.begin(), m_Delayed.end(), isWaiting);
    // The due ones leave m_Delayed before they are played, because Play can fire events whose
    // listeners add to or clear that list during the loop.
    std::vector<Request> due(firstDue, m_Delayed.end());
    m_Delayed.erase(firstDue, m_Delayed.end());
    // Of several due in one frame, the one asked for last is played first.
    std::reverse(due.begin(), due.end());
    // Errors are logged for one request at a time, so an empty group name in one does not keep the
    // others from playing.
    for (const Request& request : due) LogErrors(request.m_Asset, [&] { Play(request); });
}

// Agents keep the number of their last sound, so one that has ended is still found until its agent
// gets another.
Ptr<SoundAgent> TarnSoundComponent::Find(int32_t serialId) const {
    for (const Ref<SoundGroup>& group : m_Groups)
        if (const Ptr<SoundAgent> agent = group->Find(serialId)) return agent;
    return nullptr;
}

// For callers that cannot go on without the sound: it throws where Find gives null, also for one
// still loading or delayed.
SoundAgent& TarnSoundComponent::Get(int32_t serialId) const {
    const Ptr<SoundAgent> agent = Find(serialId);
    if (!agent) throw std::invalid_argument("Can not find sound '" + std::to_string(serialId) + "'.");
    return *agent;
}

bool TarnSoundComponent::IsLoadingSound(int32_t serialId) const {
    return std::ranges::find(m_Loading, serialId) != m_Loading.end();
}

// A number is looked for among the loading, then the agents, then the delayed, and true means it
// was found in one of them. The fade counts only for an agent. A running load is not broken off;
// its result is thrown away when it arrives.
bool TarnSoundComponent::StopSound(int32_t serialId, float fadeOutSeconds) {
    if (TakeLoading(serialId)) return true;
    if (const Ptr<SoundAgent> agent = Find(serialId)) {
        agent->Stop(fadeOutSeconds);
        return true;
    }
    return std::erase_if(m_Delayed, [&](const Request& request) { return request.m_SerialId == serialId; }) >
           0;
}

void TarnSoundComponent::StopAllLoadedSounds(float fadeOutSeconds) {
    for (const Ref<SoundGroup>& group : m_Groups) group->StopAllLoadedSounds(fadeOutSeconds);
    // Delayed sounds go as well, without an event. Those already loading are left alone and will
    // be heard; StopAllLoadingSounds is for them.
    m_Delayed.clear();
}

void TarnSoundComponent::StopAllLoadingSounds() {
    // m_WaitLoad need not be cleared: StreamNext passes over requests whose number is no longer
    // listed here.
    m_Loading.clear();
    m_Delayed.clear();
}

}  // namespace game
