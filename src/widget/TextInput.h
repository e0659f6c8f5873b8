#pragma once

#include "engine/Input.h"
#include "engine/Slot.h"
#include "widget/Button.h"
#include "widget/Label.h"

namespace game {

// One line that is typed into, with the keyboard or an input method. A touch gives it the focus; one
// elsewhere takes it. When the text is longer than the room for it, the part around the cursor is seen.
//     - TextInput: {Label: Text, Hint: Hint, Cursor: Cursor, Room: 300, Submitted: Chat.OnSend}
class TextInput : public Control {
public:
    static const ClassOf<TextInput, Control> s_Class;

    std::string GetText() const;
    void SetText(const std::string& text);  // without its line breaks; the cursor goes behind it
    bool IsFocused() const;
    void Focus();
    void Leave();
    bool StaysAt(const Object& touched) const;

    Slot<TextInput&> m_Submitted;  // Enter
    Slot<TextInput&> m_Cancelled;  // Escape, which also takes the focus

private:
    void OnCreated() override { Show({}); }
    void OnDisabled() override;
    void OnUpdate() override;
    void OnTouch(Object& part, Vec2 at, bool begins) override;

    void Insert(std::string_view text);
    void Edit(Key key);
    void Show(const Composition& composition);
    void ShowCursor(Label& label, size_t letter, bool isFocused);

    Ref<Label> m_Label;
    Ref<Object> m_Hint;    // seen while there is no text
    Ref<Object> m_Cursor;  // seen while it has the focus
    float m_Room = 200;    // for the text
    int m_MaxLetters = 0;  // 0 = no limit
    bool m_Stays = false;  // a touch on the rest of its screen leaves it the focus

    std::u32string m_Text;
    size_t m_At = 0;     // letters before the cursor
    size_t m_First = 0;  // the first one that is seen
    double m_Changed = 0;
};

}  // namespace game
