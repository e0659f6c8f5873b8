#pragma once

#include <vector>

#include "art/motion/Player.h"

namespace art {

constexpr float FramesPerSecond = 60;

// The exact motion, hair and cloth included, from the first to the last moment.
std::vector<Frame> Bake(const Body& body, const Clip& clip);

// What a person notices first when a motion is wrong.
struct Faults {
    float slide = 0;  // way of standing feet per second of standing, in heads
    float worstSlide = 0;
    float seam = 0;  // jump where a loop begins again
    float sink = 0;  // depth under the floor
};
Faults Inspect(const Body& body, const Clip& clip, const std::vector<Frame>& frames);

}  // namespace art
