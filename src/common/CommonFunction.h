#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "common/StringUtil.h"

namespace game::CommonFunction {

// Strict: a piece that is no T throws, and so does an empty one. T is a whole number, a float or a text.
template <class T>
std::vector<T> Split(std::string_view text, std::string_view separator) {
    std::vector<T> pieces;
    for (std::optional<std::string_view> rest = text; rest;) {
        const std::string_view piece = StringUtil::TakePiece(rest, separator);
        if constexpr (std::is_same_v<T, std::string>) pieces.emplace_back(piece);
        else pieces.push_back(StringUtil::Parse<T>(piece));
    }
    return pieces;
}

int32_t CheckStringIsNew(std::string_view a, std::string_view b);  // below 0 when a comes first
int32_t GetSingleBuildMaxLV(int32_t buildType);

}  // namespace game::CommonFunction

namespace game {
extern const ClassInfo kCommonFunction;  // for scripts
}  // namespace game
