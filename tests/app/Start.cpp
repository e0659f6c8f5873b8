#include <gtest/gtest.h>
#include <malloc.h>

#include "app/Game.h"
#include "app/Options.h"
#include "base/Log.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "framework/ProcedureModule.h"
#include "script/Scripts.h"
#include "shell/procedures/ProcedureMain.h"
#include "widget/Screen.h"

namespace game {
namespace {

constexpr float kFrame = 1 / 60.0f;
constexpr Vec2 kWindow{1280, 720};

struct Start : testing::Test {
    Game m_Game{Options{}};
    World& m_World = m_Game.GetWorld();

    // Steps until such an object is there; false when it does not come.
    bool WaitFor(const char* object) {
        for (int frame = 0; frame < 1200; ++frame) {
            if (m_World.Find(object)) return true;
            m_Game.Step(kFrame, kWindow);
        }
        return false;
    }

    void Tap(const char* screen, const char* button) {
        const Object& object = *m_World.Find(screen)->FindChild(button);
        const Box box = GetBounds(object, nullptr);
        const Vec2 at = box.Centre() * (kWindow.y / 2) + kWindow * 0.5f;  // the screen is 2 units high
        m_World.GetInput().Add({Touch::Change::Down, 0, at});
        m_Game.Step(kFrame, kWindow);
        m_World.GetInput().Add({Touch::Change::Up, 0, at});
        m_Game.Step(kFrame, kWindow);
    }

    size_t CountObjects() { return m_World.GetRoot().GetAllBelow<Component>().size(); }
};

TEST_F(Start, LeadsToTheTitleAndIntoALevelAndBack) {
    TakeLog();
    ASSERT_TRUE(WaitFor("UITitlePanel"));
    EXPECT_LT(m_World.GetClock().m_RealTime, 4);
    EXPECT_FALSE(m_World.Find("InitForm"));
    EXPECT_FALSE(m_World.Find("Splash"));

    Tap("UITitlePanel", "LeftAnchor/Start");
    ASSERT_TRUE(WaitFor("UILoadingPanel"));
    ASSERT_TRUE(WaitFor("UIBattlePanel"));
    EXPECT_FALSE(m_World.Find("UILoadingPanel"));
    EXPECT_FALSE(m_World.Find("UITitlePanel"));
    const float start = m_World.Find("Hero")->GetPosition().x;
    m_World.GetInput().Press(Key::D);
    for (int i = 0; i < 60; ++i) m_Game.Step(kFrame, kWindow);
    m_World.GetInput().Release(Key::D);
    EXPECT_GT(m_World.Find("Hero")->GetPosition().x, start + 1);

    Tap("UIBattlePanel", "TopRightAnchor/Pause");
    ASSERT_TRUE(WaitFor("UIPausePanel"));
    EXPECT_EQ(m_World.GetClock().m_Speed, 0);
    for (int i = 0; i < 20; ++i) m_Game.Step(kFrame, kWindow);  // it grows to its size
    Tap("UIPausePanel", "Panel/Leave");
    ASSERT_TRUE(WaitFor("UITitlePanel"));
    EXPECT_EQ(m_World.GetClock().m_Speed, 1);
    EXPECT_FALSE(m_World.Find("UIBattlePanel"));
    EXPECT_EQ(TakeLog(), "");
}

TEST_F(Start, HoldsAllThatGameEntryBinds) {
    ASSERT_TRUE(WaitFor("UITitlePanel"));
    for (const Member& member : GameEntry::s_Class.m_Members)
        if (member.m_Sort == Member::Sort::StaticProperty) {
            const std::string code = std::string("return GameEntry.") + member.m_Name + " ~= nil";
            EXPECT_TRUE(m_World.Get<Scripts>().Open().Run(code, "test").ToBool()) << member.m_Name;
        }
}

TEST_F(Start, LooksForUpdatesWhileItRuns) {
    ASSERT_TRUE(WaitFor("UITitlePanel"));
    TakeLog();
    BGEvent.SendEvent(EVENT_UI_CHECKVERSION);
    for (int i = 0; i < 10; ++i) m_Game.Step(kFrame, kWindow);
    ASSERT_TRUE(GameEntry::Procedure->IsCurrent<ProcedureMain>());
    BGEvent.SendEvent(EVENT_SCENE_LOADNEXTLEVEL, "ProcedureArena|1001|0");
    EXPECT_TRUE(WaitFor("UIBattlePanel"));
    EXPECT_EQ(TakeLog(), "");
}

TEST_F(Start, LeavesNothingOfALevelBehind) {
    ASSERT_TRUE(WaitFor("UITitlePanel"));
    size_t first = 0, memory = 0;
    for (int round = 0; round < 40; ++round) {
        BGEvent.SendEvent(EVENT_SCENE_LOADNEXTLEVEL, "ProcedureArena|1001|0");
        ASSERT_TRUE(WaitFor("UIBattlePanel"));
        for (int i = 0; i < 30; ++i) m_Game.Step(kFrame, kWindow);
        BGEvent.SendEvent(EVENT_SCENE_BackToLogin);
        ASSERT_TRUE(WaitFor("UITitlePanel"));
        for (int i = 0; i < 10; ++i) m_Game.Step(kFrame, kWindow);
        if (round == 0) first = CountObjects();
        ASSERT_EQ(CountObjects(), first) << round;
        if (round == 5) memory = mallinfo2().uordblks;
    }
    EXPECT_LT(mallinfo2().uordblks, memory + 200'000);
}

}  // namespace
}  // namespace game
