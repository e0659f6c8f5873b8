#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

namespace game {

// What a loading screen's progress counts: a frame, or as many as a slow one has taken the place of.
inline int32_t CountSixtieths(float seconds) {
    return static_cast<int32_t>(std::clamp(std::round(seconds * 60), 1.0f, 10.0f));
}

}  // namespace game
