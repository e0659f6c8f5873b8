/*
 * Plays changes of level from request to arrival against small level and map tables. A request is
 * a text of three parts, procedure, level and choice of map; Ask sends it as an event, which makes
 * ProcedureChangeScene current, and RunTo carries on until ProcedureMain is reached. The tests
 * then compare the loaded scenes, the start and finish events that Heard collects, and the log of
 * the scripts. Those logs are emptied when read, so a check that follows sees only what is new.
 */
#include "StartTest.h"
#include "common/GameEvent.h"
#include "effect/EffectManager.h"
#include "effect/sound/TarnSoundComponent.h"
#include "framework/SceneModule.h"
#include "scene/CameraComponent.h"
#include "scene/SceneDataManager.h"
#include "shell/procedures/ProcedureChangeScene.h"
#include "shell/procedures/ProcedureMain.h"

namespace game {
namespace {

struct ChangeTest : StartTest {
    // The tables are put in place before Begin starts the game. The listeners come after the main
    // procedure is reached, and the script log is emptied last, so the tests do not see traces of
    // the start itself.
    ChangeTest() {
        ConfigModel::LevelConfigInfoList levels;
        const auto add = [&](int id, int map, int common, const char* next, int type = 0) {
            ConfigModel::LevelConfigInfo& level = levels.listInfo.emplace_back();
            level.LEVEL_ID = id, level.LEVEL_TYPE = type;
            level.MAP_ID = map, level.COMMON_MAP_ID = common, level.NEXT_MAP_ID = next;
        };
        // The third part of a request picks from the list of next maps: 0 is the main map 11, 1 is
        // map 12 and 2 is map 13. With 3 or -1 there is no such entry, and the main map is loaded.
        add(1, 11, 0, "12|13");
        add(2, 12, 13, "");
        // For this level type the third part of the request is a map id instead of a place in a
        // list: "ProcedureLevel|3|11" loads map 11, although the row itself says 12.
        add(3, 12, 0, "", 10911);
        // Levels 4 and 5 fail at different points: map 14 has a row whose scene cannot be loaded,
        // while map 99 has no row at all.
        add(4, 14, 0, "");
        add(5, 99, 0, "");
        add(6, 11, 13, "");  // shares its common map with 2
        add(7, 12, 12, "");  // ... which is also its main one
        add(8, 15, 13, "");  // whose maps have one scene
        PutTable("LevelConfig", levels);
        ConfigModel::MapConfigInfoList maps;
        for (const auto& [id, scene] :
             {std::pair(11, "First"), {12, "Second"}, {13, "Common"}, {14, "Nowhere"}, {15, "Common"}}) {
            maps.listInfo.emplace_back().MAP_ID = id;
            maps.listInfo.back().SCENE_ID = scene;
        }
        PutTable("MapConfig", maps);
        ConfigModel::SceneDataList places;  // each map has its number for one
        for (const int map : {11, 12, 13, 15}) {
            places.SceneList.emplace_back().LevelID = map;
            // The X coordinate repeats the map id, so a test can tell from a point which map's row
            // it was read from.
            places.SceneList.back().PathFindPos.emplace_back().Postion_X = static_cast<float>(map);
        }
        PutTable("SceneDetailData", places);
        Begin();
        EXPECT_TRUE(RunTo<ProcedureMain>());
        BGEvent.RegistEvent(EVENT_FIGHT_SCENE_CHANGE_START, On(&Heard::OnStart, &m_Heard));
        BGEvent.RegistEvent(EVENT_FIGHT_SCENE_CHANGE_FINISH, On(&Heard::OnFinish, &m_Heard));
        BGEvent.RegistEvent(EVENT_UI_SHOW_UITIP, On(&Heard::OnTip, &m_Heard));
        TakeScriptLog();
    }

    void Ask(const char* level) { BGEvent.SendEvent(EVENT_SCENE_LOADNEXTLEVEL, level); }
    std::string GetScenes() {
        // The set sorts the names and drops repeats, so the result does not depend on the order in
        // which scenes finish loading: level 2 gives "Common Second " either way.
        std::set<std::string> names;
        for (const std::string& key : GameEntry::Scene->GetLoaded()) names.insert(SceneModule::NameOf(key));
        std::string text;
        for (const std::string& name : names) text += name + " ";
        return text;
    }

