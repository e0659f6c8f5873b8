#pragma once

#include <cstdint>

#include "engine/sound/VoiceMixer.h"

namespace game {

class World;

// Plays what the world's sources play on the computer's sound device. Without one it is silent.
class Speaker {
public:
    Speaker();
    ~Speaker();
    Speaker(const Speaker&) = delete;
    Speaker& operator=(const Speaker&) = delete;

    void Update(World& world);  // after each frame

private:
    static void Fill(void* self, uint8_t* bytes, int size);  // on the device's thread

    uint32_t m_Device = 0;  // 0: none
    std::vector<Voice> m_Voices;
    VoiceMixer m_Mixer;
};

}  // namespace game
