#include "engine/Input.h"

#include <algorithm>
#include <utility>

namespace game {

Key KeyOf(std::string_view name) {
    if (name.size() == 1 && name[0] >= 'A' && name[0] <= 'Z')
        return static_cast<Key>(static_cast<int>(Key::A) + name[0] - 'A');
    constexpr std::string_view kNames[] = {
        "Space", "Enter", "KeypadEnter", "Escape", "Backspace", "Delete",  "Left", "Right", "Up",
        "Down",  "Home",  "End",         "Tab",    "Shift",     "Control", "F1",   "F2",    "F3",
        "F4",    "F5",    "F6",          "F7",     "F8",        "F9",      "F10",  "F11",   "F12"};
    for (size_t i = 0; i < std::size(kNames); ++i)
        if (name == kNames[i]) return static_cast<Key>(static_cast<size_t>(Key::Space) + i);
    return Key::None;
}

// While an input method composes, it has the keys too.
void Input::Press(Key key) {
    m_Coming.push_back({key, true});
    if (m_Composition.m_Text.empty()) m_ComingTyped.push_back({{}, key});
}

// Also what has just been pressed, and is not held before the next frame.
void Input::LoseFocus() {
    for (size_t i = 0; i < m_Held.size(); ++i) Release(static_cast<Key>(i));
    Add({Touch::Change::Cancel, 0, {}});
}

float Input::GetAxis(std::string_view name) const {
    const auto between = [](bool low, bool high) {
        return static_cast<float>(high) - static_cast<float>(low);
    };
    if (name == "Horizontal")
        return between(IsHeld(Key::A) || IsHeld(Key::Left), IsHeld(Key::D) || IsHeld(Key::Right));
    if (name == "Vertical")
        return between(IsHeld(Key::S) || IsHeld(Key::Down), IsHeld(Key::W) || IsHeld(Key::Up));
    return 0;
}

bool Input::IsTaken(const Touch& touch) {
    if (touch.m_Change == Touch::Change::Cancel) m_TakenFingers.clear();
    const auto finger = std::find(m_TakenFingers.begin(), m_TakenFingers.end(), touch.m_Finger);
    if (finger != m_TakenFingers.end()) {
        if (touch.m_Change == Touch::Change::Up) m_TakenFingers.erase(finger);
        return true;
    }
    const bool isTaken = touch.m_Change == Touch::Change::Down &&
                         std::any_of(m_TakenPlaces.begin(), m_TakenPlaces.end(),
                                     [&](const Rect& place) { return place.Holds(touch.m_At); });
    if (isTaken) m_TakenFingers.push_back(touch.m_Finger);
    return isTaken;
}

// A key that was pressed and let go between two frames still went down, and up.
void Input::BeginFrame() {
    m_Down.reset();
    m_Up.reset();
    for (const Change& change : std::exchange(m_Coming, {})) {
        const size_t key = Index(change.m_Key);
        if (m_Held[key] == change.m_Down) continue;
        m_Held[key] = change.m_Down;
        m_HasKeys |= change.m_Key != Key::Escape;
        (change.m_Down ? m_Down : m_Up).set(key);
    }
    m_Typed = std::exchange(m_ComingTyped, {});
    const bool wasTyping = std::exchange(m_Typing, std::exchange(m_TypingPlace, {}).has_value());
    if (m_Typing) {
        m_TypedKeys |= m_Down;
        m_Up = wasTyping ? Keys() : m_Held;  // whoever starts to type lets go of all the game's keys
    }
    m_Up &= ~m_TypedKeys;
    m_TypedKeys &= m_Held;
    m_AllTouches = std::exchange(m_ComingTouches, {});
    m_Touches.clear();
    for (const Touch& touch : m_AllTouches)
        if (!IsTaken(touch)) m_Touches.push_back(touch);
    m_TakenPlaces.clear();
}

}  // namespace game
