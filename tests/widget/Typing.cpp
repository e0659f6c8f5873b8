#include "widget/TextInput.h"
#include "widget/WidgetTest.h"

namespace game {
namespace {

struct Typing : WidgetTest {
    Object& m_Root = Show(
        "  - name: Field\n"
        "    components:\n"
        "      - BoxCollider: {Size: [300, 90, 0]}\n"
        "      - TextInput: {Label: Text, Hint: Hint, Cursor: Cursor, Room: 200, MaxLetters: 40}\n"
        "    children:\n"
        "      - {name: Text, position: [-100, 0, 0], components: [Label: {FontSize: 20, Pivot: Left}]}\n"
        "      - {name: Hint}\n"
        "      - {name: Cursor, active: false}\n");
    TextInput& m_Field = *m_Root.GetBelow<TextInput>();
    Label& m_Label = *m_Root.GetBelow<Label>();
    Input& m_Input = m_World.GetInput();

    void Press(std::initializer_list<Key> keys) {
        for (const Key key : keys) {
            m_Input.Press(key);
            m_Input.Release(key);
        }
        Step();
    }
};

TEST_F(Typing, KeysEditTheTextInTheirOrder) {
    Tap({640, 360});
    Step();
    m_Input.Type("ab\n你");
    m_Input.Press(Key::Backspace);
    m_Input.Type("c");
    Step();
    EXPECT_EQ(m_Field.GetText(), "abc") << "one line only";
    Press({Key::Left, Key::Left, Key::Backspace, Key::Home, Key::Backspace, Key::Left});
    m_Input.Type("好");
    Step();
    EXPECT_EQ(m_Field.GetText(), "好bc");
    Press({Key::Delete, Key::End, Key::Delete, Key::Right});
    m_Input.Type("[b]");
    Step();
    EXPECT_EQ(m_Field.GetText(), "好c[b]");
    EXPECT_EQ(m_Label.GetLetterCount(), 5u) << "marks are shown as they were typed";
    m_Input.Type(std::string(100, 'x'));
    Step();
    EXPECT_EQ(m_Field.GetText().size(), 7u + 35) << "full";
}

TEST_F(Typing, TheGameHasNoKeysMeanwhile) {
    m_Input.Type("lost");
    m_Input.Press(Key::A);
    Step();
    EXPECT_TRUE(m_Input.IsHeld(Key::A));
    EXPECT_EQ(m_Field.GetText(), "");
    Tap({640, 360});
    Step();
    EXPECT_TRUE(m_Input.GetTypingPlace());
    Step();
    EXPECT_TRUE(m_Input.WentUp(Key::A)) << "or he who runs would run on";
    EXPECT_FALSE(m_Input.IsHeld(Key::A));
    Step();
    EXPECT_FALSE(m_Input.WentUp(Key::A));
    EXPECT_TRUE(m_Root.Find("Cursor")->IsActive());
    Press({Key::Escape});
    EXPECT_FALSE(m_Input.WentDown(Key::Escape));
    EXPECT_FALSE(m_Field.IsFocused() || m_Input.GetTypingPlace() || m_Root.Find("Cursor")->IsActive());
    Step();
    EXPECT_TRUE(m_Input.IsHeld(Key::A));

    m_Field.Focus();
    Tap({640, 20});
    EXPECT_FALSE(m_Field.IsFocused()) << "a touch elsewhere";
    m_Field.Focus();
    Step();
    m_Input.Press(Key::KeypadEnter);
    Step();
    m_Field.GetObject().SetActive(false);
    EXPECT_FALSE(m_Field.IsFocused());
    Step();
    m_Input.Release(Key::KeypadEnter);
    Step();
    EXPECT_FALSE(m_Input.WentUp(Key::KeypadEnter)) << "it ended the text and is nobody else's";
}

// What an input method composes is seen at once, and its own window stands at the cursor.
TEST_F(Typing, AnInputMethodComposesWithinTheText) {
    m_Field.SetText("ab");
    m_Field.Focus();
    Press({Key::Left});
    m_Input.Compose("nihao", 2);
    m_Input.Press(Key::Backspace);  // the input method's
    Step();
    EXPECT_EQ(m_Field.GetText(), "ab");
    EXPECT_EQ(m_Label.GetLetterCount(), 7u);
    const TypingPlace place = *m_Input.GetTypingPlace();
    EXPECT_NEAR(place.m_Foot.x, 540 + m_Label.MeasureLine("ani"), 0.1f);
    EXPECT_NEAR(place.m_Foot.y, 350, 0.1f);
    EXPECT_NEAR(place.m_Height, 20, 0.1f);
    m_Input.Compose("", 0);
    m_Input.Type("你好");
    Step();
    EXPECT_EQ(m_Field.GetText(), "a你好b");
    EXPECT_EQ(m_Label.GetText(), "a你好b");
}

TEST_F(Typing, ALongTextIsSeenAroundTheCursor) {
    m_Field.SetText("0123456789 and then very much more");
    const auto check = [&](const char* part) {
        EXPECT_LE(m_Label.GetPrintedSize().x, 200);
        EXPECT_NE(m_Label.GetText().find(part), std::string::npos) << m_Label.GetText();
    };
    check("more");
    m_Field.Focus();
    Press({Key::Home});
    check("0123");
    Tap({540 + m_Label.MeasureLine("01") + 2, 360});
    m_Input.Type("x");
    Step();
    check("01x2");
    m_Field.SetText("ab");
    EXPECT_EQ(m_Label.GetText(), "ab");
}

}  // namespace
}  // namespace game
