/*
 * Checks the damage formula by itself, with no world or fight around it. The fixture holds the
 * attributes of two fighters, a skill row, modifiers and rules; a test changes some of them and
 * calls Hit, which draws one result from their present state. The values are chosen so that chance
 * mostly drops out and results can be reckoned from 150, the damage of the plain blow against no
 * defence.
 */
#include <gtest/gtest.h>

#include "combat/DamageFormula.h"

namespace game {
namespace {

using Attr = AttrType_t;

// Two fighters of 300 attack and 100 defence, and a fist that deals half of the attack.
struct DamageTest : testing::Test {
    DamageTest() {
        for (CharacterProperty* one : {attacker.Get(), target.Get()}) {
            one->SetBatAttr(Attr::Atk, 300);
            one->SetBatAttr(Attr::Defence, 100);
        }
        stage.DAMAGE_TYPE = 1;
        stage.PCTBASE = 0.5f;
        // On this base of 1000 a target without any dodge is hit each time, and equal random
        // limits take the spread out of the damage.
        rules.m_BodyHit = rules.m_WeaponHit = rules.m_BodyCrit = rules.m_WeaponCrit = 1000;
        rules.m_LeastRandom = rules.m_MostRandom = 1;
    }

    // Without luck: critical hits are drawn only where a test asks for them.
    DamageResult Hit(DamageFormula::Blow blow, bool isCritical = false) {
        // This writes to the fixture's own stage, so it works only for a blow that refers to that
        // stage.
        stage.SKILL_CRITRATING = isCritical ? 2 : -2;
        return DamageFormula(one, other, blow, rules).Draw(random);
    }
    DamageResult Hit() { return Hit({stage, modifiers}); }

