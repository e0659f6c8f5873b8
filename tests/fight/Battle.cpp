/*
 * Checks how a blow turns into lost life and shown numbers, and how attributes behave while buffs
 * lend or take them. Several tests send an attack through Strike, which returns the life the imp
 * has lost and leaves what was shown in m_Numbers. The tests of locks and buffs work mostly on a
 * bare CharacterProperty, without a blow.
 */
#include "base/Temporarily.h"
#include "combat/BattleManager.h"
#include "combat/SkillController.h"
#include "config/UILanguage.h"
#include "config/tables/BuffTables.h"
#include "fight/Attacks.h"
#include "hud/ShowHUDInfo.h"

namespace game {
namespace {

using Result = DamageResultType;

struct Battle : testing::Test {
    Battle() {
        BGEvent.RegistEvent(EVENT_FIGHT_SHOW_DAMAGE_VALUE, On(&Numbers::OnShow, &m_Numbers));
        m_Fight.Run(0.2);
    }

    // A blow of the fist that was reckoned before, or a real one.
    double Strike(std::optional<DamageResult> ready = {}) {
        const Ptr<Skill> skill = m_Player.GetSkills()->GetSkill(1001);
        AttackInfo attack;
        attack.Attacker = &m_Player;
        attack.Targets = {&m_Imp};
        attack.Skill = skill;
        attack.SkillStage = skill->GetSkillStageData(1);
        attack.SkillDamageInfo = new SkillDamageInfo(skill);
        attack.SkillDamageInfo->buffDamageResult = ready;
        const double life = m_Property.GetCurHP();
        // Emptied just before the event, so that the list afterwards holds this blow alone. Life
        // is compared straight after sending, without a step of the fight between.
        m_Numbers.m_All.clear();
        BGEvent.SendEvent(EVENT_FIGHT_CHARACTER_ATTACK, attack);
        return life - m_Property.GetCurHP();
    }
    static DamageResult Blow(int32_t damage) { return {damage, Result::DT_COMMON_DAMAGE}; }

