#pragma once

namespace game {

// One of the player's options: its key in the preferences, and what holds until he has chosen.
struct Option {
    const char* m_Key;
    float m_Normal;
};

}  // namespace game
