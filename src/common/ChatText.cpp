#include "common/ChatText.h"

#include "base/Text.h"
#include "common/ObjectTools.h"
#include "common/StringUtil.h"
#include "widget/Label.h"
#include "widget/Markup.h"
#include "widget/Sprite.h"

namespace game {
namespace {

constexpr size_t kMarkerSize = 4;

// Breaks a text into lines, letter by letter, and finds a place for each emoticon.
class ChatLayout {
public:
    struct Emoticon {
        std::string m_Marker;
        float m_X;
        int m_Line;
    };

    ChatLayout(Label& label, std::string_view text, float lineWidth, bool hasMarks)
        : m_Label(label), m_Text(text), m_LineWidth(lineWidth), m_HasMarks(hasMarks) {}

    std::string Run(const std::string& spacer, int32_t size, int32_t highest) {
        while (m_At < m_Text.size()) {
            const int32_t number = FindNumber();
            if (number >= 1 && number <= highest) PlaceEmoticon(spacer, size);
            PassLetter();
        }
        return m_Lines + m_Text.substr(m_Start);
    }
    const std::vector<Emoticon>& GetEmoticons() const { return m_Emoticons; }

private:
    int32_t FindNumber() const {  // 0 when no marker begins here
        const std::string_view marker = std::string_view(m_Text).substr(m_At, kMarkerSize);
        if (marker.size() < kMarkerSize || marker.front() != '{' || marker.back() != '}') return 0;
        return StringUtil::ToInt(marker.substr(1, 2));
    }

    void PlaceEmoticon(const std::string& spacer, int32_t size) {
        const std::string marker = m_Text.substr(m_At, kMarkerSize);
        if (m_Width > m_LineWidth - static_cast<float>(size)) BreakLine();
        m_Emoticons.push_back({marker, m_Width + static_cast<float>(size / 2), m_Line});
        m_Text.replace(m_At, kMarkerSize, spacer);
    }

    void PassLetter() {
        if (const size_t mark = m_HasMarks ? GetMarkLength(m_Text, m_At) : 0) return void(m_At += mark);
        std::string_view rest = std::string_view(m_Text).substr(m_At);
        if (rest.empty()) return;
        if (rest.front() == '\n') return EndLine();
        TakeLetter(rest);
        const size_t size = m_Text.size() - rest.size() - m_At;
        const float width = m_Label.MeasureLine(m_Text.substr(m_At, size));
        if (m_Width + width > m_LineWidth) BreakLine();
        m_Width += width;
        m_At += size;
    }

    void EndLine() {  // where the text itself has one
        BreakLine();
        m_Start = ++m_At;
    }

    void BreakLine() {
        m_Lines += m_Text.substr(m_Start, m_At - m_Start) + "\n";
        m_Start = m_At;
        m_Width = 0;
        ++m_Line;
    }

    Label& m_Label;
    std::string m_Text;  // spacers take the place of the markers as it goes on
    float m_LineWidth;
    bool m_HasMarks;
    size_t m_At = 0, m_Start = 0;  // of the present line
    float m_Width = 0;
    int m_Line = 0;
    std::string m_Lines;  // the finished ones
    std::vector<Emoticon> m_Emoticons;
};

void Show(bool hasMarks, Label& label, std::string_view text, const std::string& spacer, int32_t emoticonSize,
          float offsetX, float offsetY, float lineHeight, float lineWidth, Object& emoticon,
          int32_t highest) {
    Object& object = label.GetObject();
    const std::vector<Object*> old = object.GetChildren();
    for (Object* child : old) child->Destroy();

    ChatLayout layout(label, text, lineWidth, hasMarks);
    label.SetText(layout.Run(spacer, emoticonSize, highest));
    for (const ChatLayout::Emoticon& placed : layout.GetEmoticons()) {
        Object& copy = *OtherTool::InstantSceneObject(&emoticon, object, "");
        copy.SetActive(true);  // the one to copy may be hidden
        copy.SetLocalPosition(
            {offsetX + placed.m_X, offsetY - (static_cast<float>(placed.m_Line) + 0.5f) * lineHeight, 0});
        Sprite& sprite = *copy.GetBelow<Sprite>();
        sprite.SetName(hasMarks ? placed.m_Marker.substr(1, 2) : placed.m_Marker);
        const auto size = static_cast<float>(emoticonSize);
        sprite.SetSize({size, size});
    }
}

}  // namespace

void OtherTool::ShowExChatContent(Label& label, std::string_view text, const std::string& spacer,
                                  int32_t emoticonSize, float offsetX, float offsetY, float lineHeight,
                                  float lineWidth, Object& emoticon, int32_t highest) {
    Show(false, label, text, spacer, emoticonSize, offsetX, offsetY, lineHeight, lineWidth, emoticon,
         highest);
}

void OtherTool::ShowChatContentWithExpr(Label& label, std::string_view text, const std::string& spacer,
                                        int32_t emoticonSize, float offsetX, float offsetY, float lineHeight,
                                        float lineWidth, Object& emoticon, int32_t highest) {
    Show(true, label, text, spacer, emoticonSize, offsetX, offsetY, lineHeight, lineWidth, emoticon, highest);
}

}  // namespace game
