#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/Log.h"
#include "common/StringUtil.h"

namespace game::CommonFunction {

// Strict: a piece that is no T throws, and so does an empty one. T is a whole number, a float or a text; of
// any other type there are no pieces.
template <class T>
std::vector<T> Split(std::string_view text, std::string_view separator) {
    constexpr bool isText = std::is_same_v<T, std::string>;
    std::vector<T> pieces;
    if constexpr (!isText && !std::is_same_v<T, int32_t> && !std::is_same_v<T, uint32_t> &&
                  !std::is_same_v<T, float>) {
        LogError("Split : type error");
        return pieces;
    }
    for (std::optional<std::string_view> rest = text; rest;) {
        const std::string_view piece = StringUtil::TakePiece(rest, separator);
        if constexpr (std::is_same_v<T, std::string>) pieces.emplace_back(piece);
        else pieces.push_back(StringUtil::Parse<T>(piece));
    }
    return pieces;
}

// Below 0 when a comes first, as no text does before an empty one.
int32_t CheckStringIsNew(std::optional<std::string_view> a, std::optional<std::string_view> b);
int32_t GetSingleBuildMaxLV(int32_t buildType);

}  // namespace game::CommonFunction

namespace game {
extern const ClassInfo kCommonFunction;  // for scripts
}  // namespace game
