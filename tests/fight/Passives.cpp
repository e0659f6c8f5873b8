/*
 * Checks passive skills by playing them out in a small fight between a hero and an imp. A test
 * usually teaches the hero a passive, sends an attack event or a trigger by hand, lets the fight
 * run for some seconds and then looks at life, buffs, attributes and states. Later tests turn to
 * the set of passives itself: where each came from, what happens when one is removed or set off
 * again while it acts, and how changes to skills are applied and undone. All of them share one
 * log, which has to be empty when a test ends.
 */
#include "buff/passive/PassiveSkill.h"
#include "combat/SkillController.h"
#include "common/GameEvent.h"
#include "config/tables/BuffTables.h"
#include "effect/CombatEffects.h"
#include "fight/Attacks.h"
#include "hud/ShowHUDInfo.h"

namespace game {
namespace {

using State = CHARACTER_STATE;
using Trigger = PassiveSkillTriggerType;

// Built afresh for each test. The members below come up in the order they are declared, and the
// constructor body runs after them, when both fighters already stand.
struct Passives : testing::Test {
    Passives() {
        // Drops what was logged while the members were built, so that the check in the destructor
        // judges the test alone.
        TakeLog();
        // So much life lets the imp outlast long series of blows, such as the hundred in the first
        // test, without dying halfway.
        imp.GetProperty().SetBatAttr(AttrType_t::HPMax, 100000);
        imp.GetProperty().SetCurHP(100000);
    }
    // A test that provokes a message on purpose has to take it with TakeLog itself, or it fails
    // here.
    ~Passives() override { EXPECT_EQ(TakeLog(), ""); }

    Fight fight;
    // The comma runs InitData for its effect and yields true. As a member it gets its place in the
    // order: after the fight exists and before anyone is spawned. Passives do not begin outside of
    // a level, as a later test shows with InitData(0).
    const bool isInLevel = (GameEntry::SceneData->InitData(1001), true);
    Character& hero = fight.SpawnPlayer({0, 0, 0});
    Character& imp = fight.Spawn(2001, CampType::Enemy, {1, 0, 0});

    static PassiveSkillManager& Of(Character& fighter) {
        return *fighter.GetSkills()->GetPassiveSkillManager();
    }
    static bool Has(Character& fighter, int32_t buff) { return fighter.GetBuffs().IsHaveBuff(buff); }
    // The fighter is named as giver and as bearer alike. Where it matters who gave the buff, the
    // tests call AddBuff themselves.
    static void Give(Character& fighter, int32_t buff) {
        fighter.GetBuffs().AddBuff(buff, fighter.GetCharacterData(), fighter.GetCharacterData());
    }
    static double Get(Character& fighter, AttrType_t type) {
        return fighter.GetProperty().GetBaseBatAttr(type, true);
    }
    static double Life(Character& fighter) { return fighter.GetProperty().GetCurHP(); }
    // The share is a fraction of the greatest life: 0.29 leaves 29 of each 100 points.
    static void SetLife(Character& fighter, double share) {
        fighter.GetProperty().SetCurHP(fighter.GetProperty().GetMaxHP() * share);
    }
    // Skills learnt one by one gather under the Common source. A refusal fails the test but does
    // not stop it.
    void Learn(int32_t skill, int32_t level = 1) {
        EXPECT_TRUE(Of(hero).AddPassiveSkill(skill, level, PassiveSkillType::Common)) << skill;
    }

