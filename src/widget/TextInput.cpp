#include "widget/TextInput.h"

#include <algorithm>

#include "base/Text.h"
#include "widget/Markup.h"
#include "widget/Root.h"
#include "widget/Screen.h"

namespace game {

const ClassOf<TextInput, Control> TextInput::s_Class{
    "TextInput",
    Field("Label", &TextInput::m_Label),
    Field("Hint", &TextInput::m_Hint),
    Field("Cursor", &TextInput::m_Cursor),
    Field("Room", &TextInput::m_Room),
    Field("MaxLetters", &TextInput::m_MaxLetters),
    Field("Stays", &TextInput::m_Stays),
    Property("Text", &TextInput::GetText, &TextInput::SetText),
    Property("Focused", &TextInput::IsFocused),
    SlotField("Submitted", &TextInput::m_Submitted),
    SlotField("Cancelled", &TextInput::m_Cancelled),
    Method("Focus", &TextInput::Focus),
    Method("Leave", &TextInput::Leave),
};

namespace {

constexpr std::string_view kComposed = "[ffcf7a]";  // what the input method still works on
constexpr double kBlink = 0.5;

std::u32string ToLetters(std::string_view text) {
    std::u32string letters;
    while (!text.empty())
        if (const char32_t letter = TakeLetter(text); letter >= ' ' && letter != 0x7f && letter != 0x200b)
            letters += letter;
    return letters;
}

std::string ToText(std::u32string_view letters) {
    std::string text;
    for (const char32_t letter : letters) AddLetter(text, letter);
    return text;
}

}  // namespace

std::string TextInput::GetText() const { return ToText(m_Text); }

void TextInput::SetText(const std::string& text) {
    m_Text.clear();
    m_At = m_First = 0;
    Insert(text);
    Show({});
}

bool TextInput::IsFocused() const { return GetWorld().Get<Screen>().GetFocus() == this; }
void TextInput::Focus() { GetWorld().Get<Screen>().SetFocus(this); }

void TextInput::Leave() {
    if (!IsFocused()) return;
    GetWorld().Get<Screen>().SetFocus(nullptr);
    Show({});
}

bool TextInput::StaysAt(const Object& touched) const {
    return m_Stays && touched.GetAbove<WidgetRoot>() == GetObject().GetAbove<WidgetRoot>();
}

void TextInput::OnDisabled() { Leave(); }

void TextInput::Insert(std::string_view text) {
    std::u32string letters = ToLetters(text);
    if (m_MaxLetters > 0)
        letters.resize(std::min(
            letters.size(),
            static_cast<size_t>(m_MaxLetters) - std::min(m_Text.size(), static_cast<size_t>(m_MaxLetters))));
    m_Text.insert(m_At, letters);
    m_At += letters.size();
}

void TextInput::Edit(Key key) {
    switch (key) {
        case Key::Left: m_At -= m_At > 0; break;
        case Key::Right: m_At += m_At < m_Text.size(); break;
        case Key::Home: m_At = 0; break;
        case Key::End: m_At = m_Text.size(); break;
        case Key::Delete:
            if (m_At < m_Text.size()) m_Text.erase(m_At, 1);
            break;
        case Key::Backspace:
            if (m_At > 0) m_Text.erase(--m_At, 1);
            break;
        case Key::Escape:
            Leave();
            m_Cancelled(*this);
            break;
        case Key::Enter:
        case Key::KeypadEnter: m_Submitted(*this); break;
        default: break;
    }
}

// A handler may end the field or give the focus away: then the rest of the frame's typing is lost with it.
void TextInput::OnUpdate() {
    const Ref<TextInput> self = this;
    const Input& input = GetWorld().GetInput();
    if (!IsFocused()) {
        if (m_Cursor && m_Cursor->IsActiveSelf()) Show({});
        return;
    }
    for (const Typed& typed : input.GetTyped()) {
        m_Changed = GetWorld().GetClock().m_RealTime;
        Insert(typed.m_Text);
        Edit(typed.m_Key);
        if (!self || !IsFocused()) return;
    }
    Show(input.GetComposition());
}

void TextInput::OnTouch(Object&, Vec2 at, bool) {
    if (!m_Label) return;
    Label& label = *m_Label;
    const float x = (PlaceIn(label.GetObject(), &GetObject()).Inverse() * at).x;
    size_t letter = 0;
    while (letter < label.GetLetterCount() &&
           (label.GetLetterStart(letter) + label.GetLetterStart(letter + 1)) / 2 < x)
        ++letter;
    m_At = std::min(m_First + letter, m_Text.size());
    m_Changed = GetWorld().GetClock().m_RealTime;
}

void TextInput::Show(const Composition& composition) {
    Label* label = m_Label;
    if (!label) return;
    const std::u32string composed = ToLetters(composition.m_Text);
    const size_t before = std::min(composed.size(), static_cast<size_t>(std::max(composition.m_Cursor, 0)));
    const size_t cursor = m_At + before, end = m_At + composed.size();
    const std::u32string all = m_Text.substr(0, m_At) + composed + m_Text.substr(m_At);
    std::vector<float> ends{0};  // of the letters, on one long line
    for (const char32_t letter : all) ends.push_back(ends.back() + label->MeasureLine(ToText({&letter, 1})));
    const auto width = [&](size_t from, size_t to) { return ends[to] - ends[from]; };

    m_First = std::min({m_First, cursor, all.size()});
    while (m_First < cursor && width(m_First, cursor) > m_Room) ++m_First;
    while (m_First > 0 && width(m_First - 1, all.size()) <= m_Room) --m_First;
    size_t last = cursor;
    while (last < all.size() && width(m_First, last + 1) <= m_Room) ++last;

    const auto part = [&](size_t from, size_t to) {
        from = std::clamp(from, m_First, last), to = std::clamp(to, m_First, last);
        return EscapeMarks(ToText(std::u32string_view(all).substr(from, to - from)));
    };
    std::string text = part(0, m_At);
    if (!composed.empty()) text += std::string(kComposed) + part(m_At, end) + "[-]";
    label->SetText(text + part(end, all.size()));
    if (Object* hint = m_Hint) hint->SetActive(all.empty());
    ShowCursor(*label, cursor - m_First, IsFocused());
}

void TextInput::ShowCursor(Label& label, size_t letter, bool isFocused) {
    const Vec2 at{label.GetLetterStart(letter), 0};
    if (Object* cursor = m_Cursor) {
        const double shown = GetWorld().GetClock().m_RealTime - m_Changed;
        cursor->SetActive(isFocused && std::fmod(shown, 2 * kBlink) < kBlink);
        const Vec2 place = PlaceIn(label.GetObject(), cursor->GetParent()) * at;
        cursor->SetLocalPosition({place.x, place.y, 0});
    }
    if (!isFocused) return;
    const float half = label.GetFontSize() / 2;
    const Place window = GetWorld().Get<Screen>().PlaceOf(label.GetObject());
    const Vec2 foot = window * Vec2{at.x, -half}, top = window * Vec2{at.x, half};
    GetWorld().GetInput().TakeTyping({foot, top.y - foot.y});
}

}  // namespace game