    // Declared before m_Fight and so destroyed after it: the listener outlives the fight that
    // feeds it.
    struct Numbers : Live {
        void OnShow(const ShowHUDInfo& info) { m_All.push_back(info); }
        std::vector<ShowHUDInfo> m_All;
    } m_Numbers;
    Fight m_Fight;
    CharacterPlayer& m_Player = m_Fight.SpawnPlayer({0, 0, 0});
    Character& m_Imp = m_Fight.Spawn(2001, CampType::Enemy, {1, 0, 0});
    CharacterProperty& m_Property = m_Imp.GetProperty();
};

TEST_F(Battle, ShieldsTakeWhatTheyCan) {
    m_Property.HaveShield = true;
    m_Property.CurrentShield = 80;
    EXPECT_EQ(Strike(Blow(50)), 0);
    EXPECT_EQ(m_Property.CurrentShield, 30);
    ASSERT_EQ(m_Numbers.m_All.size(), 1u);
    EXPECT_TRUE(m_Numbers.m_All[0].BIsShieldAbsorb);
    EXPECT_EQ(m_Numbers.m_All[0].Content, "50");
    // The first blow left 30 of the 80. These take 30 of the 50, and the other 20 reach the life.
    EXPECT_EQ(Strike(Blow(50)), 20) << "it breaks";
    EXPECT_FALSE(m_Property.HaveShield);
    EXPECT_EQ(m_Numbers.m_All[0].Content, "20");
}

// Those that a server tells, too.
TEST_F(Battle, NumbersSayWhatHasHappened) {
    const Temporarily english(UILanguage::m_LanguageType, LanguageType::English);
    ConfigModel::BuffConfigInfo& burn = *DataConfigBuffConfigInfoList::Singleton().GetInfoById(3012);
    const Temporarily named(burn.Buff_Prefix, "BUFF_BURN");
    const std::pair<Result, const char*> cases[] = {
        {Result::DT_COMMON_DAMAGE, "40"},      {Result::DT_CRIT_DAMAGE, "Critical 40"},
        {Result::DT_BUFF_DAMAGE, "Burning40"}, {Result::DT_IMMUNE_DAMAGE, "Immune"},
        {Result::DT_UNHIT_DAMAGE, "Dodged"},   {Result::DT_Break, "Broken 40"},
        {Result::DT_Parry, "Parried 40"},      {Result::DT_HEAL_DAMAGE, "40"},
    };
    for (const auto& [type, text] : cases) {
        m_Numbers.m_All.clear();
        // The same damage goes two ways, and each must show one number with the same text. Immune
        // and dodged blows show a word without the 40.
        GameEntry::Battle->ShowDamageHUD(m_Imp, 0, type, 40, &burn, false);
        m_Imp.PushDamageHUD(static_cast<int32_t>(type), 40, false, burn.Buff_ID);
        ASSERT_EQ(m_Numbers.m_All.size(), 2u);
        for (const ShowHUDInfo& shown : m_Numbers.m_All) EXPECT_EQ(shown.Content, text);
    }
}

TEST_F(Battle, ImmunityLastsAsLongAsItsCause) {
    m_Property.ImmunityHitDamage_Buff = true;
    const DamageResult burn{40, Result::DT_BUFF_DAMAGE};
    EXPECT_EQ(Strike(burn), 0);
    EXPECT_EQ(m_Numbers.m_All.at(0).DamageType, Result::DT_IMMUNE_DAMAGE);
    EXPECT_EQ(Strike(Blow(40)), 40) << "it holds against buffs alone";
    m_Property.ImmunityHitDamage_Buff = false;
    EXPECT_EQ(Strike(burn), 40);
    m_Property.ImmunityHitDamage_Common = true;
    EXPECT_EQ(Strike(Blow(40)), 0);
    m_Property.ImmunityHitDamage_Common = false;
    m_Property.IsImmuneAllDamage = true;
    // This immunity holds against a ready result and a real blow alike. Strike empties the list
    // each time, so the last check speaks of the real blow.
    EXPECT_EQ(Strike(burn), 0);
    EXPECT_EQ(Strike(), 0);
    EXPECT_TRUE(m_Numbers.m_All.empty()) << "a blow that is nothing shows nothing";
}

TEST_F(Battle, BlowsHealWhoSucksBloodAndCountForHim) {
    CharacterProperty& own = m_Player.GetProperty();
    // Leaves room below his maximum: half of the 100 comes back and makes 1050.
    own.SetCurHP(1000);
    own.SetBatAttr(AttrType_t::BloodSuck, 0.5);
    EXPECT_EQ(Strike(Blow(100)), 100);
    EXPECT_EQ(own.GetCurHP(), 1050);
    EXPECT_EQ(m_Player.m_DamageDone.m_Body, 100);
    EXPECT_EQ(m_Player.HitDamageCount, 1);
    EXPECT_EQ(m_Player.GetComboCount(), 1);
}

// Who lies below the lock already is lifted to it by whatever heals him, but by no blow.
TEST_F(Battle, ALockHoldsLife) {
    CharacterProperty fresh;
    fresh.SetBatAttr(AttrType_t::HPMax, 100);
    fresh.IsLockHP = true;
    // A share of HPMax: 0.5 of 100 keeps life from falling below 50, so 30 is stored as 50 while
    // 70 stays 70.
    fresh.LockHPValue = 0.5f;
    for (const auto& [asked, stored] : {std::pair(30, 50), {70, 70}, {30, 50}}) {
        fresh.SetCurHP(asked);
        EXPECT_EQ(fresh.GetCurHP(), stored) << asked;
    }
    // SetBatAttr does not apply the lock, so life can start at 20, below the 50. Asking for 20 or
    // 10 then changes nothing, while 30 is a gain and lifts it to 50.
    fresh.SetBatAttr(AttrType_t::CurrentHP, 20);
    for (const int asked : {20, 10}) {
        fresh.SetCurHP(asked);
        EXPECT_EQ(fresh.GetCurHP(), 20) << asked;
    }
    fresh.SetCurHP(30);
    EXPECT_EQ(fresh.GetCurHP(), 50);
}

// A buff that adds to the life itself is spent like the rest, and does not come back with each blow.
TEST_F(Battle, TakesWhatIsLentForGood) {
    for (const AttrType_t type : {AttrType_t::CurrentHP, AttrType_t::CurrentMP, AttrType_t::Ammu_Current,
                                  AttrType_t::CurrentShield, AttrType_t::AirHitMass}) {
        CharacterProperty fresh;
        for (const AttrType_t most :
             {AttrType_t::HPMax, AttrType_t::MaxMP, AttrType_t::Ammu_Max, AttrType_t::MaxShield})
            fresh.SetBatAttr(most, 100);
        const auto left = [&] { return fresh.GetBaseBatAttr(type, true); };
        fresh.SetBatAttr(type, 100);
        // A loan may pass the maximum: 100 and 80 give 180. Values set afterwards read back as
        // they are, so the 80 is not added again.
        fresh.SetBatAttrChange(type, 80, true);
        EXPECT_EQ(left(), 180);
        for (const int next : {170, 60, 5, 0}) {
            fresh.SetBatAttr(type, next);
            EXPECT_EQ(left(), next) << static_cast<int>(type);
        }
        EXPECT_EQ(fresh.IsArmorBreaking, type == AttrType_t::CurrentShield);
        fresh.SetBatAttr(type, 60);
        fresh.SetBatAttrChange(type, -80, true);
        // 60 less the 80 that end would be -20. It stops at 0, or for life at 1, which is what the
        // comparison yields when true.
        EXPECT_EQ(left(), type == AttrType_t::CurrentHP) << "whose lent life ends lives on";
        fresh.SetBatAttr(type, 50);
        for (const float change : {-80.0f, 80.0f}) fresh.SetBatAttrChange(type, change, true);
        EXPECT_EQ(left(), 50) << "what was taken for a while comes back, and no more";
    }
}

TEST_F(Battle, GivesBackNoMoreThanABuffHasTaken) {
    for (const AttrType_t type : {AttrType_t::CurrentHP, AttrType_t::CurrentMP, AttrType_t::Ammu_Current,
                                  AttrType_t::CurrentShield}) {
        CharacterProperty fresh;
        for (const AttrType_t most :
             {AttrType_t::HPMax, AttrType_t::MaxMP, AttrType_t::Ammu_Max, AttrType_t::MaxShield})
            fresh.SetBatAttr(most, 2000);
        const auto left = [&] { return fresh.GetBaseBatAttr(type, true); };
        // After 2000 are taken from 500 nothing is left, yet changes still count: spending 100
        // more reads as 0 and 400 come back at the end, while -50 is a gain and 550 come back.
        for (const int spent : {100, -50}) {
            fresh.SetBatAttr(type, 500);
            fresh.SetBatAttrChange(type, -2000, true);
            fresh.SetBatAttr(type, left() - spent);
            EXPECT_EQ(left(), 0);
            fresh.SetBatAttrChange(type, 2000, true);
            EXPECT_EQ(left(), 500 - spent) << static_cast<int>(type);
        }

        // Two that lend: as the first ends, what is spent already is no debt.
        fresh.SetBatAttr(type, 10);
        for (int i = 0; i < 2; ++i) fresh.SetBatAttrChange(type, 80, true);
        // 10 and two loans of 80 make 170, spent down to 30. The end of one loan would leave -50;
        // kept as a debt, that would eat into the 40 set next.
        fresh.SetBatAttr(type, 30);
        fresh.SetBatAttrChange(type, -80, true);
        fresh.SetBatAttr(type, 40);
        EXPECT_EQ(left(), 40) << static_cast<int>(type);
    }
    // Life reaches 0 while a buff holds 10 of it, and the end of that buff must not revive the
    // imp.
    m_Property.SetBatAttrChange(AttrType_t::CurrentHP, -10, true);
    m_Property.SetCurHP(0);
    m_Property.SetBatAttrChange(AttrType_t::CurrentHP, 10, true);
    EXPECT_EQ(m_Property.GetCurHP(), 0) << "nor anything to the dead";
}

TEST_F(Battle, KillsOnlyOnce) {
    m_Property.SetCurHP(10);
    // A real blow, which has to take at least the 10 that are left. The second finds the imp dead:
    // it takes nothing and is not counted as a hit.
    Strike();
    EXPECT_TRUE(m_Imp.IsInState(CHARACTER_STATE::CS_DIE));
    EXPECT_EQ(Strike(), 0);
    EXPECT_EQ(m_Player.HitDamageCount, 1);
}

}  // namespace
}  // namespace game
