#include "engine/Tweens.h"

#include <gtest/gtest.h>

namespace game {
namespace {

struct TweenTest : Live, testing::Test {
    World m_World;
    Object& m_Object = m_World.GetRoot().AddChild("Object");
    Tweens& m_Tweens = m_World.Get<Tweens>();
    int m_Done = 0;

    void OnDone() {
        if (++m_Done == 1) m_Tweens.Move(m_Object, {0, 0, 0}, 0.1f, On(&TweenTest::OnDone, this));
    }
    void Step(int frames) {
        while (frames-- > 0) m_World.Step(0.05f);
    }
};

TEST_F(TweenTest, MovesAndItsEndMayStartTheNext) {
    m_Tweens.Move(m_Object, {9, 9, 9}, 1);  // replaced
    m_Tweens.Move(m_Object, {4, 0, 0}, 0.2f, On(&TweenTest::OnDone, this));
    Step(2);
    EXPECT_NEAR(m_Object.GetPosition().x, 2, 1e-4);
    Step(2);
    EXPECT_EQ(m_Object.GetPosition().x, 4);
    EXPECT_EQ(m_Done, 1);
    Step(2);
    EXPECT_EQ(m_Object.GetPosition().x, 0);
    EXPECT_EQ(m_Done, 2);
}

TEST_F(TweenTest, NoTimeSetsAtOnceAndTellsLater) {
    m_Tweens.Scale(m_Object, {2, 2, 2}, 0, On(&TweenTest::OnDone, this));
    EXPECT_EQ(m_Object.GetScale().x, 2);
    EXPECT_EQ(m_Done, 0);
    m_Object.SetScale({3, 3, 3});  // that has the last word
    Step(1);
    EXPECT_EQ(m_Done, 1);
    EXPECT_EQ(m_Object.GetScale().x, 3);
}

TEST_F(TweenTest, AShakeEndsAtRest) {
    m_Object.SetPosition({1, 2, 3});
    m_Tweens.Shake(m_Object, {1, 1, 1}, 12 * 3600.0f);
    Step(3);
    EXPECT_NE(m_Object.GetPosition(), (Vec3{1, 2, 3}));
    m_Tweens.Shake(m_Object, {1, 0, 0}, 0.2f);
    Step(2);
    EXPECT_EQ(m_Object.GetPosition().y, 2);
    Step(3);
    EXPECT_EQ(m_Object.GetPosition(), (Vec3{1, 2, 3}));
    m_Tweens.Shake(m_Object, {1, 1, 1}, 5);
    Step(2);
    m_Tweens.RewindAll(m_Object);
    EXPECT_EQ(m_Object.GetPosition(), (Vec3{1, 2, 3}));
    m_Tweens.Move(m_Object, {}, 5);
    m_Object.Destroy();
    Step(2);
}

TEST(NumberRun, OneAfterTheOther) {
    NumberRun run;
    run.Add(0, 10, 1);
    run.Add(10, 20, 1);
    EXPECT_EQ(run.Advance(0.5f), 5);
    EXPECT_EQ(run.Advance(1), 15);
    EXPECT_EQ(run.Advance(10), 20);
    run.Add(3, 4, 1);
    EXPECT_EQ(run.Advance(0), 3);
}

}  // namespace
}  // namespace game
