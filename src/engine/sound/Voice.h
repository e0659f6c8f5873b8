#pragma once

#include <cstdint>
#include <memory>

#include "engine/sound/SampleData.h"

namespace game {

// What a view needs to make one source heard. It is plain data, so it may go to another thread.
struct Voice {
    uint64_t m_Run =
        0;  // a new number each time a source begins; a view keeps its own position while it lasts
    std::shared_ptr<const SampleData> m_Data;
    double m_Start = 0;  // seconds into the clip, for a view that meets it for the first time
    float m_Speed = 1;
    bool m_Looping = false;
    float m_Left = 1, m_Right = 1;              // volume of the clip's own sides
    float m_MiddleLeft = 0, m_MiddleRight = 0;  // of both together, as they come from a place in the world
};

}  // namespace game
