#pragma once

#include <array>
#include <cstddef>
#include <string_view>

namespace game {

// The numbers that a row's text must hold, such as AREA_FORM "2|60|2|0". One that is missing or no number is
// 0, and the log names the text once.
//     const auto [low, high] = ReadNumbers<2>(row.LAUNCH_MOVE_PARAM);
void ReadNumbers(std::string_view text, std::string_view separator, float* numbers, size_t count);

template <size_t N>
std::array<float, N> ReadNumbers(std::string_view text, std::string_view separator = "|") {
    std::array<float, N> numbers{};
    ReadNumbers(text, separator, numbers.data(), N);
    return numbers;
}

}  // namespace game
