/*
 * Lets fighters act in short simulated fights and checks what their stages make them do. Brawl
 * sets up the player, his foes and the edges of the picture; a test then changes places, life or
 * stages and steps the fight until a condition holds or its time is up. Some tests watch foes
 * alone, others turn on AutoFight so that the player fights by himself, and a few drive an AIFSM
 * with rows built by hand. Fights share the global GameEntry, so most tests build a new one for
 * each case. Chance comes from the seed, which makes a fight repeatable.
 */
#include "ai/AIFSM.h"

#include <set>

#include "action/State.h"
#include "ai/stages/Stages.h"
#include "base/Temporarily.h"
#include "character/look/BodyLook.h"
#include "combat/SkillController.h"
#include "common/GameEvent.h"
#include "config/tables/AITables.h"
#include "config/tables/CharacterTables.h"
#include "engine/motion/Animation.h"
#include "fight/Fight.h"
#include "scene/CameraComponent.h"

namespace game {
namespace {

using CS = CHARACTER_STATE;

// A fight in which the player stands still, and who hurts him when.
struct Brawl {
    // Has to stay the first member: m_Lan is spawned from it while the members are being
    // initialised.
    Fight m_Fight;
    CharacterPlayer& m_Lan = m_Fight.SpawnPlayer({0, 0, 0});
    std::vector<Ref<Character>> m_Foes;
    // Filled by Run alone and counted from the start of that Run, not from the start of the fight.
    std::vector<double> m_Hits;  // seconds from the beginning

    // Foes are set to the right and left in turn, each pair one metre farther out: x runs 3, -3,
    // 4, -4, 5, and z is a quarter of it. AutoFight is cleared last, so a test that wants the
    // player to act has to set it after the Brawl is built.
    Brawl(std::initializer_list<int32_t> monsters, uint64_t seed = 1) : m_Fight(seed) {
        GameEntry::Camera->SetMaxLeft(-20);
        GameEntry::Camera->SetMaxRight(20);
        float x = 3;
        for (const int32_t monster : monsters) {
            m_Foes.push_back(&m_Fight.Spawn(monster, CampType::Enemy, {x, 0, x / 4}));
            x = x > 0 ? -x : 1 - x;
        }
        // Drops what was logged while spawning, so that a later check for an empty log speaks of
        // the fight alone.
        TakeLog();
        m_Fight.LetThemAct();
        GameEntry::SceneData->AutoFight = false;
    }