    // Builds by hand what an attack event carries, for the first stage of the skill. The striker
    // must have that skill, since it is dereferenced at once.
    static AttackInfo MakeBlow(Character& striker, Character& victim, int32_t skill) {
        AttackInfo blow;
        blow.Attacker = &striker;
        blow.Skill = striker.GetSkills()->GetSkill(skill);
        blow.SkillStage = blow.Skill->GetSkillStageData(1);
        blow.SkillDamageInfo = new SkillDamageInfo(blow.Skill.Get());
        blow.Targets = {&victim};
        return blow;
    }
    // How much life it takes.
    static double Strike(Character& striker, Character& victim, int32_t skill) {
        // Nothing but the event is sent, so the striker plays no skill and stays in the state he
        // was in. The life is read back directly after the event, so only what the blow does at
        // once is counted, not later burning.
        const double before = Life(victim);
        BGEvent.SendEvent(EVENT_FIGHT_CHARACTER_ATTACK, MakeBlow(striker, victim, skill));
        return before - Life(victim);
    }
    // As if a blow had been critical.
    static void Tell(Trigger trigger, Character& to, Character& striker, Character& victim, int32_t skill) {
        // Takes no life by itself, as no attack event is sent. The passive is given the opponent
        // of whoever is told: for the striker that is the victim, for the victim it is the
        // striker.
        const AttackInfo blow = MakeBlow(striker, victim, skill);
        Of(to).TriggerPassiveSkill(trigger, blow.SkillDamageInfo.Get(), &to == &striker ? &victim : &striker,
                                   blow);
    }
};

// ---- Lan's own ----

TEST_F(Passives, EmberFistsSetAlightNowAndThen) {
    Learn(1201, 2);
    int fires = 0;
    // A hundred blows 0.2 seconds apart last 20 seconds. After each fire come 3 seconds of waiting
    // and then some three blows until the next lucky one, which makes between five and six fires,
    // inside the allowed 3 to 7.
    for (int i = 0; i < 100; ++i) {
        Strike(hero, imp, 1001);
        fires += Has(imp, 3012);
        // Put out after each blow, so that the next look counts a new fire and not the old one
        // again.
        imp.GetBuffs().RemoveBuff(3012);
        fight.Run(0.2);
    }
    EXPECT_NEAR(fires, 5, 2) << "three blows of ten, and a wait of three seconds";
}

TEST_F(Passives, AShellComesOnlyNearTheEnd) {
    Learn(1202);
    Strike(imp, hero, 2001);
    EXPECT_FALSE(Has(hero, 4011));
    // The same blow as before, now at 29 percent of his life, so it is the life left and not the
    // blow that decides.
    SetLife(hero, 0.29);
    Strike(imp, hero, 2001);
    EXPECT_TRUE(Has(hero, 4011));
}

TEST_F(Passives, StarBlastHasAStepMoreWhileItIsKnown) {
    // Asks the modifiers anew at each call, for stage 1 of skill 1002. A removed passive has to
    // take its step back with it.
    const auto steps = [&] { return hero.GetModifiers().GetSkillChargeChange({1002, 1}).MaxChargeCount; };
    Learn(1203);
    EXPECT_EQ(steps(), 1);
    Of(hero).RemoveSkill(1203);
    EXPECT_EQ(steps(), 0);
}

TEST_F(Passives, ABlowThrowsUpWhomItOnlyPushedBefore) {
    // Set straight on the modifiers, so no passive is needed; the blow that follows has to look
    // the change up.
    Of(hero).m_Modifiers.SetSkillHitAirborne({1001, 1}, 2);
    Strike(hero, imp, 1001);
    EXPECT_TRUE(imp.IsInState(State::CS_KNOCKFLY));
}

TEST_F(Passives, SparksLeapWithoutBreakingOffTheBlow) {
    Character& other = fight.Spawn(2001, CampType::Enemy, {2, 0, 0});
    Learn(1204);
    Press(-1);
    fight.Run(0.1);
    // Stops the test if the hero is not in his skill by now, for then the last check would prove
    // nothing about breaking off.
    ASSERT_TRUE(hero.IsInState(State::CS_SKILL));
    const double before = Life(other);
    // The critical blow is told of the imp, but the life is measured on the other enemy, who can
    // lose it only by the leap.
    Tell(Trigger::PassiveSkillTriggerType_Cri, hero, hero, imp, 1001);
    fight.Run(0.1);
    EXPECT_LT(Life(other), before);
    EXPECT_TRUE(hero.IsInState(State::CS_SKILL));
}

TEST_F(Passives, ADeadlyBlowLeavesHimStandingOnce) {
    Learn(1205);
    hero.GetProperty().SetCurHP(1);
    Strike(imp, hero, 2001);
    EXPECT_FALSE(hero.IsInState(State::CS_DIE));
    EXPECT_TRUE(Has(hero, 6051));
    // Long enough for the healing, and yet the second deadly blow afterwards kills him: the rescue
    // has not come back within these 8 seconds.
    fight.Run(8);
    EXPECT_GT(Life(hero), 300) << "and then some of his life comes back";
    hero.GetProperty().SetCurHP(1);
    Strike(imp, hero, 2001);
    EXPECT_TRUE(hero.IsInState(State::CS_DIE));
}

// Three equal blows meet a hero with 1 life: the first is taken by the shell, the second does no
// damage, and the third would kill. Only the third may use up the rescue, so it must be judged by
// the damage that really gets through.
TEST_F(Passives, ASecondWindWaitsForTheBlowThatWouldFellHim) {
    Learn(1205);
    hero.GetProperty().SetCurHP(1);
    Give(hero, 4011);
    Strike(imp, hero, 2001);
    EXPECT_FALSE(Has(hero, 6051)) << "the shell has taken it";
    hero.GetBuffs().RemoveBuff(4011);
    hero.GetProperty().ImmunityHitDamage_Common = true;
    Strike(imp, hero, 2001);
    EXPECT_FALSE(Has(hero, 6051)) << "it does nothing";
    hero.GetProperty().ImmunityHitDamage_Common = false;
    Strike(imp, hero, 2001);
    EXPECT_TRUE(Has(hero, 6051));
}

TEST_F(Passives, WhomNothingHurtsNoWeaponHurts) {
    // Shows first that the weapon does hurt this imp; without that the zeros below would mean
    // nothing.
    ASSERT_GT(Strike(hero, imp, 1102), 0);
    Give(imp, 6029);
    for (const int32_t skill : {1001, 1101, 1102}) EXPECT_EQ(Strike(hero, imp, skill), 0) << skill;
}

TEST_F(Passives, AShockShowsNoNumberWhereNothingHurts) {
    // Counts the damage numbers sent to the screen that are marked as damage of a buff, and
    // ignores those of the blows themselves.
    struct Numbers final : Live {
        int m_Shocks = 0;
        Numbers() { BGEvent.RegistListen(EVENT_FIGHT_SHOW_DAMAGE_VALUE, On(&Numbers::OnNumber, this)); }
        void OnNumber(const ShowHUDInfo& number) {
            m_Shocks += number.DamageType == DamageResultType::DT_BUFF_DAMAGE;
        }
    } const numbers;
    // This buff is handed the blow that brought it as well, and names the hero as its giver.
    imp.GetBuffs().AddBuff(3031, hero.GetCharacterData(), imp.GetCharacterData(), MakeBlow(hero, imp, 1001));
    Strike(hero, imp, 1001);
    EXPECT_EQ(numbers.m_Shocks, 1);
    Give(imp, 6029);
    EXPECT_EQ(Strike(hero, imp, 1001), 0);
    // Still the one shock from before: when no life is lost, no number may be shown either, not
    // even a zero.
    EXPECT_EQ(numbers.m_Shocks, 1);
}

// Else it would burn for ever: each beat counts as a blow of the weapon that has set it alight.
TEST_F(Passives, AWeaponsFireGoesOut) {
    Learn(1315);
    Strike(hero, imp, 1101);
    EXPECT_TRUE(Has(imp, 3012));
    // A fire that renewed itself with its own beats would still burn when the 5 seconds are over.
    EXPECT_TRUE(fight.RunUntil([&] { return !Has(imp, 3012); }, 5));
}

// A cure is no blow: nobody burns or is shocked by it.
TEST_F(Passives, TreatmentsSetNothingOff) {
    Learn(1201, 2);
    imp.GetBuffs().AddBuff(3031, hero.GetCharacterData(), imp.GetCharacterData(), MakeBlow(hero, imp, 1001));
    const double life = Life(imp);
    // Turns the first stage of skill 1001 into a treatment, while the passive and the shock that
    // wait for blows stay in place.
    Of(hero).m_Modifiers.SetSkillDamageType({1001, 1}, 3);
    // With three chances in ten, thirty real blows would miss setting him alight only about twice
    // in 100000 runs, so an absent fire is no luck.
    for (int i = 0; i < 30; ++i) Strike(hero, imp, 1001);
    EXPECT_EQ(Life(imp), life);
    EXPECT_FALSE(Has(imp, 3012));
    Of(hero).m_Modifiers.RemoveSkillDamageType({1001, 1});
}

// A saving makes a shot cheaper, but its whole price has to be there.
TEST_F(Passives, CheaperWeaponsStillNeedTheirPrice) {
    const Ptr<Skill> cannon = hero.GetSkills()->GetSkill(1102);
    CharacterProperty& property = hero.GetProperty();
    // Fills up to 20 before each shot, so that the result is the price of that one shot: 20
    // without savings, 10 with the first and 5 with both.
    const auto pay = [&] {
        property.SetCurAmmu(20);
        hero.OnSkillAniCallback(1102, 1, new SkillDamageInfo(cannon));
        return 20 - property.GetCurAmmu();
    };
    EXPECT_EQ(pay(), 20);
    Learn(1702);
    EXPECT_EQ(pay(), 10);
    Learn(1608);
    EXPECT_EQ(pay(), 5);
    // One short of the full 20. The shot would now cost 5, but it is still refused.
    property.SetCurAmmu(19);
    EXPECT_FALSE(hero.GetSkills()->GetBulletIsCanFire(cannon));
}

// ---- of things and foes ----

TEST_F(Passives, AKegBurstsWhenItsFuseHasBurntDown) {
    // Held by a Ref because the runner may be gone after the burst; the last check therefore asks
    // for null before it asks for the state.
    const Ref<Character> runner = &fight.Spawn(2003, CampType::Enemy, {0.5f, 0, 0});
    const double heros = Life(hero), imps = Life(imp);
    Give(*runner, 8011);
    // Brackets the fuse: nothing has happened after 0.8 seconds, and by 1.2 seconds it has burst.
    // The burst hurts the imp of the runner's own camp as well as the hero.
    fight.Run(0.8);
    EXPECT_EQ(Life(imp), imps);
    fight.Run(0.4);
    EXPECT_LT(Life(imp), imps);
    EXPECT_LT(Life(hero), heros);
    EXPECT_TRUE(!runner || runner->IsInState(State::CS_DIE));
}

TEST_F(Passives, PotsBurnWhoeverTouchesThem) {
    Character& pot = fight.Spawn(2007, CampType::Enemy, {-3, 0, 0});
    Character& friendOfIts = fight.Spawn(2001, CampType::Enemy, {-6, 0, 0});
    fight.Run(0.5);
    EXPECT_FALSE(Has(hero, 3011));
    // Put right onto the pot, a fighter of the pot's own camp does not catch fire; the hero on the
    // same spot does.
    friendOfIts.GetObject().SetPosition(pot.GetPosition());
    fight.Run(0.2);
    EXPECT_FALSE(Has(friendOfIts, 3011));
    const double before = Life(hero);
    hero.GetObject().SetPosition(pot.GetPosition());
    EXPECT_TRUE(fight.RunUntil([&] { return Has(hero, 3011); }, 1));
    EXPECT_LT(Life(hero), before);
}

TEST_F(Passives, ACartRamsWhoeverIsBeforeIt) {
    Learn(1401);
    const double before = Life(imp);
    // The last number tells the kind of contact: 1 when they meet, 2 when they part. Only a
    // meeting while he drives may hurt.
    Of(hero).TriggerPassiveSkill(Trigger::PassiveSkillTriggerType_Collider, nullptr, &imp, 1);
    EXPECT_EQ(Life(imp), before) << "he is on foot";
    fight.Run(0.3);
    hero.IsInVehicle = true;
    hero.GetAI().SendStateMessage(State::CS_DriveVehicle);
    ASSERT_TRUE(hero.IsInState(State::CS_DriveVehicle));
    Of(hero).TriggerPassiveSkill(Trigger::PassiveSkillTriggerType_Collider, nullptr, &imp, 2);
    EXPECT_EQ(Life(imp), before) << "he only goes away";
    Of(hero).TriggerPassiveSkill(Trigger::PassiveSkillTriggerType_Collider, nullptr, &imp, 1);
    EXPECT_LT(Life(imp), before);
}

TEST_F(Passives, ATwinGuardsTheOtherOnlyWhileHeLives) {
    Character& one = fight.Spawn(2612, CampType::Enemy, {-4, 0, 0});
    Character& other = fight.Spawn(2612, CampType::Enemy, {-5, 0, 0});
    ASSERT_TRUE(fight.RunUntil([&] { return Has(one, 6029) && Has(other, 6029); }, 1));
    other.GetProperty().SetCurHP(0);
    // Life is set to 0 without a blow, so his death has to be judged by hand before the other can
    // lose his guard.
    other.JudgeIsDie();
    fight.Run(0.7);
    EXPECT_FALSE(Has(one, 6029));
}

// ---- of the training court ----

TEST_F(Passives, AnswerWhatHappensToHim) {
    // Emptied at the start so that the last check can see it filled. Skill 1301 answers the Die
    // trigger, as tests further down use it, and it must be learnt before he dies.
    hero.GetProperty().SetCurMP(0);
    Learn(1301);
    Learn(1305);
    Strike(imp, hero, 2001);
    EXPECT_FALSE(Has(imp, 5032));
    Give(hero, 1012);  // something good is on him
    Strike(imp, hero, 2001);
    EXPECT_TRUE(Has(imp, 5032));

    Learn(1314);
    // The hero is told as the victim here, so the passive gets the imp as its target.
    Tell(Trigger::PassiveSkillTriggerType_BeCrit, hero, imp, hero, 2001);
    EXPECT_TRUE(Has(hero, 4011));

    Learn(1311);
    const auto dodge = [&] { hero.TriggerPassiveSkill(Trigger::PassiveSkillTriggerType_Dodge, &hero); };
    dodge();
    EXPECT_FALSE(Has(hero, 2021));
    // The same dodge brings the buff only after his ammunition has been set to 10.
    hero.GetProperty().SetCurAmmu(10);
    dodge();
    EXPECT_TRUE(Has(hero, 2021));

    EXPECT_LT(hero.GetProperty().GetMPRatio(), 0.9f);
    hero.GetBuffs().RemoveBuff(4011);
    hero.GetProperty().SetCurHP(0);
    hero.JudgeIsDie();
    EXPECT_FLOAT_EQ(hero.GetProperty().GetMPRatio(), 1);
}

TEST_F(Passives, BringHisSkillsBackSoonerWithEachRoll) {
    Learn(1612);
    Skill& star = *hero.GetSkills()->GetSkill(1002);
    // Starts the wait of the skill, so that there is something to shorten.
    star.ResetCastSkillMarkTime();
    for (const int rolls : {1, 2}) {
        hero.Dodge({1, 0, 0});
        fight.Run(1.05);
        // Each roll brings it 2.55 seconds nearer: 1.05 pass by the clock and the passive takes
        // off 1.5 more. After two rolls that is 5.1.
        EXPECT_NEAR(star.GetSkillCDTime(), star.GetSkillCD() - 2.55 * rolls, 0.1) << rolls;
    }
}

TEST_F(Passives, AddToHisBlows) {
    Learn(1303);
    Strike(hero, imp, 1001);
    EXPECT_FALSE(Has(imp, 3021)) << "he stands idle";
    // Strike left him idle; this makes him act for real, and then the same passive adds its buff.
    Press(-1);
    EXPECT_TRUE(fight.RunUntil([&] { return Has(imp, 3021); }, 1));
    // Taken away again so that it has no part in the checks that follow.
    Of(hero).RemoveSkill(1303);

    Learn(1304);
    Tell(Trigger::PassiveSkillTriggerType_Cri, hero, hero, imp, 1001);
    EXPECT_FALSE(Has(imp, 5041));
    Strike(hero, imp, 1004);
    // The critical blow before found the imp on the ground and did nothing. The next one must meet
    // him in the air, so the test waits for that state.
    ASSERT_TRUE(fight.RunUntil([&] { return imp.IsInState(State::CS_KNOCKFLY); }, 1));
    Tell(Trigger::PassiveSkillTriggerType_Cri, hero, hero, imp, 1001);
    EXPECT_TRUE(Has(imp, 5041));
    fight.Run(4);

    Learn(1315);
    Strike(hero, imp, 1001);
    EXPECT_FALSE(Has(imp, 3012));
    Strike(hero, imp, 1101);
    EXPECT_TRUE(Has(imp, 3012)) << "with the sword";

    hero.GetProperty().SetBatAttr(AttrType_t::CritDam, 1);
    const double plain = Strike(hero, imp, 1001);
    Learn(1312);
    // Both blows must lie between 1.25 and 1.75 of a plain one. Were the extra damage left
    // standing and added again, the second would come to about 2.
    for (const char* blow : {"one", "and the next"})
        EXPECT_NEAR(Strike(hero, imp, 1001) / plain, 1.5, 0.25) << blow;
    const auto expectPlain = [&] {
        EXPECT_EQ(hero.GetModifiers().GetSkillDamageChange().damageRadio, 0) << "only that one blow";
    };
    expectPlain();
    // Also when his victim goes in the midst of it.
    struct Hider final : Live {
        // Hides the imp as soon as any buff is added, which happens in the midst of the hero's
        // blow: the imp's passive answers it by putting buff 5032 on the hero.
        Character& m_Victim;
        explicit Hider(Character& victim) : m_Victim(victim) {
            BGEvent.RegistListen(EVENT_FIGHT_BUFF_ADD, On(&Hider::OnBuff, this));
        }
        void OnBuff() { GameEntry::Character->HideCharacter(m_Victim.GetCharacterData()->CharacterID); }
    };
    fight.Run(0.6);
    Of(imp).AddPassiveSkill(1305, 1, PassiveSkillType::Common);
    Give(imp, 1012);
    // Made after Give, because that adds a buff too and would have hidden the imp before the blow.
    const Hider hider(imp);
    // Sent directly and not through Strike, which would read the life of a victim who has been
    // hidden meanwhile.
    BGEvent.SendEvent(EVENT_FIGHT_CHARACTER_ATTACK, MakeBlow(hero, imp, 1001));
    EXPECT_TRUE(Has(hero, 5032));
    EXPECT_FALSE(imp.IsAvailable());
    // The extra damage has to be taken back even though the victim went away before the blow was
    // finished.
    expectPlain();
}

TEST_F(Passives, AreAsManyAsScriptsLeave) {
    Learn(1205);
    // Of dereferences the manager it is given, so after a null there must still be one, only
    // without the skills learnt before. Blows go on working with it.
    hero.GetSkills()->SetPassiveSkillManager(nullptr);
    EXPECT_FALSE(Of(hero).GetSkill(1205));
    EXPECT_GT(Strike(hero, imp, 1001), 0);
}

TEST_F(Passives, ShortenWhatHisSkillsWait) {
    Learn(1302);
    const Ptr<Skill> launcher = hero.GetSkills()->GetSkill(1004), dash = hero.GetSkills()->GetSkill(1003);
    launcher->ResetCastSkillMarkTime();
    const float before = launcher->GetCurSkillCD();
    // An ordinary blow shortens nothing, while the dash takes a whole second off. No time runs
    // between the readings, so the clock has no share in the difference.
    hero.GetSkills()->GetSkill(1001)->CastASkill();
    EXPECT_EQ(launcher->GetCurSkillCD(), before);
    dash->CastASkill();
    EXPECT_NEAR(launcher->GetCurSkillCD(), before - 1, 0.01);
}

TEST_F(Passives, GiveAttackAndLevelsAndTakeThemBack) {
    const double attack = Get(hero, AttrType_t::Atk);
    const Ptr<Skill> blows = hero.GetSkills()->GetSkill(1001);
    const int32_t level = blows->GetSkillLevel();
    // Three rounds, so that anything left behind by a removal would add up and show.
    for (int i = 0; i < 3; ++i) {
        Learn(1306);
        EXPECT_EQ(Get(hero, AttrType_t::Atk), attack + 60);
        EXPECT_EQ(blows->GetSkillLevel(), level + 5);
        Of(hero).RemoveSkill(1306);
        EXPECT_EQ(Get(hero, AttrType_t::Atk), attack);
        EXPECT_EQ(blows->GetSkillLevel(), level);
    }
    // Learn still expects the skill to be accepted; only its effect stays away.
    GameEntry::SceneData->InitData(0);
    Learn(1306);
    EXPECT_EQ(Get(hero, AttrType_t::Atk), attack) << "nothing begins outside of a level";
}

TEST_F(Passives, GrowStrongerWithEachTenthOfLifeThatIsGone) {
    const double attack = Get(hero, AttrType_t::Atk);
    Learn(1310);
    SetLife(hero, 0.7);
    fight.Run(1.2);
    EXPECT_EQ(Get(hero, AttrType_t::Atk), attack) << "one enemy is not enough";
    for (const float x : {-1.0f, -1.5f}) fight.Spawn(2007, CampType::Enemy, {x, 0, 0});
    // With three enemies near, each full tenth of missing life gives 30 attack: at 0.45 more than
    // five tenths are gone, which makes 5 steps and 150. The order jumps up and down to show that
    // the bonus is worked out anew and does not pile up.
    for (const auto& [life, steps] : {std::pair{0.7, 3}, {0.8, 2}, {0.45, 5}, {1.0, 0}, {0.9, 1}}) {
        SetLife(hero, life);
        // Keeps the enemies around him from changing the life just set while the passive has time
        // to look again.
        hero.GetProperty().IsImmuneAllDamage = true;
        fight.Run(1.2);
        EXPECT_EQ(Get(hero, AttrType_t::Atk), attack + 30 * steps) << life;
    }
    Of(hero).RemoveAllSkillBySkillType(PassiveSkillType::Common);
    EXPECT_EQ(Get(hero, AttrType_t::Atk), attack);
}

// It needs one of its two conditions: many around him, or little life of his own.
TEST_F(Passives, WantOneOfTheirEitherConditions) {
    Learn(1310);
    const double attack = Get(hero, AttrType_t::Atk);
    const auto attackAt = [&](double life) {
        SetLife(hero, life);
        hero.GetProperty().IsImmuneAllDamage = true;
        fight.Run(1.2);
        return Get(hero, AttrType_t::Atk);
    };
    // Half his life and one enemy near satisfy neither condition; a fifth of his life is little
    // enough by itself.
    EXPECT_EQ(attackAt(0.5), attack) << "neither holds";
    EXPECT_GT(attackAt(0.2), attack);
}

// ---- the set of them ----

TEST_F(Passives, ComeAndGoBySkillAndSource) {
    using Type = PassiveSkillType;
    PassiveSkillManager& passives = Of(hero);
    const std::vector<SkillData> one{{1202, 1}}, other{{1205, 1}};
    passives.AddPassiveSkill(one, Type::Weapon);
    passives.AddPassiveSkill(other, Type::Weapon);
    EXPECT_TRUE(passives.GetSkill(1202) && passives.GetSkill(1205)) << "those of weapons gather";
    passives.AddPassiveSkill(one, Type::Common);
    passives.AddPassiveSkill(other, Type::Common);
    // The second list for Common has replaced the first, unlike the lists for weapons. So 1202 was
    // held by the weapons alone and goes with them, while 1205 is still held by Common.
    passives.RemoveAllSkillBySkillType(Type::Weapon);
    EXPECT_FALSE(passives.GetSkill(1202));
    EXPECT_TRUE(passives.GetSkill(1205));
    // Neither zero, nor the number of an active skill, nor an unknown number is taken.
    for (const int32_t no : {0, 1001, 987654})
        EXPECT_FALSE(passives.AddPassiveSkill(no, 1, Type::Common)) << no;

    Learn(1201);
    // Kept to compare the object itself: the passive must be the same one afterwards, not one made
    // anew when the buff went.
    const Ptr<PassiveSkill> own = passives.GetSkill(1201);
    Give(hero, 1021);
    EXPECT_TRUE(Has(hero, 1021));
    hero.GetBuffs().RemoveBuff(1021);
    EXPECT_EQ(passives.GetSkill(1201), own) << "only what the buff has lent goes with it";
}

// A buff lends one; it goes while it acts, and what it did not come to stays undone.
TEST_F(Passives, MayRemoveThemselvesWhileTheyAct) {
    Learn(1305);
    // Given before the remover listens, as this buff would otherwise remove the skill before the
    // blow.
    Give(hero, 1012);
    struct Remover final : Live {
        PassiveSkillManager& m_Passives;
        explicit Remover(PassiveSkillManager& passives) : m_Passives(passives) {
            BGEvent.RegistListen(EVENT_FIGHT_BUFF_ADD, On(&Remover::OnBuff, this));
        }
        void OnBuff() { m_Passives.RemoveSkill(1305); }
    } const remover(Of(hero));
    // The passive puts its buff on the imp, and that event removes the passive while it is still
    // at work. The buff arrives all the same.
    Strike(imp, hero, 2001);
    EXPECT_TRUE(Has(imp, 5032));
    EXPECT_FALSE(Of(hero).GetSkill(1305));
}

TEST_F(Passives, EndWhereTheySetThemselvesOffAgain) {
    // Makes a ring: each added buff sets off the Die trigger, whose passive adds a buff again.
    struct Echo final : Live {
        Character& m_Owner;
        int m_Count = 0;
        explicit Echo(Character& owner) : m_Owner(owner) {
            BGEvent.RegistListen(EVENT_FIGHT_BUFF_ADD, On(&Echo::OnBuff, this));
        }
        void OnBuff() {
            ++m_Count;
            m_Owner.TriggerPassiveSkill(Trigger::PassiveSkillTriggerType_Die, nullptr);
        }
    } echo(hero);
    Learn(1301);
    // The first call counts 1, the buff it leads to counts 2, and there the passive is still
    // waiting, so the ring stops.
    echo.OnBuff();
    EXPECT_EQ(echo.m_Count, 2) << "it waits half a second";
    fight.Run(0.6);
    // Takes away the whole wait of half a second. Now nothing but a bound on the nesting can end
    // the ring, and that leaves a message in the log.
    Of(hero).m_Modifiers.AddCD(1301, -0.5f);
    echo.OnBuff();
    EXPECT_LT(echo.m_Count, 20);
    EXPECT_NE(TakeLog(), "");
}

// Each who is hurt hurts all the others.
TEST_F(Passives, EndWhereManySetEachOtherOff) {
    // Each added buff sets off every fighter in the list, so the number of calls multiplies
    // instead of growing by one at a time.
    struct Bursts final : Live {
        std::vector<Ref<Character>> m_All;
        int m_Count = 0;
        Bursts() { BGEvent.RegistListen(EVENT_FIGHT_BUFF_ADD, On(&Bursts::OnBuff, this)); }
        void OnBuff(Ptr<Character>) {
            ++m_Count;
            for (const Ref<Character>& one : m_All)
                one->TriggerPassiveSkill(Trigger::PassiveSkillTriggerType_Die, nullptr);
        }
    } bursts;
    for (int i = 0; i < 7; ++i) {
        Character& one = fight.Spawn(2001, CampType::Enemy, {static_cast<float>(i), 0, 1});
        Of(one).AddPassiveSkill(1301, 1, PassiveSkillType::Common);
        // Without their wait all seven can answer every time. Three rounds deep that would be 343
        // answers, four deep 2401, so a bound on depth alone would not keep the total within the
        // 1000 checked below.
        Of(one).m_Modifiers.AddCD(1301, -0.5f);
        bursts.m_All.push_back(&one);
    }
    bursts.m_All[0]->TriggerPassiveSkill(Trigger::PassiveSkillTriggerType_Die, nullptr);
    EXPECT_GT(bursts.m_Count, 100);
    EXPECT_LE(bursts.m_Count, 1000);
    EXPECT_NE(TakeLog(), "");
}

TEST_F(Passives, KeepWhatTheyDoAtALevelThatThereIsNot) {
    const double attack = Get(hero, AttrType_t::Atk);
    Learn(1306);
    // Level 9 is reported as set, but since there is no such level the 60 attack of the old one
    // have to stay.
    Of(hero).GetSkill(1306)->SetSkillLevel(9);
    EXPECT_EQ(Of(hero).GetSkill(1306)->GetSkillLevel(), 9);
    EXPECT_EQ(Get(hero, AttrType_t::Atk), attack + 60);
}

// ---- changes of skills ----

TEST_F(Passives, ChangeSkillsAndChangeThemBack) {
    using M = SkillModifiers;
    const M::Stage kStage(1001, 2);
    const auto& row = *hero.GetSkills()->GetSkill(1001)->GetSkillStageData(2);
    const auto& shot = *hero.GetSkills()->GetSkill(1002)->GetSkillStageData(2);
    // Each case holds the text of a change, the value expected while it stands, and a way to read
    // it. The text starts with the kind of change, then the skill with its stages after a bar,
    // several joined by an ampersand. As values are numbers, paths and sounds are compared by
    // their length.
    const struct {
        const char* m_Params;
        double m_Value;
        std::function<double(const M&)> m_Get;
    } cases[] = {
        {"1;1001;0;-2;0;0", -2, [](const M& m) { return m.GetCDChange(1001); }},
        {"2;1001;3;4;0;0", 43,
         [](const M& m) {
             // Packs two distances into one number: 4 times ten and 3 make 43, so swapped fields
             // would be noticed as 34.
             const SkillRange range = m.GetSkillRangeChange(1001);
             return range.m_CastDis_Z * 10 + range.m_CastDis_X;
         }},
        {"3;1001|1&2;-1;1|2|3|4;0;0", 4,
         [&](const M& m) { return m.GetSkillStageRangeChange(kStage).m_Form4; }},
        {"3;1001|2;3;1|2|3|4;0;0", 4,
         [&](const M& m) { return m.GetSkillStageRangeChange(kStage).m_AreaType + 1; }},
        {"4;1001|2;Fx;0;0;0", 2,
         [&](const M& m) { return m.GetSkillStageEffectChange(kStage).m_EffectPath.size(); }},
        {"5;1001|2;Fx;0;0;0", 2,
         [&](const M& m) { return m.GetSkillStageEffectChange(kStage).m_BeHitEffectPath.size(); }},
        {"6;1001|2;108;0;0;0", 3,
         [&](const M& m) { return m.GetSkillStageSoundChange(kStage).m_SoundId.size(); }},
        {"7;1001|2;3011;1|0.5;0;0", 0.5,
         [&](const M& m) {
             // Gives 0 unless there is exactly one buff with the right number, so count, number
             // and chance are checked together.
             const auto buffs = m.GetSkillStageBuffChange(kStage);
             return buffs.size() == 1 && buffs[0].buffId == 3011 ? buffs[0].m_prob : 0;
         }},
        {"8;1001|1&2;10;1;0;0", 11,
         [&](const M& m) {
             // Adds the 10 of stage 2 to the 1 of stage 1, so 11 comes out only if the change has
             // reached both stages.
             return m.GetSkillDamageChange(kStage).damage + m.GetSkillDamageChange({1001, 1}).damageRadio;
         }},
        {"9;1001|2;0.5;0;0;0", 0.5, [&](const M& m) { return m.GetSkillCriChange(kStage); }},
        {"10;1001|2;0.5;0;0;0", 0.5, [&](const M& m) { return m.GetSkillCriDamageChange(kStage); }},
        {"11;1001|2;0.5;0;0;0", 0.5, [&](const M& m) { return m.GetSkillChargeSpeedChange(kStage); }},
        {"12;1001|2;7;0;0;0", 7, [&](const M& m) { return m.GetProjectileID(row); }},
        {"12;1002|2;0;0;0;0", 0, [&](const M& m) { return m.GetProjectileID(shot); }},
        {"13;1001|2;1;2;0;0", 2, [&](const M& m) { return m.GetSkillAmmuCostReduceChange(kStage).m_Reduce; }},
        {"14;1001|2;1;2;3;4", 4, [&](const M& m) { return m.GetSkillChargeChange(kStage).ChargeArea; }},
        {"15;1001|2;3;0;0;0", 3, [&](const M& m) { return m.GetSkillDamageNumberLimitChange(kStage); }},
        {"16;1001|2;9;0;0;0", 9, [&](const M& m) { return m.GetHitAirborne(row); }},
        {"17;1001|2;2;0;0;0", 2, [&](const M& m) { return m.GetSkillHitAirbornePowerChange(kStage); }},
        {"18;1001|2;2;0;0;0", 2, [&](const M& m) { return m.GetSkillJoystickMoveSpeedChange(kStage); }},
        {"19;1001|2;4;0;0;0", 4, [&](const M& m) { return m.GetDamageType(&row); }},
        {"20;1001;0;0;3;0", 3,
         [&](const M& m) { return m.GetComboType(hero.GetSkills()->GetSkill(1001)->m_SkillConfigInfo); }},
    };
    const Occasion now{&hero, nullptr, nullptr, {}};
    for (const auto& one : cases) {
        // Remembered because some readers fall back on the skill's own row, where the value
        // without a change need not be 0.
        const double before = one.m_Get(hero.GetModifiers());
        PassiveSkillResult change(PassiveSkillResultType::PSResult_ChangeSkill, Occasion::kOwner,
                                  ChangeSkill(Params(one.m_Params, ";")));
        change.Execute(now);
        EXPECT_FLOAT_EQ(static_cast<float>(one.m_Get(hero.GetModifiers())), static_cast<float>(one.m_Value))
            << one.m_Params;
        // Taken back twice on purpose: the second time must not undo anything more, or the value
        // would miss the one from before.
        change.RemoveResult();
        change.RemoveResult();
        EXPECT_EQ(one.m_Get(hero.GetModifiers()), before) << one.m_Params;
    }
}

TEST_F(Passives, ChangeWhatASkillShowsWhileTheyStand) {
    const auto shows = [&](const std::string& effect) {
        // Gives the effects of the last cast time to vanish, so that they are not taken for those
        // of the next.
        fight.Run(1);
        hero.GetSkills()->ReleaseSkill(hero.GetSkills()->GetSkill(1001));
        // Looks again and again for half a second, since an effect may come late or be gone soon.
        return fight.RunUntil(
            [&] {
                return std::ranges::any_of(fight.GetWorld().All<SkillEffect>(), [&](const SkillEffect* one) {
                    return one->GetObject().GetName().find(effect) != std::string::npos;
                });
            },
            0.5);
    };
    PassiveSkillResult change(
        PassiveSkillResultType::PSResult_ChangeSkill, Occasion::kOwner,
        ChangeSkill(Params("4;1001|1;CommonEffect/Effect_Common_Crit&0.05&0.3;0;0;0", ";")));
    // Building the change does nothing yet; it takes hold with Execute.
    EXPECT_FALSE(shows("Effect_Common_Crit"));
    change.Execute({&hero, nullptr, nullptr, {}});
    EXPECT_TRUE(shows("Effect_Common_Crit"));
    change.RemoveResult();
    // Once the change is gone the skill has to show its own effect again, and not merely stop
    // showing the lent one.
    EXPECT_TRUE(shows("Effect_Common_Slash"));
    EXPECT_FALSE(shows("Effect_Common_Crit"));
}

}  // namespace
}  // namespace game
