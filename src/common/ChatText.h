#pragma once

#include <string>

#include "engine/Object.h"

namespace game {

class Label;

namespace OtherTool {

// Lays out a chat line with emoticons, written as their two-digit number: "Well done {07}". `spacer` makes
// room for each, and a copy of `emoticon` stands there. Sizes and offsets are in the label's units.

// Marks are plain text here; the sprites are called "{07}".
void ShowExChatContent(Label& label, std::string_view text, const std::string& spacer, int32_t emoticonSize,
                       float offsetX, float offsetY, float lineHeight, float lineWidth, Object& emoticon,
                       int32_t highest);

// Marks such as "[ff0000]" take no room; the sprites are called "07".
void ShowChatContentWithExpr(Label& label, std::string_view text, const std::string& spacer,
                             int32_t emoticonSize, float offsetX, float offsetY, float lineHeight,
                             float lineWidth, Object& emoticon, int32_t highest);

}  // namespace OtherTool
}  // namespace game
