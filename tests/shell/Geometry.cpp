/*
 * Pins down the signs and ranges of the angle helpers, the rule for a reached goal, and the
 * helpers that ask the scene for ground, camera area and camera direction. The first two groups
 * are pure arithmetic; the last needs a world, which ShellTest builds.
 */
#include "common/Geometry.h"

#include "ShellTest.h"
#include "scene/CameraComponent.h"

namespace game {

static void PrintTo(Vec3 v, std::ostream* out) { *out << v.x << " " << v.y << " " << v.z; }

namespace {

using namespace OtherTool;

const Vec3 kAhead{0, 0, 1}, kRight{1, 0, 0};

TEST(Geometry, AnglesGrowFromAheadToTheRight) {
    struct Case {
        Vec3 a, b;
        float angle, positive, byTwo;
    };
    // Equal or zero directions give 0 from the signed helpers but 360, not 0, from the positive
    // one. For opposite directions the two signed helpers disagree: -180 and 180.
    for (const auto& [a, b, angle, positive, byTwo] : std::initializer_list<Case>{
             {kAhead, kRight, 90, 90, 90},
             {kRight, kAhead, -90, 270, -90},
             {kAhead, kAhead, 0, 360, 0},
             {kAhead, -kAhead, -180, 180, 180},
             {kAhead, {}, 0, 360, 0},
         }) {
        EXPECT_NEAR(GetAngle(a, b), angle, 0.001f);
        EXPECT_NEAR(GetPositiveAngle(a, b), positive, 0.001f);
        EXPECT_NEAR(GetAngleByTwoVecter3(a, b), byTwo, 0.001f);
    }
    // Both turn ahead into right; the first drops the height of 5, the second keeps it.
    EXPECT_TRUE(IsNear(RotateVector3({0, 5, 1}, 90), {1, 0, 0}));
    EXPECT_TRUE(IsNear(GetVecter2DRotate({0, 5, 1}, 90), {1, 5, 0}));
    EXPECT_TRUE(IsNear(GetDirByAngle(-90, {0, 0, 3}), {-1, 0, 0}));
    // The result lies 2 from the second point towards the first. Two equal points have no
    // direction between them, and the point itself comes back.
    EXPECT_EQ(CalculateAlivePoint({10, 0, 0}, {}, 2), (Vec3{2, 0, 0}));
    EXPECT_EQ(CalculateAlivePoint({1, 2, 3}, {1, 2, 3}, 2), (Vec3{1, 2, 3}));
}

TEST(Geometry, AGoalIsReachedWhenItLiesBesideOrBehind) {
    EXPECT_FALSE(CheckIsReachDestPos({}, {0, 0, 5}, kAhead));
    EXPECT_FALSE(CheckIsReachDestPos({}, {}, kAhead));
    EXPECT_TRUE(CheckIsReachDestPos({}, {0, 0, -1}, kAhead));
    EXPECT_TRUE(CheckIsReachDestPos({}, {1, 0, 0}, kAhead));
    EXPECT_TRUE(CheckIsReachDestPos({}, {0, 0, 5}, {}));
}

using Ground = ShellTest;

TEST_F(Ground, IsFoundUnderAPlaceAndKeepsPointsInTheCameraArea) {
    Add("{layer: Ground, position: [0, 2.5, 0], components: [BoxCollider: {Size: [40, 1, 10]}]}");
    // The box is 1 high around y 2.5, so its top is at 3 and the point found lies 0.02 above. In z
    // it ends at 5, so z 20 finds nothing.
    const auto [isGround, point] = GetPointOnGround(1, 2);
    EXPECT_TRUE(isGround);
    EXPECT_NEAR(point.y, 3.02f, 0.001f);
    EXPECT_EQ(GetPointOnGround(1, 20), (std::tuple(false, Vec3{1, 0, 20})));
    EXPECT_NEAR(GetPointOnGround_Y(1, 2), 3.02f, 0.001f);
    EXPECT_EQ(GetPointOnGround_Y(1, 20), 0);

    GameEntry::Camera->SetMaxLeft(-6);
    GameEntry::Camera->SetMaxRight(6);
    // x 12 is past the right limit of 6 and is drawn back to 0.7 inside it.
    EXPECT_EQ(GetPointOnCameraArea({12, 1, 4}), (Vec3{6 - 0.7f, 1, 4}));
    EXPECT_EQ(GetPointOnCameraArea({0, 1, 20}), (Vec3{0, 1, 20})) << "without paths a hole changes nothing";
}

TEST_F(Ground, DirectionsFollowTheMainCamera) {
    Add("{euler: [30, 90, 0], components: [Camera: {Main: true}]}");
    // The camera looks along +x, so its right is -z. Its tilt of 30 must not leak into the height.
    EXPECT_TRUE(IsNear(GetFrezzeModeDirection(0, 1), {1, 0, 0}));
    EXPECT_TRUE(IsNear(GetFrezzeModeDirection(1, 0), {0, 0, -1}));
    EXPECT_EQ(GetFrezzeModeDirection(0, 0), Vec3{});
}

}  // namespace
}  // namespace game
