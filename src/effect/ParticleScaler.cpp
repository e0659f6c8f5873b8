/*
 * Scales the particles and trails below an object, and lets a particle system run on unscaled
 * time. Excute runs at every late update but acts just when particleScale differs from
 * m_PrevScale, the scale already worked into the values. ParticleIgnoreTime shares nothing with it
 * and steps its own system by hand.
 */
#include "effect/ParticleScaler.h"

#include "engine/World.h"
#include "engine/picture/ParticleSystem.h"
#include "engine/picture/Trail.h"

namespace game {

const ClassOf<ParticleScaler, Component> ParticleScaler::s_Class{
    "ParticleScaler",
    Field("particleScale", &ParticleScaler::particleScale),
    Field("alsoScaleGameobject", &ParticleScaler::m_AlsoScaleGameobject),
    Method("Excute", &ParticleScaler::Excute),
    Method("ClearParticleSystems", &ParticleScaler::ClearParticleSystems),
};
const ClassOf<ParticleIgnoreTime, Component> ParticleIgnoreTime::s_Class{"ParticleIgnoreTime"};

// Multiplies the values in place, so a factor given twice counts twice. The system starts again
// afterwards.
static void Scale(ParticleSystem& particles, float factor) {
    for (float* value : {&particles.m_StartSpeed, &particles.m_StartSize, &particles.m_GravityModifier,
                         &particles.m_InheritVelocity, &particles.m_ExternalForces})
        *value *= factor;
    for (Vec3* value :
         {&particles.m_VelocityLimit, &particles.m_VelocityOverLifetime, &particles.m_ForceOverLifetime})
        *value = *value * factor;
    for (Vec2* value : {&particles.m_ColorSpeeds, &particles.m_SizeSpeeds, &particles.m_RotationSpeeds})
        *value = *value * factor;
    particles.m_Uneven = 0;
    particles.Stop();
    particles.Play();
}

// The scale that the template brings counts as applied.
void ParticleScaler::OnCreated() { m_PrevScale = particleScale > 0 ? particleScale : 1; }

void ParticleScaler::Excute() {
    // Written as a negation so that NaN is turned away too. An unchanged scale must return here,
    // or the particles would start again every frame.
    if (particleScale == m_PrevScale || !(particleScale > 0)) return;
    // The values already hold the old scale: going from 2 to 3 multiplies them by 1.5, while the
    // object is given the full 3.
    const float factor = particleScale / m_PrevScale;
    if (m_AlsoScaleGameobject) GetObject().SetScale(Vec3{1, 1, 1} * particleScale);
    for (ParticleSystem* particles : GetObject().GetAllBelow<ParticleSystem>(false))
        Scale(*particles, factor);
    for (Trail* trail : GetObject().GetAllBelow<Trail>(false)) {
        trail->m_StartWidth *= factor;
        trail->m_EndWidth *= factor;
    }
    // Without this the next late update would apply the same factor again.
    m_PrevScale = particleScale;
}

void ParticleScaler::ClearParticleSystems() {
    for (ParticleSystem* particles : GetObject().GetAllBelow<ParticleSystem>()) particles->Clear();
    for (Trail* trail : GetObject().GetAllBelow<Trail>()) trail->Clear();
}

void ParticleIgnoreTime::OnStart() { m_ParticleSystem = GetObject().Get<ParticleSystem>(); }

void ParticleIgnoreTime::OnUpdate() {
    if (m_ParticleSystem) m_ParticleSystem->Simulate(GetWorld().GetClock().m_UnscaledFrameTime, true);
}

}  // namespace game
