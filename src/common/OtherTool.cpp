#include "common/OtherTool.h"

#include <cmath>
#include <ctime>
#include <random>

#include "base/Random.h"
#include "base/Text.h"
#include "common/StringUtil.h"

namespace game::OtherTool {

static std::string TwoDigits(int32_t number) {
    number = std::abs(number);
    return {static_cast<char>('0' + number / 10 % 10), static_cast<char>('0' + number % 10)};
}

std::string GetNumberString(int32_t number) { return std::to_string(number); }

std::string GetTimeToMinutesAndSeconds(int32_t seconds) {
    return TwoDigits(seconds / 60 % 60) + ":" + TwoDigits(seconds % 60);
}

std::string GetTimeToHourAndMinutes(int32_t seconds) {
    return TwoDigits(seconds / 3600 % 24) + ":" + TwoDigits(seconds / 60 % 60);
}

std::string GetTimeToHourAndMinutesAndSeconds(int32_t seconds) {
    return GetTimeToHourAndMinutes(seconds) + ":" + TwoDigits(seconds % 60);
}

std::string GetNowTickTime() {
    constexpr int64_t kSecond = 10'000'000, kYear1970 = 621'355'968'000'000'000;
    timespec now;
    std::timespec_get(&now, TIME_UTC);
    tm local;
    localtime_r(&now.tv_sec, &local);
    return std::to_string(kYear1970 + (now.tv_sec + local.tm_gmtoff) * kSecond + now.tv_nsec / 100);
}

// Each placeholder is the longest number that has a value, and what is put in is not looked at again.
std::string GetFormatStringText(std::string_view text, std::span<const std::string> values) {
    std::string result;
    while (!text.empty()) {
        const size_t start = text.find("%s");
        result += text.substr(0, start);
        if (start == text.npos) break;
        text.remove_prefix(start);

        size_t number = 0, found = 0, length = 2;
        for (size_t i = 2; i < text.size() && text[i] >= '0' && text[i] <= '9'; ++i) {
            number = number * 10 + static_cast<size_t>(text[i] - '0');
            if (number == 0 || number > values.size()) break;
            found = number;
            length = i + 1;
        }
        if (found) result += StringUtil::Replace(values[found - 1], std::string_view("\0", 1), "");
        else result += text.substr(0, length);
        text.remove_prefix(length);
    }
    return result;
}

std::string GetStringTextInVertical(std::string_view text) {
    std::string result;
    while (!text.empty()) {
        if (!result.empty()) result += '\n';
        AddLetter(result, TakeLetter(text));
    }
    return result;
}

std::string ConvertColorToWidgetColor(const Color& color) {
    return ConvertColorToWidgetColor(color.r * 255, color.g * 255, color.b * 255, color.a * 255);
}

std::string ConvertColorToWidgetColor(float red, float green, float blue, float alpha) {
    std::string result = "[";
    for (const float part : {red, green, blue, alpha}) result += ConvertByteValueToX(Truncate(part));
    return result + "]";
}

std::string ConvertByteValueToX(int32_t value) {
    return ConvertBitToX(value / 16) + ConvertBitToX(value % 16);
}

std::string ConvertBitToX(int32_t value) {
    if (value < 10 || value > 15) return std::to_string(value);
    return std::string(1, static_cast<char>('A' + value - 10));
}

std::string GetIPAdressFormInt(uint32_t address) {
    std::string result = std::to_string(address & 255);
    for (int i = 1; i < 4; ++i) result += "." + std::to_string(address >> 8 * i & 255);
    return result;
}

int64_t GuidToInt64() {
    std::random_device random;
    const uint64_t bits = uint64_t{random()} << 32 | random();
    return static_cast<int64_t>((bits & 0x0fffffffffffffff) | 0x4000000000000000);  // of the random kind
}

double Round(double value, int32_t decimals) {
    const double scale = std::pow(10.0, decimals);
    return std::nearbyint(value * scale) / scale;
}

int32_t GetBit(int32_t value, int32_t number) {
    if (number < 1 || number > 32) return 0;
    return static_cast<uint32_t>(value) >> (number - 1) & 1;
}

int32_t SetBit(int32_t value, int32_t number, int32_t bit) {
    if (number < 1 || number > 32) return value;
    const uint32_t mask = uint32_t{1} << (number - 1);
    const auto bits = static_cast<uint32_t>(value);
    return static_cast<int32_t>(bit == 1 ? bits | mask : bits & ~mask);
}

int32_t RandomIntRange(int32_t from, int32_t to) { return GameRandom.Int(from, to); }

float GetBallSliderRealRatio(float ratio) {
    if (ratio <= 0 || ratio >= 1) return ratio;
    return ratio <= 0.5f ? std::sqrt(ratio / 2) : 1 - std::sqrt((1 - ratio) / 2);
}

float GetCircleRatioByAngle(float angle, float ratio) {
    const float part = angle / 360;
    return ratio <= 0.5f ? part * ratio + (1 - part) * 0.5f : part * (ratio - 0.5f) + 0.5f;
}

}  // namespace game::OtherTool
