/*
 * Turns texts from tables, such as "10|20", into lists of numbers or strings, and answers range
 * questions about them. The number lists and the nested lists run through Cut, which takes one
 * piece after another and hands it to a reader; the functions differ mainly in that reader. An
 * empty text gives an empty list throughout.
 */
#include "common/OtherTool.h"
#include "common/StringUtil.h"

namespace game::OtherTool {
namespace {

template <class T, class F>
std::vector<T> Cut(std::string_view text, std::string_view separator, const F& read) {
    std::vector<T> pieces;
    // Without this, the loop would run once and read a piece from the empty text.
    if (text.empty()) return pieces;
    // The loop asks whether there is a rest, not whether it has characters: an empty rest is still
    // read as a piece.
    for (std::optional<std::string_view> rest = text; rest;)
        pieces.push_back(read(StringUtil::TakePiece(rest, separator)));
    return pieces;
}

}  // namespace

std::vector<int32_t> SplitToInt(std::string_view text, std::string_view separator) {
    return Cut<int32_t>(text, separator, StringUtil::ToInt);
}

std::vector<uint32_t> SplitToUInt(std::string_view text, std::string_view separator) {
    return Cut<uint32_t>(text, separator, StringUtil::Parse<uint32_t>);
}

std::vector<float> SplitToFloat(std::string_view text, std::string_view separator) {
    return Cut<float>(text, separator, StringUtil::Parse<float>);
}

std::vector<int32_t> SplitToIntList(std::string_view text, std::string_view separator) {
    return Cut<int32_t>(text, separator, StringUtil::Parse<int32_t>);
}

std::vector<float> SplitTofloatList(std::string_view text, std::string_view separator) {
    return SplitToFloat(text, separator);
}

std::vector<std::vector<float>> SplitToFloatArrayList(std::string_view text, std::string_view first,
                                                      std::string_view second) {
    return Cut<std::vector<float>>(text, first, [&](std::string_view group) {
        std::vector<float> numbers = SplitToFloat(group, second);
        // An empty group ends in an exception instead of an empty list, so each group returned
        // holds at least one number. GetIndexInList relies on that when it reads group[0].
        if (numbers.empty()) StringUtil::Parse<float>(group);  // throws
        return numbers;
    });
}

std::vector<std::string> SplitToString(std::string_view text, std::string_view separator) {
    return text.empty() ? std::vector<std::string>() : StringUtil::Split(text, separator);
}

std::vector<std::string> SplitToStringList(std::string_view text) { return SplitToString(text, "|"); }

std::vector<std::vector<std::string>> SplitToStringArrayList(std::string_view text, std::string_view first,
                                                             std::string_view second) {
    return Cut<std::vector<std::string>>(
        text, first, [&](std::string_view group) { return StringUtil::Split(group, second); });
}

// Needs three pieces: "1|2" gives the default vector, not one with the first two numbers filled
// in. Pieces after the third are ignored.
Vec3 SplitToVector3(std::string_view text, std::string_view separator) {
    float numbers[3] = {};
    std::optional<std::string_view> rest = text;
    for (float& number : numbers) {
        if (!rest) return {};
        number = StringUtil::ToFloat(StringUtil::TakePiece(rest, separator));
    }
    return {numbers[0], numbers[1], numbers[2]};
}

// Both ends belong to the range: "10|20" holds 10 and 20 but not 21. With fewer than two numbers
// nothing is in range, nor is anything if the larger end comes first.
bool IsInStringList(int32_t value, std::string_view range) {
    const std::vector<int32_t> ends = SplitToInt(range, "|");
    return ends.size() >= 2 && ends[0] <= value && value <= ends[1];
}

// Counts the groups before the first whose leading number reaches the value, so these numbers
// should ascend. For "10,1|20,2|30,3", 10 gives 0 and 15 gives 1. 35 gives 3, one past the last
// group, so check the result before using it as an index.
int32_t GetIndexInList(float value, std::string_view range, std::string_view first, std::string_view second) {
    int32_t index = 0;
    for (const std::vector<float>& group : SplitToFloatArrayList(range, first, second)) {
        if (group[0] >= value) break;
        ++index;
    }
    return index;
}

}  // namespace game::OtherTool
