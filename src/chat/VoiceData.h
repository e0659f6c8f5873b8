#pragma once

#include "engine/sound/AudioClip.h"

// Voice messages as they travel: 16-bit samples of one channel, the low byte first, in a GZIP file.
namespace game::VoiceData {

inline constexpr int kRate = 8'000;  // samples a second
inline constexpr int kLongestSeconds = 30;

std::string Pack(std::span<const float> samples);
std::optional<std::vector<float>> Unpack(std::string_view bytes);  // nothing when it is no such message

}  // namespace game::VoiceData