    struct Heard : Live {
        void OnStart(int level) { m_Log += "start" + std::to_string(level) + " "; }
        void OnFinish(int level) { m_Log += "finish" + std::to_string(level) + " "; }
        void OnTip(const std::string& text) { m_Tip = text; }
        std::string m_Log, m_Tip;
    } m_Heard;
};

TEST_F(ChangeTest, LoadsTheMapsOfALevel) {
    struct Case {
        const char *m_Request, *m_Scenes, *m_Heard;
    };
    // The cases run one after another without a return to the login, so the expected scenes also
    // prove that those of the level before are unloaded.
    for (const Case& one : {Case{"ProcedureLevel|1|0", "First ", "start1 finish1 "},
                            {"ProcedureLevel|1|1", "Second ", "start1 finish1 "},
                            {"ProcedureLevel|1|2", "Common ", "start1 finish1 "},
                            {"ProcedureLevel|1|3", "First ", "start1 finish1 "},
                            {"ProcedureLevel|1|-1", "First ", "start1 finish1 "},  // loaded anew
                            {"ProcedureLevel|2|0", "Common Second ", "start2 finish2 "},
                            {"ProcedureLevel|3|11", "First ", "start3 finish3 "}}) {
        Ask(one.m_Request);
        // The event changes the procedure before SendEvent returns, so no step is needed here.
        ASSERT_TRUE(GameEntry::Procedure->IsCurrent<ProcedureChangeScene>()) << one.m_Request;
        Step(89);
        EXPECT_EQ(Run("return tostring(progress)"), "98");
        ASSERT_TRUE(RunTo<ProcedureMain>()) << one.m_Request;
        EXPECT_EQ(Run("return tostring(progress)"), "100");
        EXPECT_EQ(GetScenes(), one.m_Scenes) << one.m_Request;
        EXPECT_EQ(std::exchange(m_Heard.m_Log, ""), one.m_Heard) << one.m_Request;
    }
    // A choice outside the list, such as 3 or -1, is no error and leaves nothing in the log.
    EXPECT_EQ(TakeLog(), "");
}

TEST_F(ChangeTest, TellsTheScriptsInOrder) {
    // Requests with one, two or four parts are dropped, as is the number sent below in place of a
    // text; the main procedure stays current.
    for (const char* ignored : {"ProcedureLevel|1", "ProcedureLevel", "a|b|c|d", ""}) Ask(ignored);
    BGEvent.SendValue(EVENT_SCENE_LOADNEXTLEVEL.m_Id, 7);
    EXPECT_TRUE(GameEntry::Procedure->IsCurrent<ProcedureMain>());
    Ask("ProcedureLevel|1|0");
    Step();
    ASSERT_TRUE(RunTo<ProcedureMain>());
    EXPECT_EQ(TakeScriptLog(), "login- level1 hide level+ ");

    // The pause holds back the entering of the next procedure but not the leaving of the old one,
    // hence "level- " now and "login+ " only once it is lifted.
    GameEntry::SceneData->PauseProcedure = true;
    BGEvent.SendEvent(EVENT_SCENE_BackToLogin);
    Step(3);
    EXPECT_EQ(TakeScriptLog(), "level- ") << "the next procedure waits";
    GameEntry::SceneData->PauseProcedure = false;
    Step(3);
    EXPECT_EQ(TakeScriptLog(), "login+ ");
    EXPECT_EQ(GetScenes(), "");
}

// The newest request counts, also for a map that both levels share.
TEST_F(ChangeTest, ChangesItsMindOnTheWay) {
    // The second request arrives at various points of the first change. Level 1 with choice 2
    // loads map 13, which level 2 needs as its common map, so a scene that is still on its way in
    // or out must end up loaded.
    for (const int frames : {0, 1, 3, 40, 95}) {
        Ask("ProcedureLevel|1|2");
        Step(frames);
        // A change that is already over cannot be overtaken. Leaving the loop skips no other case,
        // since 95 is the last.
        if (GameEntry::Procedure->IsCurrent<ProcedureMain>()) break;
        Ask("ProcedureLevel|2|0");
        Step();
        ASSERT_TRUE(RunTo<ProcedureMain>()) << frames;
        EXPECT_EQ(GetScenes(), "Common Second ") << frames;
        // How much of the first change was announced depends on the frame, so only the end of the
        // log is fixed.
        EXPECT_TRUE(std::exchange(m_Heard.m_Log, "").ends_with("finish2 ")) << frames;
        EXPECT_EQ(GameEntry::Procedure->GetData("NextLevelId").ToInt(), 2);
        BGEvent.SendEvent(EVENT_SCENE_BackToLogin);
        Step(3);
    }
}

TEST_F(ChangeTest, GivesUpForTheLogin) {
    Ask("ProcedureLevel|2|0");
    Step(20);
    BGEvent.SendEvent(EVENT_SCENE_BackToLogin);
    EXPECT_TRUE(GameEntry::Procedure->IsCurrent<ProcedureMain>());
    // Enough steps for a load still under way to finish; it must not bring the level back, so
    // neither "level+" nor a scene may appear.
    Step(100);
    EXPECT_EQ(TakeScriptLog(), "login- level2 login+ ");
    EXPECT_EQ(GetScenes(), "");
}

TEST_F(ChangeTest, ReturnsToTheLoginWhenItCannotGoOn) {
    // The requests fail for a missing level row, a scene that cannot be loaded, a missing map row,
    // an unknown procedure, and a script table that exists but is no procedure. The second text is
    // what the log has to mention.
    for (const auto& [request, why] : {std::pair("ProcedureLevel|0|0", "level 0"),
                                       {"ProcedureLevel|77|0", "level 77"},
                                       {"ProcedureLevel|4|0", "Nowhere"},
                                       {"ProcedureLevel|5|0", "map 99"},
                                       {"ProcedureNobody|1|0", "ProcedureNobody"},
                                       {"LuaUtil|1|0", "LuaUtil"}}) {
        Ask(request);
        Step(100);
        EXPECT_EQ(GameEntry::Procedure->GetData("NextProcedureId").ToText(), "ProcedureLogin") << request;
        EXPECT_TRUE(GameEntry::Procedure->IsCurrent<ProcedureMain>()) << request;
        // Taking the tip out keeps one request's message from passing for that of the next.
        EXPECT_NE(std::exchange(m_Heard.m_Tip, ""), "") << request;
        EXPECT_NE(TakeLog().find(why), std::string::npos) << request;
        EXPECT_EQ(GetScenes(), "") << request;
    }
}

// Both rows of the level's places come from one table: those of the main map count.
TEST_F(ChangeTest, TheMainMapIsReadLast) {
    for (const char* request :
         {"ProcedureLevel|2|0", "ProcedureLevel|6|0", "ProcedureLevel|7|0", "ProcedureLevel|8|0"}) {
        Ask(request);
        ASSERT_TRUE(RunTo<ProcedureMain>()) << request;
        const auto* point = GameEntry::SceneData->GetRelivePoint();
        ASSERT_TRUE(point) << request;
        // "ProcedureLevel|" is 15 characters long, so index 15 is the level's digit; this holds
        // for levels of one digit. Level 6 has main map 11 and level 8 has 15, while 2 and 7 both
        // have 12.
        const char level = request[15];
        EXPECT_EQ(point->Postion_X, level == '6' ? 11 : level == '8' ? 15 : 12) << request;
    }
}

// What the scripts ask for in the last moment counts, too.
TEST_F(ChangeTest, ChangesItsMindAtTheVeryEnd) {
    // Wraps the named script function so that it first does its work and then, at 100 percent or
    // when the loading panel is hidden, asks for level 2. The original is put back before the
    // event is sent, because the new change calls the same function and would otherwise ask again
    // without end.
    for (const char* step : {"CallLuaSetLoadingProgressValue", "CallLuaHideUI"}) {
        Run(std::string("local step = LuaUtil.") + step + R"(
            function LuaUtil.)" +
            step + R"((value)
                step(value)
                if value ~= 100 and value ~= "UILoadingPanel" then return end
                LuaUtil.)" +
            step + R"( = step
                BGEvent.SendEvent(GameEvent.SceneEvent.EVENT_SCENE_LOADNEXTLEVEL, "ProcedureLevel|2|0")
            end)");
        Ask("ProcedureLevel|1|0");
        Step();
        ASSERT_TRUE(RunTo<ProcedureMain>()) << step;
        EXPECT_EQ(GetScenes(), "Common Second ") << step;
        EXPECT_TRUE(std::exchange(m_Heard.m_Log, "").ends_with("finish2 ")) << step;
        BGEvent.SendEvent(EVENT_SCENE_BackToLogin);
        Step(3);
    }
    TakeScriptLog();
    // This replacement does not call the original, so "hide" is absent from the expected log, and
    // "level+" is absent because the level is given up before it is entered.
    Run(R"(local step = LuaUtil.CallLuaHideUI
        function LuaUtil.CallLuaHideUI()
            LuaUtil.CallLuaHideUI = step
            BGEvent.SendEvent(GameEvent.SceneEvent.EVENT_SCENE_BackToLogin)
        end)");
    Ask("ProcedureLevel|1|0");
    Step();
    ASSERT_TRUE(RunTo<ProcedureMain>());
    Step(3);
    EXPECT_EQ(TakeScriptLog(), "login- level1 login+ ");
}

