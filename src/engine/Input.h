#pragma once

#include <bitset>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/Rect.h"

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

// A step of typing: letters, or a key that edits them.
struct Typed {
    std::string m_Text;
    Key m_Key = Key::None;
};

// What an input method is still working on: seen in the text, but not yet part of it.
struct Composition {
    std::string m_Text;
    int m_Cursor = 0;  // letters before it
};

// Where the next letter will appear, for the input method's own window.
struct TypingPlace {
    Vec2 m_Foot;  // in pixels from the window's bottom left
    float m_Height = 0;
    bool operator==(const TypingPlace&) const = default;
};

// Keys and fingers. The window tells of them at any time; what the game reads holds still for a whole frame.
class Input {
public:
    void Press(Key key);  // again and again while it is held, for who types
    void Release(Key key) { m_Coming.push_back({key, false}); }
    void Add(const Touch& touch) { m_ComingTouches.push_back(touch); }
    void Type(std::string_view text) { m_ComingTyped.push_back({std::string(text)}); }
    void Compose(std::string_view text, int cursor) { m_Composition = {std::string(text), cursor}; }
    void LoseFocus();  // everything held is let go

    bool IsHeld(Key key) const { return !m_Typing && m_Held[Index(key)]; }
    bool WentDown(Key key) const { return !m_Typing && m_Down[Index(key)]; }
    bool WentUp(Key key) const { return m_Up[Index(key)]; }
    float GetAxis(std::string_view name) const;  // "Horizontal": A, D; "Vertical": S, W; or the arrows
    bool HasKeys() const { return m_HasKeys; }   // somebody has pressed one that phones lack
    const std::vector<Touch>& GetTouches() const { return m_Touches; }  // of this frame, in order

    // Who lies above the game says in each frame where. Fingers that come down there are not the game's until
    // they are lifted.
    void TakeTouches(const Rect& where) { m_TakenPlaces.push_back(where); }
    const std::vector<Touch>& GetAllTouches() const { return m_AllTouches; }  // those too

    // Who takes what is typed says so in each frame; from the next one on, keys are no longer the game's.
    void TakeTyping(const TypingPlace& place) { m_TypingPlace = place; }
    const std::optional<TypingPlace>& GetTypingPlace() const { return m_TypingPlace; }
    const std::vector<Typed>& GetTyped() const { return m_Typed; }  // in this frame, in order
    const Composition& GetComposition() const { return m_Composition; }

    void BeginFrame();

private:
    bool IsTaken(const Touch& touch);
    static size_t Index(Key key) { return static_cast<size_t>(key); }
    struct Change {
        Key m_Key;
        bool m_Down;
    };
    using Keys = std::bitset<static_cast<size_t>(Key::Count)>;

    std::vector<Change> m_Coming;
    std::vector<Touch> m_ComingTouches, m_AllTouches, m_Touches;
    std::vector<Rect> m_TakenPlaces;
    std::vector<int> m_TakenFingers;
    std::vector<Typed> m_ComingTyped, m_Typed;
    Composition m_Composition;
    std::optional<TypingPlace> m_TypingPlace;
    Keys m_Held, m_Down, m_Up;
    Keys m_TypedKeys;  // went down while somebody typed: their end is not the game's either
    bool m_Typing = false, m_HasKeys = false;
};

}  // namespace game
