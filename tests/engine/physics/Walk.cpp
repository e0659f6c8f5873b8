/*
 * Drives a capsule over small hand-built levels and checks where it comes to stand, whether it
 * keeps its ground and whether it gets through anything. A level has to be finished before a
 * walker is put on it, because that builds the tree in which a move looks up its triangles. The
 * walker settles for 60 steps while it is constructed; after that a step adds gravity to the given
 * speed, and a bare move does not.
 */
#include <gtest/gtest.h>

#include "Level.h"
#include "base/Random.h"

namespace game {
namespace {

constexpr float kNear = 0.02f;

// The wall stands at x = 2, so the capsule with its radius of 0.4 slides at 1.6. The first 30
// steps bring it there; after that the way along the wall must stay whole, 3 / 60 = 0.05 a step,
// without being thrown back or lifted.
TEST(Walk, SlidesAlongAWallWithoutTrembling) {
    Level level;
    level.Floor(-20, 20, 0, 0);
    level.Wall({2, -1, 20}, {2, -1, -20}, 5);
    level.Finish();
    Walker walker(level, {1, 0.1f, -10});
    for (int i = 0; i < 30; ++i) walker.Step({3, 0, 3});
    for (int i = 0; i < 270; ++i) {
        const Vec3 before = walker.Foot();
        walker.Step({3, 0, 3});
        const Vec3 step = walker.Foot() - before;
        ASSERT_NEAR(walker.Foot().x, 1.6f, 0.002f);
        ASSERT_NEAR(step.z, 0.05f, 0.002f);
        ASSERT_NEAR(step.y, 0, 0.0005f);
        ASSERT_TRUE(walker.m_Grounded);
    }
}

// The block begins at x = 3 and its top is at `height`. 75 steps at speed 4 cover 5 units, so
// whoever climbs arrives at 5 without losing any way, and whoever does not stops at 3 - 0.4 = 2.6.
// Even while climbing, no step may end without ground.
TEST(Walk, ClimbsStepsUpToItsStepHeight) {
    for (const float height : {0.1f, 0.2f, 0.29f, 0.4f, 0.6f}) {
        Level level;
        level.Floor(-20, 20, 0, 0);
        level.Add({{5, height / 2, 0}, {{2, 0, 0}, {0, height / 2, 0}, {0, 0, 2}}});
        level.Finish();
        Walker walker(level, {0, 0, 0.3f});
        float highest = 0;
        int flying = 0;
        for (int i = 0; i < 75; ++i) {
            walker.Step({4, 0, 0});
            highest = std::max(highest, walker.Foot().y);
            flying += !walker.m_Grounded;
        }
        const bool climbs = height < 0.3f;
        EXPECT_NEAR(highest, climbs ? height : 0, kNear) << height;
        EXPECT_NEAR(walker.Foot().x, climbs ? 5 : 2.6f, kNear) << height;
        EXPECT_EQ(flying, 0) << height;
    }
}

// Ten stairs, each 0.5 deep and 0.25 high, lead to 2.5 at x = 5. Ground is demanded after every
// step on the way down too, so a move has to follow the stairs down instead of flying off their
// edges.
TEST(Walk, StairsCarryUpAndDown) {
    Level level;
    level.Floor(-20, 0, 0, 0);
    for (int i = 0; i < 10; ++i) {
        const float x = 0.5f * i, y = 0.25f * i;
        level.Quad({x, y, 20}, {x, y, -20}, {x, y + 0.25f, -20}, {x, y + 0.25f, 20});
        level.Floor(x, x + 0.5f, y + 0.25f, y + 0.25f, 1);
    }
    level.Floor(5, 20, 2.5f, 2.5f);
    level.Finish();
    Walker walker(level, {-2, 0, 0.3f});
    for (int i = 0; i < 130; ++i) {
        walker.Step({4, 0, 0.5f});
        ASSERT_TRUE(walker.m_Grounded) << walker.Foot().x;
    }
    EXPECT_NEAR(walker.Foot().y, 2.5f, kNear);
    for (int i = 0; i < 130; ++i) {
        walker.Step({-4, 0, 0});
        ASSERT_TRUE(walker.m_Grounded) << walker.Foot().x;
    }
    EXPECT_NEAR(walker.Foot().y, 0, kNear);
}

// Without any loss 120 steps lead from -1 to 7, so passing 5 shows that the slope hardly slows the
// walker. Beyond 45 degrees it has to stay at the foot of the slope. The 60 steps back cover about
// 4 units and so end on the slope.
TEST(Walk, ClimbsSlopesUpTo45Degrees) {
    for (const float degrees : {30.0f, 44.0f, 50.0f, 70.0f}) {
        Level level;
        level.Floor(-20, 0, 0, 0);
        level.Floor(0, 10, 0, 10 * std::tan(degrees * 0.01745329f));
        level.Finish();
        Walker walker(level, {-1, 0, 0.3f});
        for (int i = 0; i < 120; ++i) walker.Step({4, 0, 0});
        const float x = walker.Foot().x;
        if (degrees > 45) {
            EXPECT_LT(x, 0.2f) << degrees;
            continue;
        }
        EXPECT_GT(x, 5) << degrees;
        for (int i = 0; i < 60; ++i) {
            walker.Step({-4, 0, 0});
            ASSERT_TRUE(walker.m_Grounded) << "downhill at " << degrees;
        }
    }
}

// A fall from 3 under a gravity of 20 takes sqrt(2 * 3 / 20) = 0.55 seconds, about 33 steps. Far
// fewer would mean he was pulled down, far more that he hung on the edge.
TEST(Walk, FallsOffALedgeAndDoesNotHangOnIt) {
    Level level;
    level.Floor(-20, 0, 3, 3);
    level.Floor(0, 20, 0, 0);
    level.Quad({0, 0, -20}, {0, 3, -20}, {0, 3, 20}, {0, 0, 20});
    level.Finish();
    Walker walker(level, {-2, 3, 0.3f});
    int flying = 0;
    for (int i = 0; i < 240; ++i) {
        walker.Step({2, 0, 0});
        flying += !walker.m_Grounded;
    }
    EXPECT_NEAR(walker.Foot().y, 0, kNear);
    EXPECT_GT(walker.Foot().x, 4);
    EXPECT_TRUE(flying > 15 && flying < 60) << flying;

    // Whoever stops with his middle over the edge slips off; with his middle on it he stands.
    for (const float x : {-0.02f, 0.35f}) {
        // The edge is at x = 0. At 0.35 the capsule, 0.4 in radius, still reaches over the ledge,
        // yet its middle does not, so it has to slip off without being pushed.
        Walker standing(level, {-1, 3, 0.3f});
        while (standing.Foot().x < x) standing.Step({1, 0, 0});
        for (int i = 0; i < 120; ++i) standing.Step({});
        EXPECT_NEAR(standing.Foot().y, x < 0 ? 3 : 0, kNear) << x;
        EXPECT_TRUE(standing.m_Grounded);
    }
}

TEST(Walk, ComesToRestInCorners) {
    for (const float degrees : {90.0f, 60.0f, 30.0f}) {
        Level level;
        level.Floor(-20, 20, 0, 0);
        const float half = degrees / 2 * 0.01745329f;
        const Vec3 corner{5, -1, 0}, way{-12 * std::cos(half), 0, 12 * std::sin(half)};
        level.Wall(corner, corner + way, 5);
        // The second wall mirrors the first and runs towards the corner instead of away from it,
        // so that its front also faces the inside.
        level.Wall(corner + Vec3{way.x, 0, -way.z}, corner, 5);
        level.Finish();
        Walker walker(level, {-2, 0, 0.3f});
        for (int i = 0; i < 300; ++i) {
            const Vec3 before = walker.Foot();
            // After 200 steps the push changes sides; 50 steps are left for settling before rest
            // is demanded again.
            const bool rests = (i > 150 && i < 200) || i > 250;
            walker.Step({5, 0, i < 200 ? 0.7f : -0.7f});
            ASSERT_TRUE(!rests || Distance(before, walker.Foot()) < 0.002f) << degrees;
        }
        const Vec3 foot = walker.Foot();
        // Distance from the nearer wall less the radius. In the corner of 90 degrees with z = 0 it
        // becomes 0 at x = 5 - 0.4 / sin 45 = 4.43.
        const float gap = (5 - foot.x) * std::sin(half) - std::fabs(foot.z) * std::cos(half) - 0.4f;
        EXPECT_NEAR(gap, 0, 0.03f) << degrees;
    }
}

// The block encloses the walker from the start, and he has to get out whichever way he heads. Then
// he walks back against it for twice as long and must not get in again.
TEST(Walk, LeavesABlockThatWasPutAroundItAndStaysOut) {
    for (float angle = 0.1f; angle < 6.2f; angle += 1.3f) {
        const Quat turn = Turn({0, 1, 0}, 23);
        Level level;
        level.Floor(-20, 20, 0, 0);
        level.Add({{0, 1.5f, 0}, {turn * Vec3{2, 0, 0}, {0, 1.5f, 0}, turn * Vec3{0, 0, 1}}});
        level.Finish();
        Walker walker(level, {0.2f, 0, 0.1f});
        const Vec3 speed{3 * std::cos(angle), 0, 3 * std::sin(angle)};
        for (int i = 0; i < 120; ++i) walker.Step(speed);
        EXPECT_GT(Length(walker.Foot()), 4) << angle;
        for (int i = 0; i < 240; ++i) {
            walker.Step(-speed);
            const Vec3 local = turn.Inverse() * walker.Foot();
            // How far the foot lies outside the block's outline, in the block's own axes: 2.3 and
            // 1.4 give 0.3 and 0.4, hence a distance of 0.5. Within the outline both are 0.
            const float x = std::max(std::fabs(local.x) - 2, 0.0f),
                        z = std::max(std::fabs(local.z) - 1, 0.0f);
            ASSERT_GT(std::hypot(x, z), 0.398f) << angle;
        }
    }
}

// Hills, walls and blocks; 100 units a second, at 60 and at 10 frames a second.
TEST(Walk, NeverTunnels) {
    // At ten frames a second a move is 10 units long, at sixty 1.67, both far more than the
    // capsule's width of 0.8, so testing the end of a move alone would miss walls. The fixed seed
    // repeats the same level and runs.
    constexpr float kSize = 40;
    Random random(7);
    Level level;
    const auto height = [](float x, float z) { return 1.2f * std::sin(x * 0.3f) * std::cos(z * 0.2f); };
    const auto at = [&](int i, int j) { return Vec3{i * 1.0f, height(i * 1.0f, j * 1.0f), j * 1.0f}; };
    for (int i = 0; i < 40; ++i)
        for (int j = 0; j < 40; ++j) level.Quad(at(i, j), at(i, j + 1), at(i + 1, j + 1), at(i + 1, j));
    const Vec3 corners[] = {{1, -3, 1}, {kSize - 1, -3, 1}, {kSize - 1, -3, kSize - 1}, {1, -3, kSize - 1}};
    for (int i = 0; i < 4; ++i) level.Wall(corners[i], corners[(i + 1) % 4], 14, 40);
    for (int i = 0; i < 20; ++i) {
        const Quat turn = Turn({0, 1, 0}, random.Float(0, 360));
        const Vec3 half{random.Float(0.3f, 2), random.Float(0.1f, 1.5f), random.Float(0.3f, 2)};
        const float x = random.Float(4, 36), z = random.Float(4, 36);
        level.Add({{x, height(x, z) + half.y, z},
                   {turn * Vec3{half.x, 0, 0}, {0, half.y, 0}, turn * Vec3{0, 0, half.z}}});
    }
    level.Finish();
    const auto isOut = [&](Vec3 foot) {
        // Out means past the walls or without ground below: the hills go down to -1.2 at most, and
        // where nothing is hit HeightBelow answers about a million below the point.
        return foot.x < 1 || foot.z < 1 || foot.x > kSize - 1 || foot.z > kSize - 1 ||
               level.HeightBelow(foot + Vec3{0, 0.5f, 0}) < -5;
    };
    for (int i = 0; i < 80; ++i) {
        const float frame = i % 2 ? 1 / 60.0f : 0.1f, angle = random.Float(0, 6.28f);
        Walker walker(level, {random.Float(2, 38), 8, random.Float(2, 38)});
        walker.m_Capsule.m_Centre.y = 30;
        for (int k = 0; k < 60; ++k) walker.Move({0, -100 * frame, 0});
        ASSERT_FALSE(isOut(walker.Foot())) << "fall " << i;
        for (int k = 0; k < 40; ++k) {
            walker.Move({100 * std::cos(angle) * frame, -frame, 100 * std::sin(angle) * frame});
            ASSERT_FALSE(isOut(walker.Foot()))
                << "run " << i << " at " << walker.Foot().x << " " << walker.Foot().z;
        }
    }
}

}  // namespace
}  // namespace game
