#include "character/CharacterProperty.h"
#include "combat/Skill.h"
#include "combat/SkillController.h"
#include "fight/Fight.h"

namespace game {
namespace {

// What the rows are worth in a fight: how much a blow takes, and whether it reaches.
struct Duel {
    Fight m_Fight;
    CharacterPlayer& m_Lan = m_Fight.SpawnPlayer({-3, 0, 0});
    Character& m_Foe;

    Duel(int32_t monster, float ahead) : m_Foe(m_Fight.Spawn(monster, CampType::Enemy, {-3 + ahead, 0, 0})) {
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

// In hundredths of his life; half as much again when it is critical.
TEST(Balance, FoesCostLanWhatTheyShall) {
    struct Blow {
        int32_t m_Monster, m_Skill;
        float m_Ahead;
        double m_Cost;
        const char* m_Name;
    };
    for (const Blow& blow :
         {Blow{2001, 2001, 1.3f, 4, "bite"}, Blow{2002, 2002, 4.8f, 5.5, "ember, with the first of its fire"},
          Blow{2004, 2004, 1.3f, 9, "door"}, Blow{2005, 2005, 1.9f, 6, "swoop"},
          Blow{2006, 2006, 4, 5, "star"}, Blow{2101, 2101, 1.8f, 14, "slam"},
          Blow{2101, 2102, 1.8f, 10, "sweep"}, Blow{2201, 2202, 1.9f, 12, "thrust"},
          Blow{3001, 3001, 2, 11, "the forge brute's slam"}, Blow{3001, 3004, 4, 7, "charge"},
          Blow{3101, 3101, 2, 21, "mallet"}, Blow{3101, 3103, 2, 8, "gong"}}) {
        Duel duel(blow.m_Monster, blow.m_Ahead);
        Duel::Use(duel.m_Foe, blow.m_Skill);
        duel.m_Fight.RunUntil([&] { return Duel::GetLife(duel.m_Lan) < 2900; }, 3);
        const double cost = 100 - Duel::GetLife(duel.m_Lan) / 29;
        EXPECT_NEAR(cost > blow.m_Cost * 1.25 ? cost / 1.5 : cost, blow.m_Cost, 1) << blow.m_Name;
    }
}

}  // namespace
}  // namespace game
