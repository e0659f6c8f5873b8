#pragma once

#include "core/Class.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Numbers and pieces of the texts that tables and servers send. The same functions serve the scripts.
namespace game::StringUtil {

// A text that is no such number, or too great for it, reads as 0.
int32_t ToInt(std::string_view text);
int64_t ToLong(std::string_view text);
int16_t ToShort(std::string_view text);
float ToFloat(std::string_view text);  // also "1e3" and "1,000.5"
double ToDouble(std::string_view text);

// The same numbers where a bad text must not pass for 0: nothing, or std::invalid_argument.
template <class T>
std::optional<T> Find(std::string_view text);
template <class T>
T Parse(std::string_view text);

// Cuts at every separator and keeps empty pieces: one more than there are separators.
std::vector<std::string> Split(std::string_view text, std::string_view separator);
std::vector<std::string> SplitRemoveEmpty(std::string_view text, std::string_view separator);
// Empty pieces are dropped; one that is no number throws.
std::vector<int32_t> SplitToInt(std::string_view text, std::string_view separator);

// Takes the next piece off a text; nothing when there is no further one. For loops that keep no pieces:
//     for (std::optional<std::string_view> rest = text; rest;) Use(TakePiece(rest, "|"));
std::string_view TakePiece(std::optional<std::string_view>& rest, std::string_view separator);

// Places and lengths count 16-bit units.
std::string Replace(std::string text, std::string_view old, std::string_view by);
bool Contains(std::string_view text, std::string_view value);
bool StartsWith(std::string_view text, std::string_view value);
int32_t IndexOf(std::string_view text, std::string_view value);  // from 0; -1 when it is not there
std::string Remove(std::string_view text, int32_t first, int32_t count);
int32_t GetLength(std::string_view text);
bool IsNullOrEmpty(std::string_view text);

}  // namespace game::StringUtil

namespace game {
extern const ClassInfo kStringUtil;  // for scripts
}  // namespace game
