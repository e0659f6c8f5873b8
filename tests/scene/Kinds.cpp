/*
 * Runs level scripts of various types and checks what they leave behind in the camera, the game
 * speed, the input lock and the Lua forms. Scripts begin either as rows, through Run and
 * PutScripts, or as one line of text, through ExecuteScript, and Step then moves time on, by a
 * tenth of a second unless told otherwise. Rows made with Tell report that a stage was reached,
 * which shows whether the script before it held its successors back. Several tests turn to order:
 * scripts that overlap, are stopped twice, or start and clear others from inside their own end.
 */
#include "ScriptTest.h"
#include "framework/BaseModule.h"
#include "script/Scripts.h"
#include "shell/Classes.h"

namespace game {
namespace {

struct KindTest : ScriptTest {
    KindTest() {
        // Has to come before the Lua call below, which runs its text in the state that Scripts
        // holds. The two functions put there write into the global string forms, so a form shown
        // without a text reads "+UICloseFightPanel ; ", with a blank before the semicolon.
        m_World.Get<Scripts>().Open();
        Lua(R"(forms = ""
            LuaUtil = {
                CallLuaShowUI = function(form, text) forms = forms .. "+" .. form .. " " .. (text or "") .. "; " end,
                CallLuaHideUI = function(form) forms = forms .. "-" .. form .. "; " end,
            })");
    }
    // A result that tests false becomes an empty string, so chunks that merely set something can
    // go through here too. Callers that need a number or an object run the Lua state directly.
    std::string Lua(const std::string& code) {
        const Value result = m_World.Get<Scripts>().GetLua()->Run(code, "test");
        return result ? result.As<std::string>() : "";
    }
    // Reads and empties the record in one chunk, so a check sees just what was shown or hidden
    // since the check before.
    std::string TakeForms() { return Lua("local all = forms forms = '' return all"); }
    CameraComponent& Camera() const { return *GameEntry::Camera; }
    float Speed() const { return GameEntry::Base->GetGameSpeed(); }
};

TEST_F(KindTest, ThePoseOfTheCameraGlidesBesideTheNextStages) {
    const Row start = Make(1, 14, {"0", "0;0;-10|0;0;0|0"}, "2");
    // Stage 3 is told although the glide of one second has hardly begun, so a glide does not hold
    // back what follows it.
    EXPECT_EQ(Run({start, Make(2, 14, {"1", "0;4;-10|20;0;0|90"}, "3"), Tell(3)}), "3 ");
    Step();
    // At an even pace a tenth of the way from 0 to 4 would be 0.4. Half way through, at 0.5
    // seconds, the eased path meets the even one again: 2 of 4, and 45 of 90 degrees.
    EXPECT_NEAR(Camera().Position.y, 0.1f, 0.02f) << "it starts slowly";
    Step(4);
    EXPECT_NEAR(Camera().Position.y, 2, 0.02f);
    EXPECT_NEAR(Camera().YRotation, 45, 0.5f);
    Step(7);
    EXPECT_EQ(Camera().Position, Vec3(0, 4, -10));
    EXPECT_EQ(Camera().Rotation, Vec3(20, 0, 0));
    EXPECT_EQ(Level().GetScriptCount(), 0u);

    TakeLog();
    EXPECT_EQ(Run({start, Make(2, 14, {"0", "1;2;3|0;0;0"}, "3"), Tell(3)}), "3 ");
    EXPECT_EQ(Camera().Position, Vec3(0, 0, -10)) << "half a pose changes nothing";
    EXPECT_NE(TakeLog().find("is no pose"), std::string::npos);
}

TEST_F(KindTest, ABoxThatShrinksBeginsAtTheEdgeOfThePicture) {
    Ref<Object> target = &m_World.GetRoot().AddChild("Target");
    Camera().SetLookTarget(target.Get());
    // In this form the type comes first and six values follow, parted by $, with the unused ones
    // left empty. Here type 15 sets the sides to -50 and 50 without any time.
    Level().ExecuteScript("15$0$-50|50$3|-1$$$");
    Step(30);
    const float edge = Camera().GetMaxPosLeft();
    ASSERT_GT(edge, -40);
    ASSERT_LT(edge, -2);
    Level().ExecuteScript("15$1$0|70$5|-1$$$");
    Step();
    // After 0.1 of 1 second the left side has gone a tenth of the way from edge to 0, not from
    // -50, where a start would show no change until the box came into the picture. The right side
    // grows from 50 to 70 and so stands at 52.
    EXPECT_NEAR(Camera().GetMaxLeft(), edge * 0.9f, 0.1f);
    EXPECT_NEAR(Camera().GetMaxRight(), 52, 0.1f) << "what grows begins at the old side";
    EXPECT_NEAR(Camera().GetMaxForward(), 3.2f, 0.01f);
    Step(11);
    EXPECT_EQ(Camera().GetMaxLeft(), 0);
    EXPECT_EQ(Camera().GetMaxRight(), 70);
}

TEST_F(KindTest, TheCameraFliesToAPointAndBack) {
    ConfigModel::SceneData map;
    auto& point = map.PathFindPos.emplace_back();
    point.ID = "7", point.Postion_X = 10, point.Postion_Y = 2, point.Postion_Z = 3;
    Enter({}, map);
    const Vec3 start = Camera().GetObject().GetPosition();
    Level().ExecuteScript("4$2$1$0;1;-5|0;0;0|0$7$0$0.5");
    // A step of no length lets the script begin without using up any of its time.
    Step(1, 0);
    Step();
    EXPECT_EQ(Camera().GetObject().GetPosition(), Vec3(10, 2, 3)) << "without a time it is there at once";
    EXPECT_FALSE(Camera().LookAtTarget);
    Step(12);
    const float x = Camera().GetObject().GetPosition().x;
    // After 1.3 seconds the camera has left the point at x = 10 but is not yet back where it
    // began.
    EXPECT_GT(x, start.x + 1);
    EXPECT_LT(x, 9);
    Step(4);
    EXPECT_TRUE(Camera().LookAtTarget);
    EXPECT_EQ(Camera().Position, Vec3(0, 1, -5)) << "the pose stays";

    Level().ExecuteScript("4$2$1$0;1;-5|0;0;0|0$7$1$1");
    EXPECT_FALSE(Camera().LookAtTarget);
    // Stopped half way, the flight still has to give the camera back to its target.
    Level().ClearScripts();
    EXPECT_TRUE(Camera().LookAtTarget) << "whoever stops it";
}

TEST_F(KindTest, AFlightTakesTheCameraFromTheOneBefore) {
    PutScripts({{"Table", {Make(1, 4, {"2", "0.4", "0;1;-5|0;0;0|0", "7", "0.4"}, "2"), Tell(2)}}});
    Enter({}, {});
    Level().ExecuteScript("67$40$1.5$$$$");
    Level().ExecuteScript("14$1.5$0;3;-5|0;0;0|0$$$$");
    Level().DoLevelScriptGroup("Table", 0);
    Level().ExecuteScript("4$2$0$0;2;-5|0;0;0|0$7$1.2$0");
    // The four are 67, 14, the flight from the table and the new flight: taking over the camera
    // does not remove the older scripts from the level.
    EXPECT_EQ(Level().GetScriptCount(), 4u) << "what glides goes on";
    Step(7);
    EXPECT_EQ(m_Heard.m_Stages, "");
    Step(3);
    EXPECT_EQ(m_Heard.m_Stages, "2 ") << "after its own time";
    // The first flight is over, but the second still holds the camera, so the end of the first
    // must not turn the look at the target on again.
    EXPECT_FALSE(Camera().LookAtTarget);
    Step(8);
    EXPECT_EQ(Level().GetScriptCount(), 0u);
    EXPECT_TRUE(Camera().LookAtTarget);
    // This is the pose of script 14, whose glide of 1.5 seconds outlasted the poses that both
    // flights brought.
    EXPECT_EQ(Camera().Position, Vec3(0, 3, -5));
}

TEST_F(KindTest, SlowMotionLastsItsRealTimeAndNeverOutlivesItsLevel) {
    const std::vector<Row> slow{Make(1, 92, {"0.5", "1"}, "2"), Tell(2)};
    EXPECT_EQ(Run(slow, 8), "");
    EXPECT_EQ(Speed(), 0.5f);
    // Twelve steps make 1.2 real seconds, enough for the one asked for. Counted at half speed they
    // would make 0.6, and stage 2 would still be waiting.
    Step(4);
    EXPECT_EQ(m_Heard.m_Stages, "2 ");
    EXPECT_EQ(Speed(), 1);

    Run(slow, 2);
    Level().ClearScripts();
    EXPECT_EQ(Speed(), 1);

    EXPECT_EQ(Run({Make(1, 310, {"2"}, "2"), Tell(2)}, 20), "2 ");
    EXPECT_EQ(Speed(), 2) << "without an end";
    // Type 310 has finished as a script and left its speed behind, so clearing the level's data
    // has to reset it.
    Level().ClearData();
    EXPECT_EQ(Speed(), 1);
}

TEST_F(KindTest, FormsStayAsLongAsTheirScript) {
    // Holds what is recorded at once and what ten more steps add. An empty last field means that
    // the form is still up by then.
    const struct {
        Row m_Row;
        const char* m_Shown;
        const char* m_AfterASecond;
    } cases[] = {
        {Make(1, 2, {"1", "0.5"}, "2"), "+UIFightGameStart ; ", "-UIFightGameStart; "},
        {Make(1, 2, {"3", "0"}, "2"), "+UIFightGameStart02 ; ", "-UIFightGameStart02; "},
        {Make(1, 401, {"2", "5", "0"}, "2"), "+UIMonsterAttackWavePanel 401|2|5; ", ""},
        {Make(1, 401, {"2", "5", "0.5"}, "2"), "+UIMonsterAttackWavePanel 401|2|5; ",
         "-UIMonsterAttackWavePanel; "},
        {Make(1, 402, {"BossA", "2.5"}, "2"), "+UIShowMajorMonsterTagPanel 402|BossA|2.5; ", ""},
        {Make(1, 402, {"BossA", "3.0"}, "2"), "+UIShowMajorMonsterTagPanel 402|BossA|3; ", ""},
    };
    for (const auto& one : cases) {
        EXPECT_EQ(Run({one.m_Row, Tell(2)}), "2 ") << one.m_Shown;
        EXPECT_EQ(TakeForms(), one.m_Shown);
        Step(10);
        EXPECT_EQ(TakeForms(), one.m_AfterASecond) << one.m_Shown;
        Level().ClearScripts();
        // Clearing has to hide exactly those forms that have not been hidden yet: a second hide
        // for a closed form fails here as much as a missing one for an open form.
        EXPECT_EQ(TakeForms().empty(), *one.m_AfterASecond != 0) << one.m_Shown;
    }
}

TEST_F(KindTest, RowsThatAScriptBringsAlongAreKeptOnce) {
    Scripts& scripts = m_World.Get<Scripts>();
    AddShellNames(*scripts.GetLua());
    // Builds a new Lua table at each call, so equal addresses can come only from rows being
    // matched by their content. Asking for "Others" in between shows that more than the latest row
    // is kept.
    const auto begin = [&](const char* table) {
        const Value script = scripts.GetLua()->Run(
            "return GameEntry.SceneData:DoLevelScripts({{ScriptStage = 1, Type = 301, Num1 = '" +
                std::string(table) + "'}}, 1)",
            "test");
        return script.Find<LevelScriptBase>()->GetTable()->GetRows()[0];
    };
    const ScriptRow* row = begin("Nothing");
    EXPECT_NE(begin("Others"), row);
    EXPECT_EQ(begin("Nothing"), row);
}

TEST_F(KindTest, AFormThatClosesMayClearAllScripts) {
    AddShellNames(*m_World.Get<Scripts>().GetLua());
    // The clearing now happens inside the end of the script that hides the form, while the level
    // is still busy with that script. The waiting stage has to go as well.
    Lua("LuaUtil.CallLuaHideUI = function() GameEntry.SceneData:ClearScripts() end");
    Run({Make(1, 401, {"1", "3", "0.2"}, "2"), Wait(2)}, 4);
    EXPECT_EQ(Level().GetScriptCount(), 0u);
}

TEST_F(KindTest, ClearingScriptsEndsThoughTheEndOfOneStartsItAgain) {
    AddShellNames(*m_World.Get<Scripts>().GetLua());
    Lua(R"(ends = 0
        LuaUtil.CallLuaHideUI = function()
            ends = ends + 1
            if ends < 100 then GameEntry.SceneData:ExecuteScript("401$1$3$9$$$") end
        end)");
    Run({Make(1, 401, {"1", "3", "9"})});
    Level().ClearScripts();
    EXPECT_EQ(Level().GetScriptCount(), 0u);
    // Clearing hides the first form, whose end starts a second script, and that one is ended too.
    // What the second hide asks for is not left running; without such a bound the count would
    // climb to 100.
    EXPECT_EQ(m_World.Get<Scripts>().GetLua()->Run("return ends", "test").As<int64_t>(), 2);
}

TEST_F(KindTest, AScriptThatHasEndedMayBeStoppedAgain) {
    AddShellNames(*m_World.Get<Scripts>().GetLua());
    TakeLog();
    // Kept in a global, because the handle has to outlast this chunk and be passed to two later
    // ones, the second time for a script that is over.
    Lua("script = GameEntry.SceneData:DoLevelScripts({{ScriptStage = 1, Type = 301, Num1 = 'Nothing'}}, 1)");
    for (int i = 0; i < 2; ++i) {
        Lua("GameEntry.SceneData:StopLevelScriptStage(script)");
        EXPECT_EQ(Level().GetScriptCount(), 0u);
        Step(2);
    }
}

TEST_F(KindTest, WhatComesSecondNeitherEndsWithTheFirstNorIsUndoneByIt) {
    Level().ExecuteScript("401$1$3$0.3$$$");
    Step(2);
    Level().ExecuteScript("401$2$3$0.3$$$");
    Step(2);
    // At 0.4 seconds the first script's 0.3 are over, yet nothing is hidden, since the second uses
    // the same form until 0.5. One hide follows then, not two.
    EXPECT_EQ(TakeForms(), "+UIMonsterAttackWavePanel 401|1|3; +UIMonsterAttackWavePanel 401|2|3; ");
    Step(2);
    EXPECT_EQ(TakeForms(), "-UIMonsterAttackWavePanel; ");

    Level().ExecuteScript("92$0.3$0.4$$$$");
    Step(2);
    Level().ExecuteScript("92$0.5$0.8$$$$");
    Step(4);
    // At 0.6 seconds the first slow motion, due to end at 0.4, must neither restore the normal
    // speed nor bring back its own 0.3.
    EXPECT_EQ(Speed(), 0.5f);
    Step(12);
    EXPECT_EQ(Speed(), 1);

    Level().ExecuteScript("14$1.6$0;0;-9|0;0;0|0$$$$");
    Step(3);
    Level().ExecuteScript("14$0$0;0;-5|0;0;0|0$$$$");
    Step(20);
    // The older glide would have run until 1.6 seconds and ended at -9. A later script of the same
    // type replaces it for good.
    EXPECT_EQ(Camera().Position, Vec3(0, 0, -5));
}

TEST_F(KindTest, AStoryHoldsTheLevelUntilItIsTold) {
    PutScripts({{"Table", {Make(1, 9, {"dou"}, "2"), Make(2, 9, {"nobody"}, "3"), Tell(3)}}});
    ConfigModel::LevelConfigInfo level;
    level.UISTORY_DATA = "friend&11|dou&12";
    Enter(level, {});
    Level().DoLevelScriptGroup("Table", 0);
    EXPECT_EQ(TakeForms(), "+UIStoryPanel 1|12; ");
    Step(50);
    EXPECT_EQ(m_Heard.m_Stages, "");
    // The first message ends the story of "dou", and stage 2 passes by itself because "nobody" has
    // no entry. The second message finds no story to end, and stage 3 is still told just once.
    BGEvent.SendEvent(EVENT_UI_STORY_OVER, {});
    BGEvent.SendEvent(EVENT_UI_STORY_OVER, {});
    EXPECT_EQ(m_Heard.m_Stages, "3 ") << "a story that the level does not have is over at once";
}

TEST_F(KindTest, TheHandsStayTiedUntilAScriptFreesThem) {
    EXPECT_EQ(Run({Make(1, 3, {"1"}, "2"), Tell(2)}, 15), "2 ");
    EXPECT_EQ(Level().GetScriptCount(), 0u);
    // The lock outlives its script: no script is left, and it takes another one of type 3, with 0,
    // to lift it.
    EXPECT_TRUE(Level().IsStopInput);
    Level().ExecuteScript("3$0$$$$$");
    EXPECT_FALSE(Level().IsStopInput);
    EXPECT_EQ(TakeForms(), "+UICloseFightPanel ; -UICloseFightPanel; ");
}

}  // namespace
}  // namespace game
