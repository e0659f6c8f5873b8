/*
 * Checks colliders, rays, characters and trigger reports in a whole world. The fixture hangs
 * objects under the world's root; a test then asks the physics directly with casts and moves, or
 * runs a step and reads what it reported. Reports from the components gather in one shared string,
 * which a step hands over and empties, so the expected texts also fix the order of the reports.
 */
#include "engine/physics/Physics.h"

#include <gtest/gtest.h>

#include "engine/Settings.h"

extern size_t g_Allocations;

namespace game {
namespace {

constexpr float kFrame = settings::kPhysicsStep;

// Shared by all feelers, in the order they are called. The fixture clears it so that reports a
// test left unread do not show up in the next one.
std::string s_Reports;

// Writes down what its object's colliders touch.
class Feeler : public Component {
public:
    static const ClassOf<Feeler, Component> s_Class;

    // Runs after the report has been noted, so the entry stays in the text even when the handler
    // hides or destroys the other object.
    void (*m_InEnter)(Collider& other) = nullptr;

private:
    // The listener comes first: a hero entering a volume gives "volume+hero " from its side and
    // "hero+volume " from his. The closing space belongs to the expected texts.
    void Note(char what, const Collider& other) {
        s_Reports += GetObject().GetName() + what + other.GetObject().GetName() + " ";
    }
    void OnTriggerEnter(Collider& other) override {
        Note('+', other);
        if (m_InEnter) m_InEnter(other);
    }
    void OnTriggerStay(Collider& other) override { Note('=', other); }
    void OnTriggerExit(Collider& other) override { Note('-', other); }
};
const ClassOf<Feeler, Component> Feeler::s_Class{"Feeler"};

struct PhysicsTest : testing::Test {
    World m_World;
    Physics& m_Physics = m_World.Get<Physics>();

    PhysicsTest() { s_Reports.clear(); }

