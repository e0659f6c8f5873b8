#pragma once

#include "engine/Object.h"
#include "engine/Routine.h"
#include "engine/motion/Animation.h"

namespace game {

// Something over the fight that a clip moves and that hides itself later: a black screen, "Go", the combo.
class TipAnimation final : public Component {
public:
    static const ClassOf<TipAnimation, Component> s_Class;

    // These end a closing under way.
    Animation& Show();                  // with no clip playing
    void Play(const std::string& clip)  // from its start
    {
        Show().Play(clip);
    }
    void PlayDefault() { Show().PlayDefault(); }
    void CloseLater(float seconds);  // of game time; at once for 0

    void Close();

private:
    Routine CloseAfter(float seconds);

    RoutineRef m_Closing;
};

}  // namespace game
