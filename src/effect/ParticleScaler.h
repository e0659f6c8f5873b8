#pragma once

#include "engine/Object.h"

namespace game {

class ParticleSystem;

// Shows one effect in several sizes.
class ParticleScaler final : public Component {
public:
    static const ClassOf<ParticleScaler, Component> s_Class;

    void Excute();                // a new scale at once, instead of at the end of the frame
    void ClearParticleSystems();  // and trails

    float particleScale = 1;

private:
    void OnCreated() override;
    void OnLateUpdate() override { Excute(); }

    bool m_AlsoScaleGameobject = true;
    float m_PrevScale = 1;
};

// Particles that go by real time: they keep their pace in slow motion, and while the game stands still.
class ParticleIgnoreTime final : public Component {
public:
    static const ClassOf<ParticleIgnoreTime, Component> s_Class;

private:
    void OnStart() override;
    void OnUpdate() override;

    Ref<ParticleSystem> m_ParticleSystem;
};

}  // namespace game