    Object& Add(const std::string& name, int layer, Vec3 position = {}) {
        Object& object = m_World.GetRoot().AddChild(name);
        object.SetLayer(layer);
        object.SetPosition(position);
        return object;
    }
    BoxCollider& AddBox(const std::string& name, int layer, Vec3 position, Vec3 size, bool trigger = false) {
        BoxCollider& box = Add(name, layer, position).Add<BoxCollider>();
        box.SetSize(size);
        box.SetTrigger(trigger);
        return box;
    }
    // Marked as an entity so that a plain volume reports it; the crate in
    // TriggersReportToBothSides has no entity on either side and stays silent.
    CharacterController& AddCharacter(const std::string& name, Vec3 position = {},
                                      int layer = layers::Player) {
        Object& object = Add(name, layer, position);
        object.MarkAsEntity();
        object.Add<Feeler>();
        return object.Add<CharacterController>();
    }
    // What one physics step reports.
    std::string Step() {
        m_World.Step(kFrame);
        return std::exchange(s_Reports, {});
    }
};

// Distances are in world units, whatever the length of the direction: the roof's top is at 5.5, so
// a ray from 10 along {0, -3, 0} reports 4.5. With a length of 4 it ends at 6 and finds nothing.
// The monsters' gate is hit at 7.5 although the players' gate stands nearer, and the trigger
// volume is passed by.
TEST_F(PhysicsTest, RaysFindTheNearestSolidThing) {
    AddBox("floor", layers::Ground, {0, -0.5f, 0}, {20, 1, 20});
    AddBox("volume", layers::Default, {0, 2, 0}, {4, 1, 4}, true);
    BoxCollider& roof = AddBox("roof", layers::Wall, {0, 5, 0}, {4, 1, 4});
    AddCharacter("hero", {6, 0, 0});
    AddBox("players' gate", layers::NodeLockPlayer2, {-4, 1, 0}, {1, 2, 1});
    AddBox("monsters' gate", layers::NodeLockMonster, {-8, 1, 0}, {1, 2, 1});

    const struct {
        Vec3 m_From, m_Direction;
        float m_Length;
        uint32_t m_Layers;
        const char* m_Hit;
        float m_Distance;
    } cases[] = {
        {{0, 10, 0}, {0, -3, 0}, Physics::kUnlimited, layers::kRays, "roof", 4.5f},
        {{0, 10, 0}, {0, -1, 0}, 4, layers::kRays, "", 0},
        {{0, 1000, 0}, {0, -1, 0}, Physics::kUnlimited, layers::Mask(layers::Ground), "floor", 1000},
        {{0, 5, 0}, {0, -1, 0}, Physics::kUnlimited, layers::kRays, "floor", 5},  // begins inside the roof
        {{0, 1, 0}, {1, 0, 0}, Physics::kUnlimited, layers::kRays, "hero", 5.6f},
        {{6, 1, 0}, {0, -1, 0}, Physics::kUnlimited, layers::kRays, "floor", 1},  // begins inside the hero
        {{0, 1, 0}, {-1, 0, 0}, Physics::kUnlimited, layers::kRays, "monsters' gate", 7.5f},
        {{0, 10, 0}, {0, 0, 0}, Physics::kUnlimited, layers::kRays, "", 0},
    };
    for (const auto& [from, direction, length, mask, name, distance] : cases) {
        const RayHit hit = m_Physics.Cast(from, direction, length, mask);
        EXPECT_EQ(hit ? hit.GetObject().GetName() : "", name);
        EXPECT_NEAR(hit.m_Distance, distance, 0.001f) << name;
        EXPECT_LE(Dot(hit.m_Normal, direction), 0) << name;
    }

    std::vector<RayHit> all;
    // Hits come nearest first, the roof at 4.5 and the floor at 10, again without the trigger
    // between them.
    m_Physics.CastAll(all, {0, 10, 0}, {0, -1, 0});
    ASSERT_EQ(all.size(), 2u);
    EXPECT_EQ(all[0].GetObject().GetName(), "roof");
    EXPECT_NEAR(all[1].m_Distance, 10, 0.001f);

    roof.GetObject().SetPosition({50, 5, 0});  // at once, without a step
    EXPECT_EQ(m_Physics.Cast({0, 10, 0}, {0, -1, 0}).GetObject().GetName(), "floor");
    EXPECT_EQ(m_Physics.Cast({50, 10, 0}, {0, -1, 0}).GetObject().GetName(), "roof");
    roof.SetEnabled(false);
    EXPECT_FALSE(m_Physics.Cast({50, 10, 0}, {0, -1, 0}));
}

// The parent's scale of -2 mirrors the wall and so reverses the winding of its triangles, and
// scaling after the wall's own turn skews it. The fronts have to face outwards all the same.
TEST_F(PhysicsTest, BodiesFollowTheirObjectsInAnyTurnAndScale) {
    Object& parent = Add("parent", layers::Wall, {3, 0, 0});
    parent.SetScale({-2, 1, 1});
    parent.SetEuler({0, 30, 0});
    Object& wall = parent.AddChild("wall");
    wall.SetLayer(layers::Wall);
    wall.SetLocalEuler({0, 45, 20});
    const auto corners = std::make_shared<MeshCollider::Corners>();  // a tetrahedron, its fronts outside
    const Vec3 a{0, 0, 0}, b{1, 0, 0}, c{0, 1, 0}, d{0, 0, 1};
    for (const Vec3 corner : {a, c, b, a, b, d, a, d, c, b, c, d}) corners->push_back(corner);
    wall.Add<MeshCollider>().SetTriangles(corners);

    const Vec3 inside = wall.ToWorld({0.2f, 0.2f, 0.2f});
    for (const Vec3 local : {Vec3{3, 1, 2}, Vec3{-2, 1, 0}, Vec3{0, -4, 1}, Vec3{1, 1, -3}}) {
        const Vec3 from = wall.ToWorld(local);
        const RayHit hit = m_Physics.Cast(from, inside - from);
        ASSERT_TRUE(hit);
        EXPECT_LT(Dot(hit.m_Normal, inside - from), 0);
        const Vec3 at = wall.ToLocal(hit.m_Point);
        // On the tetrahedron's surface the smallest of x, y, z and 1 - x - y - z is 0; for the
        // inner point it would be 0.2.
        EXPECT_NEAR(std::min({at.x, at.y, at.z, 1 - at.x - at.y - at.z}), 0, 1e-4f) << "not on the surface";
        // Rays meet fronts only, and from within the faces show their backs.
        EXPECT_FALSE(m_Physics.Cast(inside, from - inside)) << "it began inside";
    }
}

// The wall's near face is at 2.5, so with a radius of 0.4 the hero stops at 2.1; unhindered he
// covers the whole 5. The world is not stepped between the walks, so a move has to see each change
// at once.
TEST_F(PhysicsTest, CharactersWalkAmongWhatTheirLayerMeets) {
    AddBox("floor", layers::Ground, {0, -0.5f, 0}, {40, 1, 40});
    BoxCollider& wall = AddBox("wall", layers::Wall, {3, 1, 0}, {1, 4, 40});
    CharacterController& hero = AddCharacter("hero");
    Object& object = hero.GetObject();
    const auto walk = [&](float x) {  // from the middle, and how far it comes
        object.SetPosition({0, 0, 0});
        for (int i = 0; i < 100; ++i) hero.Move({x / 100, -0.01f, 0});
        return object.GetPosition().x;
    };
    AddCharacter("other", {1, 0, 0});
    // A solid box that hangs on the hero must not hold him up, nor does the other character in his
    // way at x = 1.
    AddBox("own", layers::Wall, {}, {1, 3, 3}).GetObject().SetParent(object, Object::Keep::Local);
    EXPECT_NEAR(walk(5), 2.1f, 0.01f);
    EXPECT_TRUE(hero.IsGrounded());

    hero.SetIgnored(wall, true);
    EXPECT_NEAR(walk(5), 5, 0.01f);
    hero.SetIgnored(wall, false);
    wall.SetTrigger(true);
    EXPECT_NEAR(walk(5), 5, 0.01f);
    wall.SetTrigger(false);
    EXPECT_NEAR(walk(5), 2.1f, 0.01f);

    // This layer stops monsters and lets players through, so the wall stays open until the hero's
    // own layer changes.
    wall.GetObject().SetLayer(layers::NodeLockMonster);
    EXPECT_NEAR(walk(5), 5, 0.01f);
    object.SetLayer(layers::Monster);
    EXPECT_NEAR(walk(5), 2.1f, 0.01f);
    wall.GetObject().SetPosition({10, 1, 0});
    EXPECT_NEAR(walk(5), 5, 0.01f);

    hero.SetEnabled(false);
    // With the controller disabled the move is carried out unhindered, 3 down through the floor.
    hero.Move({1, -3, 0});
    EXPECT_LT(object.GetPosition().y, -2.9f) << "through everything";
    EXPECT_FALSE(hero.IsGrounded());
}

// A pair is reported with + in the step that first finds it, with = while it lasts and with - once
// it has parted. Disabling a collider or making the trigger solid forgets the pair without an
// exit, so a touch after that begins with + again.
TEST_F(PhysicsTest, TriggersReportToBothSides) {
    BoxCollider& volume = AddBox("volume", layers::Default, {10, 1, 0}, {4, 4, 4}, true);
    volume.GetObject().Add<Feeler>();
    AddBox("crate", layers::SceneUnit, {10, 0, 0}, {1, 1, 1}).GetObject().Add<Feeler>();  // of no entity
    Object& hero = AddCharacter("hero").GetObject();
    EXPECT_EQ(Step(), "");
    hero.SetPosition({10, 0, 0});
    EXPECT_EQ(Step(), "volume+hero hero+volume ");
    EXPECT_EQ(Step(), "volume=hero hero=volume ");

    CharacterController& late = AddCharacter("late", {9, 0, 0}, layers::Monster);
    hero.SetPosition({0, 0, 0});
    EXPECT_EQ(Step(), "volume-hero hero-volume volume+late late+volume ") << "exits come first";

    late.SetEnabled(false);
    EXPECT_EQ(Step(), "") << "no exit";
    late.SetEnabled(true);
    EXPECT_EQ(Step(), "volume+late late+volume ");
    late.SetEnabled(false);
    late.SetEnabled(true);
    EXPECT_EQ(Step(), "volume+late late+volume ") << "forgotten, even within one step";
    volume.SetTrigger(false);
    EXPECT_EQ(Step(), "");
    volume.SetTrigger(true);
    late.GetObject().SetLayer(layers::PathMarks);
    EXPECT_EQ(Step(), "");
}

// The bullet's handler hides each player right after noting its entry. The player's own report
// would come next; it is missing from the text because it was dropped, and the following step
// brings no exit either.
TEST_F(PhysicsTest, WhoIsHiddenByAReportHearsNothingMore) {
    AddBox("ground", layers::Ground, {0, -0.5f, 0}, {40, 1, 40});
    Object& bullet = AddBox("bullet", layers::Bullet, {0, 0.2f, 0}, {1, 1, 1}, true).GetObject();
    bullet.MarkAsEntity();
    bullet.Add<Feeler>().m_InEnter = [](Collider& other) {
        if (other.GetObject().GetLayer() == layers::Player) other.GetObject().SetActive(false);
    };
    AddCharacter("a");
    AddCharacter("b");
    EXPECT_EQ(Step(), "bullet+ground bullet+a bullet+b ");
    EXPECT_EQ(Step(), "bullet=ground ");

    Object& mine = AddBox("mine", layers::Trigger, {5, 0, 0}, {1, 1, 1}, true).GetObject();
    mine.Add<Feeler>().m_InEnter = [](Collider& other) { other.GetObject().Destroy(); };
    AddCharacter("c", {5, 0, 0});
    EXPECT_EQ(Step(), "mine+c bullet=ground ");
    EXPECT_EQ(Step(), "bullet=ground ");
}

// The exact shapes count, not the boxes around them.
TEST_F(PhysicsTest, TriggersOfAnyTurnReportExactly) {
    // The bar reaches 5 to each side and the hero stands 2.83 away on the diagonal. Turned by -45
    // it points at him. Tilted by 20 as well, it is 2.83 * tan 20 = 1.03 high where he stands and
    // touches him; at 50 it is 3.37 high and passes over him.
    BoxCollider& volume = AddBox("volume", layers::Trigger, {}, {10, 0.2f, 0.2f}, true);
    AddCharacter("hero", {2, 0, 2});
    const struct {
        Vec3 m_Euler;
        bool m_Touches;
    } cases[] = {
        {{0, 0, 0}, false},   {{0, -45, 0}, true},   {{0, 45, 0}, false},
        {{0, -45, 20}, true}, {{0, -45, 50}, false},
    };
    for (const auto& [euler, touches] : cases) {
        volume.GetObject().SetEuler(euler);
        // Swallows the entry or exit that the new turn brings, so that the next step shows a
        // lasting touch or nothing.
        Step();
        EXPECT_EQ(Step(), touches ? "hero=volume " : "") << euler.y << " " << euler.z;
    }
    // Two boxes, and a box at a surface.
    volume.GetObject().SetLayer(layers::Bullet);
    // The mesh and the box below belong to no entity, so the volume has to be one for these
    // touches to count.
    volume.GetObject().MarkAsEntity();
    volume.GetObject().Add<Feeler>();
    Object& mesh = Add("mesh", layers::Wall, {0, 1, 0});
    mesh.Add<MeshCollider>().SetTriangles(
        std::make_shared<MeshCollider::Corners>(MeshCollider::Corners{{-9, 0, 9}, {9, 0, 9}, {0, 0, -9}}));
    // The surface lies at height 1. The bar's end rises to 5 * sin 5 = 0.44 in the first case and
    // to 1.71 in the second, through the surface.
    for (const auto& [degrees, touches] : {std::pair{5.0f, false}, {20.0f, true}}) {
        volume.GetObject().SetEuler({0, 0, degrees});
        Step();
        EXPECT_EQ(Step(), touches ? "volume=mesh " : "") << degrees;
    }
    mesh.Destroy();
    AddBox("box", layers::Wall, {3, 1.5f, 0}, {1, 1, 1});
    // The box spans x from 2.5 to 3.5 and y from 1 to 2. At x = 3 the bar is 0.26 high at 5
    // degrees and 1.73 at 30. At 60 it has reached height 2 by x = 1.15 and passes above.
    for (const auto& [degrees, touches] : {std::pair{5.0f, false}, {30.0f, true}, {60.0f, false}}) {
        volume.GetObject().SetEuler({0, 0, degrees});
        Step();
        EXPECT_EQ(Step(), touches ? "volume=box " : "") << degrees;
    }
}

TEST_F(PhysicsTest, MovesAndRaysAllocateNothing) {
    AddBox("floor", layers::Ground, {0, -0.5f, 0}, {40, 1, 40});
    for (int i = 0; i < 30; ++i) AddBox("box", layers::Obstacle, {i - 15.0f, 0.5f, 2}, {0.5f, 1, 0.5f});
    CharacterController& hero = AddCharacter("hero");
    std::vector<RayHit> hits;
    size_t before = 0;
    for (int i = 0; i < 200; ++i) {
        // One walk to the right and back is done and the list has held its hits, so what had to
        // grow has grown; the second hundred rounds may add nothing.
        if (i == 100) before = g_Allocations;
        hero.Move({0.05f * (i % 100 < 50 ? 1 : -1), -0.01f, 0.03f});
        m_Physics.Cast(hero.GetObject().GetPosition() + Vec3{0, 2, 0}, {0, -1, 0});
        m_Physics.CastAll(hits, {-20, 0.5f, 2}, {1, 0, 0});
    }
    EXPECT_EQ(g_Allocations, before);
    EXPECT_GE(hits.size(), 30u);
}

// The wall's face is at x = 0, so a body with a radius of 0.35 may be squeezed to 0.35 and no
// further; 0.34 leaves room for rounding. The barrel's front starts at 1.625 and overlaps him from
// the third round on.
TEST_F(PhysicsTest, WhatRollsIntoSomebodyDoesNotPushHimThroughAWall) {
    AddBox("Floor", layers::Ground, {0, -0.5f, 0}, {20, 1, 20});
    AddBox("Wall", layers::Wall, {-0.3f, 6, 0}, {0.6f, 14, 8});
    BoxCollider& barrel = AddBox("Barrel", layers::SceneUnit, {2, 0.37f, 0}, {0.75f, 0.75f, 0.9f});
    CharacterController& body = AddCharacter("Player", {0.46f, 0, 0});
    body.SetRadius(0.35f);
    for (int round = 0; round < 12; ++round) {  // who stands still feels for his ground now and then
        barrel.GetObject().Translate({-0.34f, 0, 0});
        body.Move({0, -0.01f, 0});
        ASSERT_GT(body.GetObject().GetPosition().x, 0.34f) << round;
    }
}

}  // namespace
}  // namespace game