    Shared<CharacterProperty> attacker = new CharacterProperty, target = new CharacterProperty;
    // These refer to the two objects above, which must be declared first. Later changes to
    // attacker or target show in the next Hit.
    DamageFormula::Side one{*attacker}, other{*target};
    SkillStageRow stage;
    SkillModifiers modifiers;
    DamageFormula::Rules rules;
    Random random;
};

constexpr auto kCommon = DamageResultType::DT_COMMON_DAMAGE;

TEST_F(DamageTest, GrowsWithAttackAndShrinksWithDefence) {
    EXPECT_EQ(Hit().damage, 112);  // 300 * 300 * 0.5 / (300 + 100)
    EXPECT_EQ(Hit().resultType, kCommon);
    target->SetBatAttr(Attr::Defence, 0);
    EXPECT_EQ(Hit().damage, 150);
    attacker->SetBatAttr(Attr::SkillIncrease, 0.2);
    EXPECT_EQ(Hit().damage, 180);
    target->SetBatAttr(Attr::AbsDef, 1000);
    EXPECT_EQ(Hit().damage, 1);  // it never does nothing
}

TEST_F(DamageTest, AddsWhatTheCastAndTheStageGive) {
    // Built once, before the stage changes below, which the later expectations still see: a Blow
    // refers to its stage and does not copy it.
    const DamageFormula::Blow plain{stage, modifiers};
    const auto with = [&](const auto& change) {
        DamageFormula::Blow blow = plain;
        change(blow);
        return Hit(blow).damage;
    };
    target->SetBatAttr(Attr::Defence, 0);
    EXPECT_EQ(with([](auto& blow) { blow.m_HitRadio = 0.5f; }), 75);
    EXPECT_EQ(with([](auto& blow) { blow.m_Extra = 7; }), 157);
    EXPECT_EQ(with([](auto& blow) { blow.m_Vulnerability = 2; }), 300);
    EXPECT_EQ(with([](auto& blow) { blow.m_Vulnerability = 0; }), 1);
    stage.MULTI_INCREASE = 0.2f;
    // Each target after the first adds 0.2: 150 * (1 + 2 * 0.2) = 210.
    EXPECT_EQ(with([](auto& blow) { blow.m_Targets = 3; }), 210);
    stage.Skill_Charge_Damage = 0.5f;
    stage.Skill_Charge_Damage2 = "0|1";
    EXPECT_EQ(with([](auto& blow) { blow.m_ChargeCount = 1; }), 225);
    EXPECT_EQ(with([](auto& blow) { blow.m_ChargeCount = 2; }), 450);  // with the second step's own
    modifiers.AddSkillDamage(stage, {10, 1});
    // The modifier doubles the damage and adds a flat 10: 150 * 2 + 10 = 310.
    EXPECT_EQ(Hit().damage, 310);
}

TEST_F(DamageTest, WeaponsHaveAttributesOfTheirOwn) {
    target->SetBatAttr(Attr::Defence, 0);
    attacker->SetBatAttr(Attr::WeaponAttack, 100);
    attacker->SetBatAttr(Attr::W2DmgAdd, 0.5);
    // Kinds 2, 4 and 7 add the weapon's attack: (300 + 100) * 0.5 = 200, and W2DmgAdd raises only
    // kind 4, to 300. The other kinds fall to the least damage, 1.
    constexpr std::pair<int32_t, int32_t> kKinds[] = {{2, 200}, {4, 300}, {7, 200}, {3, 1}, {0, 1}, {8, 1}};
    for (const auto& [kind, damage] : kKinds) {
        stage.DAMAGE_TYPE = kind;
        EXPECT_EQ(Hit().damage, damage) << "DAMAGE_TYPE " << kind;
    }
}

TEST_F(DamageTest, CriticalHitsStayWithinTheirLimits) {
    target->SetBatAttr(Attr::Defence, 0);
    // The factor is held between 1.2 and 2.5: 0.5 gives 150 * 1.2 = 180, and 9 gives 150 * 2.5 =
    // 375.
    for (const auto& [factor, damage] : {std::pair{0.5, 180}, {2.0, 300}, {9.0, 375}}) {
        attacker->SetBatAttr(Attr::CritDam, factor);
        const DamageResult result = Hit({stage, modifiers}, true);
        EXPECT_EQ(result.resultType, DamageResultType::DT_CRIT_DAMAGE);
        EXPECT_EQ(result.damage, damage) << factor;
    }
}

TEST_F(DamageTest, MissesOnlyWhoDodges) {
    const auto countHits = [&] {
        int hits = 0;
        for (int i = 0; i < 1000; ++i) hits += Hit().resultType == kCommon;
        return hits;
    };
    EXPECT_EQ(countHits(), 1000);
    target->SetBatAttr(Attr::DodgeRating, 400);  // -400 / |1000 - 400| + 1, but at least 0.4
    EXPECT_NEAR(countHits(), 400, 50);
    target->SetBatAttr(Attr::DodgeRate, 1);
    const DamageResult missed = Hit();
    EXPECT_EQ(missed.resultType, DamageResultType::DT_UNHIT_DAMAGE);
    EXPECT_EQ(missed.damage, 0);
    // The full dodge rate still stands here, so this also shows that immunity is decided before a
    // miss.
    target->IsImmuneAllDamage = true;
    EXPECT_EQ(Hit().resultType, DamageResultType::DT_Null_DAMAGE);
}

TEST_F(DamageTest, WeighsThePowersOfPlayersAndLevels) {
    target->SetBatAttr(Attr::Defence, 0);
    one.m_IsOwner = true;
    rules.m_Attacking = 1;
    rules.m_LeastOnOthers = 0.5f;
    rules.m_MostOnOthers = 2;
    rules.m_OwnerPower = 150;
    rules.m_LevelPower = 100;
    // 150 / 100 multiplies the damage by 1.5. Below, 10 / 100 would be 0.1 but is raised to the
    // least factor, 0.5.
    EXPECT_EQ(Hit().damage, 225);
    rules.m_OwnerPower = 10;
    EXPECT_EQ(Hit().damage, 75);
    rules.m_LevelPower = 0;  // a level that asks for nothing
    EXPECT_EQ(Hit().damage, 150);

    one.m_IsPlayerKind = other.m_IsPlayerKind = true;
    rules.m_Rivals = 1;
    one.m_FightPower = 200;
    other.m_FightPower = 100;
    EXPECT_EQ(Hit().damage, 300);
    other.m_FightPower = 0;  // nobody knows it: no advantage
    EXPECT_EQ(Hit().damage, 150);
}

}  // namespace
}  // namespace game