    // Compares his life before and after each step. Two blows in the same frame therefore count as
    // one hit, and life that he gains counts as none.
    void Run(double seconds) {
        const double start = m_Fight.Now();
        for (double life = GetLife(); m_Fight.Now() < start + seconds; life = GetLife()) {
            m_Fight.Step();
            if (GetLife() < life) m_Hits.push_back(m_Fight.Now() - start);
        }
    }
    double GetLife() const { return m_Lan.GetProperty().GetCurHP(); }
    static int32_t StageOf(const Character& fighter) { return fighter.GetAIFSM()->GetCurrentAIStageId(); }
};

TEST(AI, ImpsTakeTurns) {
    {
        // The braces end this fight before the next one begins, since both work on the same
        // GameEntry.
        Brawl one({2001});
        one.Run(24);
        EXPECT_GE(one.m_Hits.size(), 2u);
        // Together with the bounds for four imps, this keeps a crowd from striking four times as
        // often: one may hit 6 times in 24 seconds, four only 20 times and not 24.
        EXPECT_LE(one.m_Hits.size(), 6u) << "it circles after each bite";
    }
    Brawl four({2001, 2001, 2001, 2001});
    four.Run(24);
    ASSERT_FALSE(four.m_Hits.empty());
    EXPECT_GT(four.m_Hits.front(), 3) << "they look at him first";
    EXPECT_GE(four.m_Hits.size(), 8u);
    EXPECT_LE(four.m_Hits.size(), 20u);
    EXPECT_EQ(TakeLog(), "");
}

TEST(AI, ABruteShowsEachBlowAndRests) {
    Brawl brawl({2101});
    Character& brute = *brawl.m_Foes[0];
    // Starting at -1 lets the first blow pass the check for rest: even at time 0 the difference is
    // 1, more than 0.9.
    double shown = 0, rested = -1, longest = 0;
    for (int blow = 0; blow < 4; ++blow) {
        const auto strikes = [&] { return brute.IsInState(CS::CS_SKILL); };
        ASSERT_TRUE(brawl.m_Fight.RunUntil(strikes, 8)) << "blow " << blow;
        const double begins = brawl.m_Fight.Now(), life = brawl.GetLife();
        EXPECT_GT(begins - rested, 0.9) << "he stands open after a blow";
        // Ends at the hurt or at the end of the skill, whichever comes first, so a blow that
        // misses is measured by its whole length.
        brawl.m_Fight.RunUntil([&] { return brawl.GetLife() < life || !strikes(); }, 4);
        shown = brawl.m_Fight.Now() - begins;
        EXPECT_GT(shown, 0.4) << "time to see it and to get away";
        // The rest is counted from the end of the skill, not from the moment when the blow lands.
        brawl.m_Fight.RunUntil([&] { return !strikes(); }, 4);
        rested = brawl.m_Fight.Now();
        longest = std::max(longest, shown);
    }
    EXPECT_LT(longest, 2);
}

// "Slam, slam, sweep", and from the beginning.
TEST(AI, ABruteKeepsHisOrder) {
    Brawl brawl({2101});
    Character& brute = *brawl.m_Foes[0];
    // His life is locked at half, so that he lives through the six blows that show the order
    // twice.
    brawl.m_Lan.GetCharacterData()->SetLockHP(true, 0.5f);
    std::vector<int32_t> skills;
    const auto strikes = [&] { return brute.IsInState(CS::CS_SKILL); };
    while (skills.size() < 6) {
        ASSERT_TRUE(brawl.m_Fight.RunUntil(strikes, 20));
        skills.push_back(brute.GetSkills()->GetCurrentSkill()->GetSkillID());
        // Without waiting for the end of the skill, the next round would find the same blow and
        // note it again.
        brawl.m_Fight.RunUntil([&] { return !strikes(); }, 5);
    }
    EXPECT_EQ(skills, (std::vector<int32_t>{2101, 2101, 2102, 2101, 2101, 2102}));
}

// Mages look for the weakest: they strike at him, not at who stands nearer.
TEST(AI, WhomAFighterHasChosenHeStrikes) {
    Brawl brawl({2006});
    Character& mage = *brawl.m_Foes[0];
    // The mage stands at x 3, z 0.75: this one is about 0.9 metres away, the weak one about 4. A
    // choice by distance would take the wrong one.
    Character& near = brawl.m_Fight.Spawn(9001, CampType::Player, {2.5f, 0, 0});
    Character& weak = brawl.m_Fight.Spawn(9001, CampType::Player, {-1, 0, 0});
    weak.GetProperty().SetCurHP(50);
    ASSERT_TRUE(brawl.m_Fight.RunUntil([&] { return mage.IsInState(CS::CS_SKILL); }, 15));
    EXPECT_EQ(mage.GetMyCurrentTarget(), &weak) << "not " << near.GetId();
}

TEST(AI, AStageTakesBackOnlyItsOwnBuffs) {
    Brawl brawl({3001});
    Character& boss = *brawl.m_Foes[0];
    const auto has = [&](int32_t buff) { return boss.GetBuffs().IsHaveBuff(buff); };
    // Buff 1012 comes from outside the stages, while 1011 is what stage 3 brings. Leaving stage 3
    // may take away only the second.
    boss.GetBuffs().AddBuff(1012, nullptr, nullptr);
    boss.GetAIFSM()->ChangeState(3);
    EXPECT_TRUE(has(1011) && has(1012));
    boss.GetAIFSM()->ChangeState(4);
    EXPECT_FALSE(has(1011));
    EXPECT_TRUE(has(1012));
}

TEST(AI, AStageTakesItsBuffBackThoughSomebodyHasRenewedIt) {
    Brawl brawl({3001});
    Character& boss = *brawl.m_Foes[0];
    boss.GetAIFSM()->ChangeState(3);
    // The buff is now both the stage's and somebody else's. Leaving the stage still has to end it.
    boss.GetBuffs().AddBuff(1011, nullptr, nullptr);
    ASSERT_TRUE(boss.GetBuffs().IsHaveBuff(1011));
    boss.GetAIFSM()->ChangeState(4);
    EXPECT_FALSE(boss.GetBuffs().IsHaveBuff(1011));
}

// What a stage brings as it begins sends him on at once, or takes him away.
TEST(AI, AStageThatIsLeftAsItBeginsLeavesNothing) {
    Brawl brawl({3001});
    Character& boss = *brawl.m_Foes[0];
    // Runs any act in the midst of a stage's beginning: the stage adds its buff, the event calls
    // OnBuff, and the act changes or removes the boss before ChangeState has returned.
    struct Level final : Live {
        std::function<void()> m_Act;
        explicit Level(std::function<void()> act) : m_Act(std::move(act)) {
            BGEvent.RegistListen(EVENT_FIGHT_BUFF_ADD, On(&Level::OnBuff, this));
        }
        void OnBuff() { m_Act(); }
    };
    {
        // Stage 3 adds its buff, and this sends him on to stage 4 from within. The outer change
        // must neither put him back into 3 nor leave 1011 on him. The braces end the listener
        // before the next one is made.
        const Level level([&] { boss.GetAIFSM()->ChangeState(4); });
        boss.GetAIFSM()->ChangeState(3);
    }
    EXPECT_EQ(Brawl::StageOf(boss), 4);
    EXPECT_FALSE(boss.GetBuffs().IsHaveBuff(1011));

    // Now the boss is hidden while his own ChangeState is still running, so that call comes back
    // to a fighter who has been taken away.
    const Level level([&] { GameEntry::Character->HideCharacter(boss.GetCharacterData()->CharacterID); });
    EXPECT_NO_THROW(boss.GetAIFSM()->ChangeState(3));
}

TEST(AI, FoesGoRoundACrate) {
    for (const uint64_t seed : {1, 2, 3}) {
        Brawl brawl({}, seed);
        brawl.m_Lan.GetObject().SetPosition({-4, 0, 0});
        GameEntry::SceneData->GetUnits().Spawn(1, PlaceAt({-1.5f, 0, 0}));
        const Character& imp = brawl.m_Fight.Spawn(2001, CampType::Enemy, {1, 0, 0});
        int held = 0;  // frames in which it runs on the spot
        Vec3 last;
        const auto isPast = [&] {
            const Vec3 here = imp.GetPosition();
            // Adds up all such frames over the whole way without starting again, so short stops
            // here and there count together.
            held += imp.IsInState(CS::CS_MOVE) && Distance(here, last) < 0.005f;
            last = here;
            // The crate is at -1.5 and the player at -4: beyond -2.4 the imp has left the crate
            // behind and not merely touched it.
            return here.x < -2.4f;
        };
        EXPECT_TRUE(brawl.m_Fight.RunUntil(isPast, 6)) << seed;
        EXPECT_LT(held, 10) << seed;
    }
}

// A guard finds no place beside him on the crate's side, and none at all between two crates: it strikes from
// before him. A brute is too broad for where its way ends.
TEST(AI, WhoLeansOnACrateIsNotLeftAlone) {
    constexpr int32_t kGuard = 2004, kQiu = 2201, kBrute = 3001, kCrate = 11;
    struct Case {
        int32_t m_Foe;
        std::vector<float> m_Crates;
    };
    // A crate at 0.7 closes the side from which the foe comes; a second one at -0.7 closes the
    // other side too. The brute gets his crate farther out, at 1.08.
    for (const Case& one :
         {Case{kGuard, {0.7f}}, {kGuard, {0.7f, -0.7f}}, {kQiu, {0.7f, -0.7f}}, {kBrute, {1.08f}}}) {
        Brawl brawl({});
        for (const float x : one.m_Crates) GameEntry::SceneData->GetUnits().Spawn(kCrate, PlaceAt({x, 0, 0}));
        brawl.m_Fight.Spawn(one.m_Foe, CampType::Enemy, {6, 0, 0});
        const double life = brawl.GetLife();
        // Asks for lost life and not for a skill, since a blow struck from too far away would be
        // no help.
        EXPECT_TRUE(brawl.m_Fight.RunUntil([&] { return brawl.GetLife() < life; }, 20))
            << one.m_Foe << " and " << one.m_Crates.size();
    }
}

// An imp that finds no place beside him bites from before him, and only from where it reaches him. A brute's
// fist comes down before the brute.
TEST(AI, NorDoesHeStandBeyondTheReachOfBites) {
    constexpr int32_t kImp = 2001, kBrute = 2101, kBoss = 3001, kCrate = 11;
    struct Case {
        int32_t m_Foe, m_Beside;
    };
    // Zero for the neighbour means crates on both sides; any other number is a fighter who takes
    // the place on the right.
    for (const auto [foe, beside] : {Case{kImp, 0}, {kImp, kBrute}, {kBrute, kBoss}}) {
        Brawl brawl({}, 3);
        // With his AI stopped, the neighbour is only something that stands in the way. Every loss
        // of life then comes from the fighter under test.
        if (beside) brawl.m_Fight.Spawn(beside, CampType::Enemy, {1.2f, 0, 0.1f}).GetAI().IsStopAI = true;
        else
            for (const float x : {1.1f, -1.1f})
                GameEntry::SceneData->GetUnits().Spawn(kCrate, PlaceAt({x, 0, 0}));
        const Character& fighter = brawl.m_Fight.Spawn(foe, CampType::Enemy, {5, 0, -0.5f});
        const auto bites = [&] { return fighter.IsInState(CS::CS_SKILL); };
        for (int bite = 0; bite < 3; ++bite) {
            const double life = brawl.GetLife();
            ASSERT_TRUE(brawl.m_Fight.RunUntil(bites, 20));
            brawl.m_Fight.RunUntil([&] { return !bites(); }, 3);
            // Compared only after the skill has ended, so a bite may hurt at any moment of it, but
            // each of the three has to hurt.
            EXPECT_LT(brawl.GetLife(), life) << foe << " beside " << beside << " " << bite;
        }
    }
}

TEST(AI, NobodyRunsOnTheSpotBetweenHimAndACrate) {
    Brawl brawl({});
    GameEntry::SceneData->GetUnits().Spawn(11, PlaceAt({1.2f, 0, 0.25f}));
    const Character& imp = brawl.m_Fight.Spawn(2001, CampType::Enemy, {6, 0, 0});
    int held = 0;
    Vec3 last;
    const auto isStuck = [&] {
        const Vec3 here = imp.GetPosition();
        // One frame of real movement sets the count back to 0. Only 61 still frames in a row count
        // as stuck, and the limit of 0.0005 lets slow creeping pass.
        held = imp.IsInState(CS::CS_MOVE) && Distance(here, last) < 0.0005f ? held + 1 : 0;
        last = here;
        return held > 60;
    };
    EXPECT_FALSE(brawl.m_Fight.RunUntil(isStuck, 25));
}

// An imp strikes him over the crate: from where its way ends it just reaches him.
TEST(AI, NorWhoStandsBetweenACrateAndTheEdge) {
    Brawl brawl({});
    // The picture ends 0.4 metres to his right, and the crate's middle is 0.9 metres to his left:
    // there is hardly room for an imp on either side.
    GameEntry::Camera->SetMaxRight(9.3f);
    brawl.m_Lan.GetObject().SetPosition({8.9f, 0, 0});
    GameEntry::SceneData->GetUnits().Spawn(11, PlaceAt({8, 0, 0}));
    const Character& imp = brawl.m_Fight.Spawn(2001, CampType::Enemy, {5, 0, -1});
    EXPECT_TRUE(brawl.m_Fight.RunUntil([&] { return imp.IsInState(CS::CS_SKILL); }, 10));
}

// Whom the boss pushes back creeps along there, and never came to strike.
TEST(AI, ABossBesideHimKeepsNoGuardAway) {
    constexpr int32_t kBoss = 3001, kGuard = 2004;
    // The guard starts at 2.7 times the boss's place, the first time at about x 3.13, z 0.84. That
    // is on the straight line from the player through the boss, so the boss is always in his way.
    for (const Vec3 place : {Vec3{1.16f, 0, 0.31f}, Vec3{-1.64f, 0, -0.44f}}) {
        Brawl brawl({});
        brawl.m_Fight.Spawn(kBoss, CampType::Enemy, place).GetAI().IsStopAI = true;
        const Character& guard = brawl.m_Fight.Spawn(kGuard, CampType::Enemy, place * 2.7f);
        EXPECT_TRUE(brawl.m_Fight.RunUntil([&] { return guard.IsInState(CS::CS_SKILL); }, 25)) << place.x;
    }
}

// He pushes back whoever walks against him, every now and then: they tremble there.
TEST(AI, NorDoesABystander) {
    constexpr int32_t kSmith = 6001, kGuard = 2004;
    // Pushing and walking are worked out frame by frame, so a fighter may get through at one frame
    // rate and tremble at another.
    for (const int frames : {20, 30, 60, 144}) {
        Brawl brawl({});
        brawl.m_Lan.GetObject().SetPosition({0.6f, 0, 1.8f});
        brawl.m_Fight.SpawnPerson(kSmith, {1.5f, 0, 1.7f});
        brawl.m_Fight.Spawn(kGuard, CampType::Enemy, {4.9f, 0, 1.7f});
        const double life = brawl.GetLife();
        // Thirty seconds at each rate: 600 steps at 20 frames a second, 4320 at 144. It steps the
        // world itself, because the length of a frame has to be chosen here.
        for (int left = 30 * frames; left > 0 && brawl.GetLife() == life; --left)
            brawl.m_Fight.GetWorld().Step(1.0f / static_cast<float>(frames));
        EXPECT_LT(brawl.GetLife(), life) << frames << " frames a second";
    }
}

// It cannot step back, and he stands in its way to the other side.
TEST(AI, WhoShootsStrikesFromBetweenHimAndTheEdge) {
    constexpr int32_t kPipeImp = 2002, kStrikes = 2;
    Brawl brawl({});
    GameEntry::Camera->SetMaxRight(9.3f);
    brawl.m_Lan.GetObject().SetPosition({6.8f, 0, 0});
    // Put straight into the stage in which he strikes, with 1.3 metres to the edge behind him and
    // 1.2 to the player before him.
    brawl.m_Fight.Spawn(kPipeImp, CampType::Enemy, {8, 0, 0}).GetAIFSM()->ChangeState(kStrikes);
    const double life = brawl.GetLife();
    EXPECT_TRUE(brawl.m_Fight.RunUntil([&] { return brawl.GetLife() < life; }, 8));
}

// Nobody comes nearer to him than a metre.
TEST(AI, WhoStandsOnACrateAtTheBackIsNotLeftAlone) {
    constexpr int32_t kGuard = 2004, kQiu = 2201, kCrate = 11;
    for (const int32_t foe : {kGuard, kQiu}) {
        Brawl brawl({});
        // Three crates side by side make a row along the back, so that he cannot be reached from
        // beside the middle one.
        for (const float x : {-0.9f, 0.0f, 0.9f})
            GameEntry::SceneData->GetUnits().Spawn(kCrate, PlaceAt({x, 0, 2.2f}));
        // The crates get a few frames in the world before he is put on top of them.
        brawl.m_Fight.Run(0.1);
        brawl.m_Lan.GetObject().SetPosition({0, 0.9f, 2.35f});
        const Character& fighter = brawl.m_Fight.Spawn(foe, CampType::Enemy, {3, 0, 0});
        EXPECT_TRUE(brawl.m_Fight.RunUntil([&] { return fighter.IsInState(CS::CS_SKILL); }, 20)) << foe;
    }
}

TEST(AI, TheCourtsCratesAndJarsAreNoRefuge) {
    constexpr int32_t kImp = 2001, kPipeImp = 2002, kGuard = 2004, kBrute = 2101, kQiu = 2201;
    for (const Vec3 place : {Vec3{5.8f, 1, 2.31f}, Vec3{-3, 1.1f, 2.31f}})
        for (const int32_t foe : {kImp, kPipeImp, kGuard, kBrute, kQiu}) {
            Brawl brawl({});
            brawl.m_Lan.GetObject().SetPosition(place);
            brawl.m_Fight.Run(0.5);
            // If he had slid down to the ground, the foes would reach him easily and the rest
            // would prove nothing.
            ASSERT_GT(brawl.m_Lan.GetPosition().y, 0.5f);
            // The foe starts on the ground 2.8 metres to the left, at x 3 for the first place and
            // -5.8 for the second.
            brawl.m_Fight.Spawn(foe, CampType::Enemy, {place.x - 2.8f, 0, 0});
            const double life = brawl.GetLife();
            EXPECT_TRUE(brawl.m_Fight.RunUntil([&] { return brawl.GetLife() < life; }, 25))
                << foe << " at " << place.x;
        }
}

// Where the lion would rest a crate stands on one side, and the picture ends on the other.
TEST(AI, WhoFindsNoPlaceToWaitStrikes) {
    constexpr int32_t kLion = 3101, kStrikes = 1;
    Brawl brawl({});
    // Leaves 0.08 metres of picture to the right of him, so there is no room to wait on that side.
    GameEntry::Camera->SetMaxRight(7.84f);
    brawl.m_Lan.GetObject().SetPosition({7.76f, 0, 2.07f});
    Character& lion = brawl.m_Fight.Spawn(kLion, CampType::Enemy, {6.8f, 0, 0});
    // The stage is entered by hand, so he is given his target by hand first.
    lion.SetMyCurrentTarget(&brawl.m_Lan);
    lion.GetAIFSM()->ChangeState(kStrikes);
    const double life = brawl.GetLife();
    EXPECT_TRUE(brawl.m_Fight.RunUntil([&] { return brawl.GetLife() < life; }));
}

TEST(AI, WhoHasSpentASkillTakesAnother) {
    Brawl brawl({3101});
    Character& lion = *brawl.m_Foes[0];
    brawl.m_Lan.GetCharacterData()->SetLockHP(true, 0.5f);
    lion.GetAIFSM()->ChangeState(2);
    Skill& spent = *lion.GetSkills()->GetSkillByAutoReleaseIndex(0);
    // Takes the first of the lion's own skills out of use. He may wait for it or choose another,
    // and only the second passes.
    spent.CurPoint = -1;
    int blows = 0;
    const auto strikes = [&] { return lion.IsInState(CS::CS_SKILL); };
    // The count is asked first, so no sixth blow is waited for. If he stops striking, the wait
    // runs out, the loop ends and the count stays below 5.
    while (blows < 5 && brawl.m_Fight.RunUntil(strikes, 8)) {
        EXPECT_NE(lion.GetSkills()->GetCurrentSkill(), &spent);
        brawl.m_Fight.RunUntil([&] { return !strikes(); }, 6);
        ++blows;
    }
    EXPECT_EQ(blows, 5);
}

// He stands there, and would wait for ever.
TEST(AI, WhoHasDrawnABlowOutOfAJumpTakesAnother) {
    constexpr int32_t kLion = 3101, kStrikesHisGong = 2, kSkills = 12, kAirBlow = 1005;
    Brawl brawl({});
    auto& mind = *DataConfigAIStageAttackRandomInfoList::Singleton().GetInfoById(kSkills);
    auto& body = *DataConfigCharacterInfoInfoList::Singleton().GetCharacterInfo(kLion);
    // Both changes are made in tables that the whole program shares, and before the lion is
    // spawned. They need names: an unnamed object would be gone at the end of its own line, and
    // the change with it.
    const Temporarily skills(const_cast<LastingText&>(mind.SKILL), LastingText("102&9|0&1"));
    const Temporarily jump(body.JUMP_ATTACK, kAirBlow);
    Character& lion = brawl.m_Fight.Spawn(kLion, CampType::Enemy, {3, 0, 0});
    // Makes sure that the changed table has reached him; otherwise the blow out of a jump would
    // never be among his choices.
    ASSERT_EQ(lion.JumpAttackSkillId, kAirBlow);
    lion.GetAIFSM()->ChangeState(kStrikesHisGong);
    const auto strikes = [&] { return lion.IsInState(CS::CS_SKILL); };
    // One blow could be luck in the draw. Three in a row show that he also goes on after drawing
    // the one he cannot use from the ground.
    for (int blow = 0; blow < 3; ++blow) {
        EXPECT_TRUE(brawl.m_Fight.RunUntil(strikes, 8)) << blow;
        brawl.m_Fight.RunUntil([&] { return !strikes(); }, 6);
    }
}

TEST(AI, AStageIsAboutEnemiesUntilARuleHasFoundAFriend) {
    Brawl brawl({});
    CharacterPet& koi = brawl.m_Fight.SpawnPet(4101, brawl.m_Lan);
    ConfigModel::CharacterStageAIInfo row;
    row.CD_TIME = "0|0&0";
    row.SWITCH_TARGET = "11&1&100";  // a friend in need
    TargetSwitch rules;
    rules.Init(koi, row);
    EXPECT_EQ(rules.GetRelation(), RelationType::Hostile);
    // Until now no rule has chosen anybody, and the stage counts as hostile. With his life down to
    // 500 the master is a friend in need, and Choose finds him.
    brawl.m_Lan.GetProperty().SetCurHP(500);
    EXPECT_TRUE(rules.Choose(koi, true, 1));
    EXPECT_EQ(rules.GetRelation(), RelationType::Friendly);
}

// A stage that waits for the jump goes on.
TEST(AI, WhoCannotJumpTriesTo) {
    Brawl brawl({9002});
    Character& jumper = *brawl.m_Foes[0];
    // Without power he enters the state of jumping but cannot rise. He has to come back to idle by
    // himself, or a stage waiting for the landing would hang.
    jumper.GetProperty().JumpPower = 0;
    jumper.GetAIFSM()->ChangeState(2);
    EXPECT_TRUE(brawl.m_Fight.RunUntil([&] { return jumper.IsInState(CS::CS_JUMPUP); }, 2));
    brawl.m_Fight.Run(0.1);
    EXPECT_TRUE(jumper.IsInState(CS::CS_IDLE));
}

TEST(AI, WhoLetsGoRollsOutOfMarks) {
    Brawl brawl({2101});
    GameEntry::SceneData->AutoFight = true;
    Character& brute = *brawl.m_Foes[0];
    // Fights on his own now mean that the player strikes back; the lock keeps the brute alive for
    // all six blows.
    brute.GetCharacterData()->SetLockHP(true, 0.9f);
    int hurt = 0, rolls = 0;
    for (int blow = 0; blow < 6; ++blow) {
        const double life = brawl.GetLife();
        ASSERT_TRUE(brawl.m_Fight.RunUntil([&] { return brute.IsInState(CS::CS_SKILL); }, 20));
        // RunUntil tells whether the roll came within 0.7 seconds of the blow's beginning, and
        // that adds 1 or 0.
        rolls += brawl.m_Fight.RunUntil([&] { return brawl.m_Lan.IsInState(CS::CS_Dodge); }, 0.7);
        brawl.m_Fight.RunUntil([&] { return !brute.IsInState(CS::CS_SKILL); }, 3);
        // Life is compared over the whole blow, so being struck twice by the same one still adds
        // only 1.
        hurt += brawl.GetLife() < life;
    }
    EXPECT_GE(rolls, 4);
    EXPECT_LE(hurt, 1);
}

TEST(AI, WhoLetsGoJumpsOverTheGongsRing) {
    Brawl brawl({3101});
    GameEntry::SceneData->AutoFight = true;
    Character& lion = *brawl.m_Foes[0];
    // The lion does nothing of his own, so the six rings released below are the only ones to jump
    // over.
    lion.GetAI().IsStopAI = true;
    lion.GetCharacterData()->SetLockHP(true, 0.9f);
    int hurt = 0, jumps = 0;
    for (int ring = 0; ring < 6; ++ring) {
        // Time between the rings for the player to land, and for the hurt of one ring not to be
        // counted with the next.
        brawl.m_Fight.Run(1.5);
        const double life = brawl.GetLife();
        lion.GetSkills()->ReleaseSkill(lion.GetSkills()->GetSkill(3103));
        jumps += brawl.m_Fight.RunUntil([&] { return brawl.m_Lan.IsInState(CS::CS_JUMPUP); }, 1.2);
        brawl.m_Fight.RunUntil([&] { return !lion.IsInState(CS::CS_SKILL); }, 3);
        hurt += brawl.GetLife() < life;
    }
    EXPECT_GE(jumps, 4);
    EXPECT_LE(hurt, 1);
}

TEST(AI, ABossChangesHisMannersWithHisLife) {
    Brawl brawl({3001});
    Character& boss = *brawl.m_Foes[0];
    EXPECT_TRUE(boss.GetProperty().IsInvincible_AI) << "while he roars";
    EXPECT_TRUE(brawl.m_Fight.RunUntil([&] { return Brawl::StageOf(boss) == 2; }, 3));
    EXPECT_FALSE(boss.GetProperty().IsInvincible_AI);
    // A second more at full life must not move him on: only the loss of life below does that.
    brawl.m_Fight.Run(1);
    EXPECT_EQ(Brawl::StageOf(boss), 2);
    boss.GetProperty().SetCurHP(boss.GetProperty().GetMaxHP() * 0.4);
    EXPECT_TRUE(brawl.m_Fight.RunUntil([&] { return Brawl::StageOf(boss) == 3; }, 1));
}

TEST(AI, WhoHasLandedLateRoarsToTheEnd) {
    Brawl brawl({3001});
    Character& boss = *brawl.m_Foes[0];
    // Another animation is forced on him while his first stage begins, so the roar can only start
    // after it.
    boss.GetAI().SendStateMessage(CS::CS_PLAYANIMATION, {12207});  // he lands
    const ClipState& roar = *boss.GetAnimation()->GetClip("roar");
    ASSERT_TRUE(brawl.m_Fight.RunUntil([&] { return roar.GetTime() > 0; }, 1.8));
    // If the roar were started anew, its time would fall back and the check would fail. The loop
    // steps the fight in its head and ends when the clip has stopped.
    for (float before = 0; roar.IsPlaying(); brawl.m_Fight.Step()) {
        ASSERT_GE(roar.GetTime(), before);
        before = roar.GetTime();
    }
}

TEST(AI, AGuardTurnsHisDoorToWhoRunsPastHim) {
    Brawl brawl({2004});
    Character& guard = *brawl.m_Foes[0];
    // To cover himself he plays an animation, and the door is on the side to which he looks; both
    // have to be true at once.
    const auto covers = [&](CharacterDirection side) {
        return guard.IsInState(CS::CS_PLAYANIMATION) && guard.GetCharacterDirection() == side;
    };
    ASSERT_TRUE(brawl.m_Fight.RunUntil([&] { return covers(CharacterDirection::Left); }, 3));
    // The guard looked left at a player near 0. Now he has him 2 metres to his right and one
    // second to turn.
    brawl.m_Lan.GetObject().SetPosition(guard.GetPosition() + Vec3{2, 0, 0});
    EXPECT_TRUE(brawl.m_Fight.RunUntil([&] { return covers(CharacterDirection::Right); }, 1));
}

TEST(AI, SmallFoesReachWhomTheyStrikeAt) {
    for (const int32_t foe : {2001, 2004, 2005}) {  // bite, push and swoop
        Brawl brawl({foe});
        brawl.Run(30);
        EXPECT_GE(brawl.m_Hits.size(), 4u) << foe;
    }
}

TEST(AI, AThiefRunsOffAndIsGone) {
    constexpr int32_t kRunsOff = 9;
    Brawl brawl({2001});
    // A Ref turns empty when the fighter is gone, which is what the end of the test waits for. A
    // plain reference would point at nothing by then.
    const Ref<Character> imp = brawl.m_Foes[0];
    ASSERT_TRUE(brawl.m_Fight.RunUntil([&] { return imp->IsInState(CS::CS_SKILL); }, 12)) << "he bites first";
    const float start = imp->GetPosition().x;
    imp->GetAIFSM()->ChangeState(kRunsOff);
    EXPECT_FALSE(imp->IsInState(CS::CS_SKILL)) << "nothing holds him";
    brawl.m_Fight.Run(1);
    // He must still be there after one second: his place is read on the next line, and an empty
    // Ref has none.
    ASSERT_TRUE(imp);
    EXPECT_GT(imp->GetPosition().x, start + 2);
    EXPECT_TRUE(brawl.m_Fight.RunUntil([&] { return !imp; }, 4));
    EXPECT_EQ(TakeLog(), "");
}

// What one fighter waits for is no matter of others who wait for the same.
TEST(AI, ConditionsBelongToOneFighter) {
    Brawl brawl({2101, 2101});
    brawl.m_Fight.Run(0.5);
    // Both foes are of the same kind and wait for the same event, but it names only the first as
    // the one it is about.
    BGEvent.SendEvent(EVENT_FIGHT_CHARACTER_ARMORBROKEN, brawl.m_Foes[0].Get());
    EXPECT_TRUE(brawl.m_Fight.RunUntil([&] { return Brawl::StageOf(*brawl.m_Foes[0]) == 2; }, 1));
    EXPECT_EQ(Brawl::StageOf(*brawl.m_Foes[1]), 1);
    EXPECT_TRUE(brawl.m_Fight.RunUntil([&] { return Brawl::StageOf(*brawl.m_Foes[0]) == 1; }, 4));
}

TEST(AI, TheSameSeedGivesTheSameFight) {
    const auto fight = [](uint64_t seed) {
        Brawl brawl({2001, 2101, 2002}, seed);
        brawl.Run(12);
        std::vector<double> all = brawl.m_Hits;
        // The places at the end are compared too, so two fights that hurt him at the same moments
        // but moved differently are not taken for the same.
        for (const Ref<Character>& foe : brawl.m_Foes) all.push_back(foe->GetPosition().x);
        return all;
    };
    const std::vector<double> first = fight(7);
    // Compared exactly and not nearly: even a rounding difference would show that something
    // besides the seed has a say.
    EXPECT_EQ(first, fight(7));
    EXPECT_NE(first, fight(8));
}

// What is left of him when one of the two has fallen. Who is careful rolls away from each blow that he sees
// coming.
double FightABrute(bool isCareful, uint64_t seed) {
    Brawl brawl({2101}, seed);
    Character& brute = *brawl.m_Foes[0];
    CharacterPlayer& lan = brawl.m_Lan;
    CharacterData& his = *brute.GetCharacterData();
    his.SetLockHP(true, 0.12f);  // as in his level: he does not fall before the finisher, or ten more seconds
    double locked = 0;
    // Asked again and again by RunUntil, so it does more than tell the end: it also opens the
    // brute's lock and gives the player his next move.
    const auto isOver = [&] {
        // While the brute has more than 0.14 of his life, the time is pushed on to ten seconds
        // from now. Below that it stands still, and once it has passed, the lock at 0.12 opens and
        // he can fall.
        if (brute.GetProperty().GetHPRatio() > 0.14f) locked = brawl.m_Fight.Now() + 10;
        else if (brawl.m_Fight.Now() > locked) his.SetLockHP(false, 0);
        if (lan.IsInState(CS::CS_DIE) || brute.IsInState(CS::CS_DIE)) return true;
        const float gap = lan.GetPosition().x - brute.GetPosition().x;
        if (isCareful && brute.IsInState(CS::CS_SKILL)) {
            // Away from him, whatever side he is on: with the player at -2 and the brute at 0 the
            // gap is -2, and he goes left.
            const float away = gap < 0 ? -1.0f : 1.0f;
            if (std::abs(gap) < 3) lan.Dodge({away, 0, 0});
            // Walking covers what the roll leaves: from 3 to 4 metres he only walks, and nearer he
            // does so when no roll has started.
            if (std::abs(gap) < 4 && lan.IsInState(CS::CS_IDLE)) lan.Move({away, 0, 0}, 4.5f);
        } else if (std::abs(gap) > 2.2f) {
            // Too far for his fists, so he walks towards the brute, the opposite way to the one
            // above.
            if (lan.IsInState(CS::CS_IDLE)) lan.Move({gap < 0 ? 1.0f : -1.0f, 0, 0}, 4.5f);
        } else {
            lan.GetSkills()->ReleaseSkill(lan.GetSkills()->GetSkill(1001));
        }
        return false;
    };
    brawl.m_Fight.RunUntil(isOver, 180);
    // A share of his full life: 0 when he has fallen, and whatever is left if three minutes pass
    // without an end.
    return brawl.GetLife() / lan.GetProperty().GetMaxHP();
}

TEST(AI, ABruteIsBeatenByWhoWatchesHim) {
    double hammering = 1, careful = 0;
    for (const uint64_t seed : {1, 2, 3}) {
        // Keeps the worst of the three fights, so a single defeat is enough for 0. The careful
        // ones are averaged instead, and the 3 there has to match the number of seeds.
        hammering = std::min(hammering, FightABrute(false, seed));
        careful += FightABrute(true, seed) / 3;
    }
    EXPECT_EQ(hammering, 0) << "he falls at least once";
    EXPECT_GT(careful, 0.5);
}

TEST(AI, WhoLetsGoStillWins) {
    Brawl brawl({2001, 2001, 2004, 2002, 2101});
    GameEntry::SceneData->AutoFight = true;
    const auto isOver = [&] {
        // A foe no longer counts when his Ref is empty, when he is not available or when he is
        // dying. The empty Ref is asked about first, as the other two questions need a fighter.
        return std::ranges::none_of(brawl.m_Foes, [](const Ref<Character>& foe) {
            return foe && foe->IsAvailable() && !foe->IsInState(CS::CS_DIE);
        });
    };
    EXPECT_TRUE(brawl.m_Fight.RunUntil(isOver, 90));
    EXPECT_GT(brawl.GetLife(), 0);
    EXPECT_EQ(TakeLog(), "");
}

// A crate beside the level's point bars the road; another one far off is none of his business, until there is
// nowhere to go.
TEST(AI, WhoLetsGoBreaksWhatBarsHisWay) {
    Brawl brawl({});
    SceneDataManager& scene = *GameEntry::SceneData;
    // The level's data comes first, since the point to walk to is looked for in it.
    scene.InitData(1001);
    scene.InitSceneData(1001);
    scene.AutoFight = true;
    scene.AutoFindPoint = 2;
    constexpr int32_t kCrate = 1;
    scene.GetUnits().Spawn(kCrate, PlaceAt({-5.5f, 0, 0.6f}));
    scene.GetUnits().Spawn(kCrate, PlaceAt({1, 0, -0.6f}));
    brawl.m_Fight.Run(0.1);
    const auto left = [&] {
        // A broken crate may still be in the list, so the active ones are counted and not the
        // length.
        return std::ranges::count_if(scene.GetUnits().GetAll<SceneUnit_Crush>(),
                                     [](const SceneUnit_Crush* crate) { return crate->GetData()->IsActive; });
    };
    ASSERT_EQ(left(), 2);
    EXPECT_TRUE(brawl.m_Fight.RunUntil([&] { return left() == 1; }, 8));
    // Five more seconds in which he could turn back for the far crate, but has the level's point
    // to go to.
    brawl.m_Fight.Run(5);
    EXPECT_EQ(left(), 1);
    EXPECT_LT(brawl.m_Lan.GetPosition().x, -5);
    // Without a point to go to, the last crate becomes his business.
    scene.AutoFindPoint = 0;
    constexpr int32_t kLion = 3101, kSleeps = 9;
    const Vec3 here = brawl.m_Lan.GetPosition();
    // The lion is on the player's side and asleep. He lies at the player's own depth, between him
    // at less than -5 and the crate at 1, so the straight way is closed.
    Character& lion = brawl.m_Fight.Spawn(kLion, CampType::Player, {-2, 0, here.z});
    lion.GetAIFSM()->ChangeState(kSleeps);
    EXPECT_TRUE(brawl.m_Fight.RunUntil([&] { return left() == 0; }, 8))
        << "past somebody who doesn't give way";
    EXPECT_EQ(TakeLog(), "");
}

// The lion sits where his shots begin.
TEST(AI, WhoLetsGoShootsAThingThatHeStandsIn) {
    Fight fight;
    GameEntry::Camera->SetMaxLeft(-20);
    GameEntry::Camera->SetMaxRight(20);
    // A friend who does nothing, placed where the shots begin, so that he may not be taken for
    // what bars them.
    fight.Spawn(3101, CampType::Player, {-1.4f, 0, 0}).GetAI().IsStopAI = true;
    fight.SpawnPlayer({0, 0, 0}, 2, "5001");
    constexpr int32_t kChain = 25;
    const int32_t chain = GameEntry::SceneData->GetUnits().Spawn(kChain, PlaceAt({-0.05f, 0, 0}));
    fight.Run(0.1);
    fight.LetThemAct();
    const auto isBroken = [&] {
        // Looked up by its number each time, because the unit may be removed once it is broken.
        // Gone and inactive both count.
        const Ptr<SceneUnit> unit = GameEntry::Entity->Find(chain).As<SceneUnit>();
        return !unit || !unit->GetData()->IsActive;
    };
    // An unknown number would look broken as well, so it has to be there and whole before he
    // begins.
    ASSERT_FALSE(isBroken());
    EXPECT_TRUE(fight.RunUntil(isBroken, 8));
}

// He stands between it and the corner, too near to strike it from there.
TEST(AI, WhoLetsGoBreaksWhatHoldsHimInACorner) {
    constexpr int32_t kChain = 25;
    constexpr float kWall = 9.3f;
    Brawl brawl({});
    SceneDataManager& scene = *GameEntry::SceneData;
    // The chain ends up 0.2 metres to his left and 0.6 deeper, while the edge is 0.4 metres to his
    // right.
    scene.GetUnits().Spawn(kChain, PlaceAt({kWall - 0.6f, 0, -2.2f}));
    brawl.m_Lan.GetObject().SetPosition({kWall - 0.4f, 0, -2.8f});
    brawl.m_Fight.Run(0.1);
    scene.AutoFight = true;
    const auto isBroken = [&] {
        return std::ranges::none_of(scene.GetUnits().GetAll<SceneUnit_Crush>(),
                                    [](const SceneUnit_Crush* chain) { return chain->GetData()->IsActive; });
    };
    ASSERT_FALSE(isBroken());
    EXPECT_TRUE(brawl.m_Fight.RunUntil(isBroken, 15));
}

TEST(AI, WhoLetsGoWalksUpToAFoeBehindHim) {
    Brawl brawl({});
    // At the same x but a metre deeper: turning left or right is no help, he has to walk in depth.
    Character& brute = brawl.m_Fight.Spawn(2101, CampType::Enemy, {0, 0, 1});
    brute.GetAI().IsStopAI = true;
    GameEntry::SceneData->AutoFight = true;
    const auto hasFallen = [&] { return brute.IsInState(CS::CS_DIE); };
    EXPECT_TRUE(brawl.m_Fight.RunUntil(hasFallen, 30)) << "too deep in the picture for his fists";
}

TEST(AI, WhoLetsGoThrowsTheKegAtHisFoe) {
    // One foe to the right and deeper, one to the right and nearer, one to the left: a keg thrown
    // always the same way would miss some of them.
    for (const Vec3 place : {Vec3{2.5f, 0, 1.6f}, Vec3{3.5f, 0, -1.2f}, Vec3{-3, 0, 0}}) {
        Fight fight;
        fight.SpawnPlayer({0, 0, 0}, 2, "5003");
        Character& foe = fight.Spawn(9001, CampType::Enemy, place);
        fight.LetThemAct();
        EXPECT_TRUE(fight.RunUntil([&] { return foe.GetProperty().GetHPRatio() < 1; }, 3)) << place.x;
    }
}

TEST(AI, StagesFollowTheRulesOfTheMachine) {
    Fight fight;
    Character& imp = fight.Spawn(9001, CampType::Enemy, {});
    ConfigModel::CharacterStageAIInfo rows[2];
    AIFSM::Stages stages;
    for (ConfigModel::CharacterStageAIInfo& row : rows) {
        // The stages are numbered from 1 in the order of the list, as size() is still 0 for the
        // first row.
        row.CHARACTER_STAGE_AI = static_cast<int32_t>(stages.size()) + 1;
        row.CONDITION_TIME = "0.1|0.1";
        row.CONDITION_PROBABLILITY = 1;
        row.CONDITION = "53";  // three seconds
        // Leads to a stage 7 that is not in the list; what the machine does then is checked
        // further down.
        row.TARGET_AI = "7&1";
        stages.push_back(MakeAIStage("AIStagePatrol"));
        stages.back()->SetCharacterStageAIInfo(imp, row);
    }
    // Set after the stages have been given their rows, and still expected to count. A stage reads
    // the row itself, so the rows have to outlive the stages.
    rows[0].INVINCIBLE = 1;
    EXPECT_FALSE(MakeAIStage("Character")) << "only behaviours can be named";

    const Shared<AIFSM> machine = new AIFSM(imp);
    // Before Initialize a change to 0 passes quietly, while one to a real stage throws.
    machine->ChangeState(0);
    EXPECT_THROW(machine->ChangeState(1), std::exception) << "nothing runs yet";
    machine->Initialize(&imp, stages);
    EXPECT_THROW(machine->Initialize(&imp, stages), std::exception) << "the same stages twice";
    machine->StartAI(1);
    EXPECT_TRUE(imp.GetProperty().IsInvincible_AI);
    machine->ChangeState(2);
    EXPECT_FALSE(imp.GetProperty().IsInvincible_AI);
    EXPECT_THROW(machine->ChangeState(7), std::exception);
    // The change that failed must leave him in the stage where he was.
    EXPECT_EQ(machine->GetCurrentAIStageId(), 2);

    TakeLog();
    // 300 updates of a sixtieth make five seconds, enough for the condition of three seconds to
    // come true and be asked again many times.
    for (int i = 0; i < 300; ++i) {
        fight.Step();
        machine->Update(1 / 60.0f);
    }
    EXPECT_EQ(machine->GetCurrentAIStageId(), 2) << "its condition leads nowhere";
    const std::string log = TakeLog();
    EXPECT_NE(log.find("leads to stage 7"), std::string::npos);
    // The first and the last find are the same place, so the words stand there once. Both would
    // also agree if they were missing, which is why the line above is needed.
    EXPECT_EQ(log.find("leads to"), log.rfind("leads to")) << "told once";

    machine->SetData("mood", 3);
    EXPECT_EQ(machine->GetData("mood").ToInt(), 3);
    EXPECT_FALSE(machine->RemoveData("name"));
    EXPECT_THROW(machine->GetData(""), std::exception);
    machine->Clear();
    EXPECT_FALSE(machine->GetCurrentAIState());
    // After Clear there is no stage to run, and an update has to get by without one.
    machine->Update(1);
}

TEST(AI, WhatAStageMakesOfHimHeStays) {
    Fight fight;
    Character& imp = fight.Spawn(9001, CampType::Enemy, {});
    ConfigModel::CharacterStageAIInfo rows[3];
    AIFSM::Stages stages;
    for (ConfigModel::CharacterStageAIInfo& row : rows) {
        row.CHARACTER_STAGE_AI = static_cast<int32_t>(stages.size()) + 1;
        row.CONDITION_TIME = "1|1";
        // Stages 1 and 2 name the same material, stage 3 none: one change has to keep it without a
        // gap, the other has to leave it alone.
        if (stages.size() < 2) row.IN_STAGE_MAT = "Shade";
        stages.push_back(MakeAIStage("AIStagePatrol"));
        stages.back()->SetCharacterStageAIInfo(imp, row);
    }
    const Shared<AIFSM> machine = new AIFSM(imp);
    machine->Initialize(&imp, stages);
    machine->StartAI(1);
    const auto isShade = [&] { return bool(imp.GetLook().GetCovering().m_Material); };
    ASSERT_TRUE(fight.RunUntil(isShade, 1));
    machine->ChangeState(2);
    // Asked with no step in between, so taking the material off and putting it on again a frame
    // later would be seen.
    EXPECT_TRUE(isShade()) << "not even for one picture";
    imp.GetBuffs().AddBuff(5041, nullptr, nullptr);
    // Time for the buff to come and go. Whatever it does to his look, the stage's material has to
    // be back afterwards.
    fight.Run(2.3);
    EXPECT_TRUE(isShade()) << "after a thaw";
    machine->ChangeState(3);
    EXPECT_TRUE(isShade()) << "a stage without a material of its own changes nothing";
    machine->Clear();
}

// What a stage can do that is of no kind.
TEST(AI, WhoWalksUpToHisTargetLooksAgainWhenHeMissesHim) {
    struct Walk : AIFSMState {
        using AIFSMState::TryMoveToTarget;
    };
    Fight fight;
    GameEntry::Camera->SetMaxLeft(-6);
    GameEntry::Camera->SetMaxRight(6);
    Character& imp = fight.Spawn(2001, CampType::Enemy, {-2, 0, 0});
    Character& target = fight.Spawn(9001, CampType::Player, {3, 0, 0});
    ConfigModel::CharacterStageAIInfo row;
    row.CHARACTER_STAGE_AI = 1;
    row.CONDITION_TIME = "1|1";
    const Shared<Walk> walk = new Walk;
    walk->SetCharacterStageAIInfo(imp, row);
    const Shared<AIFSM> machine = new AIFSM(imp);
    machine->Initialize(&imp, {Shared<AIFSMState>(walk.Get())});
    machine->StartAI(1);

    // The picture ends at 6, so a target at 9 cannot be walked up to and the one request below
    // fails at first.
    target.GetObject().SetPosition({9, 0, 0});  // beside the picture
    imp.SetMyCurrentTarget(&target);
    walk->TryMoveToTarget(false);
    fight.Run(0.5);
    EXPECT_NEAR(imp.GetPosition().x, -2, 0.1);
    target.GetObject().SetPosition({3, 0, 0});
    // TryMoveToTarget was called only once. That he walks now, after the target is back at 3, has
    // to come from the state looking again by itself.
    EXPECT_TRUE(fight.RunUntil([&] { return imp.GetPosition().x > 1.5f; }, 5)) << "nobody asks him again";
    machine->Clear();
}

// Each kind of fighter does all that his stages say.
TEST(AI, FightersShowTheirManners) {
    struct Manner {
        int32_t m_Monster;
        std::set<CS> m_States;
        const char* m_Name;
    };
    for (const Manner& manner :
         {Manner{9002, {CS::CS_PLAYANIMATION, CS::CS_JUMPUP, CS::CS_MOVE, CS::CS_SKILL}, "jumper"},
          Manner{2201, {CS::CS_MOVE, CS::CS_SKILL, CS::CS_Dodge}, "Qiu"},
          Manner{2004, {CS::CS_PLAYANIMATION, CS::CS_MOVE, CS::CS_SKILL}, "guard"}}) {
        Brawl brawl({manner.m_Monster});
        brawl.m_Lan.GetCharacterData()->SetLockHP(true, 0.5f);
        std::set<CS> missing = manner.m_States;
        brawl.m_Fight.RunUntil(
            [&] {
                // Crosses off the state he is in at each look, so the states may come in any
                // order. Only one that never came is left after 90 seconds.
                missing.erase(brawl.m_Foes[0]->GetAI().GetCharacterState());
                return missing.empty();
            },
            90);
        // The words after the check are only put together when it fails, so begin() is not read
        // from an empty set.
        EXPECT_TRUE(missing.empty()) << manner.m_Name << " never came to state "
                                     << static_cast<int32_t>(*missing.begin());
        EXPECT_EQ(TakeLog(), "") << manner.m_Name;
    }
}

// Another player's fighter opens with his cannon and, while it cools, goes on with skills, rolls and jumps.
TEST(AI, ARivalFightsAsPlayersDo) {
    Brawl brawl({});
    brawl.m_Fight.GetWorld().Get<Scripts>().Open().Call("Roles.Challenge", {2, 5, 5, 341});
    brawl.m_Fight.Run(0.3);
    brawl.m_Lan.GetCharacterData()->SetLockHP(true, 0.5f);
    // The script has just called him, so he is the last in the list. The cast to a reference
    // throws if he is no player's fighter.
    CharacterPlayer& rival = dynamic_cast<CharacterPlayer&>(*GameEntry::Character->GetAllCharacters().back());
    const double all = rival.GetProperty().GetMaxAmmu();
    // The cannon has to use up more than 60 percent of his full store before the other states are
    // looked for.
    EXPECT_TRUE(brawl.m_Fight.RunUntil([&] { return rival.GetProperty().GetCurAmmu() < all * 0.4; }, 12));
    std::set<CS> missing{CS::CS_SKILL, CS::CS_MOVE, CS::CS_Dodge, CS::CS_JUMPUP};
    bool struckInTheAir = false;
    brawl.m_Fight.RunUntil(
        [&] {
            missing.erase(rival.GetAI().GetCharacterState());
            const Ptr<Skill> skill = rival.GetSkills()->GetCurrentSkill();
            // Once true it stays true: a single frame of the jump's blow is enough, and the skill
            // is checked for null before its number is read.
            struckInTheAir |=
                rival.IsInState(CS::CS_SKILL) && skill && skill->GetSkillID() == rival.JumpAttackSkillId;
            return missing.empty() && struckInTheAir;
        },
        60);
    EXPECT_TRUE(missing.empty()) << "never in state " << static_cast<int32_t>(*missing.begin());
    EXPECT_TRUE(struckInTheAir);
    EXPECT_EQ(TakeLog(), "");
}

// He throws them straight ahead, and the hero steps aside again and again.
TEST(AI, ARivalThrowsHisKegsWhereHisFoeStands) {
    Brawl brawl({});
    brawl.m_Fight.GetWorld().Get<Scripts>().Open().Call("Roles.Challenge", {2, 5, 5, 341});
    brawl.m_Fight.Run(0.3);
    brawl.m_Lan.GetCharacterData()->SetLockHP(true, 0.5f);
    const Character& rival = *GameEntry::Character->GetAllCharacters().back();
    int kegs = 0;
    bool isThrowing = false;
    for (int frame = 0; frame < 60 * 60 && kegs < 6; ++frame) {
        // The hero jumps between -1.3 and 1.3 every 90 frames: frame 0 puts him at -1.3, frame 90
        // at 1.3, frame 180 at -1.3 again.
        if (frame % 90 == 0) brawl.m_Lan.GetObject().SetPosition({0, 0, frame % 180 == 0 ? -1.3f : 1.3f});
        brawl.m_Fight.Step();
        const Ptr<Skill> skill = rival.GetSkills()->GetCurrentSkill();
        const bool throws = rival.IsInState(CS::CS_SKILL) && skill && skill->GetSkillID() == 5403;
        // Goes on only in the first frame of a throw. With the last frame false and this one true
        // a keg is counted; if the last was true already, it is the same throw.
        if (std::exchange(isThrowing, throws) || !throws) continue;
        ++kegs;
        // His two places are 2.6 metres apart, so a rival within 1 metre has followed him and does
        // not aim at the old place.
        EXPECT_NEAR(rival.GetPosition().z, brawl.m_Lan.GetPosition().z, 1) << frame / 60;
    }
    EXPECT_EQ(kegs, 6);
}

// Calls a monk to the player's side at the origin, for 60 seconds. The flags say whether he hangs
// on his master and whether he dies with him. His attributes have to be filled in before the
// spawn, and the fight runs 0.3 seconds so that the last fighter in the list is the monk.
Character& CallMonk(Brawl& brawl, int32_t isBound, int32_t diesWithMaster) {
    const Shared<CreateCharacterData> request = new CreateCharacterData;
    request->nConfigId = 4001;
    request->nLevel = 1;
    request->campType = CampType::Player;
    request->owner = &brawl.m_Lan;
    request->destoryTime = 60;
    request->SummonedBind = isBound;
    request->SummonedDeathBind = diesWithMaster;
    request->fPos_X = request->fPos_Z = 0;
    DataConfigMonsterLevelPropertyInfoList::Singleton().SetSingleMonsterAttr(*request, false, nullptr);
    GameEntry::Character->SpawnSummoner(*request);
    brawl.m_Fight.Run(0.3);
    return *GameEntry::Character->GetAllCharacters().back();
}

// He looks where his master looks, and strikes whoever comes near.
TEST(AI, WhoHangsOnHisMasterStrikesAsOthersDo) {
    for (const float side : {-1.2f, 1.2f}) {
        Brawl brawl({});
        Character& foe = brawl.m_Fight.Spawn(9001, CampType::Enemy, {side, 0, 0});
        foe.GetCharacterData()->SetLockHP(true, 0.5f);
        // The monk looks the same way as his master, so this also settles where his blow goes.
        brawl.m_Lan.ForceSetToDir(CharacterDirection::Right);
        const Character& monk = CallMonk(brawl, 1, 0);
        EXPECT_TRUE(brawl.m_Fight.RunUntil([&] { return monk.IsInState(CS::CS_SKILL); }, 4)) << side;
        const auto isHurt = [&] { return foe.GetProperty().GetHPRatio() < 1; };
        // He strikes in both cases, but the blow goes to the right: the foe at 1.2 is hurt, the
        // one at -1.2 is not.
        EXPECT_EQ(brawl.m_Fight.RunUntil(isHurt, 4), side > 0) << side;
    }
}

TEST(AI, WhoWasCalledFightsNearHisMaster) {
    Brawl brawl({9001});
    brawl.m_Foes[0]->GetCharacterData()->SetLockHP(true, 0.5f);
    Character& monk = CallMonk(brawl, 0, 1);
    EXPECT_TRUE(brawl.m_Fight.RunUntil([&] { return monk.IsInState(CS::CS_SKILL); }, 8));
    brawl.m_Lan.GetObject().SetPosition({-9, 0, 0});
    const auto isBack = [&] { return Distance(monk.GetPosition(), brawl.m_Lan.GetPosition()) < 8; };
    // Shows that the master has really been taken out of reach, so that coming back means
    // something.
    EXPECT_FALSE(isBack());
    EXPECT_TRUE(brawl.m_Fight.RunUntil(isBack, 8));
    const Ref<Character> his = &monk;
    brawl.m_Lan.GetProperty().SetCurHP(0);
    // No step runs between this and the check, so the monk has to fall in the same moment as his
    // master.
    brawl.m_Lan.JudgeIsDie();
    EXPECT_TRUE(!his || his->IsInState(CS::CS_DIE)) << "and falls with him";
}

TEST(AI, APetStaysWithItsMaster) {
    Brawl brawl({});
    GameEntry::SceneData->InitData(1001);  // pets only come along where the level allows them
    CharacterPet& koi = brawl.m_Fight.SpawnPet(4101, brawl.m_Lan);
    const auto isNear = [&] { return Distance(koi.GetPosition(), brawl.m_Lan.GetPosition()) < 2.6f; };
    brawl.m_Fight.Run(1);
    // Five metres is a way to walk: after 0.1 seconds the koi is still more than 2.6 away, and
    // within 3 more it has come.
    brawl.m_Lan.GetObject().SetPosition({5, 0, 0});
    brawl.m_Fight.Run(0.1);
    EXPECT_FALSE(isNear()) << "it walks";
    EXPECT_TRUE(brawl.m_Fight.RunUntil(isNear, 3));
    brawl.m_Lan.GetObject().SetPosition({-9, 0, 0});
    brawl.m_Fight.Run(0.1);
    EXPECT_TRUE(isNear()) << "too far to walk: it is there at once";
    for (const float wall : {-9.2f, 9.2f}) {  // there may be no ground beside him
        brawl.m_Lan.GetObject().SetPosition({wall, 0, 0});
        brawl.m_Fight.Run(0.5);
        EXPECT_TRUE(isNear()) << wall;
        // Next to the edge a place beside him might have no floor, and a pet put there would sink
        // below 0.
        EXPECT_NEAR(koi.GetPosition().y, 0, 0.1f) << wall;
    }
}

}  // namespace
}  // namespace game