// A start that is told twice, at 99 percent, loads anew.
TEST_F(ChangeTest, NeverEntersALevelWithoutItsScene) {
    Ask("ProcedureLevel|1|0");
    Step(90);
    ASSERT_TRUE(GameEntry::Procedure->IsCurrent<ProcedureChangeScene>());
    // The second start sets off another load when the first is nearly shown, and the main
    // procedure may only follow once First is there again.
    BGEvent.SendEvent(EVENT_SCENE_STARTLOADED, {});
    ASSERT_TRUE(RunTo<ProcedureMain>());
    EXPECT_EQ(GetScenes(), "First ");
}

// What the scripts left on the way in hears nothing of later changes.
TEST_F(ChangeTest, MayBeLeftBeforeItBegins) {
    // The hook runs while the change is being entered and sends the player back from inside it. It
    // restores itself first, so that the second request below goes through normally.
    Run("local prepare = LuaUtil.OnHandleUIProcBeforeChangeScene\n"
        "function LuaUtil.OnHandleUIProcBeforeChangeScene()\n"
        "    LuaUtil.OnHandleUIProcBeforeChangeScene = prepare\n"
        "    BGEvent.SendEvent(GameEvent.SceneEvent.EVENT_SCENE_BackToLogin)\n"
        "end");
    Ask("ProcedureLevel|1|0");
    EXPECT_TRUE(GameEntry::Procedure->IsCurrent<ProcedureMain>());
    EXPECT_EQ(m_Heard.m_Log, "");
    Ask("ProcedureLevel|2|0");
    Step();
    ASSERT_TRUE(RunTo<ProcedureMain>());
    // One start and one finish show that the abandoned visit left no listener behind to double
    // them.
    EXPECT_EQ(m_Heard.m_Log, "start2 finish2 ");
}

