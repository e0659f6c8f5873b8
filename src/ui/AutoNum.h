#pragma once

#include "engine/Tweens.h"
#include "widget/Label.h"

namespace game {

// Lets the label beside it count from one number to another, one run after the other.
class AutoNum : public Component {
public:
    static const ClassOf<AutoNum, Component> s_Class;

    void SetAutoValue(float from, float to, float duration);
    static void DoNumber(Object& object, float from, float to, float duration);

private:
    void OnUpdate() override;

    NumberRun mScoreSequence;
};

}  // namespace game
