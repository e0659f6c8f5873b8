/*
 * Plays short fights and checks what comes of a blow: whom it hits, how hard, in which order of
 * stages, and what is left over when it is cut short. A test builds its own Fight, places the
 * fighters and mostly lets them settle, then strikes either through Press, the way of the player's
 * buttons, or straight through ReleaseSkill. Nothing unfolds until the fight is stepped, so the
 * calls of Run between two presses are part of what is tested. Attacks is made at the moment from
 * which a test wants to count blows, and read afterwards for stages, skills and hits.
 */
#include "character/look/HangingEffects.h"
#include "combat/SkillController.h"
#include "fight/Attacks.h"
#include "scene/CameraComponent.h"

namespace game {
namespace {

using CS = CHARACTER_STATE;

TEST(Blows, TurnToTheNearestAndHurtHim) {
    // Empties the log first, so that the check at the end sees what this fight has written and
    // nothing from an earlier test.
    TakeLog();
    Fight fight;
    CharacterPlayer& player = fight.SpawnPlayer({0, 0, 0});
    // To the left of the player, so that he has to turn before he can hit.
    Character& imp = fight.Spawn(2001, CampType::Enemy, {-0.9f, 0, 0});
    fight.Run(0.5);
    const double life = imp.GetProperty().GetCurHP();
    Press(-1);
    fight.Run(0.15);
    EXPECT_TRUE(player.IsInState(CS::CS_SKILL));
    EXPECT_EQ(player.GetCharacterDirection(), CharacterDirection::Left);
    EXPECT_TRUE(imp.IsInState(CS::CS_BE_HIT));
    EXPECT_LT(imp.GetProperty().GetCurHP(), life);
    Press(-1, false);
    fight.Run(1);
    EXPECT_TRUE(player.IsInState(CS::CS_IDLE));
    // From -0.9 to beyond -1.1: the blow must move the imp by more than 0.2 away from the player.
    EXPECT_LT(imp.GetPosition().x, -1.1f) << "he is pushed back";
    EXPECT_EQ(TakeLog(), "");
}

// However somebody taps, he gets all four blows in their order, also with a thumb on the stick.
TEST(Blows, FollowTheRhythmOfTheTaps) {
    // Plays one fight for one rhythm and gives back the first four stages struck, with repeats in
    // a row counted once.
    const auto getStages = [](int32_t profession, bool isRunning, double pause) {
        Fight fight;
        CharacterPlayer& player = fight.SpawnPlayer({0, 0, 0}, profession, profession == 1 ? "1001" : "5001");
        Character& foe = fight.Spawn(2001, CampType::Enemy, {0.9f, 0, 0});
        foe.GetProperty().SetMass(1000);
        fight.Run(0.5);
        GameEntry::Camera = &fight.GetWorld().Spawn("Scenes/BattleCamera.template")->Add<CameraComponent>();
        const Attacks attacks;
        const auto run = [&](double seconds) {
            // Goes picture by picture because the stick has to be reported anew before each step.
            // The 1e-4 takes up rounding in the summed time, which could otherwise add a picture.
            for (const double end = fight.Now() + seconds; fight.Now() < end - 1e-4; fight.Step())
                if (isRunning) BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_MOVE_DIRECTION, Vec2{1, 0});
        };
        // At the slowest rhythm of 0.6 s this leaves room for about five taps (0, 0.6, 1.2, 1.8,
        // 2.4), one more than the four stages need.
        for (const double end = fight.Now() + 2.6; fight.Now() < end;) {
            // Both are put back before each tap, since running and being pushed would soon carry
            // them out of each other's reach.
            player.GetObject().SetPosition({});
            foe.GetObject().SetPosition({0.9f, 0, 0});
            Press(-1);
            run(0.06);
            Press(-1, false);
            run(pause - 0.06);
        }
        std::vector<int32_t> stages = attacks.GetStages();
        // Joins neighbours alone: 1, 1, 2, 3, 3, 4, 1 becomes 1, 2, 3, 4, 1 and is then cut to
        // four. A stage that comes back out of turn, as in 1, 2, 1, stays and fails the test.
        stages.erase(std::ranges::unique(stages).begin(), stages.end());  // one may strike several times
        if (stages.size() > 4) stages.resize(4);
        return stages;
    };
    for (const int32_t profession : {1, 2})
        for (const bool isRunning : {false, true})
            for (const double pause : {0.1, 0.2, 0.3, 0.6})
                EXPECT_EQ(getStages(profession, isRunning, pause), (std::vector<int32_t>{1, 2, 3, 4}))
                    << profession << (isRunning ? " runs, a tap every " : ", a tap every ") << pause << " s";
}

TEST(Blows, GatherStrengthWhileTheButtonIsHeld) {
    std::vector<double> damage;
    // These must rise, as the last check compares each damage with the one before it.
    for (const double held : {0.1, 0.5, 0.9, 1.4}) {
        Fight fight;
        CharacterPlayer& player = fight.SpawnPlayer({0, 0, 0});
        Character& foe = fight.Spawn(2001, CampType::Enemy, {3, 0, 0});
        foe.GetProperty().SetMass(1000);
        fight.Run(0.5);
        const double life = foe.GetProperty().GetCurHP();
        Press(1002);
        fight.Run(held);
        EXPECT_TRUE(player.IsInState(CS::CS_SKILL));
        // Nothing may land while the button is down; the blow belongs to the release.
        EXPECT_EQ(foe.GetProperty().GetCurHP(), life);
        Press(1002, false);
        fight.Run(1.2);
        damage.push_back(life - foe.GetProperty().GetCurHP());
    }
    EXPECT_GT(damage[0], 0);
    // Each longer hold must bring over a tenth more than the last: after 100, a blow of 110 would
    // not do.
    for (size_t i = 1; i < damage.size(); ++i) EXPECT_GT(damage[i], damage[i - 1] * 1.1);
}

TEST(Blows, LeaveAFollowUpOnTheButtonForAMoment) {
    Fight fight;
    CharacterPlayer& player = fight.SpawnPlayer({0, 0, 0});
    Character& foe = fight.Spawn(2001, CampType::Enemy, {0.9f, 0, 0});
    fight.Run(0.5);
    SkillController& skills = *player.GetSkills();
    Skill &lamp = *skills.GetSkill(1004), &hammer = *skills.GetSkill(1008);
    EXPECT_FALSE(skills.CheckSkillCastState(1008)) << "it only follows";
    Press(1004);
    fight.Run(0.06);
    Press(1004, false);
    // The lamp's cast has put the hammer on the button, which is what allows 1008 to be cast at
    // all from here on.
    EXPECT_EQ(lamp.Combo_Skill.Get(), &hammer);
    EXPECT_TRUE(fight.RunUntil([&] { return foe.IsInState(CS::CS_KNOCKFLY); }, 1))
        << "the lamp throws him up";
    fight.Run(0.3);
    Press(1008);
    fight.Run(0.06);
    Press(1008, false);
    // Made after the lamp has struck and the hammer is pressed, so the first entry has to be the
    // hammer's.
    Attacks attacks;
    fight.Run(1);
    ASSERT_FALSE(attacks.m_All.empty());
    EXPECT_EQ(attacks.m_All[0].m_Skill, 1008);
    EXPECT_TRUE(lamp.IsInCD());
    EXPECT_EQ(lamp.Combo_Skill.Get(), nullptr);
    // Long enough for the lamp to cool down. The hammer must still be refused then, as no fresh
    // lamp has gone before it.
    fight.Run(8);
    EXPECT_TRUE(skills.CheckSkillCastState(1004));
    EXPECT_FALSE(skills.CheckSkillCastState(1008));
}

TEST(Blows, NeedAVoiceAndAUseInStore) {
    Fight fight;
    SkillController& skills = *fight.SpawnPlayer({0, 0, 0}).GetSkills();
    fight.Run(0.3);
    Skill& rush = *skills.GetSkill(1003);
    EXPECT_TRUE(skills.CheckSkillCastState(1003));
    // The flag alone must refuse the cast, though the skill is otherwise ready, as the check
    // before it shows.
    rush.m_IsInSleepBuff = true;
    EXPECT_FALSE(skills.CheckSkillCastState(1003));
    rush.m_IsInSleepBuff = false;
    // With no use left the skill is short of points, and time alone has to bring them back within
    // five seconds.
    rush.CurPoint = 0;
    EXPECT_FALSE(rush.IsPointEnough());
    EXPECT_TRUE(fight.RunUntil([&] { return rush.IsPointEnough(); }, 5)) << "they come back";
}

// No skill of the game has such a stage yet.
TEST(Blows, RepeatWhileTheButtonIsHeld) {
    Fight fight;
    CharacterPlayer& player = fight.SpawnPlayer({0, 0, 0});
    Character& foe = fight.Spawn(2001, CampType::Enemy, {1, 0, 0});
    foe.GetProperty().SetMass(1000);
    // Keeps the foe's life from falling under a tenth, so that he lasts through all the rounds.
    foe.GetCharacterData()->SetLockHP(true, 0.1f);
    fight.Run(0.3);
    // The button -1 leads to skill 1001, so its first stage is changed in place for this test. The
    // change has to be undone at the end, or it would stay in the row.
    auto& stage = const_cast<SkillStageRow&>(*player.GetSkills()->GetSkill(1001)->GetSkillStageData(1));
    stage.CYCLE_COUNT = stage.AUTO_ENTER = 1;
    Attacks attacks;
    Press(-1);
    fight.Run(2);
    const int hits = attacks.CountHits(foe);
    EXPECT_GT(hits, 2) << "each round counts its victims anew";
    Press(-1, false);
    EXPECT_TRUE(fight.RunUntil([&] { return player.IsInState(CS::CS_IDLE); }, 1));
    stage.CYCLE_COUNT = stage.AUTO_ENTER = 0;
}

// A script that errs gets an error.
TEST(Blows, WithoutARowAreRefused) {
    Fight fight;
    Lua& lua = fight.GetWorld().Get<Scripts>().Open();
    lua.Set("skills", fight.SpawnPlayer({0, 0, 0}).GetSkills());
    // A skill made by a bare constructor has no row. This question must be answered with no, while
    // the three uses below must raise an error. The variable is global, so the later runs still
    // find it.
    lua.Run("skill = MagicSkill() assert(not skill:CheckIsStateCanRelease(1))", "test");
    for (const char* use : {"skill:GetSkillWeight()", "skill:GetSkillCD()", "skills:ReleaseSkill(skill)"})
        EXPECT_ANY_THROW(lua.Run(use, "test")) << use;
}

// A level-up may come in the middle of a blow.
TEST(Blows, SurviveThatSkillsAreExchanged) {
    TakeLog();
    Fight fight;
    CharacterPlayer& player = fight.SpawnPlayer({0, 0, 0});
    fight.Spawn(2001, CampType::Enemy, {0.9f, 0, 0}).GetCharacterData()->SetLockHP(true, 0.5f);
    fight.Run(0.5);
    const float high = player.GetProperty().High;
    // Three moments of the same blow, so that the exchange meets it at different points on its
    // way.
    for (const double moment : {0.05, 0.12, 0.2}) {
        Press(1009);
        fight.Run(moment);
        EXPECT_TRUE(player.IsInState(CS::CS_SKILL));
        // A Ref does not keep the skill alive and reads as empty once it is gone, which is how the
        // test sees that nothing clings to the old one.
        const Ref<Skill> old = player.GetSkills()->GetSkill(1009);
        // Builds the skills anew from the same list while the old one is still running.
        player.InitSkill(player.GetCharacterData()->Skills);
        Press(1009, false);
        fight.Run(2);
        EXPECT_FALSE(old) << "nobody holds it any more";
        EXPECT_TRUE(player.IsInState(CS::CS_IDLE));
        // Height and invincibility are borrowed for a stage. They have to be given back even
        // though the skill that took them no longer exists.
        EXPECT_EQ(player.GetProperty().High, high);
        EXPECT_FALSE(player.GetProperty().IsInvincible_SkillStage);
        // Fills his power again, so that the next round can pay for the skill.
        player.GetProperty().SetCurMP(100);
    }
    Press(1009);
    fight.Run(0.1);
    const Ref<Skill> last = player.GetSkills()->GetSkill(1009);
    // Now the fighter himself goes in the middle of the blow, and the skill must not outlive him.
    GameEntry::Character->HideCharacter(1);
    fight.Run(0.1);
    EXPECT_FALSE(last) << "it goes with him";
    EXPECT_EQ(TakeLog(), "");
}

TEST(Blows, BreakCratesThatStandInTheWay) {
    Fight fight;
    Character& lan = fight.SpawnPlayer({0, 0, 0});
    lan.ForceSetToDir(CharacterDirection::Right);
    for (const float ahead : {0.6f, 1.2f}) {
        const int32_t crate = GameEntry::SceneData->SpawnSceneUnit(1, PlaceAt({ahead, 0, 0.4f}), 5, false, 0);
        fight.Run(0.2);
        const auto isWhole = [&] {
            // Looks the crate up by its id each time, since a broken one may be gone altogether.
            // Not found counts as broken.
            const Ptr<EntityLogic> unit = GameEntry::Entity->Find(crate);
            return unit && dynamic_cast<SceneUnit&>(*unit).GetData()->IsActive;
        };
        ASSERT_TRUE(isWhole());
        // Four blows at most, and none after the crate has given way.
        for (int blow = 0; blow < 4 && isWhole(); ++blow) {
            lan.GetSkills()->ReleaseSkill(lan.GetSkills()->GetSkill(1001));
            fight.Run(1);
        }
        EXPECT_FALSE(isWhole()) << ahead;
    }
}

// Each of Lan's turns him round, and takes him a little past its middle. Dou shoots from above it.
TEST(Blows, BreakTheCrateOnWhichHeStands) {
    const std::pair<int32_t, float> cases[] = {{1, -0.2f}, {1, 0.0f}, {1, 0.2f}, {2, -0.2f}, {2, 0.2f}};
    for (const auto& [fighter, beside] : cases) {
        Fight fight;
        GameEntry::Camera =  // he turns only to what one sees
            &fight.GetWorld().Spawn("Scenes/BattleCamera.template")->Add<CameraComponent>();
        const Character& hero = fight.SpawnPlayer({beside, 0, 0}, fighter, fighter == 1 ? "1001" : "5001");
        // Lifted to a height of 1 over the crate's place; the half second below lets him come down
        // on it before the first tap.
        hero.GetObject().SetPosition({beside, 1, 0});
        const int32_t crate = GameEntry::SceneData->GetUnits().Spawn(1, PlaceAt({}));
        fight.Run(0.5);
        const auto isWhole = [&] {
            const Ptr<SceneUnit> unit = GameEntry::Entity->Find(crate).As<SceneUnit>();
            return unit && unit->GetData()->IsActive;
        };
        ASSERT_TRUE(isWhole());
        // Six taps of 0.7 s each, so a whole chain can run and turn him round on top of the crate.
        for (int blow = 0; blow < 6; ++blow) {
            Press(-1);
            fight.Run(0.08);
            Press(-1, false);
            fight.Run(0.62);
        }
        EXPECT_FALSE(isWhole()) << fighter << " at " << beside;
    }
}

// He looks at the lion before him, and the chain hangs at his back.
TEST(Blows, LeaveWhatStandsAtHisBack) {
    constexpr int32_t kChain = 25;
    Fight fight;
    // Its own will is switched off, so that it stays before him as the thing to look at.
    fight.Spawn(3101, CampType::Player, {1.4f, 0, 0}).GetAI().IsStopAI = true;
    Character& lan = fight.SpawnPlayer({0, 0, 0});
    lan.ForceSetToDir(CharacterDirection::Right);
    const int32_t chain = GameEntry::SceneData->GetUnits().Spawn(kChain, PlaceAt({-0.2f, 0, 0}));
    fight.Run(0.1);
    const auto isWhole = [&] {
        const Ptr<SceneUnit> unit = GameEntry::Entity->Find(chain).As<SceneUnit>();
        return unit && unit->GetData()->IsActive;
    };
    ASSERT_TRUE(isWhole());
    for (int blow = 0; blow < 8; ++blow) {
        lan.GetSkills()->ReleaseSkill(lan.GetSkills()->GetSkill(1001));
        fight.Run(1);
    }
    // His place is printed on failure, as it tells whether he has wandered back over the chain.
    EXPECT_TRUE(isWhole()) << lan.GetPosition().x;
}

// The stop after each cut goes on into no later one.
TEST(Blows, OfAChainAllLandAtFewPictures) {
    // 60, 20 and 12.5 pictures a second.
    for (const float frame : {1 / 60.0f, 0.05f, 0.08f}) {
        Fight fight;
        CharacterPlayer& lan = fight.SpawnPlayer({0, 0, 0});
        Character& qiu = fight.Spawn(2201, CampType::Enemy, {1.2f, 0, 0});
        lan.GetBuffs().AddBuff(6043, nullptr, nullptr);  // no blow moves him
        qiu.SetMyCurrentTarget(&lan);
        const Attacks attacks;
        qiu.GetSkills()->ReleaseSkill(qiu.GetSkills()->GetSkill(2201));
        // Steps the world itself, because here the length of a picture is what changes.
        for (float time = 0; time < 2; time += frame) fight.GetWorld().Step(frame);
        // Repeats are not joined here, so each stage has to strike exactly once: neither lost in a
        // long picture nor struck twice.
        EXPECT_EQ(attacks.GetStages(), (std::vector<int32_t>{1, 2, 3, 4})) << frame;
    }
}

// The server does not say whom a distant fighter's beam holds, but who gets its buff.
TEST(Blows, OfDistantFightersJoinThemToWhomTheyHold) {
    Fight fight;
    Character& lan = fight.SpawnPlayer({0, 0, 0});
    Character& other = fight.Spawn(2001, CampType::Enemy, {3, 0, 0});
    other.GetCharacterData()->IsNetCharacter = true;
    other.GetSkills()->ReleaseSkill(other.GetSkills()->GetSkill(5004));
    const int64_t id = other.GetCharacterData()->CharacterID;
    // A buff from the same fighter, but not the one that belongs to his beam, so no line may
    // appear.
    lan.GetBuffs().AddBuffNet(5031, 7, 1, 1, 1, 0, id);
    EXPECT_FALSE(other.GetEffects().HaveLineEffect(lan.GetId())) << "it is another one";
    lan.GetBuffs().AddBuffNet(5071, 8, 1, 1, 1, 0, id);
    EXPECT_TRUE(other.GetEffects().HaveLineEffect(lan.GetId()));
    // The line hangs on the skill, not on the buff: it goes when the skill stops, though nobody
    // has removed 5071.
    other.GetSkills()->ForceToStopSkill();
    EXPECT_FALSE(other.GetEffects().HaveLineEffect(lan.GetId()));
}

}  // namespace
}  // namespace game
