#include "engine/sound/AudioSource.h"

#include <algorithm>

#include "engine/sound/AudioListener.h"
#include "engine/sound/Sounds.h"

namespace game {

const ClassOf<AudioListener, Component> AudioListener::s_Class{"AudioListener"};

const ClassOf<AudioSource, Component> AudioSource::s_Class{
    "AudioSource",
    Property("Clip", &AudioSource::GetClip, &AudioSource::SetClip),
    Method("Play", &AudioSource::Play),
    Method("Stop", &AudioSource::Stop),
    Method("Pause", &AudioSource::Pause),
    Method("Unpause", &AudioSource::Unpause),
    Property("IsPlaying", &AudioSource::IsPlaying),
    Property("Position", &AudioSource::GetPosition, &AudioSource::SetPosition),
    Property("Length", &AudioSource::GetLength),
    Property("Muted", &AudioSource::IsMuted, &AudioSource::SetMuted),
    Property("Looping", &AudioSource::IsLooping, &AudioSource::SetLooping),
    Property("Volume", &AudioSource::GetVolume, &AudioSource::SetVolume),
    Property("Pitch", &AudioSource::GetPitch, &AudioSource::SetPitch),
    Property("Pan", &AudioSource::GetPan, &AudioSource::SetPan),
    Property("SpatialBlend", &AudioSource::GetSpatialBlend, &AudioSource::SetSpatialBlend),
    Property("MaxDistance", &AudioSource::GetMaxDistance, &AudioSource::SetMaxDistance),
    Property("DopplerLevel", &AudioSource::GetDopplerLevel, &AudioSource::SetDopplerLevel),
    Property("Priority", &AudioSource::GetPriority, &AudioSource::SetPriority),
    Property("Bus", &AudioSource::GetBus, &AudioSource::SetBus),
    Field("PlaysWhenEnabled", &AudioSource::m_PlaysWhenEnabled),
};

void AudioSource::SetClip(const Shared<AudioClip>& clip) {
    if (m_State != State::Stopped) Stop();
    m_Clip = clip;
}

void AudioSource::Play() {
    if (!IsRunning() || GetLength() <= 0) return;
    if (m_State == State::Playing) m_Position = 0;
    Begin();
}

void AudioSource::Stop() {
    m_State = State::Stopped;
    m_Position = 0;
}

void AudioSource::Pause() {
    if (m_State == State::Playing) m_State = State::Paused;
}

void AudioSource::Unpause() {
    if (m_State == State::Paused) Begin();
}

void AudioSource::SetPosition(float seconds) {
    m_Position = Within(seconds, 0, m_Clip ? m_Clip->GetLength() : seconds);
    if (m_State == State::Playing) Begin();
}

void AudioSource::OnEnabled() {
    if (m_PlaysWhenEnabled) Play();
}

void AudioSource::Begin() {
    Sounds& sounds = GetWorld().Get<Sounds>();
    m_State = State::Playing;
    m_Run = ++sounds.m_LastRun;
    m_RunStart = m_Position;
    m_RunTime = 0;
    m_Place = GetObject().GetPosition();
    if (std::ranges::find(sounds.m_Playing, this, &Ref<AudioSource>::Get) == sounds.m_Playing.end())
        sounds.m_Playing.push_back(this);
}

}  // namespace game
