/*
 * Fades the object's materials to kThin while SetAlpha keeps being called, and back to 1
 * afterwards. SetAlpha also switches the component on, and OnUpdate switches it off once it is
 * opaque again.
 */
#include "scene/look/SceneAlphaSetting.h"

#include "engine/World.h"

namespace game {
namespace {

constexpr float kThin = 0.3f;
constexpr float kRate = 7.5f;  // a second
constexpr float kRest = 0.5f;  // seconds after which it no longer looks

}  // namespace

const ClassOf<SceneAlphaSetting, Component> SceneAlphaSetting::s_Class{
    "SceneAlphaSetting",
    Method("SetAlpha", &SceneAlphaSetting::SetAlpha),
};

void SceneAlphaSetting::OnCreated() {
    if (const Ptr<Renderer> renderer = GetObject().Get<Renderer>()) m_Materials = renderer->GetMaterials();
}

void SceneAlphaSetting::SetAlpha() {
    m_AlphaTime = 0;
    SetEnabled(true);
}

void SceneAlphaSetting::OnUpdate() {
    const float seconds = GetWorld().GetClock().m_FrameTime;
    // The time is 0 only in the first update after SetAlpha, so one call thins for one frame. With
    // 0.02 seconds the part is 0.15, and alpha goes from 1 to 0.895.
    Apply(Lerp(m_Alpha, m_AlphaTime == 0 ? kThin : 1, seconds * kRate));
    m_AlphaTime += seconds;
    // Lerp only creeps up to 1, hence 0.99; OnDisabled then sets exactly 1.
    if (m_AlphaTime > kRest && m_Alpha >= 0.99f) SetEnabled(false);
}

void SceneAlphaSetting::Apply(float alpha) {
    m_Alpha = alpha;
    for (const Shared<Material>& material : m_Materials)
        if (material && material->HasProperty("_AlphaScale")) material->SetNumber("_AlphaScale", alpha);
}

}  // namespace game
