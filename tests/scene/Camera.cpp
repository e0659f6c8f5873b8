/*
 * Moves a target object through the scene, steps frames, and reads back where the camera rig
 * stands, how far the eye sways from it and how wide it sees. Each test starts with that target
 * set and limits of -20 to 20 sideways and -1 to 3 in depth. What a step does to the camera
 * carries on into the later steps of its test, so their order counts.
 */
#include "SceneTest.h"
#include "engine/picture/Picture.h"

namespace game {
namespace {

struct CameraTest : SceneTest {
    CameraTest() {
        m_Target = &m_World.GetRoot().AddChild("Target");
        Camera().SetLookTarget(m_Target.Get());
        SetBox(-20, 20, -1, 3);
    }
    CameraComponent& Camera() const { return *GameEntry::Camera; }
    Vec3 Rig() const { return Camera().GetObject().GetPosition(); }
    void SetBox(float left, float right, float back, float forward) {
        Camera().SetMaxLeft(left);
        Camera().SetMaxRight(right);
        Camera().SetMaxBack(back);
        Camera().SetMaxForward(forward);
    }
    // The target jumps at once and the frames let the rig catch up: 60 frames of 0.02 s give it
    // 1.2 s.
    void Walk(Vec3 to, int frames = 60) {
        m_Target->SetPosition(to);
        Step(frames, 0.02f);
    }

