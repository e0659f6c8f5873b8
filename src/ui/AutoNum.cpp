#include "ui/AutoNum.h"

namespace game {

const ClassOf<AutoNum, Component> AutoNum::s_Class{
    "AutoNum",
    Method("SetAutoValue", &AutoNum::SetAutoValue),
    Function("DoNumber", &AutoNum::DoNumber),
};

void AutoNum::SetAutoValue(float from, float to, float duration) { mScoreSequence.Add(from, to, duration); }

void AutoNum::DoNumber(Object& object, float from, float to, float duration) {
    object.GetOrAdd<AutoNum>().SetAutoValue(from, to, duration);
}

void AutoNum::OnUpdate() {
    if (!mScoreSequence.IsRunning()) return;
    const float value = mScoreSequence.Advance(GetWorld().GetClock().m_FrameTime);
    if (const Ptr<Label> label = GetObject().Get<Label>())
        label->SetText(std::to_string(Truncate<int64_t>(std::floor(value))));
}

}  // namespace game
