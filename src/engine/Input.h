#pragma once

#include <bitset>
#include <string>
#include <string_view>
#include <vector>

#include "base/Maths.h"

namespace game {

enum class Key : uint8_t {
    None,
    A,
    B,
    C,
    D,
    E,
    F,
    G,
    H,
    I,
    J,
    K,
    L,
    M,
    N,
    O,
    P,
    Q,
    R,
    S,
    T,
    U,
    V,
    W,
    X,
    Y,
    Z,
    Space,
    Enter,
    KeypadEnter,
    Escape,
    Backspace,
    Delete,
    Left,
    Right,
    Up,
    Down,
    Home,
    End,
    Tab,
    Shift,
    Control,
    F1,
    F2,
    F3,
    F4,
    F5,
    F6,
    F7,
    F8,
    F9,
    F10,
    F11,
    F12,
    Count,
};
Key KeyOf(std::string_view name);  // None when there is no such key

// A finger, or the mouse with its first button down, which is finger 0. Pixels from the window's bottom left.
struct Touch {
    enum class Change : uint8_t { Down, Move, Up, Cancel } m_Change;
    int m_Finger = 0;
    Vec2 m_At;
};

// Keys and fingers. The window tells of them at any time; what the game reads holds still for a whole frame.
class Input {
public:
    void Press(Key key) { m_Coming.push_back({key, true}); }
    void Release(Key key) { m_Coming.push_back({key, false}); }
    void Add(const Touch& touch) { m_ComingTouches.push_back(touch); }
    void Type(std::string_view text) { m_ComingText += text; }
    void LoseFocus();  // everything held is let go

    bool IsHeld(Key key) const { return !m_Typing && m_Held[Index(key)]; }
    bool WentDown(Key key) const { return !m_Typing && m_Down[Index(key)]; }
    bool WentUp(Key key) const { return !m_Typing && m_Up[Index(key)]; }
    float GetAxis(std::string_view name) const;  // "Horizontal": A, D; "Vertical": S, W
    bool IsAnyHeld() const { return m_Fingers > 0 || (!m_Typing && m_Held.any()); }
    const std::vector<Touch>& GetTouches() const { return m_Touches; }  // of this frame, in order

    // While a text field has the focus, keys are its own.
    void SetTyping(bool typing) { m_Typing = typing; }
    const std::string& GetText() const { return m_Text; }
    bool WentDownInText(Key key) const { return m_Down[Index(key)]; }

    void BeginFrame();

private:
    static size_t Index(Key key) { return static_cast<size_t>(key); }
    struct Change {
        Key m_Key;
        bool m_Down;
    };
    using Keys = std::bitset<static_cast<size_t>(Key::Count)>;

    std::vector<Change> m_Coming;
    std::vector<Touch> m_ComingTouches, m_Touches;
    std::string m_ComingText, m_Text;
    Keys m_Held, m_Down, m_Up;
    int m_Fingers = 0;
    bool m_Typing = false;
};

}  // namespace game
