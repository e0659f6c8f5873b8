#pragma once

#include <cstdint>
#include <optional>
#include <set>

namespace game {

// Which of somebody's buttons count as held; here they are but numbers. No press is lost: a tap counts until
// something has come of it or the next press comes, for a moment at most.
class Hands {
public:
    static constexpr double kTapLasts = 0.2;  // seconds from the press on

    void Press(int32_t button, double now) {
        m_Fingers.insert(button);
        m_Waiting = button;
        m_PressTime = now;
    }
    void Release(int32_t button, double now) {
        m_Fingers.erase(button);
        if (IsWaiting(button)) Update(now);
    }
    void Answer(int32_t button) {  // something has come of its press
        if (IsWaiting(button)) m_Waiting.reset();
    }
    void Ignore(int32_t button) {  // until it is pressed anew
        m_Fingers.erase(button);
        Answer(button);
    }
    void Update(double now) {  // at the end of each frame
        if (m_Waiting && !HasFinger(*m_Waiting) && !IsRecent(now)) m_Waiting.reset();
    }

    bool IsHeld(int32_t button) const { return HasFinger(button) || IsWaiting(button); }
    bool HasFinger(int32_t button) const { return m_Fingers.contains(button); }

    // The newest press waits until something has come of it.
    bool IsWaiting(int32_t button) const { return m_Waiting == button; }
    bool IsRecent(double now) const { return now - m_PressTime < kTapLasts; }

private:
    std::set<int32_t> m_Fingers;
    std::optional<int32_t> m_Waiting;
    double m_PressTime = 0;
};

}  // namespace game