    Ref<Object> m_Target;
};

TEST_F(CameraTest, FollowsItsTargetInsideTheBox) {
    Walk({3, 1, 1});
    EXPECT_NEAR(Rig().x, 3, 0.11f);
    EXPECT_NEAR(Rig().y, 1, 0.11f);
    EXPECT_NEAR(Rig().z, 1, 0.11f);
    Walk({50, 0, 9});
    // The side limits bound what is seen, so the rig stops half a view's width before 20. In depth
    // the rig itself may go up to the limit.
    const float half = (Camera().GetMaxPosRight() - Camera().GetMaxPosLeft()) / 2;
    EXPECT_GT(half, 3);
    EXPECT_NEAR(Rig().x, 20 - half, 0.11f) << "the view ends at the box";
    EXPECT_NEAR(Rig().z, 3, 0.11f);

    // A box that shrinks pulls it back without a jump.
    const Vec3 before = Rig();
    // The right limit moves by 10, but one frame may take the rig less than 4 of that. Equal back
    // and forward limits pin its depth to -1.
    SetBox(-20, 10, -1, -1);
    Step(1, 0.02f);
    EXPECT_LT(before.x - Rig().x, 4);
    EXPECT_GT(before.x - Rig().x, 0.5f);
    Step(100, 0.02f);
    EXPECT_NEAR(Rig().x, 10 - half, 0.11f);
    EXPECT_EQ(Rig().z, -1);
}

TEST_F(CameraTest, StandsStillWhereItIsLocked) {
    Walk({0, 0, 0});
    Camera().SetLockCameraLeftRight(LockCameraLeftRight::LockLeft);
    Camera().SetLockCameraUpDown(LockCameraUpDown::LockUp);
    const Vec3 before = Rig();
    // Left is falling x and up is growing z, so neither part of this step is followed. The next
    // walk goes against both locks and is.
    Walk({-5, 0, 2});
    EXPECT_EQ(Rig().x, before.x);
    EXPECT_EQ(Rig().z, before.z);
    Walk({5, 0, -1});
    EXPECT_NEAR(Rig().x, 5, 0.11f);
    EXPECT_NEAR(Rig().z, -1, 0.11f);
    Camera().ResetData();
    // While ScriptLockY is set, SetLockY(false) does not free the height, so the rise to 7 is not
    // followed.
    Camera().ScriptLockY = true;
    Camera().SetLockY(false);
    Walk({-5, 7, 0});
    EXPECT_NEAR(Rig().x, -5, 0.11f);
    EXPECT_NEAR(Rig().y, before.y, 0.11f) << "scripts hold the height";

    SetBox(5, 5, -3, -3);
    Walk({1, 2, 1}, 1);
    EXPECT_EQ(Rig(), (Vec3{5, 2, -3})) << "a box without extent holds it whatever is locked";
    EXPECT_LT(Camera().GetMaxLeft(), Camera().GetMaxRight()) << "fighters walk as far as one sees";
}

TEST_F(CameraTest, ShowsTheMiddleOfASmallBoxAndItsWidthInANarrowWindow) {
    SetBox(-1, 3, -1, 3);
    // The view is wider than this box of 4, so the rig rests at its middle, (-1 + 3) / 2 = 1, on
    // whichever side the target stands.
    for (const float x : {-3.0f, 4.0f}) {
        Walk({x, 0, 0}, 100);
        EXPECT_NEAR(Rig().x, 1, 0.11f);
        EXPECT_EQ(Camera().GetPosLookTarget(*m_Target).x, 1);
    }
    const auto getWidth = [&](Vec2 window) {
        m_World.Get<Picture>().SetSize(window);
        return Camera().GetCorners(5)[1].x - Camera().GetCorners(5)[0].x;
    };
    EXPECT_NEAR(getWidth({1280, 960}), getWidth({1280, 720}), 0.001f);
    EXPECT_GT(getWidth({1600, 720}), getWidth({1280, 720}) + 1);
}

TEST_F(CameraTest, WhatALevelDoesToTheViewEndsWithIt) {
    const float before = Camera().GetCameraFOV();
    Camera().SetCameraFOV(20);
    Camera().CameraFOVChange(-4, 5, 5);
    // Without the reset this would keep the rig from following, and the walk to 3 below would
    // fail. The narrowing and the shake are also still running after three frames.
    Camera().LookAtTarget = false;
    BGEvent.SendEvent(EVENT_FIGHT_CAMERA_SHAKE, CameraShakeInfo{2, 43200});
    Step(3, 0.02f);
    Camera().ResetData();
    Walk({3, 0, 0});
    EXPECT_EQ(Camera().GetCameraFOV(), before);
    EXPECT_EQ(Camera().GetMainCamera()->GetObject().GetLocalPosition(), Vec3{});
    EXPECT_NEAR(Rig().x, 3, 0.11f);
}

TEST_F(CameraTest, KnowsWhatIsSeen) {
    Walk({0, 0, 0});
    EXPECT_TRUE(Camera().IsInView({0, 1, 0}));
    EXPECT_FALSE(Camera().IsInView({0, 1, -100})) << "behind it";
    EXPECT_FALSE(Camera().IsInView({30, 1, 0}));
    Camera().SetCameraEnable(false);
    EXPECT_FALSE(Camera().IsInView({0, 1, 0}));
}

TEST_F(CameraTest, ShakesAndComesToRest) {
    Walk({0, 0, 0});
    Object& eye = Camera().GetMainCamera()->GetObject();
    // Returns the farthest the eye came from its rest during the frames, so 0 means that it never
    // moved.
    const auto sway = [&](const Value& shake, int frames) {
        BGEvent.SendEvent(EVENT_FIGHT_CAMERA_SHAKE, shake);
        float most = 0;
        for (int i = 0; i < frames; ++i) {
            Step(1, 0.02f);
            most = std::max(most, Length(eye.GetLocalPosition()));
        }
        return most;
    };
    EXPECT_GT(sway(CameraAnimationType::HitMediumToViolentShake, 20), 0.02f);
    EXPECT_EQ(sway(CameraAnimationType::None, 3), 0) << "nothing ends the one that runs";
    EXPECT_GT(sway(2, 30), 0.01f);
    EXPECT_EQ(eye.GetLocalPosition(), Vec3{});
    EXPECT_GT(sway(CameraShakeInfo{3, 43200}, 500), 0.1f) << "the ground trembles for hours";
    sway(1, 15);
    EXPECT_GT(sway(1, 200), 0.1f) << "also after a blow";
    EXPECT_EQ(sway(0, 3), 0);
    EXPECT_EQ(sway(77, 3), 0);
}

TEST_F(CameraTest, TheViewNarrowsAndGlidesBack) {
    const float before = Camera().GetCameraFOV();
    Camera().CameraFOVChange(-4, 0.2f, 0.1f);
    Camera().CameraFOVChange(-9, 0.2f, 0.1f);
    EXPECT_NEAR(Camera().GetCameraFOV(), before - 4, 0.001f) << "one at a time";
    // The view is held for 0.1 s and then glides back for 0.2 s. After 4 frames, 0.08 s, it is
    // still narrowed by 4; after 10, 0.2 s, it is halfway at 2; after 20 it is back.
    Step(4, 0.02f);
    EXPECT_NEAR(Camera().GetCameraFOV(), before - 4, 0.001f);
    Step(6, 0.02f);
    EXPECT_NEAR(Camera().GetCameraFOV(), before - 2, 0.5f);
    Step(10, 0.02f);
    EXPECT_NEAR(Camera().GetCameraFOV(), before, 0.001f);
    Camera().CameraFOVChange(-4, 0.2f, 0.1f);
    Camera().SetCameraFOV(30);
    Step(20, 0.02f);
    EXPECT_NEAR(Camera().GetCameraFOV(), 30, 0.001f) << "what a script sets stays";
}

}  // namespace
}  // namespace game
