#pragma once

#include <optional>

#include "engine/Routine.h"

namespace game {

// Leads the bar on its object to a value, in place of whatever else the object's routines do. A hidden one is
// there at once.
class SmoothSlider final : public Component {
public:
    static const ClassOf<SmoothSlider, Component> s_Class;

    void ToValue(float target, float duration);

private:
    void OnDisabled() override { Arrive(); }
    Routine SmoothValue(float target, float duration);
    void Arrive();

    std::optional<float> m_Target;  // while it moves
};

}  // namespace game
