#pragma once

#include "engine/Component.h"
#include "engine/sound/AudioClip.h"
#include "engine/sound/AudioMixer.h"

namespace game {

// Plays a clip from where its object stands. The position in the clip belongs to the simulation: it advances
// with the frames, at any game speed, whether anybody listens or not.
class AudioSource final : public Component {
public:
    static const ClassOf<AudioSource, Component> s_Class;

    Ptr<AudioClip> GetClip() const { return m_Clip.Get(); }
    void SetClip(const Shared<AudioClip>& clip);  // stops what plays

    void Play();     // from the position that was set; a playing one begins again
    void Stop();     // and back to the beginning
    void Pause();    // keeps the position
    void Unpause();  // goes on, if it is paused
    bool IsPlaying() const { return m_State == State::Playing; }

    float GetPosition() const { return static_cast<float>(m_Position); }  // seconds; 0 again after the end
    void SetPosition(float seconds);
    float GetLength() const { return m_Clip ? m_Clip->GetLength() : 0; }

    bool IsMuted() const { return m_Muted; }
    void SetMuted(bool muted) { m_Muted = muted; }
    bool IsLooping() const { return m_Looping; }
    void SetLooping(bool looping) { m_Looping = looping; }
    float GetVolume() const { return m_Volume; }
    void SetVolume(float volume) { m_Volume = Within(volume, 0, 1); }
    float GetPitch() const { return m_Pitch; }  // 2 plays twice as fast, and higher
    void SetPitch(float pitch) { m_Pitch = Within(pitch, 0, 4); }
    float GetPan() const { return m_Pan; }  // -1 left, 1 right
    void SetPan(float pan) { m_Pan = Within(pan, -1, 1); }

    // 0 sounds the same everywhere; 1 comes from the object's place and is silent from the maximum distance
    // on.
    float GetSpatialBlend() const { return m_SpatialBlend; }
    void SetSpatialBlend(float blend) { m_SpatialBlend = Within(blend, 0, 1); }
    float GetMaxDistance() const { return m_MaxDistance; }
    void SetMaxDistance(float distance) { m_MaxDistance = distance; }
    float GetDopplerLevel() const { return m_DopplerLevel; }
    void SetDopplerLevel(float level) { m_DopplerLevel = Within(level, 0, 5); }

    // When too many play at once, those with the lowest numbers are heard.
    int GetPriority() const { return m_Priority; }
    void SetPriority(int priority) { m_Priority = priority; }
    Ptr<AudioBus> GetBus() const { return m_Bus.Get(); }
    void SetBus(const Shared<AudioBus>& bus) { m_Bus = bus; }

private:
    friend class Sounds;
    enum class State : uint8_t { Stopped, Playing, Paused };

    static float Within(float value, float low, float high) {  // `low` for what is not a number
        return value >= low ? value < high ? value : high : low;
    }
    void OnEnabled() override;
    void OnDisabled() override { Stop(); }
    void Begin();

    Shared<AudioClip> m_Clip;
    Shared<AudioBus> m_Bus;
    State m_State = State::Stopped;
    bool m_Muted = false, m_Looping = false;
    bool m_PlaysWhenEnabled = false;
    float m_Volume = 1, m_Pitch = 1, m_Pan = 0;
    float m_SpatialBlend = 0, m_MaxDistance = 100, m_DopplerLevel = 1;
    int m_Priority = 128;

    double m_Position = 0;
    uint64_t m_Run = 0;  // a new one each time it begins to sound
    double m_RunStart = 0, m_RunTime = 0;
    Vec3 m_Place;  // in the last frame
};

}  // namespace game
