#pragma once

#include <string>
#include <vector>

#include "engine/Input.h"

namespace game {

// Keys and fingers by the clock, for runs without a player. Lines of a file, in design pixels from the top
// left:
//     0.5 press D
//     1.2 touch 0 152 568
//     1.4 move 0 190 560
//     2.0 lift 0
//     2.5 release D
class InputFile {
public:
    explicit InputFile(const std::string& text,
                       const std::string& name);  // throws on a line it does not know

    void Play(double seconds, Vec2 window, Input& input);  // all that is due by then

private:
    struct Step {
        double m_Time;
        Key m_Key = Key::None;
        bool m_Down = false;
        Touch m_Touch{};
    };
    std::vector<Step> m_Steps;
    size_t m_Next = 0;
};

}  // namespace game
