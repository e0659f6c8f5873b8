#pragma once

#include <string>
#include <vector>

namespace game {

class Object;

// One value that a clip of a text changes: an object's place, turn or size, or a component's field.
struct ClipTrack {
    std::string m_Path;       // of the object, from the player's; empty = the player's own
    std::string m_Component;  // "Sprite"; empty = the object itself
    std::string m_Field;      // "Alpha", or "position", "euler", "scale"
    std::string m_Where;      // "UI/Title.motion:12: Black/Sprite.Alpha", for the log
    struct Key {
        float m_Time;
        float m_Values[4];
    };
    std::vector<Key> m_Keys;  // by time, at least one

    // A curve that is at rest at its ends and turning points and never overshoots.
    void Get(float time, float* values) const;
    // Goes so far, from 0 to 1, from the present value to the clip's.
    void Show(Object& player, float time, float part) const;
};

}  // namespace game
