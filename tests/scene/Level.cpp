/*
 * Checks what a level answers from its configuration row and map, which rules and flags it keeps
 * while it runs, and what ClearData takes away again. Enter supplies the row and map, events and
 * setters change the state, and the getters are read before and after. Frame counting and the
 * bookkeeping of preloaded assets are tested beside it.
 */
#include "SceneTest.h"
#include "character/Enumerations.h"
#include "common/AssetUtility.h"

namespace game {
namespace {

using LevelTest = SceneTest;

TEST_F(LevelTest, AnswersFromItsRow) {
    // Asked before any level is entered, these are the fallback answers.
    EXPECT_TRUE(Level().HidePet());
    EXPECT_FALSE(Level().CanDash());
    EXPECT_TRUE(Level().HideOtherCameraShock());
    EXPECT_EQ(Level().GetMonsterId("B1"), 0);
    EXPECT_EQ(Level().GetBronPosition().Postion_X, 0);

    ConfigModel::LevelConfigInfo level;
    // Numbers in codes count from 1, so B2 is 302, while B0 and B3 fall outside the list and give
    // 0. In the stories the later "a" wins and the entry without & is passed over.
    level.Monster_B = "301|302", level.Monster_M = "", level.UISTORY_DATA = "a&7|b&9|broken|a&8";
    level.IS_ATTACK_DASH = 1;
    ConfigModel::SceneData map;
    map.PlayerSpawnPostion.emplace_back().Postion_X = 4;
    map.PathFindPos.emplace_back().Postion_X = 5;
    Enter(level, map);
    EXPECT_FALSE(Level().HidePet());
    EXPECT_TRUE(Level().CanDash());
    for (const auto& [code, monster] : std::initializer_list<std::pair<const char*, int>>{
             {"B1", 301}, {"B2", 302}, {"B3", 0}, {"B0", 0}, {"B", 0}, {"M1", 0}, {"X1", 0}, {"", 0}})
        EXPECT_EQ(Level().GetMonsterId(code), monster) << code;
    EXPECT_EQ(Level().GetStoryId("a"), 8);
    EXPECT_EQ(Level().GetStoryId("b"), 9);
    EXPECT_EQ(Level().GetStoryId("A"), 0);
    EXPECT_EQ(Level().GetBronPosition().Postion_X, 4);
    EXPECT_EQ(Level().RelivePoint->Postion_X, 5);

    Level().ClearData();
    level.UISTORY_DATA = "a&1";
    Enter(level, {});
    // An 8 here would mean that stories of the former level had survived.
    EXPECT_EQ(Level().GetStoryId("a"), 1);
}

TEST_F(LevelTest, RulesForLabelsEndWithIt) {
    using Face = SceneCharacterFace;
    EXPECT_EQ(Level().GetCustomFaceTypeByLabel(5), Face::LeftAndRight);
    // A rule for -1 serves the labels without one of their own, so 6 turns left while 5 keeps its
    // own side.
    Level().SetCustomFaceType(-1, Face::Left);
    Level().SetCustomFaceType(5, Face::Right);
    EXPECT_EQ(Level().GetCustomFaceTypeByLabel(5), Face::Right);
    EXPECT_EQ(Level().GetCustomFaceTypeByLabel(6), Face::Left);
    Level().SetCharacterSpeed(5, 2, 1);
    EXPECT_EQ(Level().GetCharacterSpeed(5, 1), 2);
    EXPECT_EQ(Level().GetCharacterSpeed(5, 2), 0);

    BGEvent.SendEvent(EVENT_FIGHT_GAME_STOPAI, {true, -2});
    BGEvent.SendEvent(EVENT_FIGHT_GAME_STOPAI, {true, 5});
    BGEvent.SendEvent(EVENT_FIGHT_GAME_STOPINPUT, true);
    BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_AUTO_BATTLE, true);
    EXPECT_TRUE(Level().IsStopMonsterAI && Level().IsStopInput && Level().AutoFight);
    // The message with 5 must not widen the stop to the player or to everybody.
    EXPECT_FALSE(Level().IsStopAllAI || Level().IsStopPlayerAI || Level().IsStopAI_InCamera);
    m_World.SetSpeed(0.3f);
    Level().ClearData();
    EXPECT_FALSE(Level().IsStopMonsterAI || Level().IsStopInput);
    EXPECT_TRUE(Level().AutoFight) << "the player's own choice";
    EXPECT_EQ(Level().GetCustomFaceTypeByLabel(5), Face::LeftAndRight);
    EXPECT_EQ(Level().GetCharacterSpeed(5, 1), 0);
    EXPECT_EQ(m_World.GetClock().m_Speed, 1) << "a level may end in slow motion";
}

TEST_F(LevelTest, AThingsChangeWithoutItsArgumentIsIgnored) {
    // Sent by its bare id, so that the argument can be left empty.
    EXPECT_NO_THROW(BGEvent.SendValue(EVENT_SCENEUNIT_STATE_CHANGE.m_Id, {}));
}

TEST_F(LevelTest, CountsItsFrames) {
    Step(6);
    EXPECT_NEAR(Level().GetCurrentFPS(), 10, 0.01f);
    Step(30, 0.05f);
    // Only recent frames may count: 36 frames over all 2.1 seconds would give about 17.
    EXPECT_NEAR(Level().GetCurrentFPS(), 20, 0.01f);
}

TEST_F(LevelTest, AssetsAreLoadedOnceAndHeldUntilTheNextChange) {
    Preloads preloads;
    EXPECT_TRUE(preloads.IsFinished());
    const std::string crate = AssetUtility::Scene::GetSceneUnitAsset("SceneUnit/Crate");
    // True means that a new load was begun, false that the path was already asked for.
    EXPECT_TRUE(preloads.TryLoad(crate));
    EXPECT_FALSE(preloads.TryLoad(crate));
    EXPECT_TRUE(preloads.TryLoad("Assets/Asset/Nothing.template"));
    EXPECT_FALSE(preloads.IsFinished());
    Step(2);
    EXPECT_TRUE(preloads.IsFinished()) << "also with one that is not there";
    preloads.Clear();
    EXPECT_TRUE(preloads.TryLoad(crate));
    // Cleared before a step has passed, so a load that comes in late must not leave the list
    // unfinished.
    preloads.Clear();
    Step(2);
    EXPECT_TRUE(preloads.IsFinished());
}

}  // namespace
}  // namespace game
