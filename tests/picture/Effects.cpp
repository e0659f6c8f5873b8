/*
 * Checks particle systems, trails and lines by stepping a world through short spans of time and
 * reading the meshes they build. Add makes a particle system from template text beneath one common
 * object, Pass lets time go by, and CentreOf turns a quad of the mesh back into a point that can
 * be compared with motion worked out by hand. Moving, turning or hiding the common object reaches
 * the effects under it.
 */
#include <gtest/gtest.h>

#include "engine/World.h"
#include "engine/picture/Classes.h"
#include "engine/picture/Line.h"
#include "engine/picture/ParticleSystem.h"
#include "engine/picture/SceneLook.h"
#include "engine/picture/Trail.h"

namespace game {
namespace {

struct Effects : testing::Test {
    World m_World{PictureClasses()};
    Object& m_Object = m_World.GetRoot().AddChild("Effect");

    ParticleSystem& Add(const std::string& fields) {
        const std::string text = "components: [ParticleSystem: {" + fields + "}]";
        return *m_World.ReadTemplate(text, "effect")->Copy(m_Object).Get<ParticleSystem>();
    }
    void Pass(float seconds) {
        // The bound lies half a step short, so that rounding in the sum cannot add a step:
        // Pass(0.11f) makes 11 steps.
        for (float time = 0; time < seconds - 0.005f; time += 0.01f) m_World.Step(0.01f);
    }
    static Vec3 CentreOf(const EffectRenderer& effect, size_t quad = 0) {
        // A quad has four corners, each weighing a quarter. Corners beyond the end of the mesh add
        // nothing.
        const std::vector<Mesh::Vertex>& corners = effect.GetMesh()->m_Vertices;
        Vec3 sum;
        for (size_t i = 0; i < 4 && quad * 4 + i < corners.size(); ++i)
            sum += corners[quad * 4 + i].m_Position * 0.25f;
        return sum;
    }
};

TEST_F(Effects, ParticlesComeFlyAndGo) {
    ParticleSystem& sparks = Add("Count: 4, Stagger: 0.2, Lifetime: 0.5, Direction: 90, StartSpeed: 4");
    Pass(0.11f);
    EXPECT_EQ(sparks.GetCount(), 3u);  // at 0, 0.05 and 0.1
    Pass(0.29f);
    EXPECT_EQ(sparks.GetCount(), 4u);
    // The speed falls evenly from 4 to 0 over the 0.5 seconds of life, so after 0.4 seconds the
    // way is 4 * 0.4 - 4 * 0.4 * 0.4 = 0.96.
    EXPECT_NEAR(CentreOf(sparks).x, 0.96f, 0.03f);  // slower and slower: 1 metre in all
    EXPECT_NEAR(CentreOf(sparks).y, 0, 1e-3f);
    // This brings the time to 0.8 seconds; the last particle, born at 0.15, is gone at 0.65.
    Pass(0.4f);
    EXPECT_EQ(sparks.GetCount(), 0u);
    EXPECT_FALSE(sparks.IsPlaying());

    // A pooled effect is shown again, and looks to the other side.
    m_Object.SetActive(false);
    m_Object.SetEuler({0, -90, 0});
    m_Object.SetActive(true);
    Pass(0.4f);
    EXPECT_NEAR(CentreOf(sparks).x, -0.96f, 0.03f);
}

TEST_F(Effects, GoByTheGamesTimeUnlessMovedByHand) {
    ParticleSystem& first = Add("Lifetime: 1");
    ParticleSystem& second = Add("Lifetime: 1");
    Pass(0.1f);
    m_World.SetSpeed(0);
    // Two seconds of steps at speed 0 must not age a particle that lives for one.
    Pass(2);
    EXPECT_EQ(first.GetCount(), 1u);
    // Moves this one system by two seconds while the game stands still; the second must not
    // notice.
    first.Simulate(2, true);
    EXPECT_EQ(first.GetCount(), 0u);
    EXPECT_EQ(second.GetCount(), 1u);
    m_World.SetSpeed(1);
    Pass(1);
    EXPECT_EQ(second.GetCount(), 0u);
    // Starts the system again after it has run out, and from here on it goes by the game's time
    // once more.
    first.Play();
    Pass(0.1f);
    EXPECT_EQ(first.GetCount(), 1u);
}

TEST_F(Effects, ForcesAndLimits) {
    m_World.GetRoot().Add<SceneLook>().m_Wind = {2, 0, 0};
    struct Case {
        const char* m_Fields;
        Vec3 m_After;  // one second
    };
    // After one second from rest an acceleration a has covered a / 2: gravity 4.9, the force of 2
    // gives 1, and half of the wind of 2 gives 0.5. A limit of 0 leaves its axis free, as the
    // second limit case shows. The steady one flies 2 * 1 without slowing down, and the orbit
    // makes a quarter turn at radius 1.
    const Case cases[] = {
        {"GravityModifier: 1", {0, -4.9f, 0}},
        {"VelocityOverLifetime: [1, 2, 3]", {1, 2, 3}},
        {"VelocityOverLifetime: [1, 2, 3], VelocityLimit: [0, 1, 0]", {1, 1, 3}},
        {"ForceOverLifetime: [0, 0, 2]", {0, 0, 1}},
        {"ExternalForces: 0.5", {0.5f, 0, 0}},
        {"IsSteady: true, StartSpeed: 2", {0, 2, 0}},
        {"Radius: 1, Tilt: 90, Orbit: 90", {1, 0, 0}},
    };
    for (const auto& [fields, after] : cases) {
        // Earlier systems stay in the world, but each is an object of its own and does not disturb
        // the next.
        ParticleSystem& system = Add(std::string("Lifetime: 9, ") + fields);
        Pass(1);
        EXPECT_LT(Distance(CentreOf(system), after), 0.1f) << fields;
    }
}

TEST_F(Effects, LeftBehindOnesStayAndKeepSomeSpeed) {
    ParticleSystem& stays = Add("Delay: 0.1, Lifetime: 9, Follows: false");
    ParticleSystem& drifts = Add("Delay: 0.1, Lifetime: 9, Follows: false, InheritVelocity: 0.5");
    ParticleSystem& follows = Add("Delay: 0.1, Lifetime: 9");
    // The object moves at 1 metre a second for 1.1 seconds and the particles are born at 0.1. One
    // stays at 0.1, one drifts at half speed to 0.1 + 0.5 = 0.6, and one goes along to 1.1.
    for (int i = 0; i < 110; ++i) {
        m_Object.Translate({0.01f, 0, 0});
        m_World.Step(0.01f);
    }
    EXPECT_NEAR(CentreOf(stays).x, 0.1f, 0.02f);
    EXPECT_NEAR(CentreOf(drifts).x, 0.6f, 0.03f);
    EXPECT_NEAR(CentreOf(follows).x, 1.1f, 0.02f);
}

TEST_F(Effects, ScaleWithTheObjectOrOnlyTheirPlaces) {
    ParticleSystem& all = Add("Lifetime: 0, StartSize: 0.5, Offset: [0, 1, 0]");
    ParticleSystem& places = Add("Lifetime: 0, StartSize: 0.5, Offset: [0, 1, 0], ScalesAll: false");
    m_Object.SetScale({2, 2, 2});
    places.m_StartSize = 1;
    Pass(0.02f);
    EXPECT_NEAR(CentreOf(places).y, 2, 1e-3f);
    // The normal carries half the size here: 0.5 * scale 2 / 2 = 0.5 for the first, and 1 / 2 =
    // 0.5 for the second, whose size ignores the scale while its offset does not.
    EXPECT_NEAR(std::abs(all.GetMesh()->m_Vertices[0].m_Normal.x), 0.5f, 1e-3f);
    EXPECT_NEAR(std::abs(places.GetMesh()->m_Vertices[0].m_Normal.x), 0.5f, 1e-3f);
}

// Extreme settings may look like anything, but must neither hang nor crash, nor let the number of
// particles grow past 1000.
TEST_F(Effects, WildNumbersEndNothing) {
    ParticleSystem& many = Add("Count: 2000000000, Loops: true, Lifetime: 1.0e-9, Duration: 1.0e-9");
    // 900 particles each 0.05 seconds, living for 100, would pile up without a limit.
    Add("Count: 900, Loops: true, Lifetime: 100, Duration: 0.05");
    ParticleSystem& wild = Add("Count: 3, Loops: true, Lifetime: 0.2");
    Trail& trail = m_Object.Add<Trail>();
    // Goes through the fields by reflection, so a float field added later is tried without a
    // change here.
    for (EffectRenderer* effect : {static_cast<EffectRenderer*>(&wild), static_cast<EffectRenderer*>(&trail)})
        for (const Member& member : effect->GetClass()->m_Members) {
            if (!member.IsWritable() || member.m_Type->m_Kind != Kind::Float) continue;
            const Value before = member.Get(effect);
            for (const float number : {std::nanf(""), 1e30f, -INFINITY, -1.0f}) {
                member.Set(effect, number);
                // Stopping and playing begins a new run under the wild number.
                wild.Stop();
                wild.Play();
                Pass(0.05f);
            }
            // Put back, so that one field at a time is wild and a failure can be traced to it.
            member.Set(effect, before);
        }
    EXPECT_LE(many.GetCount(), 1000u);
    EXPECT_LE(wild.GetCount(), 1000u);
}

TEST_F(Effects, TrailsAndLines) {
    Trail& trail = m_Object.Add<Trail>();
    // 0.1 metres in each 0.02 seconds is 5 metres a second; the object ends at x = 4.
    for (int i = 0; i < 40; ++i) {
        m_Object.Translate({0.1f, 0, 0});
        m_World.Step(0.02f);
    }
    // 0.3 seconds of the way, the newest end widest.
    EXPECT_NEAR(trail.GetMesh()->m_High.x, 4.15f, 0.02f);
    // The first vertex belongs to the oldest end: 0.3 seconds at 5 metres a second reach back at
    // most 1.5 metres from 4.
    EXPECT_NEAR(trail.GetMesh()->m_Vertices[0].m_Position.x, 2.7f, 0.15f);
    trail.Clear();
    m_World.Step(0.02f);
    EXPECT_TRUE(trail.GetMesh()->m_Vertices.empty());

    Line& line = m_Object.Add<Line>();
    line.SetPosition(0, {1, 2, 3});
    line.SetPosition(1, {4, 5, 6});
    line.SetPosition(2, {});
    m_World.Step(0.02f);
    // The first quad spans the first two points, so its centre is their middle, (1 + 4) / 2 = 2.5
    // and so on; setting position 2 must not move it.
    EXPECT_EQ(CentreOf(line), (Vec3{2.5f, 3.5f, 4.5f}));
}

}  // namespace
}  // namespace game
