#pragma once

#include <vector>

#include "engine/World.h"
#include "engine/sound/AudioSource.h"
#include "engine/sound/Voice.h"

namespace game {

class AudioListener;

// Advances all sources that play, and says what is heard of them.
class Sounds final : public System {
public:
    explicit Sounds(World& world) : System(world, {Phase::Draw}) {}

    // After each frame: the most important ones, and those that have just ended, for a view that is behind.
    static constexpr size_t kMostVoices = 32;
    const std::vector<Voice>& GetVoices() const { return m_Voices; }

private:
    friend class AudioSource;
    struct Heard {
        AudioSource* m_Source;
        Voice m_Voice;
        int m_Priority;
        float m_Loudness;
    };
    struct Ending {
        Voice m_Voice;
        float m_Time;  // since the end
    };

    void Run(Phase phase) override;
    void FindEars(float seconds);
    Heard Listen(AudioSource& source, float seconds) const;
    void SilenceEchoes();
    void Advance(AudioSource& source, const Voice& voice, float seconds);
    void Choose();

    std::vector<Ref<AudioSource>> m_Playing;
    uint64_t m_LastRun = 0;
    Ref<AudioListener> m_Listener;
    Vec3 m_Ears, m_EarsMove;  // where they are, and their way in a second
    std::vector<Heard> m_Heard;
    std::vector<Ending> m_Endings;
    std::vector<Voice> m_Voices;
};

}  // namespace game
