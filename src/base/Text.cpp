#include "base/Text.h"

#include <charconv>
#include <cmath>

namespace game {
namespace {

template <class T>
std::string Write(T number) {
    char text[64];
    const bool plain = number == 0 || (std::abs(number) >= T(1e-5) && std::abs(number) < T(1e15));
    const auto end = plain ? std::to_chars(text, text + sizeof text, number, std::chars_format::fixed)
                           : std::to_chars(text, text + sizeof text, number);
    return {text, end.ptr};
}

size_t UnitsOf(char32_t letter) { return letter > 0xFFFF ? 2 : 1; }

}  // namespace

std::string NumberToText(float number) { return Write(number); }
std::string NumberToText(double number) { return Write(number); }

std::optional<double> TextToNumber(std::string_view text) {
    double number = 0;
    const char* last = text.data() + text.size();
    const char* first = text.data() + (text.size() > 1 && text[0] == '+' && text[1] != '-' ? 1 : 0);
    const auto [end, error] = std::from_chars(first, last, number);
    if (error != std::errc() || end != last) return std::nullopt;
    return number;
}

std::optional<Color> TextToColor(std::string_view text) {
    if ((text.size() != 7 && text.size() != 9) || text[0] != '#') return std::nullopt;
    uint32_t digits = 0;
    const char* last = text.data() + text.size();
    const auto [end, error] = std::from_chars(text.data() + 1, last, digits, 16);
    if (error != std::errc() || end != last) return std::nullopt;
    if (text.size() == 7) digits = digits << 8 | 0xff;
    const auto part = [digits](int shift) { return static_cast<float>(digits >> shift & 0xff) / 255; };
    return Color{part(24), part(16), part(8), part(0)};
}

std::string BytesToDigits(std::string_view bytes) {
    std::string digits;
    for (const char byte : bytes) {
        digits += "0123456789abcdef"[byte >> 4 & 15];
        digits += "0123456789abcdef"[byte & 15];
    }
    return digits;
}

size_t CountUnits(std::string_view text) {
    size_t count = 0;
    while (!text.empty()) count += UnitsOf(TakeLetter(text));
    return count;
}

std::string SliceUnits(std::string_view text, size_t first, size_t count) {
    std::string slice;
    const size_t end = count > std::string_view::npos - first ? std::string_view::npos : first + count;
    for (size_t at = 0; !text.empty() && at < end;) {
        const char32_t letter = TakeLetter(text);
        if (at >= first) AddLetter(slice, letter);
        at += UnitsOf(letter);
    }
    return slice;
}

char32_t TakeLetter(std::string_view& text) {
    constexpr char32_t kDamaged = 0xFFFD;
    const auto byte = [&](size_t i) { return static_cast<unsigned char>(text[i]); };
    const unsigned char first = byte(0);
    const size_t length = first < 0x80       ? 1
                          : first >> 5 == 6  ? 2
                          : first >> 4 == 14 ? 3
                          : first >> 3 == 30 ? 4
                                             : 0;
    char32_t letter = length == 1 ? first : first & (0x7F >> length);
    size_t read = 1;
    while (read < length && read < text.size() && byte(read) >> 6 == 2)
        letter = letter << 6 | (byte(read++) & 0x3F);
    constexpr char32_t kLeast[] = {0, 0, 0x80, 0x800, 0x10000};
    const bool whole = length && read == length && letter >= kLeast[length] && letter <= 0x10FFFF &&
                       (letter < 0xD800 || letter > 0xDFFF);
    text.remove_prefix(read);
    return whole ? letter : kDamaged;
}

void AddLetter(std::string& text, char32_t letter) {
    const auto add = [&](char32_t bits) { text += static_cast<char>(bits); };
    if (letter < 0x80) return add(letter);
    if (letter < 0x800) {
        add(0xC0 | letter >> 6);
    } else {
        if (letter < 0x10000) {
            add(0xE0 | letter >> 12);
        } else {
            add(0xF0 | letter >> 18);
            add(0x80 | (letter >> 12 & 0x3F));
        }
        add(0x80 | (letter >> 6 & 0x3F));
    }
    add(0x80 | (letter & 0x3F));
}

std::string MendText(std::string_view bytes) {
    std::string text;
    text.reserve(bytes.size());
    while (!bytes.empty()) AddLetter(text, TakeLetter(bytes));
    return text;
}

}  // namespace game
