/*
 * Checks what buffs do to their bearers, and above all that they give back what they took. The
 * shared fixture sets a hero and an imp six apart; a test adds buffs to one of them, lets time
 * pass or ends the buffs by hand, and reads properties, states and life. Buffs that harm need the
 * blow that brought them, which Blow builds and Add hands on as data. The rows of the buff table
 * belong to a singleton that outlives the fight, so a test that changes a row has to put it back.
 */
#include "Fight.h"
#include "buff/BuffBase.h"
#include "buff/PassiveSkillManager.h"
#include "buff/passive/PassiveSkill.h"
#include "character/look/BodyLook.h"
#include "combat/SkillController.h"
#include "common/GameEvent.h"
#include "config/tables/BuffTables.h"
#include "effect/CombatEffects.h"
#include "scene/CameraComponent.h"
#include "schema/ConfigModel/SkillStageInfoInfo.h"

namespace game {
namespace {

using State = CHARACTER_STATE;

// The order of the members matters: hero and imp are spawned by the fight, so it has to be built
// before them. Each test gets a fixture of its own.
struct BuffTest : testing::Test {
    Fight fight;
    Character& hero = fight.SpawnPlayer({0, 0, 0});
    Character& imp = fight.Spawn(2001, CampType::Enemy, {6, 0, 0});

