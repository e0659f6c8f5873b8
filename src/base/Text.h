#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "base/Maths.h"

// Numbers and letters in texts, the same in every language of the machine.

namespace game {

std::string NumberToText(float number);  // the shortest that reads back the same; no exponent below 1e15
std::string NumberToText(double number);
std::optional<double> TextToNumber(std::string_view text);  // the whole text must be a number
std::optional<Color> TextToColor(std::string_view text);    // "#rrggbb" or "#rrggbbaa"

std::string BytesToDigits(std::string_view bytes);  // hexadecimal ones, in small letters

// Texts are UTF-8, but scripts and tables count in 16-bit units, two for a rare letter.
size_t CountUnits(std::string_view text);
std::string SliceUnits(std::string_view text, size_t first, size_t count);

// Takes the next letter off a text; a damaged one reads as U+FFFD.
char32_t TakeLetter(std::string_view& text);
void AddLetter(std::string& text, char32_t letter);
std::string MendText(std::string_view bytes);  // all letters, damaged ones as U+FFFD

}  // namespace game
