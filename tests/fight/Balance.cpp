/*
 * Runs short duels between the player and one monster to check what the configured skills do in a
 * fight. A test builds a Duel, starts a skill by its id, steps the fight until something happens
 * or time runs out, and looks at lost life or at positions. Each Duel owns its Fight, so nothing
 * carries over from one case to the next, and the seed varies the luck.
 */
#include "character/CharacterProperty.h"
#include "combat/Skill.h"
#include "combat/SkillController.h"
#include "combat/WeaponComponent.h"
#include "config/tables/SceneTables.h"
#include "fight/Fight.h"

namespace game {
namespace {

// What the rows are worth in a fight: how much a blow takes, and whether it reaches.
struct Duel {
    // Must stay the first member: the two references below are spawned from it, and members are
    // initialised in the order of their declaration.
    Fight m_Fight;
    CharacterPlayer& m_Lan = m_Fight.SpawnPlayer({-3, 0, 0});
    Character& m_Foe;

    // The foe stands at x = -3 + ahead: 1.2 puts it at -1.8, to the right of Lan, and -3 puts it
    // at -6, to his left.
    Duel(int32_t monster, float ahead, uint64_t seed = 1)
        : m_Fight(seed), m_Foe(m_Fight.Spawn(monster, CampType::Enemy, {-3 + ahead, 0, 0})) {
        m_Foe.SetMyCurrentTarget(&m_Lan);
        m_Fight.Run(0.3);
    }
    static void Use(Character& fighter, int32_t skill) {
        EXPECT_TRUE(fighter.GetSkills()->ReleaseSkill(fighter.GetSkills()->GetSkill(skill))) << skill;
    }
    static double GetLife(const Character& fighter) { return fighter.GetProperty().GetCurHP(); }
};

TEST(Balance, AllFourBlowsReachFromAnyDistance) {
    for (const float ahead : {0.8f, 1.2f, 1.7f}) {
        Duel duel(2001, ahead);
        int blows = 0;
        double life = Duel::GetLife(duel.m_Foe);
        Duel::Use(duel.m_Lan, 1001);
        duel.m_Fight.RunUntil(
            [&] {
                // Asks for the next blow as soon as the running one allows a combo. Idle means
                // that the chain is over.
                if (duel.m_Lan.IsInState(CHARACTER_STATE::CS_SKILL) && duel.m_Lan.IsCanCombo)
                    Duel::Use(duel.m_Lan, 1001);
                blows += std::exchange(life, Duel::GetLife(duel.m_Foe)) != life;
                return duel.m_Lan.IsInState(CHARACTER_STATE::CS_IDLE);
            },
            3);
        EXPECT_EQ(blows, 4) << "from " << ahead;
        EXPECT_GT(life, 0) << "an imp needs one more";
    }
}

// His first three blows pass below a jay, and who holds something has no others while he stands.
TEST(Balance, WhatIsTakenUpReachesWhoFlies) {
    constexpr int32_t kJay = 2005, kHammer = 5, kIcePike = 62;
    for (const int32_t unit : {kHammer, kIcePike}) {
        Duel duel(kJay, 1.2f);
        GameEntry::Weapon->AddPickUpWeapon(1, *DataConfigSceneUnitInfoList::Singleton().GetInfoById(unit), 5);
        duel.m_Fight.Run(0.3);
        Duel::Use(duel.m_Lan, duel.m_Lan.GetProperty().WeaponData->GetWeaponSkillId());
        const double life = Duel::GetLife(duel.m_Foe);
        EXPECT_TRUE(duel.m_Fight.RunUntil([&] { return Duel::GetLife(duel.m_Foe) < life; }, 1)) << unit;
    }
}

// It takes all his energy, and two seconds in which he strikes nobody otherwise.
TEST(Balance, LansFinisherIsWorthMoreThanHisFists) {
    // Adds up what the foe loses within 2 seconds over three seeds. If the fists took 100 in all,
    // the finisher would have to take more than 150.
    const auto hurt = [](int32_t skill) {
        double lost = 0;
        for (const uint64_t seed : {1, 2, 3}) {  // some blows are critical
            Duel duel(2101, 1.5f, seed);
            const double life = Duel::GetLife(duel.m_Foe), end = duel.m_Fight.Now() + 2;
            Duel::Use(duel.m_Lan, skill);
            // Fists are chained whenever a combo is allowed; another skill is used once and left
            // to play out.
            for (; duel.m_Fight.Now() < end; duel.m_Fight.Step())
                if (skill == 1001 && duel.m_Lan.IsCanCombo) Duel::Use(duel.m_Lan, skill);
            lost += life - Duel::GetLife(duel.m_Foe);
        }
        return lost;
    };
    EXPECT_GT(hurt(1009), 1.5 * hurt(1001));
}

// Which share of Lan's life a blow takes, without the luck of a critical one.
double GetCost(int32_t monster, int32_t skill, float ahead) {
    double least = 1;
    for (const uint64_t seed : {1, 2}) {
        Duel duel(monster, ahead, seed);
        Duel::Use(duel.m_Foe, skill);
        const CharacterProperty& lan = duel.m_Lan.GetProperty();
        // Stops at the first loss, so later hits of the same skill do not count. The smaller loss
        // of both seeds is kept: 0.12 and 0.08 give 0.08.
        EXPECT_TRUE(duel.m_Fight.RunUntil([&] { return lan.GetHPRatio() < 1; }, 3)) << skill;
        least = std::min<double>(least, 1 - lan.GetHPRatio());
    }
    return least;
}

TEST(Balance, SmallFoesBiteAndLargeOnesTakeWhatTheyShow) {
    const double bite = GetCost(2001, 2001, 1.3f);
    struct Blow {
        int32_t m_Monster, m_Skill;
        float m_Ahead;
        const char* m_Name;
    };
    for (const Blow& blow : {Blow{2002, 2002, 4.8f, "ember"}, Blow{2004, 2004, 1.3f, "door"},
                             Blow{2005, 2005, 1.9f, "swoop"}, Blow{2006, 2006, 4, "star"}}) {
        const double cost = GetCost(blow.m_Monster, blow.m_Skill, blow.m_Ahead);
        EXPECT_GT(cost, bite) << blow.m_Name << ": an imp is the least of his troubles";
        EXPECT_LT(cost, 0.1) << blow.m_Name << ": there is no red floor before it";
    }
    struct Boss {
        int32_t m_Monster, m_Slam, m_Other;
        float m_Ahead;
        const char* m_Name;
    };
    for (const Boss& boss : {Boss{2101, 2101, 2102, 1.8f, "bell brute"},
                             Boss{3001, 3001, 3004, 2, "forge brute"}, Boss{3101, 3101, 3103, 2, "lion"}}) {
        // With a bite of 0.03, a slam would have to cost more than 0.06 but less than 0.25.
        const double slam = GetCost(boss.m_Monster, boss.m_Slam, boss.m_Ahead);
        EXPECT_GT(slam, 2 * bite) << boss.m_Name;
        EXPECT_LT(slam, 0.25) << boss.m_Name << ": four of them leave him standing";
        EXPECT_GT(slam, GetCost(boss.m_Monster, boss.m_Other, boss.m_Ahead)) << boss.m_Name;
    }
}

// Red floor shows exactly what will be hit: whoever has left it by a hand's breadth is safe, and who stays is
// not.
TEST(Balance, WhoLeavesTheRedFloorIsNotHit) {
    struct Blow {
        int32_t m_Monster, m_Skill;
        Vec3 m_Inside;
        std::vector<Vec3> m_Outside;  // from the striker, who looks to the right
    };
    for (const Blow& blow : {
             // Offsets in x try the reach and those in z the width: Lan is hit 2 ahead, but
             // neither 2.8 ahead nor 1.3 ahead and 1.5 aside.
             Blow{2101, 2101, {2, 0, 0}, {{2.8f, 0, 0}, {1.3f, 0, 1.5f}}},
             Blow{2101, 2102, {2, 0, 0}, {{2.5f, 0, 0}, {1.3f, 0, 2.15f}}},
             Blow{2201, 2202, {2.5f, 0, 0}, {{3.5f, 0, 0}, {2, 0, 0.55f}}},
             Blow{3001, 3001, {2.5f, 0, 0}, {{3.4f, 0, 0}, {1.7f, 0, 1.7f}}},
             Blow{3001, 3002, {2.5f, 0, 0}, {{3.1f, 0, 0}}},
             Blow{3001, 3004, {6, 0, 0}, {{9.2f, 0, 0}, {5, 0, 1}}},
             Blow{3101, 3103, {3.5f, 0, 0}, {{4.6f, 0, 0}}},
             Blow{3101, 3104, {2.5f, 0, 0}, {{3.5f, 0, 0}}},
         }) {
        // A new Duel for each place keeps an earlier hit out of the next answer. No loss within
        // 2.5 seconds is a miss.
        const auto isHit = [&](Vec3 place) {
            Duel duel(blow.m_Monster, -3);
            // Measured from where the foe stands now, after the opening 0.3 seconds; turning it
            // right puts the offsets in front of it.
            duel.m_Lan.GetObject().SetPosition(duel.m_Foe.GetPosition() + place);
            duel.m_Foe.SetCharacterDirection(CharacterDirection::Right);
            Duel::Use(duel.m_Foe, blow.m_Skill);
            return duel.m_Fight.RunUntil([&] { return duel.m_Lan.GetProperty().GetHPRatio() < 1; }, 2.5);
        };
        EXPECT_TRUE(isHit(blow.m_Inside)) << blow.m_Skill;
        for (const Vec3& place : blow.m_Outside)
            EXPECT_FALSE(isHit(place)) << blow.m_Skill << " at " << place.x << ", " << place.z;
    }
}

// When a stage ends, what is left of its steps is made up for at once.
TEST(Balance, AChargeEndsWithoutALeap) {
    Duel duel(3001, -3);
    duel.m_Foe.SetCharacterDirection(CharacterDirection::Right);
    Duel::Use(duel.m_Foe, 3004);
    float before = duel.m_Foe.GetPosition().x, longest = 0;
    for (int frame = 0; frame < 150; ++frame) {
        duel.m_Fight.Step();
        const float now = duel.m_Foe.GetPosition().x;
        // The exchange returns the old position while storing the new one: from 1.0 to 1.15 is a
        // step of 0.15. Moves to the left are negative and never raise the longest.
        longest = std::max(longest, now - std::exchange(before, now));
    }
    // The foe was placed at x = -6, so it has to come about 8 to the right.
    EXPECT_GT(before, 2) << "he has charged";
    EXPECT_LT(longest, 0.2f);
}

}  // namespace
}  // namespace game
