#include "common/SmoothSlider.h"

#include "engine/World.h"
#include "widget/Controls.h"

namespace game {

const ClassOf<SmoothSlider, Component> SmoothSlider::s_Class{"SmoothSlider"};

void SmoothSlider::ToValue(float target, float duration) {
    m_Moving.Stop();
    m_Moving = StartRoutine(SmoothValue(target, duration));
}

Routine SmoothSlider::SmoothValue(float target, float duration) {
    const float start = GetObject().Get<ProgressBar>()->GetValue();
    for (float elapsed = 0; elapsed < duration;) {
        elapsed += GetWorld().GetClock().m_FrameTime;
        GetObject().Get<ProgressBar>()->SetValue(Lerp(start, target, elapsed / duration));
        co_await EndOfFrame();
    }
    GetObject().Get<ProgressBar>()->SetValue(target);
}

}  // namespace game
