#pragma once

#include "engine/Routine.h"

namespace game {

// Leads the bar on its object to a value, one way at a time.
class SmoothSlider final : public Component {
public:
    static const ClassOf<SmoothSlider, Component> s_Class;

    void ToValue(float target, float duration);

private:
    Routine SmoothValue(float target, float duration);

    RoutineRef m_Moving;
};

}  // namespace game
