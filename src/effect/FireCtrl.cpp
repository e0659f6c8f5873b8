/*
 * Draws a random hold time, range and intensity, then moves the light on the same object toward
 * them frame by frame until the hold is over and new ones are drawn. OnStart finds the light and
 * makes the first draw, so OnUpdate has goals from its first call.
 */
#include "effect/FireCtrl.h"

#include "base/Random.h"
#include "engine/World.h"

namespace game {

const ClassOf<FireCtrl, Component> FireCtrl::s_Class{
    "FireCtrl",
    Field("LightBlinkTimeMin", &FireCtrl::m_LightBlinkTimeMin),
    Field("LightBlinkTimeMax", &FireCtrl::m_LightBlinkTimeMax),
    Field("LightRangeMin", &FireCtrl::m_LightRangeMin),
    Field("LightRangeMax", &FireCtrl::m_LightRangeMax),
    Field("LightIntensityMin", &FireCtrl::m_LightIntensityMin),
    Field("LightIntensityMax", &FireCtrl::m_LightIntensityMax),
};

void FireCtrl::OnStart() {
    m_Light = GetObject().Get<Light>();
    Draw();
}

void FireCtrl::Draw() {
    static Random s_Random;  // of its own, so that no fight depends on what is shown
    m_CurLightBlinkTime = s_Random.Float(m_LightBlinkTimeMin, m_LightBlinkTimeMax);
    m_CurLightRange = s_Random.Float(m_LightRangeMin, m_LightRangeMax);
    m_CurIntensity = s_Random.Float(m_LightIntensityMin, m_LightIntensityMax);
    m_CurNextResetLightTime = GetWorld().GetClock().m_GameTime + m_CurLightBlinkTime;
}

void FireCtrl::OnUpdate() {
    if (!m_Light) return;
    const Clock& clock = GetWorld().GetClock();
    if (clock.m_GameTime >= m_CurNextResetLightTime) return Draw();
    // A hold of 0.2 s and a frame of 0.02 s give 0.2 * 10 * 0.02 = 0.04 of what is left. The clamp
    // keeps a very long frame from overshooting the goal.
    const float part = Clamp(m_CurLightBlinkTime * 10 * clock.m_FrameTime, 0, 1);
    m_Light->m_Range = Lerp(m_Light->m_Range, m_CurLightRange, part);
    m_Light->m_Intensity = Lerp(m_Light->m_Intensity, m_CurIntensity, part);
}

}  // namespace game
