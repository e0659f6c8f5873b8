#pragma once

#include <cstdint>
#include <future>

#include "engine/sound/VoiceMixer.h"

namespace game {

class World;

// Plays what the world's sources play on the computer's sound device. Without one it is silent. One that has
// stopped, as when the sound service starts anew, is opened again.
class Speaker {
public:
    Speaker();
    ~Speaker();
    Speaker(const Speaker&) = delete;
    Speaker& operator=(const Speaker&) = delete;

    void Update(World& world);  // after each frame

private:
    void Open();
    static void Fill(void* self, uint8_t* bytes, int size);  // on the device's thread

    uint32_t m_Device = 0;  // 0: none
    bool m_HadDevice = false;
    double m_NextTry = 0;
    std::future<void> m_Reopening;  // until it is over, the device is not ours
    std::vector<Voice> m_Voices;
    VoiceMixer m_Mixer;
};

}  // namespace game
