#include "EffectTest.h"
#include "base/Log.h"
#include "engine/picture/Light.h"
#include "engine/picture/ParticleSystem.h"
#include "engine/picture/Trail.h"

namespace game {
namespace {

struct EffectComponents : EffectTest {
    Object& Add(const std::string& text) {
        return m_World.ReadTemplate(text, "test")->Copy(m_World.GetRoot());
    }
};

TEST_F(EffectComponents, ScaleParticlesAndTrails) {
    Object& object =
        Add("components: [ParticleScaler: {particleScale: 0}, ParticleSystem: {StartSize: 0.5, StartSpeed: "
            "3, Uneven: 0.5}, Trail]");
    const ParticleSystem& particles = *object.Get<ParticleSystem>();
    Component& scaler = *object.GetNamed("ParticleScaler");
    const auto scale = [&](float to) {
        scaler.GetClass()->Find("particleScale")->Set(&scaler, to);
        Step();
    };
    scale(2);
    EXPECT_FLOAT_EQ(particles.m_StartSize, 1);
    EXPECT_FLOAT_EQ(particles.m_StartSpeed, 6);
    EXPECT_FLOAT_EQ(object.Get<Trail>()->m_StartWidth, 0.6f);
    EXPECT_EQ(object.GetScale(), (Vec3{2, 2, 2}));
    EXPECT_EQ(particles.m_Uneven, 0) << "all are the same";
    scale(-1);
    EXPECT_FLOAT_EQ(particles.m_StartSize, 1);
    scale(1);
    EXPECT_FLOAT_EQ(particles.m_StartSize, 0.5f);

    // The asset's own scale counts as applied, whatever its object has.
    Object& large = Add("components: [ParticleScaler: {particleScale: 2}, ParticleSystem: {StartSize: 0.5}]");
    Component& its = *large.GetNamed("ParticleScaler");
    its.GetClass()->Find("particleScale")->Set(&its, 4.0f);
    Step();
    EXPECT_FLOAT_EQ(large.Get<ParticleSystem>()->m_StartSize, 1) << "twice as large";
}

TEST_F(EffectComponents, KeepTheirPaceInSlowMotion) {
    const Object& own = Add("components: [ParticleSystem: {Lifetime: 1}, ParticleIgnoreTime]");
    const Object& other = Add("components: [ParticleSystem: {Lifetime: 1}]");
    Step();
    m_World.SetSpeed(0);
    Step(1.2f);
    EXPECT_EQ(own.Get<ParticleSystem>()->GetCount(), 0u);
    EXPECT_EQ(other.Get<ParticleSystem>()->GetCount(), 1u);
}

TEST_F(EffectComponents, FlickerLikeFire) {
    const Object& lamp = Add("components: [Light, FireCtrl: {LightIntensityMin: 1, LightIntensityMax: 2}]");
    const Light& light = *lamp.Get<Light>();
    float low = 9, high = 0;
    Step(1);
    for (int i = 0; i < 60; ++i) {
        Step();
        low = std::min(low, light.m_Intensity);
        high = std::max(high, light.m_Intensity);
    }
    EXPECT_GT(high - low, 0.05f);
    EXPECT_LE(high, 2);
}

}  // namespace
}  // namespace game