// An error in one step leaves neither the old level nor a dead screen.
TEST_F(ChangeTest, GoesOnWhenSomethingCannotBeCleared) {
    FindModule<EffectManager>(*m_World)->Destroy();
    FindModule<TarnSoundComponent>(*m_World)->Destroy();
    // The step lets the two modules really go before the first request.
    Step();
    for (const auto& [request, scenes] :
         {std::pair("ProcedureLevel|1|0", "First "), {"ProcedureLevel|1|1", "Second "}}) {
        Ask(request);
        Step();
        ASSERT_TRUE(RunTo<ProcedureMain>());
        EXPECT_EQ(GetScenes(), scenes);
    }
    // The failed clearing is logged but does not stop the change, and the scenes of the old level
    // are still replaced.
    EXPECT_NE(TakeLog().find("clearing the world"), std::string::npos);
    BGEvent.SendEvent(EVENT_SCENE_BackToLogin);
    Step(3);
    EXPECT_EQ(GetScenes(), "");
    EXPECT_EQ(m_Heard.m_Tip, "") << "the player need not know";

    FindModule<CameraComponent>(*m_World)->Destroy();  // without it no level can be shown
    Step();
    Ask("ProcedureLevel|1|0");
    Step(5);
    EXPECT_TRUE(GameEntry::Procedure->IsCurrent<ProcedureMain>());
    EXPECT_EQ(GameEntry::Procedure->GetData("NextProcedureId").ToText(), "ProcedureLogin");
    EXPECT_NE(m_Heard.m_Tip, "");
    EXPECT_EQ(GetScenes(), "");
}

// A script that leaves from its OnEnter and comes back at once is entered twice, but asks for levels once.
TEST_F(ChangeTest, CountsVisits) {
    // OnIn removes itself before it changes the procedure, since the login is entered again at
    // once and would otherwise leave again without end.
    Run(R"(function ProcedureLogin.OnIn()
        ProcedureLogin.OnIn = nil
        GameEntry.Procedure:ChangeTo("ProcedureChangeToLogin")
    end)");
    BGEvent.SendEvent(EVENT_SCENE_BackToLogin);
    EXPECT_EQ(TakeScriptLog(), "login- login+ login- login+ ");
    Ask("ProcedureLevel|1|0");
    Step();
    ASSERT_TRUE(RunTo<ProcedureMain>());
    // Two entries with a listener left over from the first would have made two changes out of this
    // one request.
    EXPECT_EQ(m_Heard.m_Log, "start1 finish1 ");
}

TEST_F(ChangeTest, GoesOnWhenAScriptFails) {
    // The error is raised on both entries of a level, and the second request shows that a level
    // whose script failed can still be left.
    Run("function ProcedureLevel.OnIn() error('lost') end");
    Ask("ProcedureLevel|1|0");
    Step();
    ASSERT_TRUE(RunTo<ProcedureMain>());
    Ask("ProcedureLevel|2|0");
    EXPECT_TRUE(GameEntry::Procedure->IsCurrent<ProcedureChangeScene>());
    ASSERT_TRUE(RunTo<ProcedureMain>());

    Run(R"(function ProcedureLogin.OnIn()  -- a change from inside is too early; a return from a level is not
        BGEvent.SendEvent(GameEvent.SceneEvent.EVENT_SCENE_LOADNEXTLEVEL, "ProcedureLevel|1|0") end)");
    BGEvent.SendEvent(EVENT_SCENE_BackToLogin);
    EXPECT_TRUE(GameEntry::Procedure->IsCurrent<ProcedureMain>());
}

}  // namespace
}  // namespace game
