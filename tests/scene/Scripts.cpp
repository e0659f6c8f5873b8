/*
 * Checks how the stages of a level script start, wait, stop and fail. Most tests hand rows to
 * Run() and compare the order in which stages reported, or count the scripts that are still
 * running. Others listen to events themselves, to act in the middle of a stage or to stand in for
 * Lua. Messages are read with TakeLog(), which is also called beforehand so that older ones do not
 * count.
 */
#include "ScriptTest.h"

namespace game {
namespace {

TEST_F(ScriptTest, StagesFollowEachOther) {
    EXPECT_EQ(Run({Tell(1, "2|3"), Tell(2), Tell(3, "4"), Tell(4)}), "1 2 3 4 ");
    EXPECT_EQ(Run({Tell(1, "2"), Tell(1, "3"), Tell(2), Tell(3)}), "1 2 ") << "the first row of a stage";
    // Of the four names, 1 is the stage itself and x is no stage, so neither starts anything,
    // while 2 is named twice and runs twice.
    EXPECT_EQ(Run({Tell(1, "2|1|2|x"), Tell(2)}), "1 2 2 ") << "never its own stage";
    EXPECT_EQ(Run({Make(1, 7777, {}, "2"), Tell(2)}), "") << "an unknown kind";
    // Two frames make 0.2 s, which is short of the delay of 0.25 s; the Step() after it brings 0.3
    // s.
    EXPECT_EQ(Run({Tell(1, "2"), Tell(2, "", 0.25f)}, 2), "1 ");
    Step();
    EXPECT_EQ(m_Heard.m_Stages, "1 2 ");
    TakeLog();
    Run({Tell(1, "2"), Tell(2, "1")});
    EXPECT_NE(TakeLog().find("in a circle"), std::string::npos);
    Run({Tell(1, "2|3"), Tell(2, "1"), Tell(3, "1")});  // each round would double them
    EXPECT_NE(TakeLog().find("in a circle"), std::string::npos);
}

TEST_F(ScriptTest, StagesStartAndStopOthers) {
    // The parameters start stages 3 and 2 in the order given, the empty one and the unknown 9
    // start nothing, and the next stage 4 comes last.
    EXPECT_EQ(Run({Make(1, 305, {"3", "", "2", "9"}, "4"), Tell(2), Tell(3), Tell(4)}), "3 2 4 ");
    // Stage 2 clears the scripts before stage 3 starts, so the waiting stage 3 is the one script
    // left.
    EXPECT_EQ(Run({Tell(1, "2|3"), Make(2, 302, {}, "4"), Wait(3), Tell(4)}), "1 4 ");
    EXPECT_EQ(Level().GetScriptCount(), 1u) << "what starts after the clearing stays";

    // A stopped stage starts nothing, and cannot start again in this level; in the next one it can.
    const std::vector<Row> rows{Make(1, 305, {"2"}, "3"), Wait(2, "5"), Make(3, 308, {"2", "x"}, "4"),
                                Make(4, 305, {"2"}), Tell(5)};
    // Stage 2 waits, stage 3 stops it and stage 4 tries to start it again in vain. Stage 5 would
    // be heard if the stopped stage had still led on.
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(Run(rows), "");
        EXPECT_EQ(Level().GetScriptCount(), 0u);
    }
    // Called without ClearData(), so this run meets the stops of the run before.
    Level().DoLevelScriptGroup("Table", 0);
    EXPECT_EQ(Level().GetScriptCount(), 0u) << "all runs of a level's table share it";
}

TEST_F(ScriptTest, OneOfSeveralIsDrawnByItsWeight) {
    std::map<std::string, int> drawn;
    for (int i = 0; i < 100; ++i)
        ++drawn[Run({Make(1, 306, {"2|10", "3|30", "", "4|0"}), Tell(2), Tell(3), Tell(4)})];
    EXPECT_EQ(drawn.size(), 2u);
    // The weights 10 and 30 give stage 2 a quarter of 100 draws, so 25, and anything from 10 to 40
    // passes. Stage 4 weighs 0 and must not turn up, which is why two different results are
    // expected.
    EXPECT_NEAR(drawn["2 "], 25, 15);
    EXPECT_EQ(Run({Make(1, 306, {"5"}, "2"), Tell(2), Tell(0)}), "0 2 ") << "without a weight";
}

TEST_F(ScriptTest, AScriptLivesUntilItsCodeHasReturned) {
    struct Lua : Live {
        void OnStage(int) {
            // Updates the scripts while one of them is still on the call stack. Had the update
            // dropped the finished script, the reference would be empty here and the code would
            // return into a destroyed object.
            GameEntry::SceneData->UpdateScripts(0);
            m_IsThere = bool(m_Script);
        }
        Ref<LevelScriptBase> m_Script;
        bool m_IsThere = false;
    } lua;
    BGEvent.RegistEvent(EVENT_FIGHT_ScriptGroupFinish, On(&Lua::OnStage, &lua));
    List<Row> rows;
    // The delay keeps this script from finishing inside DoLevelScripts(), so there is still one to
    // refer to; the first Step() of 0.1 s then ends it.
    rows.push_back(Make(1, 34, {"0"}, "2", 0.05f));
    rows.push_back(Tell(2));
    lua.m_Script = Level().DoLevelScripts(new LevelScriptTable(rows), 1);
    ASSERT_TRUE(lua.m_Script);
    Step();
    EXPECT_TRUE(lua.m_IsThere) << "it starts the next one, whose event asks for the next frame";
    Step(2);
    EXPECT_FALSE(lua.m_Script);
}

TEST_F(ScriptTest, AGroupRunsBesideAndSaysThatItIsDone) {
    PutScripts(
        {{"Main", {Make(1, 301, {"Sub"}, "2"), Tell(2)}}, {"Sub", {Tell(1, "2"), Tell(2, "", 0.05f)}}});
    Level().DoLevelScriptGroup("Main", 0);
    // The group's first stage ends it already; its second one goes on.
    const int group = Level().GetScriptGroupId() - 1;
    // The stages of "Sub" report the number given to their group and not the 101 and 102 of their
    // rows. The counter already stands one past that number.
    const std::string own = std::to_string(group % 100) + " ";
    EXPECT_EQ(m_Heard.m_Stages, own + "2 ") << "who waited goes on inside the event";
    Step();
    EXPECT_EQ(m_Heard.m_Stages, own + "2 " + own);
}

TEST_F(ScriptTest, AnErrorEndsItsScriptAndStartsTheNextStagesOnce) {
    Run({Make(1, 67, {"40", "1"}, "2"), Tell(2)}, 2);  // the view glides beside the next stages
    // The glide is under way and has started stage 2 already. Without a camera its next update
    // fails, which must end the script and not start stage 2 again.
    GameEntry::Camera->Destroy();
    TakeLog();
    Step(3);
    EXPECT_NE(TakeLog().find("ScriptChangeCameraFOV(40, 1)"), std::string::npos);
    EXPECT_EQ(m_Heard.m_Stages, "2 ");
    EXPECT_EQ(Level().GetScriptCount(), 0u);
    // The camera is still gone, so this time the script fails as it starts, and the next stage
    // must follow all the same.
    EXPECT_EQ(Run({Make(1, 67, {"40", "1"}, "2"), Tell(2)}), "2 ");
}

TEST_F(ScriptTest, SlipsAreToldWithTheirStage) {
    ConfigModel::SceneData map;
    // The map has a single path point, 1, so that the ids in the rows below find nothing.
    map.PathFindPos.emplace_back().ID = "1";
    Enter({}, map);
    const struct {
        Row m_Row;
        const char* m_Problem;
    } slips[] = {
        {Make(1, 5, {"0", "99"}), "no path point 99"},
        {Make(1, 61, {"5", "M9", "99"}), "no monster M9"},
        {Make(1, 62, {"5", "11", "98", "1"}), "no place 98 for things"},
        {Make(1, 9, {"Dou"}), "no story Dou"},
        {Make(1, 205, {"0", "97"}), "no volume 97"},
        {Make(1, 23, {"1", "96"}), "no wall 96"},
        {Make(1, 71, {"95"}), "no path point 95"},
        {Make(1, 202, {"92", "0.5", "2"}), "nobody has the label 92"},
        {Make(1, 203, {"94", "1"}), "nobody has the label 94"},
        {Make(1, 211, {"93", "1"}), "nothing has the label 93"},
        {Make(1, 301, {"Nothing"}), "no script \"Nothing\""},
    };
    for (const auto& [row, problem] : slips) {
        PutScripts({{"Table", {row}}});
        Level().ClearScripts();
        TakeLog();
        Level().DoLevelScriptGroup("Table", 5);
        // Three frames give a script that fails again and again the chance to repeat itself; the
        // last check compares the first and the last place of the message to see that it came
        // once.
        Step(3);
        const std::string log = TakeLog();
        EXPECT_NE(log.find("Table, Script 1: "), std::string::npos) << log;
        EXPECT_NE(log.find(problem), std::string::npos) << log;
        EXPECT_EQ(log.find(problem), log.rfind(problem)) << "once";
    }
}

TEST_F(ScriptTest, LuaMayRunThemInstead) {
    struct Lua : Live {
        void OnGroup(const std::string& name) { m_Log += name + " "; }
        void OnClear() { m_Log += "clear "; }
        std::string m_Log;
    } lua;
    BGEvent.RegistEvent(EVENT_SCENE_SCRIPT_DoLevelScriptGroup, On(&Lua::OnGroup, &lua));
    BGEvent.RegistEvent(EVENT_SCENE_SCRIPT_CLEARSCRIPT, On(&Lua::OnClear, &lua));
    BGEvent.RegistEvent(EVENT_SCENE_SCRIPT_DoLevelScriptID, On(&Lua::OnGroup, &lua));
    // Leaves one waiting script behind. With the Lua switch on, ClearScripts() just raises its
    // event, so the count below is still 1.
    Run({Wait(1)});
    Level().IsUseLuaScript = true;
    Level().DoLevelScriptGroup("Other", 3);
    Level().ClearScripts();
    Level().ExecuteScript("1$2$3$4$5$6$7");
    EXPECT_EQ(lua.m_Log, "Other clear 1$2$3$4$5$6$7 ");
    EXPECT_EQ(Level().GetScriptCount(), 1u);
    Level().IsUseLuaScript = false;
    // Kind and six parameters are parted by $, so this is kind 303 with all six empty. It has no
    // group, hence the "0 ".
    Level().ExecuteScript("303$$$$$$");
    EXPECT_EQ(m_Heard.m_Stages, "0 ") << "a kind alone";
}

}  // namespace
}  // namespace game
