#include <gtest/gtest.h>

#include "Folders.h"
#include "app/Classes.h"
#include "base/Log.h"
#include "engine/path/Paths.h"
#include "engine/physics/Physics.h"

namespace game {
namespace {

struct CourtTest : testing::Test {
    World m_World{AllClasses(), Content(std::vector<std::string>{GAME_CONTENT, MADE_CONTENT})};
    Physics& m_Physics = m_World.Get<Physics>();

    CourtTest() {
        TakeLog();
        m_World.ReadTemplate("components: [GameEntry, SettingModule]", "options")->Copy(m_World.GetRoot());
        m_World.Step(0.01f);  // places ask for options as soon as they come
    }
};

struct Stage {
    const char* m_Scene;
    float m_Edge;  // where its left and right walls begin
};

class StageTest : public CourtTest, public testing::WithParamInterface<Stage> {};

INSTANTIATE_TEST_SUITE_P(, StageTest,
                         testing::Values(Stage{"Court", 9.3f}, Stage{"GongCourt", 9.3f},
                                         Stage{"LanternStreet", 11.1f}, Stage{"Wharf", 12.0f},
                                         Stage{"Kilns", 12.0f}),
                         [](const auto& stage) { return std::string(stage.param.m_Scene); });

TEST_P(StageTest, HoldsItsFighters) {
    const auto [scene, edge] = GetParam();
    ASSERT_TRUE(m_World.Spawn("Scenes/" + std::string(scene) + ".scene"));
    EXPECT_EQ(TakeLog(), "");
    Object& hero = m_World.GetRoot().AddChild("Hero");
    hero.SetLayer(layers::Player);
    CharacterController& controller = hero.Add<CharacterController>();
    for (float angle = 0; angle < 360; angle += 15) {
        hero.SetPosition({0, 1, 0});
        float fall = 0;
        for (int i = 0; i < 300; ++i) {
            fall = controller.IsGrounded() ? 0 : fall - 0.3f;
            controller.Move((Turn({0, 1, 0}, angle) * Vec3{0, 0, 6} + Vec3{0, fall, 0}) * (1 / 60.0f));
        }
        const Vec3 at = hero.GetPosition();
        EXPECT_TRUE(std::fabs(at.x) < edge && at.z > -3 && at.z < 3) << at.x << " " << at.z;
        EXPECT_NEAR(at.y, 0, 0.01f) << angle;
    }
    EXPECT_NEAR(m_World.Get<Paths>().FindNearest({-20, 0, 0})->x, 0.5f - edge, 0.3f);
}

TEST_F(CourtTest, ModelsAreSolidAsTheyLook) {
    Object& arch = *m_World.ReadTemplate(
        "name: Arch\nlayer: Wall\ncomponents: [MeshCollider: {Model: Figures/gate.glb}]", "test");
    Object& gate = arch.Copy(m_World.GetRoot());
    EXPECT_EQ(TakeLog(), "");
    ASSERT_FALSE(gate.Get<MeshCollider>()->GetTriangles().empty());
    Bounds bounds;
    for (const Triangle& triangle : gate.Get<MeshCollider>()->GetTriangles())
        bounds.Add(triangle.GetBounds());
    int hits = 0;
    for (float y = bounds.m_Low.y; y < bounds.m_High.y; y += 0.2f)
        for (float z = bounds.m_Low.z; z < bounds.m_High.z; z += 0.2f) {
            const RayHit left = m_Physics.Cast({-20, y, z}, {1, 0, 0}),
                         right = m_Physics.Cast({20, y, z}, {-1, 0, 0});
            EXPECT_EQ(bool(left), bool(right));
            EXPECT_LE(left.m_Distance + right.m_Distance, 40.001f) << "inside out";
            hits += bool(left);
        }
    EXPECT_GT(hits, 10);
}

}  // namespace
}  // namespace game
