#include "action/Appear.h"
#include "buff/PassiveSkillManager.h"
#include "character/look/BodyLook.h"
#include "combat/SkillController.h"
#include "common/GameEvent.h"
#include "engine/motion/Animation.h"
#include "fight/Attacks.h"

// One thing in the midst of another: a moment later everybody can go on, and nothing is left over.

namespace game {
namespace {

using CS = CHARACTER_STATE;

struct Moments : testing::Test {
    Moments() { fight.Run(0.2); }

    Fight fight;
    CharacterPlayer& lan = fight.SpawnPlayer({});
    Lua& lua = fight.GetWorld().Get<Scripts>().Open();

    void Say(const std::string& text) {
        lua.Run("local me = GameEntry.Character:GetMainPlayer() local ai = me.m_CharacterAI " + text, "test");
    }
    static void Give(Character& fighter, int32_t buff) {
        fighter.GetBuffs().AddBuff(buff, fighter.GetCharacterData(), fighter.GetCharacterData());
    }
};

TEST_F(Moments, WhoBreaksOffAStrikeInTheAirFalls) {
    lan.SetMyCurrentTarget(&fight.Spawn(2001, CampType::Enemy, {2, 0, 0}));
    lan.GetSkills()->ReleaseSkill(lan.GetSkills()->GetSkill(1008));
    ASSERT_TRUE(fight.RunUntil([&] { return lan.GetPosition().y > 0.5f; }, 1));
    lan.GetSkills()->ForceToStopSkill();
    fight.Run(1);
    EXPECT_NEAR(lan.GetPosition().y, 0, 0.05f);
}

TEST_F(Moments, ACalledOffChargeNeedNotBeWaitedFor) {
    Skill& star = *lan.GetSkills()->GetSkill(1002);
    lan.GetSkills()->ReleaseSkill(&star);
    fight.Run(0.1);
    ASSERT_TRUE(lan.IsInState(CS::CS_SKILL));
    lan.GetSkills()->ForceToStopSkill();
    EXPECT_FALSE(star.IsInCD());
}

TEST_F(Moments, WhoseGroundGoesFalls) {
    lan.GetObject().SetPosition({0, 0.8f, 0});
    fight.Run(1);
    EXPECT_NEAR(lan.GetPosition().y, 0, 0.05f);
}

TEST_F(Moments, WhoIsKilledInALowFlightGoes) {
    SkillStageRow throws = *lan.GetSkills()->GetSkill(1001)->GetSkillStageData(1);
    throws.HIT_AIRBORNE_POWER = 1;
    for (int wait = 1; wait < 8; ++wait) {
        const Ref<Character> imp = &fight.Spawn(2001, CampType::Enemy, {2, 0, 0});
        fight.Run(0.2);
        imp->GetAI().SendStateMessage(CS::CS_KNOCKFLY,
                                      {CharacterHitState::HIT_Fly, Vec3{1, 0, 0}, &throws, &lan});
        imp->PauseFram(0.1f, 4);
        for (int i = 0; i < wait; ++i) fight.Step();
        imp->GetProperty().SetCurHP(0);
        imp->JudgeIsDie();
        EXPECT_TRUE(fight.RunUntil([&] { return !imp; }, 6)) << wait;
    }
}

TEST_F(Moments, WhoIsHiddenInAHitPauseRunsAsBefore) {
    lan.PauseFram(0.1f, 4);
    lan.HideSelf(true);
    fight.Run(0.5);
    lan.HideSelf(false);
    EXPECT_FALSE(lan.IsPauseFram());
    EXPECT_EQ(lan.PauseFrameAniPercent, 1);
}

TEST_F(Moments, OtherBonesMoveAsTheOwnDid) {
    Object& model = *lan.GetModel();
    Object& own = *model.FindChild("Turn");
    Object& other = own.Copy(model);
    Object& wardrobe = lan.GetObject().AddChild("Skin");
    wardrobe.SetActive(false);
    own.SetParent(wardrobe, Object::Keep::Local);
    lan.ChangeMesh();
    const Object& hand = *other.Find("HandR");
    const Vec3 before = hand.GetPosition();
    lan.GetAI().SendStateMessage(CS::CS_WIN);
    fight.Run(0.5);
    EXPECT_GT(Distance(hand.GetPosition(), before), 0.1f);
}

TEST_F(Moments, WhatBeginsAsAClipEndsGoesOn) {
    Say("told = 0 "
        "ai:SendStateMessage(CHARACTER_STATE.CS_PLAYANIMATION, {11001, function()"
        "  told = told + 1"
        "  ai:SendStateMessage(CHARACTER_STATE.CS_PLAYANIMATION, {11201, function() told = told + 1 end})"
        "end})");
    const auto isPlaying = [&] { return lan.GetAnimation()->IsPlaying("win"); };
    EXPECT_TRUE(fight.RunUntil(isPlaying, 3));
    fight.Run(0.3);
    EXPECT_TRUE(isPlaying());
    EXPECT_TRUE(fight.RunUntil([&] { return lan.IsInState(CS::CS_IDLE); }, 5));
    EXPECT_EQ(lua.Run("return told", "test").As<int32_t>(), 2);

    Say("ai:SendStateMessage(CHARACTER_STATE.CS_PLAYANIMATION, {11001, function()"
        "  me.m_SkillController:ReleaseSkill(me.m_SkillController:GetSkill(1009)) end})");
    EXPECT_TRUE(fight.RunUntil([&] { return lan.IsInState(CS::CS_SKILL); }, 3));
    fight.Run(0.1);
    EXPECT_TRUE(lan.IsInState(CS::CS_SKILL));
    EXPECT_TRUE(fight.RunUntil([&] { return lan.IsInState(CS::CS_IDLE); }, 5));
    EXPECT_TRUE(lan.IsCanCombo);
}

TEST_F(Moments, WhoGoesOnStrikingIsHeldAfterTheBlow) {
    for (const auto& [buff, state] :
         {std::pair{5011, CS::CS_DIZZY}, std::pair{5041, CS::CS_FROZEN}, std::pair{5061, CS::CS_SLEEP}}) {
        Press(-1);
        fight.Run(0.1);
        ASSERT_TRUE(lan.IsInState(CS::CS_SKILL));
        Give(lan, buff);
        EXPECT_TRUE(fight.RunUntil([&] { return lan.IsInState(state); }, 1)) << buff;
        Press(-1, false);
        EXPECT_TRUE(fight.RunUntil([&] { return lan.IsInState(CS::CS_IDLE); }, 8)) << buff;
    }
}

TEST_F(Moments, WhoIsRevivedIsFreeOfWhatHeldHim) {
    Give(lan, 5061);
    fight.Run(0.1);
    ASSERT_TRUE(lan.IsInState(CS::CS_SLEEP));
    lan.GetAI().SendStateMessage(CS::CS_DIE);
    fight.Run(0.5);
    lan.ReLive(true);
    EXPECT_TRUE(fight.RunUntil([&] { return lan.IsInState(CS::CS_IDLE); }, 3));
    fight.Run(0.2);
    EXPECT_TRUE(lan.IsInState(CS::CS_IDLE));
}

TEST_F(Moments, SparksLeaveTheCountOfABlowAlone) {
    const auto countHits = [this](bool hasSparks) {
        Character& imp = fight.Spawn(2001, CampType::Enemy, {lan.GetPosition().x + 1, 0, 0});
        imp.GetCharacterData()->SetLockHP(true, 0.5f);
        const Attacks attacks;
        PassiveSkillManager& passives = *lan.GetSkills()->GetPassiveSkillManager();
        if (hasSparks) passives.AddPassiveSkill(1204, 1, PassiveSkillType::Common);
        lan.GetProperty().SetBatAttr(AttrType_t::CriticalHitRate, 1);
        lan.GetSkills()->ReleaseSkill(lan.GetSkills()->GetSkill(1003));
        fight.Run(2);
        int hits = 0;
        for (const Attacks::Attack& attack : attacks.m_All)
            if (attack.m_Skill == 1003)
                for (const Ref<Character>& one : attack.m_Targets) hits += one.Get() == &imp;
        GameEntry::Character->HideCharacter(imp.GetCharacterData()->CharacterID);
        fight.Run(8);
        return hits;
    };
    const int hits = countHits(false);
    EXPECT_GT(hits, 0);
    EXPECT_EQ(countHits(true), hits);
}

}  // namespace
}  // namespace game
