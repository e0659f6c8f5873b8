#include "common/StringUtil.h"

#include <charconv>
#include <limits>
#include <stdexcept>

#include "base/Text.h"
#include "common/NullTexts.h"
#include "core/Class.h"

namespace game::StringUtil {
namespace {

bool IsDigit(char letter) { return letter >= '0' && letter <= '9'; }

std::string_view Trim(std::string_view text) {
    constexpr std::string_view kBlanks = " \t\n\v\f\r";
    const size_t first = text.find_first_not_of(kBlanks);
    if (first == text.npos) return {};
    return text.substr(first, text.find_last_not_of(kBlanks) + 1 - first);
}

// A "+" is not known to std::from_chars.
std::string_view SkipPlus(std::string_view text) {
    if (text.size() > 1 && text[0] == '+' && text[1] != '-') text.remove_prefix(1);
    return text;
}

template <class T>
std::optional<T> Read(std::string_view text) {
    T number{};
    const char* last = text.data() + text.size();
    const auto [end, error] = std::from_chars(text.data(), last, number);
    if (error != std::errc() || end != last) return std::nullopt;
    return number;
}

// Between the digits before the point, commas group thousands.
std::string WithoutGroups(std::string_view text) {
    std::string plain;
    bool isWhole = true;
    for (const char letter : text) {
        isWhole = isWhole && (IsDigit(letter) || letter == ',' || letter == '-');
        if (letter != ',' || !isWhole || plain.empty() || !IsDigit(plain.back())) plain += letter;
    }
    return plain;
}

}  // namespace

template <class T>
std::optional<T> Find(std::string_view text) {
    text = SkipPlus(Trim(text));
    if constexpr (std::is_integral_v<T>) {
        return Read<T>(text);
    } else {
        if (text == "NaN") return std::numeric_limits<T>::quiet_NaN();
        if (text == "Infinity") return std::numeric_limits<T>::infinity();
        if (text == "-Infinity") return -std::numeric_limits<T>::infinity();
        const size_t first = text.starts_with('-');
        if (first >= text.size() || (!IsDigit(text[first]) && text[first] != '.')) return std::nullopt;
        if (text.find(',') == text.npos) return Read<T>(text);
        return Read<T>(WithoutGroups(text));
    }
}

template <class T>
T Parse(std::string_view text) {
    if (const std::optional<T> number = Find<T>(text)) return *number;
    throw std::invalid_argument("'" + std::string(text) + "' is not a number that fits here");
}

template std::optional<int16_t> Find(std::string_view);
template std::optional<int32_t> Find(std::string_view);
template std::optional<int64_t> Find(std::string_view);
template std::optional<uint32_t> Find(std::string_view);
template std::optional<uint64_t> Find(std::string_view);
template std::optional<float> Find(std::string_view);
template std::optional<double> Find(std::string_view);
template int32_t Parse(std::string_view);
template uint32_t Parse(std::string_view);
template float Parse(std::string_view);

int32_t ToInt(std::string_view text) { return Find<int32_t>(text).value_or(0); }
int64_t ToLong(std::string_view text) { return Find<int64_t>(text).value_or(0); }
int16_t ToShort(std::string_view text) { return Find<int16_t>(text).value_or(int16_t{0}); }
float ToFloat(std::string_view text) { return Find<float>(text).value_or(0.0f); }
double ToDouble(std::string_view text) { return Find<double>(text).value_or(0.0); }

std::string_view TakePiece(std::optional<std::string_view>& rest, std::string_view separator) {
    const std::string_view text = *rest;
    const size_t end = separator.empty() ? text.npos : text.find(separator);
    if (end == text.npos) rest.reset();
    else rest = text.substr(end + separator.size());
    return text.substr(0, end);
}

std::vector<std::string> Split(std::string_view text, std::string_view separator) {
    std::vector<std::string> pieces;
    for (std::optional<std::string_view> rest = text; rest;) pieces.emplace_back(TakePiece(rest, separator));
    return pieces;
}

std::vector<std::string> SplitRemoveEmpty(std::string_view text, std::string_view separator) {
    std::vector<std::string> pieces = Split(text, separator);
    std::erase(pieces, std::string());
    return pieces;
}

std::vector<int32_t> SplitToInt(std::string_view text, std::string_view separator) {
    std::vector<int32_t> numbers;
    for (std::optional<std::string_view> rest = text; rest;)
        if (const std::string_view piece = TakePiece(rest, separator); !piece.empty())
            numbers.push_back(Parse<int32_t>(piece));
    return numbers;
}

std::string Replace(std::string text, std::string_view old, std::string_view by) {
    if (old.empty()) return text;
    for (size_t at = text.find(old); at != text.npos; at = text.find(old, at + by.size()))
        text.replace(at, old.size(), by);
    return text;
}

bool Contains(std::string_view text, std::string_view value) { return text.find(value) != text.npos; }
bool StartsWith(std::string_view text, std::string_view value) { return text.starts_with(value); }

int32_t IndexOf(std::string_view text, std::string_view value) {
    const size_t at = text.find(value);
    return at == text.npos ? -1 : GetLength(text.substr(0, at));
}

std::string Remove(std::string_view text, int32_t first, int32_t count) {
    if (first < 0 || count < 0 || int64_t{first} + count > GetLength(text))
        throw std::out_of_range("there is no such part to remove");
    const auto start = static_cast<size_t>(first), end = start + static_cast<size_t>(count);
    return SliceUnits(text, 0, start) + SliceUnits(text, end, text.size());
}

int32_t GetLength(std::string_view text) { return static_cast<int32_t>(CountUnits(text)); }
bool IsNullOrEmpty(std::string_view text) { return text.empty(); }

}  // namespace game::StringUtil

namespace game {

const ClassInfo kStringUtil{"StringUtil",
                            nullptr,
                            {
                                Function("ToInt", NullIsEmpty<&StringUtil::ToInt>),
                                Function("ToLong", NullIsEmpty<&StringUtil::ToLong>),
                                Function("ToShort", NullIsEmpty<&StringUtil::ToShort>),
                                Function("ToFloat", NullIsEmpty<&StringUtil::ToFloat>),
                                Function("ToDouble", NullIsEmpty<&StringUtil::ToDouble>),
                                Function("Split", &StringUtil::Split),
                                Function("SplitRemoveEmpty", &StringUtil::SplitRemoveEmpty),
                                Function("SplitToInt", EmptyIsNone<&StringUtil::SplitToInt>),
                                Function("Replace", &StringUtil::Replace),
                                Function("Contains", &StringUtil::Contains),
                                Function("StartsWith", &StringUtil::StartsWith),
                                Function("IndexOf", &StringUtil::IndexOf),
                                Function("Remove", &StringUtil::Remove),
                                Function("GetLength", &StringUtil::GetLength),
                                Function("IsNullOrEmpty", NullIsEmpty<&StringUtil::IsNullOrEmpty>),
                            }};

}  // namespace game