    // Lays a buff on somebody in the hero's name. The answer tells whether it was let in, which
    // the tests of guards rely on.
    bool Add(Character& on, int32_t buff, const Value& data = {}) {
        return on.GetBuffs().AddBuff(buff, hero.GetCharacterData(), on.GetCharacterData(), data);
    }
    // A blow of his first skill that meets the imp.
    AttackInfo Blow() {
        AttackInfo blow;
        blow.Attacker = &hero;
        blow.Skill = hero.GetSkills()->GetSkill(1001);
        blow.SkillStage = blow.Skill->GetSkillStageData(1);
        blow.SkillDamageInfo = new SkillDamageInfo(blow.Skill.Get());
        blow.Targets = {&imp};
        return blow;
    }
    double Life(Character& of) { return of.GetProperty().GetCurHP(); }
};

TEST_F(BuffTest, WhatTheyGiveGoesWithThem) {
    const auto attack = [&] { return hero.GetProperty().GetBaseBatAttr(AttrType_t::Atk, true); };
    const double before = attack();
    EXPECT_TRUE(Add(hero, 1012));
    // A fifth more attack while the buff lasts, and the old value again as soon as it is removed.
    EXPECT_NEAR(attack(), before * 1.2, 0.01);
    hero.GetBuffs().RemoveBuff(1012);
    EXPECT_NEAR(attack(), before, 0.01);

    EXPECT_TRUE(Add(imp, 5031));
    EXPECT_FLOAT_EQ(imp.GetProperty().ChangeSpeed_Buff, 0.7f);
    fight.Run(3.2);
    EXPECT_FLOAT_EQ(imp.GetProperty().ChangeSpeed_Buff, 1);
    EXPECT_TRUE(imp.GetBuffs().GetAllBuffs().empty());
}

TEST_F(BuffTest, HealsAgainAndAgain) {
    CharacterProperty& property = hero.GetProperty();
    property.SetCurHP(1000);
    Add(hero, 2011);
    // The first heal comes with the buff itself, before any time passes, so it can serve as the
    // measure for the rest.
    const double once = Life(hero) - 1000;
    EXPECT_NEAR(once, property.GetMaxHP() * 0.05, 1);
    fight.Run(4.8);
    // Five heals in all, the first included, so four more fall within the 4.8 s.
    EXPECT_NEAR(Life(hero), 1000 + 5 * once, 1);
    EXPECT_FALSE(hero.GetBuffs().IsHaveBuff(2011));
}

TEST_F(BuffTest, HealsNoMoreOftenWhenTheLevelRests) {
    hero.GetProperty().SetCurHP(1000);
    Add(hero, 2011);
    const double once = Life(hero) - 1000;
    // The fight runs for 3 x 0.2 s here and 4.5 s below, and rests for 4.5 s in between. If the
    // rests counted, the buff would run out or heal at the wrong times.
    for (int rests = 0; rests < 3; ++rests) {
        fight.Run(0.2);
        GameEntry::SceneData->PauseGame = true;
        fight.Run(1.5);
        GameEntry::SceneData->PauseGame = false;
    }
    fight.Run(4.5);
    EXPECT_NEAR(Life(hero), 1000 + 5 * once, 1);
    EXPECT_FALSE(hero.GetBuffs().IsHaveBuff(2011));
}

TEST_F(BuffTest, BurnsInLayersAndLeapsToNeighbours) {
    Character& neighbour = fight.Spawn(2001, CampType::Enemy, {7, 0, 0});
    EXPECT_TRUE(Add(imp, 3011, Blow()));
    const double first = Life(imp);
    EXPECT_LT(first, imp.GetProperty().GetMaxHP());
    EXPECT_TRUE(Add(imp, 3011, Blow()));
    // The second argument asks for two layers: the same buff was added twice and must have piled
    // up.
    EXPECT_TRUE(imp.GetBuffs().IsHaveBuff(3011, 2));
    fight.Run(1.2);
    EXPECT_LT(Life(imp), first);
    EXPECT_TRUE(neighbour.GetBuffs().IsHaveBuff(3011));
    EXPECT_FALSE(hero.GetBuffs().IsHaveBuff(3011));
}

TEST_F(BuffTest, FirePassesOverWhoCanHaveNoBuffs) {
    Character& neighbour = fight.Spawn(2001, CampType::Enemy, {7, 0, 0});
    Character& next = fight.Spawn(2001, CampType::Enemy, {7.2f, 0, 0});
    // A script may take them away.
    const Shared<BuffManager> before = std::exchange(neighbour.GetCharacterData()->BuffManager, nullptr);
    // The nearer neighbour has no buff manager now. The fire has to pass over him and still reach
    // the one behind.
    Add(imp, 3011, Blow());
    fight.Run(1.2);
    EXPECT_TRUE(next.GetBuffs().IsHaveBuff(3011));
    neighbour.GetCharacterData()->BuffManager = before;
    // Drops whatever this has logged, so that no later test finds it when it expects an empty log.
    TakeLog();
}

TEST_F(BuffTest, FireAmongNeighboursGoesOut) {
    std::vector<Character*> imps{&imp};
    // With the first imp at 6, the gaps are 0.8, 0.8 and 1.8. The last stands 3.4 from the first
    // and can catch fire only from one who was lit by another.
    for (const float x : {6.8f, 7.6f, 9.4f}) imps.push_back(&fight.Spawn(2001, CampType::Enemy, {x, 0, 0}));
    AttackInfo blow = Blow();
    const auto burns = [](const Character* one) { return one->GetBuffs().IsHaveBuff(3011); };
    const auto hasGoneOut = [&] { return std::ranges::none_of(imps, burns); };
    Add(imp, 3011, blow);
    fight.Run(1.2);
    EXPECT_FALSE(burns(imps.back())) << "too far from the first";
    fight.Run(1.3);
    EXPECT_TRUE(std::ranges::all_of(imps, burns)) << "it has leapt on";
    // Neighbours who kept lighting each other anew would burn for ever; the fire must die out by
    // itself.
    EXPECT_TRUE(fight.RunUntil(hasGoneOut, 7)) << "one was struck";

    blow.Targets = {imps[0], imps[1]};
    Add(*imps[0], 3011, blow);
    Add(*imps[1], 3011, blow);
    fight.Run(1.5);
    Add(*imps[0], 3011, Blow());
    EXPECT_TRUE(fight.RunUntil(hasGoneOut, 9)) << "two were struck, one of them again";
}

TEST_F(BuffTest, WithoutABlowNothingBurns) {
    const double before = Life(imp);
    // The buffs are let in, but without a blow there is nothing to reckon the harm from.
    for (const int32_t buff : {3011, 3021, 3031}) EXPECT_TRUE(Add(imp, buff)) << buff;
    fight.Run(2);
    EXPECT_EQ(Life(imp), before);
    Character& other = fight.Spawn(2001, CampType::Enemy, {3, 0, 0});
    Add(other, 3012, Blow());
    // The shared pointer keeps the buff after its manager has let it go, so that it can be started
    // again below.
    const Shared<BuffBase> burn = other.GetBuffs().GetAllBuffs().back();
    other.GetBuffs().RemoveBuff(*burn);
    const double left = Life(other);
    // The same buff and bearer, but empty data in the place where the blow was. The earlier blow
    // must not be used again.
    burn->Init(
        {other.GetBuffs(), 1, hero.GetCharacterData(), other.GetCharacterData(), burn->GetBuffInfo(), {}, 3});
    EXPECT_EQ(Life(other), left) << "nor does one that begins anew";

    // A layer more of what does not burn: no row of noughts rises over him.
    struct Numbers final : Live {
        int m_Count = 0;
        Numbers() { BGEvent.RegistListen(EVENT_FIGHT_SHOW_DAMAGE_VALUE, On(&Numbers::OnNumber, this)); }
        void OnNumber() { ++m_Count; }
    } const numbers;
    EXPECT_TRUE(Add(imp, 3011, Blow()));
    fight.Run(2);
    EXPECT_EQ(numbers.m_Count, 0);
}

TEST_F(BuffTest, AShellThatEndsTakesAnotherWithIt) {
    ConfigModel::BuffConfigInfo& row = *DataConfigBuffConfigInfoList::Singleton().GetInfoById(4011);
    const ConfigModel::BuffConfigInfo before = row;
    row.RefreshType = 4;  // several at once
    // The last argument names the row itself, so the end of one shell has to take the other along.
    row.Argument = {"0", "0.2", "0", "0", "0", "0", "4011"};
    Add(hero, 4011);
    Add(hero, 4011);
    hero.GetBuffs().RemoveBuff(*hero.GetBuffs().GetAllBuffs()[0]);
    EXPECT_TRUE(hero.GetBuffs().GetAllBuffs().empty());
    row = before;
}

TEST_F(BuffTest, ScriptsReadAndEndThem) {
    Lua& lua = fight.GetWorld().Get<Scripts>().Open();
    lua.Set("buffs", imp.GetCharacterData()->BuffManager);
    Add(imp, 5031);
    Add(imp, 6021);
    // 5031 from the row and the 9 the script has just written make 5040, so both reading and
    // writing reach the real buff.
    EXPECT_EQ(lua.Run("local buff = buffs.AllBuffs[1] "
                      "assert(buff.Owner and buff.enable and buffs:IsHaveBuff(6021)) "
                      "buff.RemoveTime = 9 "
                      "return buff.BuffInfo.Buff_ID + buff:GetRemoveBuffTime()",
                      "test")
                  .ToInt(),
              5040);
    lua.Run("buffs:RemoveBuff(buffs.AllBuffs[1]) buffs:RemoveBuff(6021)", "test");
    EXPECT_TRUE(imp.GetBuffs().GetAllBuffs().empty());
    Add(imp, 5031);
    lua.Run("buffs.AllBuffs[1]:Shutdown()", "test");
    EXPECT_FALSE(imp.GetBuffs().IsHaveBuff(5031));
    Add(imp, 5031);
    Add(imp, 6021);
    // Two buffs are in the list. Clearing the first would leave a gap before the second, which is
    // refused with an error.
    EXPECT_THROW(lua.Run("buffs.AllBuffs[1] = nil", "test"), std::runtime_error) << "a hole";
    lua.Run("table.remove(buffs.AllBuffs, 1)", "test");
    EXPECT_TRUE(Add(imp, 5021));
    // The list now holds 6021 and the new 5021; the one taken out by the script is gone.
    EXPECT_EQ(imp.GetBuffs().GetAllBuffs().size(), 2u);
    lua.Run("table.remove(buffs.AllBuffs, 1)", "test");
    fight.Run(0.1);
    EXPECT_EQ(imp.GetBuffs().GetAllBuffs().size(), 1u);
    // Allowed this time, as the only entry is also the last and leaves no gap.
    lua.Run("buffs.AllBuffs[1] = nil", "test");
    Add(imp, 5031);
    lua.Set("others", hero.GetCharacterData()->BuffManager);
    lua.Run("others:RemoveBuff(buffs.AllBuffs[1])", "test");
    EXPECT_TRUE(imp.GetBuffs().GetAllBuffs().empty()) << "whoever is asked to";
    Add(imp, 5031);
    lua.Run("buffs:Shutdown()", "test");
    EXPECT_TRUE(imp.GetBuffs().GetAllBuffs().empty());
    EXPECT_TRUE(Add(imp, 5031)) << "he is still there";
    GameEntry::Character->HideCharacter(imp.GetCharacterData()->CharacterID);
    // The script still holds the manager of a fighter who has left. Its calls must do no harm, and
    // adding must answer no.
    EXPECT_FALSE(lua.Run("buffs:Shutdown() return buffs:AddBuff(5031, nil, nil, nil)", "test").ToBool());
    EXPECT_EQ(TakeLog(), "");
}

// Whoever hears of a buff gives its bearer another list of them.
TEST_F(BuffTest, OutliveTheListThatTheyCameTo) {
    struct Listener final : Live {
        const Ref<Character> m_Imp;
        explicit Listener(Character& imp) : m_Imp(&imp) {
            BGEvent.RegistListen(EVENT_FIGHT_BUFF_ADD, On(&Listener::OnBuff, this));
        }
        // Sets the bearer's properties up anew, in the middle of AddOwnBuff, and with them his
        // list of buffs.
        void OnBuff() { m_Imp->GetCharacterData()->InitCharacterProperty(); }
    } const listener(imp);
    EXPECT_EQ(imp.GetBuffs().AddOwnBuff(5031), 1001);
    // This is the new list; the buff went to the one that was replaced, and adding it must not
    // stumble over that.
    EXPECT_TRUE(imp.GetBuffs().GetAllBuffs().empty());
}

TEST_F(BuffTest, ScriptsMayKeepWhatHasEnded) {
    Lua& lua = fight.GetWorld().Get<Scripts>().Open();
    for (const int32_t buff : {5031, 5041, 6021}) {
        Character& foe = fight.Spawn(2001, CampType::Enemy, {4, 0, 0});
        lua.Set("buffs", foe.GetCharacterData()->BuffManager);
        Add(foe, buff);
        // Stops a buff, starts it once more under the index 7 and stops it again, all through the
        // script's own reference.
        lua.Run(
            "kept = buffs.AllBuffs[1] row = kept.BuffInfo data = kept.TargetInfo "
            "kept:StopBuff() kept:Init(buffs, 7, data, data, row, nil, 1, 1, 1, false) "
            "assert(kept.enable and kept.BuffIndex == 7) kept:StopBuff() assert(not kept.enable)",
            "test");
        Add(foe, buff);
        // Lets go of the manager and the data as well, so that on the script's side the buff alone
        // is left.
        lua.Run("kept = buffs.AllBuffs[1] buffs, data = nil, nil collectgarbage()", "test");
        GameEntry::Character->HideCharacter(foe.GetCharacterData()->CharacterID);
        fight.Run(1);
        // The bearer is gone by now. None of these calls may fail or write to the log.
        lua.Run("kept:RefreshBuffLayer(1) kept:AddBuffLayer(nil) kept:ExecuteBuff() kept:StopBuff()", "test");
    }
    EXPECT_EQ(TakeLog(), "");
}

TEST_F(BuffTest, OneThatBeginsAnewForSomebodyElseIsHis) {
    Add(imp, 5021);
    const Shared<BuffBase> root = imp.GetBuffs().GetAllBuffs()[0];
    imp.GetBuffs().RemoveBuff(*root);
    const Ptr<CharacterData> his = hero.GetCharacterData();
    // The buff began on the imp. Started with the hero's manager and data, it must forget its
    // former owner.
    root->Init({hero.GetBuffs(), 1, his, his, root->GetBuffInfo(), {}, 3});
    EXPECT_EQ(root->GetKnownOwner(), &hero);
}

TEST_F(BuffTest, WhatAScriptExecutesAgainEndsAtOnce) {
    Lua& lua = fight.GetWorld().Get<Scripts>().Open();
    lua.Set("buffs", hero.GetCharacterData()->BuffManager);
    // Dizziness, frost, fear, growth and a passive skill: each changes something different in the
    // hero.
    for (const int32_t buff : {5011, 5041, 5081, 9031, 1021}) {
        Add(hero, buff);
        fight.Run(0.5);
        // Starts the effect a second time, while the buff will end but once. An effect that
        // counted its starts would be left over.
        lua.Run("buffs.AllBuffs[1]:ExecuteBuff()", "test");
        fight.Run(0.5);
        hero.GetBuffs().RemoveBuff(buff);
        fight.Run(0.5);
        EXPECT_TRUE(hero.IsInState(State::CS_IDLE)) << buff;
        EXPECT_FALSE(GameEntry::SceneData->IsStopInput) << buff;
        EXPECT_FALSE(hero.GetLook().GetCovering().m_Material) << buff;
        EXPECT_NEAR(hero.GetModel()->GetScale().y, 1, 0.01) << buff;
        // The skill that 1021 brings; like the rest above, it must not stay after the buff.
        EXPECT_FALSE(hero.GetSkills()->GetPassiveSkillManager()->GetSkill(1201)) << buff;
    }
}

TEST_F(BuffTest, ReadsLongNumbersToTheLastDigit) {
    ConfigModel::BuffConfigInfo& row = *DataConfigBuffConfigInfoList::Singleton().GetInfoById(1021);
    const ConfigModel::BuffConfigInfo before = row;
    // 16777217 is 2^24 + 1, the first whole number a float cannot hold. Read by way of a float,
    // the level would come out as 16777216.
    row.Argument = {"1201", "16777217"};  // a skill and its level
    Add(hero, 1021);
    EXPECT_EQ(hero.GetSkills()->GetPassiveSkillManager()->GetSkill(1201)->GetSkillLevel(), 16777217);
    row = before;
}

TEST_F(BuffTest, HoldsItsBearerUntilItEnds) {
    struct Case {
        int32_t m_Buff;
        State m_State;
    };
    for (const Case& one :
         {Case{5011, State::CS_DIZZY}, Case{5041, State::CS_FROZEN}, Case{5061, State::CS_SLEEP}}) {
        Add(imp, one.m_Buff);
        fight.Run(0.1);
        EXPECT_TRUE(imp.IsInState(one.m_State)) << one.m_Buff;
        EXPECT_TRUE(imp.GetAI().IsStopAI_InBuff);
        imp.GetBuffs().RemoveBuff(one.m_Buff);
        // No step lies between the removal and this check: he is let go within RemoveBuff itself.
        EXPECT_TRUE(imp.IsInState(State::CS_IDLE)) << one.m_Buff;
        EXPECT_FALSE(imp.GetAI().IsStopAI_InBuff);
    }
}

TEST_F(BuffTest, WhoStandsNearerThanHeIsDrawnGoesBackNoFaster) {
    Character& foe = fight.Spawn(2001, CampType::Enemy, {0.4f, 0, 0});
    Add(foe, 5071, Blow());
    // Two pictures of 0.2 each take him from 0.4 to about 0.8, still short of 0.9. A jump straight
    // to his place at 1.2 would be seen here.
    for (int frame = 0; frame < 2; ++frame) fight.Step();
    EXPECT_LT(foe.GetPosition().x, 0.9f) << "0.2 m in a picture, and what bodies push each other";
    fight.Run(0.3);
    EXPECT_NEAR(foe.GetPosition().x - hero.GetPosition().x, 1.2f, 0.01f);
}

TEST_F(BuffTest, WhoFleesTurnsRoundAtTheEndOfTheCourt) {
    GameEntry::Camera->SetMaxLeft(-20);
    GameEntry::Camera->SetMaxRight(20);
    Add(imp, 5081);
    float farthest = 0;
    EXPECT_TRUE(fight.RunUntil(
        [&] {
            // Keeps the farthest point so far. He counts as turned once he is more than 1 back
            // from it, which small shoves do not reach.
            farthest = std::max(farthest, imp.GetPosition().x);
            return imp.GetPosition().x < farthest - 1;
        },
        2.9));
    EXPECT_GT(farthest, 7);
}

TEST_F(BuffTest, WhoFleesRunsFromEndToEnd) {
    GameEntry::Camera->SetMaxLeft(-20);
    GameEntry::Camera->SetMaxRight(20);
    // The imp moves to the hero's right, so the hero flees to the left first and has the whole
    // court to cross afterwards.
    imp.GetObject().SetPosition({1, 0, 1.5f});
    ConfigModel::BuffConfigInfo& fear = *DataConfigBuffConfigInfoList::Singleton().GetInfoById(5081);
    // The longer time has to stand in the row only while the buff is added, so it is put back
    // right after that.
    const float before = std::exchange(fear.Time, 9);
    hero.GetBuffs().AddBuff(5081, imp.GetCharacterData(), hero.GetCharacterData());
    fear.Time = before;
    float end = 0;
    const auto goesBack = [&] {
        // The same measure as for the imp, mirrored: the lowest x so far, and a turn once he is 1
        // to the right of it.
        end = std::min(end, hero.GetPosition().x);
        return hero.GetPosition().x > end + 1;
    };
    ASSERT_TRUE(fight.RunUntil(goesBack, 4));
    EXPECT_TRUE(fight.RunUntil([&] { return !hero.IsInState(State::CS_MOVE); }, 4));
    EXPECT_GT(hero.GetPosition().x, 7);
}

TEST_F(BuffTest, AFoeThatFleesShowsItsBack) {
    GameEntry::Camera->SetMaxLeft(-20);
    GameEntry::Camera->SetMaxRight(20);
    imp.GetObject().SetPosition({1, 0, 0});
    // He begins with his face to the hero, so he must really turn to run away to the right.
    imp.SetCharacterDirection(CharacterDirection::Left);
    Add(imp, 5081);
    fight.Run(1);
    EXPECT_EQ(imp.GetCharacterDirection(), CharacterDirection::Right);
    EXPECT_GT(imp.GetPosition().x, 3);
}

TEST_F(BuffTest, WhoFledStandsWhenHisFearEnds) {
    GameEntry::Camera->SetMaxLeft(-20);
    GameEntry::Camera->SetMaxRight(20);
    Add(hero, 5081);
    EXPECT_TRUE(GameEntry::SceneData->IsStopInput);
    ASSERT_TRUE(fight.RunUntil([&] { return hero.IsInState(State::CS_MOVE); }, 1));
    fight.Run(0.3);
    hero.GetBuffs().RemoveBuff(5081);
    EXPECT_FALSE(GameEntry::SceneData->IsStopInput);
    // Taken right after the fear has gone. Whatever speed is left from the flight may carry him no
    // more than 0.1 from here.
    const float there = hero.GetPosition().x;
    fight.Run(1);
    EXPECT_TRUE(hero.IsInState(State::CS_IDLE));
    EXPECT_NEAR(hero.GetPosition().x, there, 0.1f);
}

TEST_F(BuffTest, WhoseFearEndsInAFilmWaitsForItsEnd) {
    Add(hero, 5081);
    BGEvent.SendEvent(EVENT_FIGHT_GAME_STOPINPUT, true);
    // The film has stopped the input too, so the end of the fear alone must not give it back.
    hero.GetBuffs().RemoveBuff(5081);
    EXPECT_TRUE(GameEntry::SceneData->IsStopInput);
}

TEST_F(BuffTest, AFilmThatEndsTakesNobodysFearAway) {
    Add(hero, 5081);
    BGEvent.SendEvent(EVENT_FIGHT_GAME_STOPINPUT, true);
    BGEvent.SendEvent(EVENT_FIGHT_GAME_STOPINPUT, false);
    // The other way round: the film is over, but the fear still holds the input until it is
    // removed.
    EXPECT_TRUE(GameEntry::SceneData->IsStopInput);
    hero.GetBuffs().RemoveBuff(5081);
    EXPECT_FALSE(GameEntry::SceneData->IsStopInput);
}

TEST_F(BuffTest, WhoFearsTwiceGetsHisHandsBackWithTheLastEnd) {
    ConfigModel::BuffConfigInfo& fear = *DataConfigBuffConfigInfoList::Singleton().GetInfoById(5081);
    // With this refresh type two of the same row stand side by side instead of becoming one.
    const int32_t before = std::exchange(fear.RefreshType, 4);
    Add(hero, 5081);
    Add(hero, 5081);
    fear.RefreshType = before;
    // Removing by id ends one of the two, so the other still keeps his hands tied.
    hero.GetBuffs().RemoveBuff(5081);
    EXPECT_TRUE(GameEntry::SceneData->IsStopInput);
    hero.GetBuffs().RemoveBuff(5081);
    EXPECT_FALSE(GameEntry::SceneData->IsStopInput);
}

TEST_F(BuffTest, OverlappingGuardsEndOneByOne) {
    Add(imp, 6021);
    Add(imp, 6031);
    EXPECT_TRUE(imp.GetProperty().ImmunityHitDamage_Common);
    EXPECT_FALSE(Add(imp, 3011, Blow()));  // refused
    imp.GetBuffs().RemoveBuff(6031);
    // 6031 was the one that refused the fire. 6021 is still there, guards against something else,
    // and lets it in.
    EXPECT_TRUE(Add(imp, 3011, Blow()));
    EXPECT_TRUE(Add(imp, 7011));  // ends what is bad
    EXPECT_FALSE(imp.GetBuffs().IsHaveBuff(3011));
    // 7011 has ended the fire but left the good buff alone.
    EXPECT_TRUE(imp.GetProperty().ImmunityHitDamage_Common);
    for (const int32_t untouchable : {6011, 6012}) {
        Add(hero, untouchable);
        for (const int32_t trap : {2013, 2014}) EXPECT_FALSE(Add(hero, trap)) << trap;
        hero.GetBuffs().RemoveBuff(untouchable);
    }
}

// What two refuse, the last one lets in again.
TEST_F(BuffTest, AGuardThatEndsLeavesTheOthersShut) {
    Lua& lua = fight.GetWorld().Get<Scripts>().Open();
    lua.Set("buffs", hero.GetCharacterData()->BuffManager);
    // Asks by trying: when the guard is open, the question itself leaves 2013 on the hero, which
    // is why it is removed at the end of the round.
    const auto isShut = [&] { return !Add(hero, 2013); };  // to spikes
    for (const auto& [first, second] :
         {std::pair{6031, 6011}, std::pair{6011, 6031}, std::pair{6012, 6011}, std::pair{6031, 6031}}) {
        Add(hero, first);
        Add(hero, second);
        // Runs the first guard's effect twice. If it were counted twice, the gate would stay shut
        // after the last guard has gone.
        lua.Run("buffs.AllBuffs[1]:ExecuteBuff()", "test");
        while (!hero.GetBuffs().GetAllBuffs().empty()) {
            EXPECT_TRUE(isShut()) << first << " " << second;
            // Takes off the oldest first, and before each removal the guards that are left must
            // still refuse.
            hero.GetBuffs().RemoveBuff(*hero.GetBuffs().GetAllBuffs()[0]);
        }
        EXPECT_FALSE(isShut()) << first << " " << second;
        hero.GetBuffs().RemoveBuff(2013);
    }
}

TEST_F(BuffTest, WhatIsDispelledBringsNothingBadAfterIt) {
    ConfigModel::BuffConfigInfo& slow = *DataConfigBuffConfigInfoList::Singleton().GetInfoById(5031);
    // Normally 5021 would follow when 5031 ends. A buff ended by 7011 must not bring its follower.
    const int32_t before = std::exchange(slow.End_BuffId, 5021);
    Add(imp, 5031);
    Add(imp, 7011);
    EXPECT_FALSE(imp.GetBuffs().IsHaveBuff(5021));
    slow.End_BuffId = before;
}

TEST_F(BuffTest, EndsOnceWhateverItBringsAndWhoeverHears) {
    DataConfigBuffConfigInfoList& rows = DataConfigBuffConfigInfoList::Singleton();
    ConfigModel::BuffConfigInfo &slow = *rows.GetInfoById(5031), &root = *rows.GetInfoById(5021);
    const ConfigModel::BuffConfigInfo slowBefore = slow, rootBefore = root;
    // Each now brings the other when it ends, and they change places every 0.2 s. After two
    // seconds there must be one, neither none nor a growing heap.
    slow.End_BuffId = 5021;
    root.End_BuffId = 5031;
    slow.Time = root.Time = 0.2f;
    Add(imp, 5031);
    Add(imp, 5031);
    fight.Run(2);
    EXPECT_EQ(imp.GetBuffs().GetAllBuffs().size(), 1u) << "they follow each other";
    slow.End_BuffId = 5031;
    fight.Run(0.5);
    EXPECT_TRUE(imp.GetBuffs().GetAllBuffs().empty()) << "it does not bring itself";
    slow = slowBefore;
    root = rootBefore;

    struct Listener final : Live {
        Character& m_Bearer;
        explicit Listener(Character& bearer) : m_Bearer(bearer) {
            BGEvent.RegistEvent(EVENT_FIGHT_BUFF_REMOVE, On(&Listener::OnRemove, this));
        }
        void OnRemove() {
            // Asks for the same removal while it is still going on, which must not start it over,
            // and then fails.
            m_Bearer.GetBuffs().RemoveBuff(5021);  // again
            throw std::runtime_error("a slip");
        }
    };
    Character& other = fight.Spawn(2001, CampType::Enemy, {3, 0, 0});
    Add(other, 5021);
    {
        const Listener listener(other);
        // The listener's error reaches the caller, yet the checks below demand that the buff is
        // gone and the bearer can walk.
        EXPECT_THROW(other.GetBuffs().RemoveBuff(5021), std::runtime_error);
    }
    EXPECT_TRUE(other.GetCCManager().m_IsCanMove);
    EXPECT_TRUE(other.GetBuffs().GetAllBuffs().empty());
}

// What several hold, only the last one gives back; of several that slow, the strongest counts.
TEST_F(BuffTest, WhoeverEndsFirstTakesNothingFromTheOthers) {
    const CharacterProperty& his = hero.GetProperty();
    const auto isWalking = [&] { return hero.GetCCManager().m_IsCanMove; };
    const struct {
        // Two buffs that hold the same thing, and a question whether it is held.
        int32_t m_First, m_Second;
        std::function<bool()> m_Holds;
    } cases[] = {
        {5011, 5061, [&] { return hero.GetAI().IsStopAI_InBuff; }},
        {6012, 6011, [&] { return his.IsInvincible_Buff; }},
        {5031, 5032, [&] { return his.ChangeSpeed_Buff < 1; }},
        {6041, 6042, [&] { return his.ImmunityHit_Buff; }},
        {5021, 5022, [&] { return !isWalking(); }},
    };
    DataConfigBuffConfigInfoList& rows = DataConfigBuffConfigInfoList::Singleton();
    for (const auto& [first, second, holds] : cases) {
        // Some kinds have but one row: then there are two of that.
        const int32_t other = rows.GetInfoById(second) ? second : first;
        ConfigModel::BuffConfigInfo& row = *rows.GetInfoById(first);
        // Lets two of one row stand together, which is needed where the second row does not exist
        // and the first is used twice.
        const int32_t refresh = std::exchange(row.RefreshType, 4);
        Add(hero, first);
        // A buff just added stands last in the list. Both are kept as objects, because an id could
        // not tell two of the same row apart.
        const Shared<BuffBase> one = hero.GetBuffs().GetAllBuffs().back();
        Add(hero, other);
        const Shared<BuffBase> two = hero.GetBuffs().GetAllBuffs().back();
        hero.GetBuffs().RemoveBuff(*one);
        EXPECT_TRUE(holds()) << first;
        hero.GetBuffs().RemoveBuff(*two);
        EXPECT_FALSE(holds()) << first;
        row.RefreshType = refresh;
    }

    // Both orders, as the result must not depend on which came first.
    for (const auto& [first, second] : {std::pair{5031, 5039}, std::pair{5039, 5031}}) {
        Add(imp, first);
        Add(imp, second);
        EXPECT_FLOAT_EQ(imp.GetProperty().ChangeSpeed_Buff, 0.7f) << first;
        imp.GetBuffs().RemoveBuff(5031);
        imp.GetBuffs().RemoveBuff(5031);
    }

    ConfigModel::BuffConfigInfo &little = *rows.GetInfoById(5031), &much = *rows.GetInfoById(5039);
    const ConfigModel::BuffConfigInfo littleBefore = little, muchBefore = much;
    // Positive arguments make him faster instead: 1 + 0.2 and 1 + 0.5. The stronger counts alone,
    // so 1.5 comes out and not 1.7.
    little.Argument = {"0.2"};
    much.Argument = {"0.5"};
    Add(imp, 5031);
    Add(imp, 5039);
    EXPECT_FLOAT_EQ(imp.GetProperty().ChangeSpeed_Buff, 1.5f);
    Add(imp, 5032);
    EXPECT_FLOAT_EQ(imp.GetProperty().ChangeSpeed_Buff, 0.85f) << "what slows him counts first";
    little = littleBefore;
    much = muchBefore;
}

TEST_F(BuffTest, ACrackForOneAttackerStaysHis) {
    ConfigModel::BuffConfigInfo& crack = *DataConfigBuffConfigInfoList::Singleton().GetInfoById(3041);
    const ConfigModel::BuffConfigInfo before = crack;
    crack.Argument = {"1", "0.5", "0", "0"};
    Character& other = fight.Spawn(9001, CampType::Player, {4, 0, 0});
    AttackInfo blow = Blow();
    blow.Attacker = &other;
    Add(imp, 3041, blow);
    // The 0.5 of the row on top of the usual 1.
    EXPECT_FLOAT_EQ(imp.GetCharacterData()->VnlnerableRadio, 1.5f);
    // Put back by hand, so that any later change by the crack can be seen.
    imp.GetCharacterData()->VnlnerableRadio = 1;
    GameEntry::Character->HideCharacter(other.GetCharacterData()->CharacterID);
    fight.Run(0.1);
    // The hero strikes after the one the crack was meant for has left. An attacker who is gone
    // must not be taken for anybody.
    BGEvent.SendEvent(EVENT_FIGHT_CHARACTER_ATTACK, Blow());
    EXPECT_EQ(imp.GetCharacterData()->VnlnerableRadio, 1);
    crack = before;
}

// What burns is nobody's skill any more; what bleeds is, but only in whom a blow has set it off.
TEST_F(BuffTest, BleedingCountsForTheSkillThatSetItOff) {
    ConfigModel::BuffConfigInfo& bleeds = *DataConfigBuffConfigInfoList::Singleton().GetInfoById(3021);
    const int32_t before = std::exchange(bleeds.Start_BuffId, 5032);
    Add(imp, 3012, Blow());
    EXPECT_LT(Life(imp), imp.GetProperty().GetMaxHP());
    // The burn has cost the imp life, but none of it is put down to the hero's skill.
    EXPECT_EQ(hero.m_DamageDone.m_Body, 0);
    Add(imp, 3021, Blow());
    EXPECT_GT(hero.m_DamageDone.m_Body, 0);
    // Laid on the hero without a blow, it must neither hurt him nor bring 5032 with its beats.
    Add(hero, 3021);
    fight.Run(2.5);
    EXPECT_TRUE(imp.GetBuffs().IsHaveBuff(5041)) << "each beat brings what its row says";
    EXPECT_FALSE(hero.GetBuffs().IsHaveBuff(5032, 2));
    bleeds.Start_BuffId = before;
}

TEST_F(BuffTest, WhatFollowsOneOfItsOwnKindWorks) {
    ConfigModel::BuffConfigInfo& chill = *DataConfigBuffConfigInfoList::Singleton().GetInfoById(5032);
    const int32_t before = std::exchange(chill.Max_BuffId, 5031);
    // Three layers fill 5032, which then gives way to the buff named in Max_BuffId. Both slow him,
    // so the end of the old one must not wipe out the factor of the new.
    for (int i = 0; i < 3; ++i) Add(imp, 5032);
    chill.Max_BuffId = before;
    EXPECT_TRUE(imp.GetBuffs().IsHaveBuff(5031));
    EXPECT_FLOAT_EQ(imp.GetProperty().ChangeSpeed_Buff, 0.7f);
}

TEST_F(BuffTest, BeatsAsOftenOnEachScreen) {
    // Rates on both sides of 60 and some that do not divide a second evenly, where rounding could
    // swallow a beat or add one.
    for (const float rate : {25.0f, 50.0f, 59.9f, 61.0f, 100.0f, 165.0f}) {
        Character& foe = fight.Spawn(2002, CampType::Enemy, {4, 0, 0});
        AttackInfo blow = Blow();
        blow.Targets = {&foe};
        foe.GetCharacterData()->SetLockHP(true, 0.1f);
        const int32_t burn = 3012;
        // Starts at 1 because the first beat falls within Add, before the loop reads his life for
        // the first time.
        int beats = 1;
        Add(foe, burn, blow);
        for (double life = Life(foe); foe.GetBuffs().IsHaveBuff(burn); life = Life(foe)) {
            fight.GetWorld().Step(1 / rate);
            beats += Life(foe) < life;
        }
        EXPECT_EQ(beats, 3) << rate;
        GameEntry::Character->HideCharacter(foe.GetCharacterData()->CharacterID);
    }
}

TEST_F(BuffTest, ABlowThatPutsToSleepDoesNotWake) {
    // A copy, so the table stays as it is. The blow points to it, so it has to live until the
    // event has been sent.
    ConfigModel::SkillStageInfoInfo sleepy = *hero.GetSkills()->GetSkill(1001)->GetSkillStageData(1);
    sleepy.BUFF_ID = "5061";
    sleepy.Buff_Prob = "1&1";
    AttackInfo blow = Blow();
    blow.SkillStage = &sleepy;
    // One event both does the damage and brings the sleep; the damage of that same blow must not
    // end it.
    BGEvent.SendEvent(EVENT_FIGHT_CHARACTER_ATTACK, blow);
    EXPECT_TRUE(imp.GetBuffs().IsHaveBuff(5061));
    fight.Run(0.1);
    BGEvent.SendEvent(EVENT_FIGHT_CHARACTER_ATTACK, Blow());
    EXPECT_FALSE(imp.GetBuffs().IsHaveBuff(5061)) << "the next one does";
}

TEST_F(BuffTest, WhomALevelHoldsItStillHoldsAfterwards) {
    // Fills his life, takes it all away and tells what share is left, which is the floor that
    // holds him at that moment.
    const auto fall = [&] {
        hero.GetProperty().SetCurHP(hero.GetProperty().GetMaxHP());
        hero.GetProperty().SetCurHP(0);
        return hero.GetProperty().GetHPRatio();
    };
    hero.GetCharacterData()->SetLockHP(true, 0.1f);
    Add(hero, 6051);
    // Two floors are set, 0.1 by the level and 0.01 by the buff.
    EXPECT_NEAR(fall(), 0.1, 0.001) << "the higher floor counts";
    fight.Run(2.2);
    EXPECT_NEAR(fall(), 0.1, 0.001);
    Add(hero, 6051);
    // The level takes its floor away while the buff is on. The buff's own 0.01 remains until it
    // ends, and after that nothing holds him.
    hero.GetCharacterData()->SetLockHP(false, 0);
    EXPECT_NEAR(fall(), 0.01, 0.001) << "a level lets him go meanwhile, his second wind does not";
    fight.Run(2.2);
    EXPECT_EQ(fall(), 0);
    Add(hero, 6051);
    EXPECT_NEAR(fall(), 0.01, 0.001);
    fight.Run(2.2);
    EXPECT_EQ(fall(), 0);

    hero.GetCharacterData()->SetLockHP(true, 0.1f);
    for (const float floor : {0.0f, 0.3f}) {  // a script writes what the level has set
        Add(hero, 6051);
        // Written straight into the properties while the buff is on. This must count at once, even
        // when it is no floor at all, and must not be overwritten when the buff ends.
        hero.GetProperty().IsLockHP = floor > 0;
        hero.GetProperty().LockHPValue = floor;
        EXPECT_NEAR(fall(), floor, 0.001);
        fight.Run(2.2);
        EXPECT_NEAR(fall(), floor, 0.001);
    }
}

TEST_F(BuffTest, WhoTurnsWhileHeGrowsStaysWhole) {
    hero.ForceSetToDir(CharacterDirection::Right);
    Add(hero, 9031);
    fight.Run(0.1);
    hero.SetCharacterDirection(CharacterDirection::Left);
    hero.ForceSetToDir(CharacterDirection::Left);
    for (int frame = 0; frame < 30; ++frame) {
        fight.Step();
        const Vec3 scale = hero.GetModel()->GetScale();
        // Facing left is a negative x scale. Growth has to change the size and keep the sign, or
        // he would be turned or squashed for a picture.
        ASSERT_FLOAT_EQ(scale.x, -scale.y) << frame;
    }
    EXPECT_NEAR(hero.GetModel()->GetScale().y, 2, 0.01);
}

TEST_F(BuffTest, AFuseBurnsDownWhateverHappensToItsBearer) {
    GameEntry::SceneData->InitData(1001);
    const Character& neighbour = fight.Spawn(2001, CampType::Enemy, {7, 0, 0});
    const auto hasFallen = [&] { return !imp.IsAvailable() || imp.IsInState(State::CS_DIE); };
    Add(imp, 8011);
    fight.Run(0.3);
    imp.GetProperty().SetCurHP(0);
    imp.JudgeIsDie();
    // Without life he still stands: the fuse keeps him up until it has burnt down, about 1.2 s
    // after it was lit.
    EXPECT_FALSE(hasFallen());
    fight.Run(0.9);
    EXPECT_TRUE(hasFallen());
    EXPECT_LT(neighbour.GetProperty().GetHPRatio(), 0.8) << "it bursts";
    EXPECT_TRUE(std::ranges::any_of(fight.GetWorld().All<BuffEffect>(), &BuffEffect::IsVisible))
        << "and one sees it";
}

// Whatever comes of a buff in a fight, the game goes on.
TEST_F(BuffTest, EveryRowStartsAndEnds) {
    for (const auto& row : *DataConfigBuffConfigInfoList::Singleton().GetAllBuffConfigInfo()) {
        Character& foe = fight.Spawn(2002, CampType::Enemy, {4, 0, 0});
        AttackInfo blow = Blow();
        blow.Targets = {&foe};
        // Whether the row is let in does not matter here; it is enough that nothing breaks.
        Add(foe, row.Buff_ID, blow);
        fight.Run(0.3);
        // The buff itself may have killed or removed him in the meantime, so he is asked for again
        // before each use.
        if (foe.IsAvailable()) foe.GetBuffs().RemoveBuff(row.Buff_ID);
        if (foe.IsAvailable() && !foe.IsInState(State::CS_DIE)) {
            EXPECT_NEAR(foe.GetProperty().ChangeSpeed_Buff, 1, 0.001) << row.Buff_ID;
            // Ends him before the next row, so that the foes do not pile up at the same place and
            // meet each other's buffs.
            foe.GetProperty().SetCurHP(0);
            foe.JudgeIsDie();
        }
    }
}

}  // namespace
}  // namespace game
