#pragma once

#include "engine/sound/AudioSource.h"
#include "framework/Sound.h"

namespace game {

class SoundGroup;

// One of the places of a sound group: an AudioSource that plays one sound after another. A sound is heard as
// soon as it has its place in the world, and ends with the entity that it follows.
class SoundAgent final : public Component {
public:
    static const ClassOf<SoundAgent, Component> s_Class;

    void SetGroup(SoundGroup& group);
    Ptr<SoundGroup> GetSoundGroup() const { return m_Group.Get(); }
    int32_t GetSerialId() const { return m_SerialId; }  // of its last sound, until it gets another
    uint64_t GetStart() const { return m_Start; }       // lower for who began earlier
    AudioSource& GetSource() const { return *m_Source; }

    bool SetSoundAsset(int32_t serialId, Live& asset);  // false, and nothing is kept, when it is no sound
    void Prepare(const PlaySoundParams& params);
    void Play(float fadeInSeconds = 0);  // only fades in: it is heard once it has its place
    void SetWorldPosition(Vec3 position);
    void SetBindingEntity(Ptr<EntityLogic> entity);  // without one the sound is dropped

    bool IsPlaying() const { return m_Source->IsPlaying(); }
    void Stop(float fadeOutSeconds = 0);
    void Pause(float fadeOutSeconds = 0);  // whoever needs a place may take that of a paused sound
    void Resume(float fadeInSeconds = 0);
    void Reset();

    // Times the group's own.
    float GetVolumeInSoundGroup() const { return m_VolumeInSoundGroup; }
    void SetVolumeInSoundGroup(float volume);
    bool IsMutedInSoundGroup() const { return m_MuteInSoundGroup; }
    void SetMuteInSoundGroup(bool mute);
    void Refresh();  // after the group has changed its own

    int32_t GetPriority() const { return 128 - m_Source->GetPriority(); }  // the higher one stays
    void SetPriority(int32_t priority) { m_Source->SetPriority(128 - priority); }

private:
    enum class Then : uint8_t { GoOn, Stop, Pause };

    void OnCreated() override;
    void OnUpdate() override;
    void FadeTo(float gain, float seconds, Then then);
    void Fade(float seconds);

    Ref<SoundGroup> m_Group;
    Ref<AudioSource> m_Source;
    Shared<AudioClip> m_Asset;  // that the resource module counts as used
    int32_t m_SerialId = 0;
    uint64_t m_Start = 0;
    float m_VolumeInSoundGroup = 1;
    bool m_MuteInSoundGroup = false;
    bool m_IsBound = false;
    bool m_IsPaused = false;
    Ref<EntityLogic> m_BindingEntity;

    float m_Gain = 1;                      // of the fade
    float m_FadeGoal = 1, m_FadeLeft = 0;  // seconds
    Then m_AfterFade = Then::GoOn;
};

}  // namespace game
