#pragma once

#include <span>
#include <string>
#include <vector>

#include "core/Value.h"

// The lists that table rows carry as text, such as "101|102" or "10&3|20&5", and small tools that the game
// and its scripts share. An empty text is an empty list, nil for scripts. Further tools stand beside what
// they work on, in the same namespace; OtherTool.cpp names them all to the scripts.
namespace game::OtherTool {

std::vector<int32_t> SplitToInt(std::string_view text, std::string_view separator);  // a bad piece is 0

// A piece that is no number throws, and so does an empty one.
std::vector<uint32_t> SplitToUInt(std::string_view text, std::string_view separator);
std::vector<float> SplitToFloat(std::string_view text, std::string_view separator);
std::vector<int32_t> SplitToIntList(std::string_view text, std::string_view separator);
std::vector<float> SplitTofloatList(std::string_view text, std::string_view separator);
std::vector<std::vector<float>> SplitToFloatArrayList(std::string_view text, std::string_view first,
                                                      std::string_view second);

std::vector<std::string> SplitToString(std::string_view text, std::string_view separator);
std::vector<std::string> SplitToStringList(std::string_view text);  // at "|"
std::vector<std::vector<std::string>> SplitToStringArrayList(std::string_view text, std::string_view first,
                                                             std::string_view second);
Vec3 SplitToVector3(std::string_view text, std::string_view separator);  // zero with fewer than three pieces

bool IsInStringList(int32_t value, std::string_view range);  // "from|to", both included
// How many of the ascending thresholds, the first numbers of the groups, lie below the value.
int32_t GetIndexInList(float value, std::string_view range, std::string_view first, std::string_view second);

std::string GetNumberString(int32_t number);
std::string GetTimeToMinutesAndSeconds(int32_t seconds);  // "02:05"; whole hours are dropped
std::string GetTimeToHourAndMinutesAndSeconds(int32_t seconds);
std::string GetTimeToHourAndMinutes(int32_t seconds);
std::string GetNowTickTime();  // local time, in ticks of 100 ns since the year 1

std::string GetFormatStringText(std::string_view text, std::span<const std::string> values);  // %s1, %s2 ...
std::string GetStringTextInVertical(std::string_view text);                              // a letter a line
std::string ConvertColorToWidgetColor(const Color& color);                               // "[RRGGBBAA]"
std::string ConvertColorToWidgetColor(float red, float green, float blue, float alpha);  // up to 255
std::string ConvertByteValueToX(int32_t value);
std::string ConvertBitToX(int32_t value);
std::string GetIPAdressFormInt(uint32_t address);  // its lowest byte first

int64_t GuidToInt64();                          // a new one each time, never negative
double Round(double value, int32_t decimals);   // halves go to the even neighbour
int32_t GetBit(int32_t value, int32_t number);  // bits count from 1 to 32
int32_t SetBit(int32_t value, int32_t number, int32_t bit);
int32_t RandomIntRange(int32_t from, int32_t to);  // below `to`

float GetBallSliderRealRatio(float ratio);  // how high a ball is filled to show this part of its area
float GetCircleRatioByAngle(float angle, float ratio);

}  // namespace game::OtherTool

namespace game {
extern const ClassInfo kOtherTool;  // for scripts
}  // namespace game
