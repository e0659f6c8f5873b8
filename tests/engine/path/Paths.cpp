#include "engine/path/Paths.h"

#include <gtest/gtest.h>

#include "base/Random.h"
#include "engine/physics/Physics.h"

namespace game {
namespace {

constexpr float kFrame = 1 / 60.0f;

class Seeker : public Component {
public:
    static const ClassOf<Seeker, Component> s_Class;

    void Seek(Vec3 from, Vec3 to) {
        GetWorld().Get<Paths>().Search(GetObject(), from, to, On(&Seeker::OnPath, this));
    }
    void OnPath(const Path& path) {
        m_Path = path;
        ++m_Results;
        if (m_Again) Seek(path.m_End, {0, 0, 0});
    }

    Path m_Path;
    int m_Results = 0;
    bool m_Again = false;
};
const ClassOf<Seeker, Component> Seeker::s_Class{"Seeker"};

// A yard of 40 by 40 with a wall across it that leaves a gap at z > 10, a platform that cannot be climbed,
// and water beyond x = 20.
struct PathsTest : testing::Test {
    World m_World;
    Paths& m_Paths = m_World.Get<Paths>();
    Seeker& m_Seeker = Add("seeker", layers::Player, {}).Add<Seeker>();

    PathsTest() {
        AddBox("ground", layers::Ground, {0, -0.5f, 0}, {40, 1, 40});
        AddBox("wall", layers::Wall, {0, 1.5f, -5}, {1, 3, 30});
        AddBox("platform", layers::Ground, {-12, 1, 12}, {4, 2, 4});
        Add("graph", layers::Default, {}).Add<PathGraph>();
    }
    Object& Add(const std::string& name, int layer, Vec3 position) {
        Object& object = m_World.GetRoot().AddChild(name);
        object.SetLayer(layer);
        object.SetPosition(position);
        return object;
    }
    BoxCollider& AddBox(const std::string& name, int layer, Vec3 position, Vec3 size) {
        BoxCollider& box = Add(name, layer, position).Add<BoxCollider>();
        box.SetSize(size);
        return box;
    }
    const Path& Find(Vec3 from, Vec3 to) {
        m_Seeker.m_Path = {};
        m_Seeker.Seek(from, to);
        m_World.Step(kFrame);
        return m_Seeker.m_Path;
    }
    static float LengthOf(const Path& path) {
        float length = 0;
        for (size_t i = 1; i < path.m_Points.size(); ++i)
            length += Distance(path.m_Points[i - 1], path.m_Points[i]);
        return length;
    }
};

TEST_F(PathsTest, LeadsAroundWallsToTheGoalItself) {
    const Vec3 from{-5, 0, -5};
    const struct {
        Vec3 m_Goal, m_End;
        float m_Length, m_Off;
    } cases[] = {
        {{-10, 0, -10}, {-10, 0, -10}, 7.1f, 0},      {{5, 0, -5}, {5, 0, -5}, 33.9f, 0},  // around the wall
        {{5, 0.15f, -5}, {5, 0.15f, -5}, 33.9f, 0},                                        // its height too
        {{-0.95f, 0, -5}, {-0.95f, 0, -5}, 4.05f, 0},  // close to the wall, where one just fits
        {{-12, 2, 12}, {-14.4f, 0, 12}, 19.8f, 0.3f},  // up there nobody gets
        {{26, 0, -5}, {19.5f, 0, -5}, 42.1f, 0.4f},    // nor into the water
    };
    for (const auto& [goal, end, length, off] : cases) {
        const Path path = Find(from, goal);
        ASSERT_FALSE(path.m_Error) << goal.x;
        ASSERT_GE(path.m_Points.size(), 2u);
        EXPECT_NEAR(Distance(path.m_Points.front(), from), 0, 0.01f);
        EXPECT_EQ(path.m_Points.back(), path.m_End);
        EXPECT_NEAR(LengthOf(path), length, 0.6f) << goal.x;
        if (off == 0) EXPECT_EQ(path.m_End, end);
        else
            EXPECT_NEAR(Distance(path.m_End, end), 0, off)
                << path.m_End.x << " " << path.m_End.y << " " << path.m_End.z;
    }
    EXPECT_TRUE(Find(from, {200, 0, 0}).m_Error);
    EXPECT_TRUE(Find({0, 90, 0}, from).m_Error);
}

TEST_F(PathsTest, ResultsComeInOrderAndNeverInsideTheCall) {
    m_Seeker.Seek({-5, 0, 0}, {-6, 0, 0});
    EXPECT_EQ(m_Seeker.m_Results, 0);
    m_Seeker.m_Again = true;
    m_World.Step(kFrame);
    EXPECT_EQ(m_Seeker.m_Results, 1) << "the next search waits for the next frame";
    m_World.Step(kFrame);
    EXPECT_EQ(m_Seeker.m_Results, 2);
    m_Seeker.m_Again = false;
    m_World.Step(kFrame);

    m_Seeker.m_Results = 0;
    for (int i = 0; i < 250; ++i) m_Seeker.Seek({-5, 0, 0}, {-6, 0, 0});
    m_World.Step(kFrame);
    EXPECT_EQ(m_Seeker.m_Results, 200);
    m_World.Step(kFrame);
    EXPECT_EQ(m_Seeker.m_Results, 250);

    m_Seeker.Seek({-5, 0, 0}, {-6, 0, 0});
    m_Seeker.GetObject().SetActive(false);
    m_World.Step(kFrame);
    EXPECT_EQ(m_Seeker.m_Results, 251) << "who is hidden learns it, too";
}

TEST_F(PathsTest, CutsAreRespectedUntilTheirObjectGoes) {
    const Vec3 from{-5, 0, 0}, to{5, 0, 0};
    EXPECT_FALSE(Find(from, to).m_Error);
    Object& gate = Add("gate", layers::NodeLockAll, {0, 1, 15});
    gate.Add<PathCut>().SetSize({2, 2, 14});
    EXPECT_LT(Find(from, to).m_End.x, -0.9f) << "the gap is closed";
    gate.SetPosition({10, 1, 15});
    EXPECT_EQ(Find(from, to).m_End, to);
    gate.SetPosition({0, 1, 15});
    EXPECT_LT(Find(from, to).m_End.x, -0.9f);
    EXPECT_LT(Find(from, {0, 0, 15}).m_End.x, -0.9f) << "inside the cut";
    gate.Destroy();
    EXPECT_EQ(Find(from, to).m_End, to);

    // Turned and long: from corner to corner of the left part.
    Object& fence = Add("fence", layers::NodeLockAll, {-10, 1, 0});
    fence.SetEuler({0, 30, 0});
    fence.Add<PathCut>().SetSize({0.8f, 2, 60});
    const Vec3 along = fence.GetForward() * 8, left = fence.GetRight() * -2;
    EXPECT_EQ(Find(fence.GetPosition() + along + left, fence.GetPosition() - along + left).m_Points.size(),
              2u);
    EXPECT_GT(Distance(Find(fence.GetPosition() + left, fence.GetPosition() - left).m_End,
                       fence.GetPosition() - left),
              2);
}

TEST_F(PathsTest, TheGraphBelongsToTheLoadedMaps) {
    EXPECT_TRUE(m_Paths.IsActive());
    EXPECT_NEAR(m_Paths.GetRadius(), 0.4f, 1e-6f);
    const std::optional<Vec3> nearest = m_Paths.FindNearest({60, 30, 3});
    ASSERT_TRUE(nearest);
    EXPECT_NEAR(Distance(*nearest, {19.5f, 0, 3}), 0, 0.3f);

    Object& island = Add("island", layers::Ground, {60, -0.5f, 0});  // a second map
    island.Add<BoxCollider>().SetSize({10, 1, 10});
    island.Add<PathGraph>();
    EXPECT_NEAR(m_Paths.FindNearest({60, 0, 3})->x, 60, 0.01f);
    island.Destroy();
    EXPECT_LT(m_Paths.FindNearest({60, 0, 3})->x, 20);

    m_World.GetRoot().FindChild("graph")->SetActive(false);
    EXPECT_FALSE(m_Paths.IsActive());
    EXPECT_FALSE(m_Paths.FindNearest({0, 0, 3}));
    EXPECT_TRUE(Find({-5, 0, 0}, {-6, 0, 0}).m_Error);
}

TEST_F(PathsTest, NonsenseInAMapIsBorne) {
    const float huge = 1e9f;
    AddBox("far", layers::Ground, {huge, -huge, 3}, {1, 1, 1});
    AddBox("endless", layers::Ground, {0, 0, 0}, {NAN, INFINITY, 1});
    Add("graph", layers::Default, {}).Add<PathGraph>();
    Object& cut = Add("cut", layers::Default, {3, huge, -huge});
    cut.Add<PathCut>().SetSize({huge, huge, INFINITY});
    m_Paths.FindNearest({huge, 0, 0});
    Find({NAN, 0, 0}, {0, INFINITY, 0});
    m_World.GetRoot().FindChild("far")->Destroy();
    m_Paths.Rebuild();
    cut.Destroy();
    EXPECT_EQ(Find({-5, 0, -5}, {-10, 0, -10}).m_End, (Vec3{-10, 0, -10}));
}

// Whoever follows the points with the real controller arrives.
TEST_F(PathsTest, WalkersArrive) {
    Random random(3);
    for (int i = 0; i < 8; ++i)
        AddBox("crate", layers::Obstacle, {random.Float(3, 17), 0.5f, random.Float(-17, 17)}, {2, 1, 1.5f})
            .GetObject()
            .SetEuler({0, random.Float(0, 90), 0});
    m_Paths.Rebuild();
    CharacterController& controller = m_Seeker.GetObject().Add<CharacterController>();
    for (int i = 0; i < 60; ++i) {
        const auto pick = [&] {  // not up on the platform
            return *m_Paths.FindNearest({random.Float(-9, 19), 0, random.Float(-19, 19)});
        };
        const Vec3 from = pick(), to = pick();
        const Path path = Find(from, to);
        ASSERT_EQ(path.m_End, to);
        m_Seeker.GetObject().SetPosition(from);
        size_t next = 1;
        for (int frame = 0; frame < 2000 && next < path.m_Points.size(); ++frame) {
            const Vec3 at = m_Seeker.GetObject().GetPosition(), goal = path.m_Points[next];
            controller.Move(MoveToward({}, {goal.x - at.x, 0, goal.z - at.z}, 0.1f));
            if (Distance(m_Seeker.GetObject().GetPosition(), goal) < 0.2f) ++next;
        }
        ASSERT_EQ(next, path.m_Points.size()) << i;
    }
}

}  // namespace
}  // namespace game
