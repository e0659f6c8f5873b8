#pragma once

#include "effect/sound/SoundAgent.h"

namespace game {

// Sounds that are turned up, down and off together. It has a fixed number of places: when all are taken, a
// new sound needs a higher priority than one that plays, or the same one and an older sound.
class SoundGroup final : public Component {
public:
    static const ClassOf<SoundGroup, Component> s_Class;

    std::string m_Name;
    bool m_AvoidBeingReplacedBySamePriority = false;

    int32_t GetSoundAgentCount() const { return static_cast<int32_t>(m_Agents.size()); }
    void AddAgent(SoundAgent& agent);

    bool IsMuted() const { return m_Mute; }
    void SetMute(bool mute);
    float GetVolume() const { return m_Volume; }
    void SetVolume(float volume);

    struct Answer {
        Ptr<SoundAgent> m_Agent;  // none: it does not play
        PlaySoundError m_Error = PlaySoundError::Unknown;
    };
    Answer PlaySound(int32_t serialId, Live& asset, const PlaySoundParams& params);
    Ptr<SoundAgent> Find(int32_t serialId) const;
    void StopAllLoadedSounds(float fadeOutSeconds = 0);

private:
    Ptr<SoundAgent> Choose(int32_t priority) const;

    std::vector<Ref<SoundAgent>> m_Agents;
    bool m_Mute = false;
    float m_Volume = 1;
};

}  // namespace game
