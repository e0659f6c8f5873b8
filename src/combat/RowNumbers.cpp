/*
 * Cuts a row's text at the separator and fills the caller's array with count numbers; pieces
 * beyond that count are ignored without a warning.
 */
#include "combat/RowNumbers.h"

#include <set>

#include "base/Log.h"
#include "common/StringUtil.h"

namespace game {

void ReadNumbers(std::string_view text, std::string_view separator, float* numbers, size_t count) {
    bool isWhole = true;
    std::optional<std::string_view> rest = text;
    for (size_t i = 0; i < count; ++i) {
        const std::optional<float> number =
            rest ? StringUtil::Find<float>(StringUtil::TakePiece(rest, separator)) : std::nullopt;
        isWhole = isWhole && number;
        numbers[i] = number.value_or(0);
    }
    if (isWhole) return;
    // Kept between calls and keyed by the text alone, so a row read again and again is logged
    // once.
    static std::set<std::string, std::less<>> told;
    if (told.emplace(text).second)
        LogWarning("\"" + std::string(text) + "\" in a table does not hold " + std::to_string(count) +
                   " numbers");
}

}  // namespace game
