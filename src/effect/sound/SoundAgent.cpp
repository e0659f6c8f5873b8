/*
 * Plays one sound at a time through the AudioSource on its object, with fades, pauses and an
 * entity it may follow. SetGroup must come first, since nearly all else ends in Refresh, which
 * reads the group unchecked. SetSoundAsset then loads the clip, Prepare sets how it sounds, and
 * SetWorldPosition or SetBindingEntity starts it. OnUpdate moves the fade on and calls Reset when
 * the sound has ended or its entity is gone, which frees the agent for the next one.
 */
#include "effect/sound/SoundAgent.h"

#include <algorithm>

#include "common/GameEntry.h"
#include "core/PlainMembers.h"
#include "effect/sound/SoundGroup.h"
#include "framework/ResourceModule.h"

namespace game {

namespace {

// Makes a property that passes straight through to the source. The functions are template
// arguments, so the lambdas capture nothing and the plus can turn them into plain function
// pointers.
template <auto kGet, auto kSet, class T = float>
Member OfSource(const char* name) {
    return Property(
        name, +[](SoundAgent& self) -> T { return (self.GetSource().*kGet)(); },
        +[](SoundAgent& self, T value) { (self.GetSource().*kSet)(value); });
}
// The form without a setter. Volume and Mute use it because Refresh works them out and would write
// over a value set from outside.
template <auto kGet, class T = float>
Member OfSource(const char* name) {
    return Property(
        name, +[](SoundAgent& self) -> T { return (self.GetSource().*kGet)(); });
}

}  // namespace

const ClassOf<SoundAgent, Component> SoundAgent::s_Class{
    "SoundAgent",
    Property("SoundGroup", &SoundAgent::GetSoundGroup),
    Property("SerialId", &SoundAgent::GetSerialId),
    Property("Source", &SoundAgent::GetSource),
    Property(
        "Helper", +[](SoundAgent& self) -> Ptr<SoundAgent> { return &self; }),  // it needs none
    Property("IsPlaying", &SoundAgent::IsPlaying),
    Property("Priority", &SoundAgent::GetPriority, &SoundAgent::SetPriority),
    OfSource<&AudioSource::GetPosition, &AudioSource::SetPosition>("Time"),
    OfSource<&AudioSource::GetLength>("Length"),
    OfSource<&AudioSource::IsLooping, &AudioSource::SetLooping, bool>("Loop"),
    OfSource<&AudioSource::IsMuted, bool>("Mute"),
    OfSource<&AudioSource::GetVolume>("Volume"),
    OfSource<&AudioSource::GetPitch, &AudioSource::SetPitch>("Pitch"),
    OfSource<&AudioSource::GetPan, &AudioSource::SetPan>("PanStereo"),
    OfSource<&AudioSource::GetSpatialBlend, &AudioSource::SetSpatialBlend>("SpatialBlend"),
    OfSource<&AudioSource::GetMaxDistance, &AudioSource::SetMaxDistance>("MaxDistance"),
    OfSource<&AudioSource::GetDopplerLevel, &AudioSource::SetDopplerLevel>("DopplerLevel"),
    Property("VolumeInSoundGroup", &SoundAgent::GetVolumeInSoundGroup, &SoundAgent::SetVolumeInSoundGroup),
    Property("MuteInSoundGroup", &SoundAgent::IsMutedInSoundGroup, &SoundAgent::SetMuteInSoundGroup),
    Method("Play", &SoundAgent::Play),
    Method("Stop", &SoundAgent::Stop),
    Method("Pause", &SoundAgent::Pause),
    Method("Resume", &SoundAgent::Resume),
    Method("Reset", &SoundAgent::Reset),
};

void SoundAgent::OnCreated() { m_Source = &GetObject().GetOrAdd<AudioSource>(); }

void SoundAgent::SetGroup(SoundGroup& group) {
    m_Group = &group;
    Refresh();
}

// Takes the clip from the source before its asset is unloaded. Prepare with default values ends in
// Play, which replaces a running fade, so none carries over into the next sound.
void SoundAgent::Reset() {
    m_Source->SetClip(nullptr);
    if (m_Asset && GameEntry::Resource) GameEntry::Resource->Unload(m_Asset);
    m_Asset = nullptr;
    m_IsBound = m_IsPaused = false;
    Prepare({});
}

bool SoundAgent::SetSoundAsset(int32_t serialId, Live& asset) {
    // The old sound goes even if the new asset turns out not to be a clip; the agent then stays
    // empty and does not take that asset over.
    Reset();
    AudioClip* clip = dynamic_cast<AudioClip*>(&asset);
    if (!clip) return false;
    static uint64_t s_LastStart = 0;
    m_Asset = clip;
    m_SerialId = serialId;
    // The counter is shared by all agents, so a greater number means a later start.
    m_Start = ++s_LastStart;
    m_Source->SetClip(m_Asset);
    return true;
}

void SoundAgent::Prepare(const PlaySoundParams& params) {
    m_Source->SetPosition(params.m_Time);
    m_Source->SetLooping(params.m_Loop);
    SetPriority(params.m_Priority);
    m_Source->SetPitch(params.m_Pitch);
    m_Source->SetPan(params.m_PanStereo);
    m_Source->SetSpatialBlend(params.m_SpatialBlend);
    m_Source->SetMaxDistance(params.m_MaxDistance);
    m_Source->SetDopplerLevel(params.m_DopplerLevel);
    m_MuteInSoundGroup = params.m_MuteInSoundGroup;
    m_VolumeInSoundGroup = params.m_VolumeInSoundGroup;
    // Comes last, as it refreshes the volume from the group values set just above.
    Play(params.m_FadeInSeconds);
}

void SoundAgent::Play(float fadeInSeconds) {
    // Sets where the fade begins, as FadeTo goes on from the present gain. The source itself is
    // started in SetWorldPosition.
    m_Gain = fadeInSeconds > 0 ? 0 : 1;
    FadeTo(1, fadeInSeconds, Then::GoOn);
}

void SoundAgent::SetWorldPosition(Vec3 position) {
    GetObject().SetPosition(position);
    m_Source->Play();
}

void SoundAgent::SetBindingEntity(Ptr<EntityLogic> entity) {
    if (!entity || !entity->IsAvailable()) return Reset();
    m_BindingEntity = entity;
    m_IsBound = true;
    SetWorldPosition(entity->GetObject().GetPosition());
}

void SoundAgent::OnUpdate() {
    if (!m_Asset) return;
    const Clock& clock = GetWorld().GetClock();
    Fade(clock.m_FrameTime > 0 ? clock.m_FrameTime : clock.m_UnscaledFrameTime);  // also in a pause
    // The fade may just have ended in Reset or Pause, so the asset is checked again. A paused
    // sound is neither moved nor tested for its end.
    if (!m_Asset || m_IsPaused) return;
    // The flag tells a sound whose entity has gone from one that never had any.
    const bool isLost = m_IsBound && !(m_BindingEntity && m_BindingEntity->IsAvailable());
    if (!IsPlaying() || isLost) return Reset();
    if (m_IsBound) GetObject().SetPosition(m_BindingEntity->GetObject().GetPosition());
}

void SoundAgent::Stop(float fadeOutSeconds) {
    // The fade ends in Reset by way of Then::Stop. A paused sound cannot fade, as OnUpdate would
    // find nothing to hear, so it is dropped at once.
    if (!m_IsPaused && IsPlaying() && fadeOutSeconds > 0) FadeTo(0, fadeOutSeconds, Then::Stop);
    else Reset();
}

void SoundAgent::Pause(float fadeOutSeconds) {
    if (m_IsPaused || !IsPlaying()) return;
    if (fadeOutSeconds > 0) return FadeTo(0, fadeOutSeconds, Then::Pause);
    // Ends a fade still running, which would otherwise go on while the sound is paused.
    m_FadeLeft = 0;
    m_Source->Pause();
    m_IsPaused = true;
}

void SoundAgent::Resume(float fadeInSeconds) {
    // Also catches a sound still fading toward its pause; it rises again from the gain it has
    // reached.
    if (!m_IsPaused && !(m_FadeLeft > 0 && m_AfterFade == Then::Pause)) return;
    m_IsPaused = false;
    m_Source->Unpause();
    FadeTo(1, fadeInSeconds, Then::GoOn);
}

// With no time the gain jumps to its goal and the follow-up is not carried out, because Fade
// returns early. Stop and Pause therefore ask for a fade only with a time above 0.
void SoundAgent::FadeTo(float gain, float seconds, Then then) {
    m_FadeGoal = gain;
    m_FadeLeft = seconds;
    m_AfterFade = then;
    if (m_FadeLeft <= 0) m_Gain = gain;
    Refresh();
}

void SoundAgent::Fade(float seconds) {
    if (m_FadeLeft <= 0) return;
    // Moves in a straight line: from 1 to 0 in 1 s, steps of 0.25 s give 0.75 and then 0.75 - 0.75
    // * (0.25 / 0.75) = 0.5. The cap makes the last step land on the goal.
    m_Gain += (m_FadeGoal - m_Gain) * std::min(seconds / m_FadeLeft, 1.0f);
    m_FadeLeft -= seconds;
    Refresh();
    if (m_FadeLeft > 0) return;
    if (m_AfterFade == Then::Stop) Reset();
    else if (m_AfterFade == Then::Pause) Pause();
}

void SoundAgent::SetVolumeInSoundGroup(float volume) {
    m_VolumeInSoundGroup = volume;
    Refresh();
}

void SoundAgent::SetMuteInSoundGroup(bool mute) {
    m_MuteInSoundGroup = mute;
    Refresh();
}

// Has to follow every change of a factor. A group at 0.8, a sound at 0.5 and a gain of 0.5 give
// 0.2; either mute is enough to silence it.
void SoundAgent::Refresh() {
    m_Source->SetVolume(m_Group->GetVolume() * m_VolumeInSoundGroup * m_Gain);
    m_Source->SetMuted(m_Group->IsMuted() || m_MuteInSoundGroup);
}

}  // namespace game
