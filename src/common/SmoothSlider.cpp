#include "common/SmoothSlider.h"

#include "engine/World.h"
#include "widget/Controls.h"

namespace game {

const ClassOf<SmoothSlider, Component> SmoothSlider::s_Class{"SmoothSlider"};

void SmoothSlider::ToValue(float target, float duration) {
    for (Component* component : GetObject().GetComponents()) GetWorld().StopRoutines(*component);
    m_Target = target;
    if (GetObject().IsActive()) StartRoutine(SmoothValue(target, duration));
    else Arrive();
}

Routine SmoothSlider::SmoothValue(float target, float duration) {
    const float start = GetObject().Get<ProgressBar>()->GetValue();
    for (float elapsed = 0; elapsed < duration;) {
        elapsed += GetWorld().GetClock().m_FrameTime;
        GetObject().Get<ProgressBar>()->SetValue(Lerp(start, target, elapsed / duration));
        co_await EndOfFrame();
    }
    Arrive();
}

void SmoothSlider::Arrive() {
    const Ptr<ProgressBar> bar = GetObject().Get<ProgressBar>();
    if (const auto target = std::exchange(m_Target, std::nullopt); target && bar) bar->SetValue(*target);
}

}  // namespace game
