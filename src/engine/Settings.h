#pragma once

// The limits of the whole engine. What a single movement or blow feels like stands beside its code.

namespace game::settings {

inline constexpr float kPhysicsStep = 0.02f;    // seconds of game time
inline constexpr float kLongestFrame = 0.1f;    // seconds of game time; a slower machine slows the game down
inline constexpr float kStepHeight = 0.3f;      // a character climbs it without a jump
inline constexpr float kWalkerHeight = 1.8f;    // the headroom that paths need
inline constexpr float kSteepestSlope = 45;     // degrees that a character climbs
inline constexpr float kInterfaceHeight = 720;  // design pixels from the screen's bottom to its top

}  // namespace game::settings
