/*
 * Interrupts fighters in the middle of skills, flights, clips and rides, and checks that state,
 * height, costs and looks come out right afterwards. The fixture holds a running fight with one
 * player, and scripts that can listen to events and act from within them. Time passes only as a
 * test steps the fight, so the wait before an interruption decides which point of the action it
 * meets. Many checks therefore follow a message without a step between them, to see what it does
 * at once. Several tests alter rows of the shared config tables for a while, and those rows have
 * to be put back for the tests after them.
 */
#include "action/AnimationEventCallBack.h"
#include "action/appears/Move.h"
#include "base/Temporarily.h"
#include "buff/BuffBase.h"
#include "buff/PassiveSkillManager.h"
#include "character/look/BodyLook.h"
#include "character/look/HangingEffects.h"
#include "combat/SkillAppear.h"
#include "combat/SkillController.h"
#include "common/Constant.h"
#include "common/GameEvent.h"
#include "config/tables/CharacterTables.h"
#include "config/tables/SkillTables.h"
#include "engine/motion/Animation.h"
#include "engine/picture/Renderer.h"
#include "fight/Attacks.h"
#include "framework/SettingModule.h"
#include "scene/CameraComponent.h"

// One thing in the midst of another: a moment later everybody can go on, and nothing is left over.

namespace game {
namespace {

using CS = CHARACTER_STATE;

// The order of the members matters: lan and lua are both made from fight, so fight has to stand
// before them. The constructor's run gives the new player 0.2 s to settle before a test begins.
struct Moments : testing::Test {
    Moments() { fight.Run(0.2); }

    Fight fight;
    CharacterPlayer& lan = fight.SpawnPlayer({});
    Lua& lua = fight.GetWorld().Get<Scripts>().Open();

    // Runs a piece of script in which me is the player and ai his state machine. Both are locals
    // of that one piece, while a global that a script sets, such as told or blows, lasts and can
    // be read by a later piece.
    void Say(const std::string& text) {
        lua.Run("local me = GameEntry.Character:GetMainPlayer() local ai = me.m_CharacterAI " + text, "test");
    }
    // He is named both as the one who gives the buff and as the one who bears it.
    static void Give(Character& fighter, int32_t buff) {
        fighter.GetBuffs().AddBuff(buff, fighter.GetCharacterData(), fighter.GetCharacterData());
    }
};

TEST_F(Moments, WhoBreaksOffAStrikeInTheAirFalls) {
    lan.SetMyCurrentTarget(&fight.Spawn(2001, CampType::Enemy, {2, 0, 0}));
    Skill& strike = *lan.GetSkills()->GetSkill(1008);
    // Both ways to break off a strike are tried in the air: stopping it through the controller and
    // setting the skill up anew. If either left him held up there, he would not be down a second
    // later.
    for (const bool isSetUpAnew : {false, true}) {
        lan.GetSkills()->ReleaseSkill(&strike);
        ASSERT_TRUE(fight.RunUntil([&] { return lan.GetPosition().y > 0.5f; }, 1));
        if (isSetUpAnew) strike.Init();
        else lan.GetSkills()->ForceToStopSkill();
        fight.Run(1);
        EXPECT_NEAR(lan.GetPosition().y, 0, 0.05f) << isSetUpAnew;
    }
}

TEST_F(Moments, ACalledOffChargeNeedNotBeWaitedFor) {
    Skill& star = *lan.GetSkills()->GetSkill(1002);
    lan.GetSkills()->ReleaseSkill(&star);
    // So early the charge has not gone off yet, and calling it off must leave no cooldown.
    fight.Run(0.1);
    ASSERT_TRUE(lan.IsInState(CS::CS_SKILL));
    lan.GetSkills()->ForceToStopSkill();
    EXPECT_FALSE(star.IsInCD());
}

TEST_F(Moments, WhatIsCalledOffCostsNothing) {
    const auto callOff = [&](int32_t id) {
        Skill& skill = *lan.GetSkills()->GetSkill(id);
        const int32_t uses = skill.CurPoint;
        // A known amount to compare with; the tolerance of 0.5 below leaves room for small changes
        // while the fight runs.
        lan.GetProperty().SetCurMP(90);
        lan.GetSkills()->ReleaseSkill(&skill);
        fight.Run(0.05);
        lan.GetSkills()->ForceToStopSkill();
        EXPECT_NEAR(lan.GetProperty().GetCurMP(), 90, 0.5) << id;
        EXPECT_EQ(skill.CurPoint, uses) << id;
        // Combo_Skill would mean that a follow-up is still on offer from a cast that no longer
        // counts.
        EXPECT_FALSE(skill.IsInCD() || skill.Combo_Skill) << id;
        fight.Run(0.3);
    };
    for (const int32_t id : {1002, 1003, 1004}) callOff(id);
}

TEST_F(Moments, ASkillThatAScriptReplacesHasEnded) {
    Skill &star = *lan.GetSkills()->GetSkill(1002), &finisher = *lan.GetSkills()->GetSkill(1009);
    lan.GetSkills()->ReleaseSkill(&star);
    fight.Run(0.2);
    // The second skill comes while the first is still under way, without a stop in between.
    lan.GetSkills()->ReleaseSkill(&finisher);
    EXPECT_EQ(lan.GetSkills()->GetCurrentSkill(), &finisher);
    // To be replaced is not to be called off: the star pays its full cooldown of about 6 s here,
    // which ForceToStopSkill would have spared it.
    EXPECT_NEAR(star.GetSkillCDTime(), 6, 0.1);
    EXPECT_EQ(star.GetSkillStage(), Skill::ST_None);
}

TEST_F(Moments, ASkillThatAScriptSetsUpAnewIsAsAtFirst) {
    Skill& rush = *lan.GetSkills()->GetSkill(1003);
    // A change from outside that Init has to take back to 0, along with the cooldown and the
    // stage.
    rush.SetSectorAngleChange(5);
    lan.GetSkills()->ReleaseSkill(&rush);
    fight.Run(0.1);
    EXPECT_TRUE(rush.IsInCD());
    // Read after the cast has taken its use, so Init, which gives that use back, has to make it
    // one more.
    const int32_t left = rush.CurPoint;
    Say("me.m_SkillController:GetSkill(1003):Init()");
    EXPECT_FALSE(rush.IsInCD());
    EXPECT_EQ(rush.GetSkillStage(), Skill::ST_None);
    EXPECT_EQ(rush.GetSectorAngleChange(), 0);
    EXPECT_EQ(rush.CurPoint, left + 1);

    Skill &lamp = *lan.GetSkills()->GetSkill(1004), &next = *lan.GetSkills()->GetSkill(1008);
    fight.Run(0.5);
    lan.GetSkills()->ReleaseSkill(&lamp);
    // The offer stands on the follow-up, not on the skill that was cast, so Init of the first one
    // has to reach over and clear it on the second.
    EXPECT_TRUE(next.Combo_Skill);
    lamp.Init();
    EXPECT_FALSE(next.Combo_Skill) << "its button shows the first one again";
}

// He has others by now: only its own cast still holds it.
TEST_F(Moments, ASkillThatHeHasNoMoreEndsWhenItIsBrokenOff) {
    // This handle keeps the old skill alive while InitSkill gives him new ones in its place.
    Shared<Skill> former = static_cast<Skill*>(lan.GetSkills()->GetSkill(1002));
    Say("me:InitSkill(me.CharacterData.Skills)");
    former->CastSkill();
    // Lets go of the last handle of the test and keeps a reference that does not hold the skill.
    // That it is still there after the run shows that the cast holds it; that it is gone after the
    // win shows that the cast has let go.
    const Ref<Skill> cast = std::exchange(former, nullptr).Get();
    fight.Run(0.1);
    ASSERT_TRUE(lan.IsInState(CS::CS_SKILL) && cast);
    lan.GetAI().SendStateMessage(CS::CS_WIN);
    EXPECT_FALSE(cast);
    EXPECT_TRUE(lan.GetAnimation()->IsPlaying("win"));
}

TEST_F(Moments, ASkillThatIsTakenFromHimAsItsStageEndsStaysUntilThen) {
    // Takes all his skills away in the very event that is sent as a stage ends, and notes whether
    // the old skill still exists right after that.
    struct Thief final : Live {
        void OnStageEnd() {
            owner.InitSkill(owner.GetCharacterData()->Skills);
            isThere = skill;
        }
        Character& owner;
        Ref<Skill> skill;
        bool isThere = false;
        Thief(Character& from, Ref<Skill> what) : owner(from), skill(what) {
            BGEvent.RegistEvent(EVENT_FIGHT_SHOW_SKILLCANCELBTN, On(&Thief::OnStageEnd, this));
        }
    };
    Skill& star = *lan.GetSkills()->GetSkill(1002);
    lan.GetSkills()->ReleaseSkill(&star);
    fight.Run(0.1);
    star.Init();  // its cast lets go of it
    const Thief thief(lan, &star);
    // The win breaks off the skill, which ends its stage, which calls the thief. The skill must
    // outlive that call, since its own code is still running, and be gone once everything has
    // returned.
    lan.GetAI().SendStateMessage(CS::CS_WIN);
    EXPECT_TRUE(thief.isThere);
    EXPECT_FALSE(thief.skill);
}

TEST_F(Moments, WhatAScriptBeginsAsOneSkillReplacesAnotherComesToItsEnd) {
    // The script casts 1003 from within the event, in the middle of the change from one skill to
    // the next.
    Say("BGEvent.RegistEvent(GameEvent.FightingEvent.EVENT_FIGHT_STOP_SKILLCHARGE, function()"
        "  me.m_SkillController:ReleaseSkill(me.m_SkillController:GetSkill(1003)) end)");
    for (const int32_t skill : {1001, 1002}) {
        lan.GetSkills()->ReleaseSkill(lan.GetSkills()->GetSkill(skill));
        fight.Run(0.1);
    }
    // The cooldown shows that 1003 was really cast, and the way back to idle that none of the
    // three left him stuck.
    EXPECT_TRUE(lan.GetSkills()->GetSkill(1003)->IsInCD());
    EXPECT_TRUE(fight.RunUntil([&] { return lan.IsInState(CS::CS_IDLE); }, 3));
}

// Scripts hear that a follow-up comes, and that its time is over.
TEST_F(Moments, HisSkillsMayBeExchangedAsAChainGoesOnOrEnds) {
    // Listens to both events, but acts on the one that moment names. It empties moment before it
    // exchanges the skills, so this happens once a case, and an empty moment afterwards proves
    // that the event came.
    Say("for _, name in ipairs({'CHANGE_SKILL', 'EXITCOMBO'}) do"
        "  BGEvent.RegistEvent(GameEvent.UIEvent['EVENT_UI_COMBO_' .. name], function()"
        "    if moment == name then moment = '' me:InitSkill(me.CharacterData.Skills) end end)"
        "end");
    auto& row = *DataConfigSkillInfoInfoList::Singleton().GetSkillConfigByID(1004);
    // Looks the skill up anew each time, since the script replaces his skills between one cast and
    // the next.
    const auto cast = [&](int32_t id) {
        const Ptr<Skill> skill = lan.GetSkills()->GetSkill(id);
        lan.GetSkills()->SetCurrentSkill(skill);
        skill->CastSkill();
    };
    const auto pressAnother = [&] {
        Press(1003);
        Press(1003, false);
    };
    // For each case: the event at which the skills are exchanged, how many seconds the follow-up
    // stays on offer, and what is done 0.1 s after the first cast.
    const struct {
        const char *m_What, *m_Moment;
        float m_Window;
        std::function<void()> m_Then;
    } cases[] = {
        {"it comes", "CHANGE_SKILL", 2, [] {}},
        {"it is cast", "EXITCOMBO", 2, [&] { cast(1008); }},
        {"its time is over", "EXITCOMBO", 1, [] {}},
        {"another skill takes its place", "EXITCOMBO", 0.05f, pressAnother},
        {"the first one is called off", "EXITCOMBO", 2, [&] { lan.GetSkills()->ForceToStopSkill(); }},
    };
    for (const auto& [what, moment, window, then] : cases) {
        // The row belongs to the shared table; the old time comes back at the end of each round.
        const Temporarily time(row.Skill_Combo_Time, window);
        Say("moment = '" + std::string(moment) + "'");
        cast(1004);
        fight.Run(0.1);
        then();
        // Longer than the longest offer of 2 s.
        fight.Run(3);
        EXPECT_EQ(lua.Run("return moment", "test").ToText(), "") << what;
        EXPECT_TRUE(lan.IsInState(CS::CS_IDLE)) << what;
    }
}

TEST_F(Moments, ASkillCanBeSetUpAnewAsItStrikes) {
    fight.Spawn(2001, CampType::Enemy, {1, 0, 0});
    // The skill is set up anew from within its own blow. The script stays registered, so the count
    // has to be 1 after the first cast and 2 after the second: the blow is neither repeated nor
    // lost.
    Say("blows = 0 BGEvent.RegistEvent(GameEvent.FightingEvent.EVENT_FIGHT_CHARACTER_ATTACK, function(attack)"
        "  blows = blows + 1 attack.Skill:Init() end)");
    for (const int blows : {1, 2}) {
        lan.GetSkills()->ReleaseSkill(lan.GetSkills()->GetSkill(1001));
        EXPECT_TRUE(fight.RunUntil([&] { return lan.IsInState(CS::CS_IDLE); }, 2));
        EXPECT_EQ(lua.Run("return blows", "test").ToInt(), blows);
    }
}

TEST_F(Moments, WhoIsSetUpAnewByAScriptGoesOn) {
    // The striker's data are set up anew while his blow is still being dealt. He must come through
    // it and still be in his skill afterwards.
    Say("BGEvent.RegistEvent(GameEvent.FightingEvent.EVENT_FIGHT_CHARACTER_ATTACK, function(attack)"
        "  attack.Attacker:InitData() end)");
    fight.Spawn(2001, CampType::Enemy, {1, 0, 0});
    lan.GetSkills()->ReleaseSkill(lan.GetSkills()->GetSkill(1001));
    fight.Run(0.3);
    EXPECT_TRUE(lan.IsInState(CS::CS_SKILL));
}

TEST_F(Moments, AChargeTellsScriptsOfItsStage) {
    Say("BGEvent.RegistEvent(GameEvent.FightingEvent.EVENT_FIGHT_START_SKILLCHARGE, function(charge) "
        "charged = charge.m_SkillAppear:GetSkillStageConfig().SKILL_GROUP end)");
    lan.GetSkills()->ReleaseSkill(lan.GetSkills()->GetSkill(1002));
    // Read without a step in between: the event is sent within ReleaseSkill, and the stage has to
    // be known by then.
    EXPECT_EQ(lua.Run("return charged", "test").ToInt(), 1002);
}

TEST_F(Moments, TheDeadPayNothing) {
    lan.GetAI().SendStateMessage(CS::CS_DIE);
    fight.Run(0.2);
    const double energy = lan.GetProperty().GetCurMP();
    EXPECT_FALSE(lan.GetSkills()->ReleaseSkill(lan.GetSkills()->GetSkill(1010)));
    // No time has passed since the energy was read, so it has to be exactly the same.
    EXPECT_EQ(lan.GetProperty().GetCurMP(), energy);
    EXPECT_FALSE(lan.GetSkills()->GetSkill(1010)->IsInCD());
}

TEST_F(Moments, SilenceTakesAllSkills) {
    const auto may = [&](int32_t id) { return lan.GetSkills()->CheckSkillCastState(id); };
    fight.Spawn(2001, CampType::Enemy, {2, 0, 0});
    lan.GetSkills()->ReleaseSkill(lan.GetSkills()->GetSkill(1004));  // its second press is on offer
    ASSERT_TRUE(fight.RunUntil([&] { return lan.IsInState(CS::CS_IDLE); }, 3));
    ASSERT_TRUE(may(1008) && may(1010));
    // Two buffs silence him at once. With one of them gone the other still has to hold, so silence
    // must not end with the first buff that is removed.
    Give(lan, 5051);
    Give(lan, 5059);
    lan.GetBuffs().RemoveBuff(*lan.GetBuffs().GetAllBuffs().front());
    for (const int32_t id : {1002, 1003, 1004, 1006, 1008, 1010}) EXPECT_FALSE(may(id)) << id;
    EXPECT_TRUE(may(1001)) << "fists are no skill";
    lan.GetBuffs().RemoveBuff(5059);
    // With the second one gone, nothing silences him any more.
    EXPECT_TRUE(may(1010));
}

TEST_F(Moments, WhoStandsOnACrateStrikes) {
    GameEntry::SceneData->GetUnits().Spawn(1, PlaceAt({}));
    fight.Run(0.1);
    // Dropped from 2 m, he comes to rest on the crate, more than 0.4 m above the floor. A check
    // that took height alone for being in the air would refuse him his skills here.
    lan.GetObject().SetPosition({0, 2, 0});
    ASSERT_TRUE(
        fight.RunUntil([&] { return lan.IsInState(CS::CS_IDLE) && lan.GetCCManager().IsGround(); }, 2));
    ASSERT_GT(lan.GetPosition().y, 0.4f);
    for (const int32_t id : {1001, 1003}) EXPECT_TRUE(lan.GetSkills()->CheckSkillCastState(id)) << id;
}

TEST_F(Moments, WhoseGroundGoesFalls) {
    // Put into the air without a jump, so no state of flight is there to bring him down.
    lan.GetObject().SetPosition({0, 0.8f, 0});
    fight.Run(1);
    EXPECT_NEAR(lan.GetPosition().y, 0, 0.05f);
}

TEST_F(Moments, WhoIsKilledInALowFlightGoes) {
    // A copy, so that the lower throw does not get into the shared table.
    SkillStageRow throws = *lan.GetSkills()->GetSkill(1001)->GetSkillStageData(1);
    throws.HIT_AIRBORNE_POWER = 1;
    // Each round kills him one step later, from 1 to 7, so that death meets different points of
    // the short flight and of the hit pause.
    for (int wait = 1; wait < 8; ++wait) {
        const Ref<Character> imp = &fight.Spawn(2001, CampType::Enemy, {2, 0, 0});
        fight.Run(0.2);
        imp->GetAI().SendStateMessage(CS::CS_KNOCKFLY,
                                      {CharacterHitState::HIT_Fly, Vec3{1, 0, 0}, &throws, &lan});
        imp->PauseFram(0.1f, 4);
        for (int i = 0; i < wait; ++i) fight.Step();
        // The health is set directly, so JudgeIsDie has to be called to draw the conclusion.
        imp->GetProperty().SetCurHP(0);
        imp->JudgeIsDie();
        // The reference becomes empty once he is removed; a body stuck in the pause or the flight
        // would keep it filled.
        EXPECT_TRUE(fight.RunUntil([&] { return !imp; }, 6)) << wait;
    }
}

TEST_F(Moments, WhoHasNoClipForItFliesAndStandsUp) {
    // Gives the name in the table row itself, not a copy, so that Temporarily can change it and
    // put it back.
    const auto clip = [](int32_t id) -> LastingText& {
        return DataConfigCharacterAnimationInfoList::Singleton().GetAnimationInfoById(id)->ANIMATION_NAME;
    };
    const LastingText none("None");
    const Temporarily launched(clip(10601), none), falling(clip(10602), none), landed(clip(10701), none),
        standup(clip(10702), none);
    // A copy again. The messages below carry only its address, so it lives until the end of the
    // test.
    SkillStageRow throws = *lan.GetSkills()->GetSkill(1001)->GetSkillStageData(1);
    throws.HIT_AIRBORNE_POWER = 8;
    for (int blow = 0; blow < 2; ++blow) {  // the second one meets him in the air
        lan.GetAI().SendStateMessage(CS::CS_KNOCKFLY, {CharacterHitState::HIT_Fly, Vec3{1, 0, 0}, &throws});
        fight.Run(0.1);
    }
    // Without clips, no end of a clip can lead from one part of the flight to the next, and still
    // he has to get up.
    EXPECT_TRUE(fight.RunUntil([&] { return lan.IsInState(CS::CS_IDLE); }, 6));
}

TEST_F(Moments, WhoStrikesInAJumpWithWhatHeHasJustLearntFalls) {
    BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_PLAYERJUMP);
    ASSERT_TRUE(fight.RunUntil([&] { return lan.GetPosition().y > 0.5f; }, 1));
    lan.GetCCManager().Gravity = 0;  // as a stage leaves it that carries him
    lan.GetSkills()->ReleaseSkill(lan.GetSkills()->GetSkill(5001));
    // He comes down only if gravity is given back to him as the strike goes on or ends.
    EXPECT_TRUE(fight.RunUntil([&] { return lan.GetCCManager().IsGround(); }, 4));
}

// The cart that he has struck from was higher than he is.
TEST_F(Moments, WhoEndsARideAsHeStrikesIsAsHighAsBefore) {
    float& high = lan.GetProperty().High;
    // Makes him 3 high, as on the cart, and keeps his own height for the second round.
    const float own = std::exchange(high, 3);
    for (const bool isRideOver : {false, true}) {
        lan.GetSkills()->ReleaseSkill(lan.GetSkills()->GetSkill(1001));
        fight.Run(0.1);
        ASSERT_TRUE(lan.IsInState(CS::CS_SKILL));
        // The ride ends in the middle of the strike. If the strike put back the height it had
        // found at its start, he would stay at 3.
        if (isRideOver) high = own;
        EXPECT_TRUE(fight.RunUntil([&] { return lan.IsInState(CS::CS_IDLE); }, 2));
        EXPECT_EQ(high, isRideOver ? own : 3);
    }
}

TEST_F(Moments, WhoIsHiddenInAHitPauseRunsAsBefore) {
    // The pause lasts 0.1 s and would be over long before he is shown again. Hiding him must not
    // keep it, or its slower clip speed, alive.
    lan.PauseFram(0.1f, 4);
    lan.HideSelf(true);
    fight.Run(0.5);
    lan.HideSelf(false);
    EXPECT_FALSE(lan.IsPauseFram());
    EXPECT_EQ(lan.PauseFrameAniPercent, 1);
}

// His state goes on meanwhile.
TEST_F(Moments, WhoIsHiddenAsHeMovesIsSeenAgainWhereHeWas) {
    // The stick points along x, so both the jump and the roll carry him that way and x tells how
    // far he came.
    lan.m_JoyStickDirection = {1, 0, 0};
    for (const auto& begin : {EVENT_FIGHT_UIINPUT_PLAYERJUMP, EVENT_FIGHT_UIINPUT_PLAYERDODGE}) {
        lan.GetObject().SetPosition({});
        BGEvent.SendEvent(begin);
        fight.Run(0.2);
        const float place = lan.GetPosition().x;
        lan.HideSelf(true);
        fight.Run(1);
        // The way that the hidden second would have brought must not be made up in one leap.
        lan.HideSelf(false);
        fight.Step();
        EXPECT_NEAR(lan.GetPosition().x, place, 0.2f);
        // Lets the jump or roll end before the next one begins.
        fight.Run(2);
    }
}

TEST_F(Moments, APetStaysHiddenWithItsMaster) {
    GameEntry::SceneData->InitData(1001);  // pets only come along where the level allows them
    const CharacterPet& koi = fight.SpawnPet(4101, lan);
    const auto isSeen = [&] { return koi.GetCharacterData()->CanShowEffect; };
    EXPECT_TRUE(isSeen());
    lan.HideSelf(true);
    // The revival would show the master himself; the pet must not come into sight by it while he
    // is hidden.
    lan.ReLive(true);
    fight.Run(0.5);
    EXPECT_FALSE(isSeen());
    lan.HideSelf(false);
    EXPECT_TRUE(isSeen());
}

TEST_F(Moments, OtherBonesMoveAsTheOwnDid) {
    Object& model = *lan.GetModel();
    Object& own = *model.FindChild("Turn");
    // Copied while the bones are still in their place; the copy then takes over as the skeleton
    // that is worn.
    Object& other = own.Copy(model);
    Object& wardrobe = lan.GetObject().AddChild("Skin");
    wardrobe.SetActive(false);
    own.SetParent(wardrobe, Object::Keep::Local);
    // The own bones now lie in a hidden wardrobe, and the clips have to be bound to the copy. If
    // they still moved the old ones, the hand looked at here would stay where it is.
    lan.ChangeMesh();
    const Object& hand = *other.Find("HandR");
    const Vec3 before = hand.GetPosition();
    lan.GetAI().SendStateMessage(CS::CS_WIN);
    fight.Run(0.5);
    EXPECT_GT(Distance(hand.GetPosition(), before), 0.1f);
}

TEST_F(Moments, WhatBeginsAsAClipEndsGoesOn) {
    // The second clip is asked for from within the callback of the first, while the state of the
    // first is just ending.
    Say("told = 0 "
        "ai:SendStateMessage(CHARACTER_STATE.CS_PLAYANIMATION, {11001, function()"
        "  told = told + 1"
        "  ai:SendStateMessage(CHARACTER_STATE.CS_PLAYANIMATION, {11201, function() told = told + 1 end})"
        "end})");
    const auto isPlaying = [&] { return lan.GetAnimation()->IsPlaying("win"); };
    EXPECT_TRUE(fight.RunUntil(isPlaying, 3));
    // The end of the first clip must not sweep away the second, which has only just begun.
    fight.Run(0.3);
    EXPECT_TRUE(isPlaying());
    EXPECT_TRUE(fight.RunUntil([&] { return lan.IsInState(CS::CS_IDLE); }, 5));
    EXPECT_EQ(lua.Run("return told", "test").As<int32_t>(), 2);

    // The same with a skill instead of a second clip.
    Say("ai:SendStateMessage(CHARACTER_STATE.CS_PLAYANIMATION, {11001, function()"
        "  me.m_SkillController:ReleaseSkill(me.m_SkillController:GetSkill(1009)) end})");
    EXPECT_TRUE(fight.RunUntil([&] { return lan.IsInState(CS::CS_SKILL); }, 3));
    fight.Run(0.1);
    EXPECT_TRUE(lan.IsInState(CS::CS_SKILL));
    EXPECT_TRUE(fight.RunUntil([&] { return lan.IsInState(CS::CS_IDLE); }, 5));
    // And he is free to strike again after it.
    EXPECT_TRUE(lan.IsCanCombo);
}

TEST_F(Moments, ASecondClipTakesThePlaceOfTheFirst) {
    // Both messages come in one piece of script, without a step between them. The first clip is
    // replaced before it can end, so its callback must stay silent and b alone is told.
    Say("told = ''"
        "for _, name in ipairs({'a', 'b'}) do"
        "  ai:SendStateMessage(CHARACTER_STATE.CS_PLAYANIMATION, {11001, function() told = told .. name end})"
        "end");
    EXPECT_TRUE(fight.RunUntil([&] { return lan.IsInState(CS::CS_IDLE); }, 3));
    EXPECT_EQ(lua.Run("return told", "test").ToText(), "b");
}

TEST_F(Moments, AClipThatIsAskedForAgainBeginsAnew) {
    for (const auto& [message, clip] : {std::pair{"4, 11201", "win"}, std::pair{"14", "dizzy"}}) {
        const std::string ask = "ai:SendStateMessage(" + std::string(message) + ")";
        Say(ask);
        fight.Run(0.3);
        ClipState& playing = *lan.GetAnimation()->GetClip(clip);
        // A clip that does not loop would otherwise run out, so the same message again has to
        // start it over. The next test leaves the looping as it is, and there the clip goes on.
        playing.SetLoops(false);
        ASSERT_GT(playing.GetTime(), 0.2f) << clip;
        Say(ask);
        // No step lies between, so the time is exactly 0.
        EXPECT_EQ(playing.GetTime(), 0) << clip;
    }
}

TEST_F(Moments, WhoIsStruckWhileHeReelsReelsOn) {
    Say("ai:SendStateMessage(14)");
    fight.Run(0.3);
    const ClipState& reeling = *lan.GetAnimation()->GetClip("dizzy");
    const float before = reeling.GetTime();
    ASSERT_GT(before, 0.2f);
    Say("ai:SendStateMessage(14)");
    // Unlike above, the same message must not set the clip back, or every blow would make him
    // begin to reel again.
    EXPECT_EQ(reeling.GetTime(), before);
}

TEST_F(Moments, AStepThatOutlastsItsClipEndsWithIt) {
    // A step of 1 m/s for 2 s, longer than the clip it is given to.
    Appear::AutoMotion longer;
    longer.m_XSpeed = longer.m_XRealSpeed = 1;
    longer.m_Time = 2;
    SkillAppear& blow = *lan.GetSkills()->GetSkill(1001)->GetSkillAppear(1);
    // Shows the given appearance, puts the longer step in after 0.12 s if wanted, waits for the
    // end and returns the way he has made.
    const auto play = [&](Appear& shown, bool isLonger) {
        const Vec3 from = lan.GetPosition();
        lan.ChangeAppear(shown, false);
        fight.Run(0.12);
        if (isLonger) shown.SetAutoMove(longer);
        EXPECT_TRUE(fight.RunUntil([&] { return !shown.IsActive(); }, 2));
        return lan.GetPosition() - from;
    };
    // 0.12 m of its own and then 2 s at 1 m/s make 2.12 m: the longer step counts in full although
    // the clip is shorter.
    EXPECT_NEAR(play(blow, true).x, 2.12f, 0.02f);
    // Played again, it has its own step of 0.12 m only. The one set from outside must not stay
    // with it.
    EXPECT_NEAR(play(blow, false).x, 0.12f, 0.02f) << "the same again";

    lan.m_MoveAppear->m_MoveDir = {0, 0, 1};  // so a run ends
    // The slide at the end of a run goes where the run went, here along z, so nothing of it shows
    // in x.
    const Vec3 slide = play(*lan.m_StopMoveAppear, true);
    EXPECT_NEAR(slide.x, 0, 0.02f);
    EXPECT_GT(slide.z, 2);
}

TEST_F(Moments, AGlideWithoutAnEndOutlastsTheStepBeforeIt) {
    SkillAppear& blow = *lan.GetSkills()->GetSkill(1001)->GetSkillAppear(1);
    lan.ChangeAppear(blow, false);
    fight.Run(0.12);
    Appear::AutoMotion motion;
    motion.m_XSpeed = motion.m_XRealSpeed = 6;
    motion.m_Time = 0.01f;
    blow.SetAutoMove(motion);
    fight.Step();
    const float from = lan.GetPosition().x;
    // A time of 0 means no end. The step before it had 0.01 s; if that were still counted, the
    // glide would stop at once instead of making 6 m/s * 0.05 s = 0.3 m.
    motion.m_Time = 0;
    blow.SetAutoMove(motion);
    fight.Run(0.05);
    EXPECT_NEAR(lan.GetPosition().x - from, 0.3f, 0.01f);
}

TEST_F(Moments, AStateThatLeadsOnIsToldToo) {
    // A state that passes him on to another one while it is still being entered.
    struct Passing final : State {
        void Enter(CharacterAI& ai) override {
            ai.SetCharacterState(CS::CS_LAND);
            ai.SendStateMessage(CS::CS_IDLE);
        }
    } passing;
    // Notes which state he is in each time a change is announced.
    struct Watcher final : Live {
        void OnState(Ptr<Character> one) { m_States.push_back(one->GetAI().GetCharacterState()); }
        std::vector<CS> m_States;
    } watcher;
    BGEvent.RegistEvent(EVENT_FIGHT_CHARACTER_STATE_CHANGE, On(&Watcher::OnState, &watcher));
    lan.GetAI().ChangeState(passing);
    // Both are told, in the order in which he took them, although the second began before the
    // first had been entered completely.
    EXPECT_EQ(watcher.m_States, (std::vector{CS::CS_LAND, CS::CS_IDLE}));
    lan.GetAI().SendStateMessage(CS::CS_IDLE);  // forgets the one before
}

TEST_F(Moments, NobodyNeedsTheStateOfAnother) {
    const CharacterAI& ai = lan.GetAI();
    fight.Spawn(2001, CampType::Enemy, {2, 0, 0});
    // Hands him the states of another fighter and then takes that fighter out of the fight.
    Say("local imp = GameEntry.Character:GetAllMonsters()[1] "
        "local its = imp.m_CharacterAI "
        "ai:ChangeState(its.m_WinState) "
        "ai:SetPreviousState(its.m_DieState) "
        "ai:SetGlobalState(its.m_DizzyState) "
        "GameEntry.Character:HideCharacter(imp.CharacterData.CharacterID)");
    // He keeps the kind of state but uses his own object for it. If he held on to those of the
    // other one, he would depend on somebody who may be gone by the next step.
    EXPECT_EQ(ai.GetCurrentState(), ai.GetState(CS::CS_WIN));
    EXPECT_EQ(ai.GetPreviousState(), ai.GetState(CS::CS_DIE));
    fight.Run(0.1);
    // Nil is allowed here and leaves him without a current state.
    Say("ai:SetCurrentState(nil) ai:SetGlobalState(nil)");
    EXPECT_FALSE(ai.GetCurrentState());
}

TEST_F(Moments, WhoIsAskedToJumpWithoutAPushStands) {
    // The message comes without any parameters, so there is no push to jump with.
    lan.GetAI().SendStateMessage(CS::CS_JUMPUP);
    fight.Run(0.1);
    EXPECT_TRUE(lan.IsInState(CS::CS_IDLE));
}

TEST_F(Moments, ScriptsMakeTheirMessagesThemselves) {
    // Here the script builds the message itself, fills its list and hands it straight to the state
    // machine, past SendStateMessage.
    Say("local message = StateEvent.Create(CHARACTER_STATE.CS_PLAYANIMATION) "
        "message.paramList = {11001} "
        "ai:ProcessMessage(message)");
    EXPECT_TRUE(lan.IsInState(CS::CS_PLAYANIMATION));
    // A second state machine, made by the script for the same ai, leads him as well. The assert at
    // the end expects SendStateMessage to have emptied the list it was given.
    Say("local common = CommonStateMachine(ai) "
        "common:ProcessMessage(StateEvent.Create(CHARACTER_STATE.CS_IDLE)) "
        "common:ProcessMessage(StateEvent.Create(CHARACTER_STATE.CS_WIN)) "
        "local list = {11001} "
        "ai:SendStateMessage(CHARACTER_STATE.CS_WIN, list) "
        "assert(#list == 0)");
    EXPECT_TRUE(lan.IsInState(CS::CS_WIN));
}

// An event of another fighter or another stage, or one that makes no sense, does nothing.
TEST_F(Moments, ClipsDoWhatIsWrittenOnThem) {
    AnimationEventCallBack& events = *lan.GetAnimation()->GetObject().Get<AnimationEventCallBack>();
    Press(-1);
    ASSERT_TRUE(fight.RunUntil([&] { return lan.IsInState(CS::CS_SKILL); }, 1));
    // A text names the fighter first, then after the semicolon what to do, the skill and the
    // stage. With a 9 in front the number belongs to another fighter: 12 would become 912.
    const std::string own = std::to_string(lan.GetId());
    const std::pair<std::string, bool> cases[] = {
        {"9" + own + ";5|1001|1", false}, {own + ";5|1001|2", false}, {own + ";5|1001", false},
        {own + ";5|1001|one", false},     {own + ";8", false},        {own + ";5|1001|1", true},
    };
    for (const auto& [text, opens] : cases) {
        // Closed again before each text, so that one case cannot answer for the next.
        lan.IsCanCombo = false;
        events.AniEventCallback(text);
        EXPECT_EQ(lan.IsCanCombo, opens) << text;
    }
    const std::string log = TakeLog();
    // The incomplete text and the one without a number have to be named in the log. The quote at
    // the end keeps the shorter one from being found in a longer text such as ;5|1001|2.
    for (const char* senseless : {";5|1001'", ";5|1001|one'"})
        EXPECT_NE(log.find(senseless), log.npos) << log;
}

TEST_F(Moments, WhoGoesOnStrikingIsHeldAfterTheBlow) {
    for (const auto& [buff, state] :
         {std::pair{5011, CS::CS_DIZZY}, std::pair{5041, CS::CS_FROZEN}, std::pair{5061, CS::CS_SLEEP}}) {
        // The button stays down until the state has come, so he keeps asking for the next strike.
        // The buff has to win against that within a second.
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
    // He dies asleep, with the buff still on him.
    lan.GetAI().SendStateMessage(CS::CS_DIE);
    fight.Run(0.5);
    lan.ReLive(true);
    EXPECT_TRUE(fight.RunUntil([&] { return lan.IsInState(CS::CS_IDLE); }, 3));
    // Looks a second time, since a buff left behind could put him to sleep again a little later.
    fight.Run(0.2);
    EXPECT_TRUE(lan.IsInState(CS::CS_IDLE));
}

TEST_F(Moments, SparksLeaveTheCountOfABlowAlone) {
    // Casts 1003 once at a fresh enemy 1 m ahead and counts how often that skill hits him, with or
    // without the passive skill that answers critical hits with sparks.
    const auto countHits = [this](bool hasSparks) {
        Character& imp = fight.Spawn(2001, CampType::Enemy, {lan.GetPosition().x + 1, 0, 0});
        // His health is locked so that he does not die before the last blow is counted.
        imp.GetCharacterData()->SetLockHP(true, 0.5f);
        const Attacks attacks;
        PassiveSkillManager& passives = *lan.GetSkills()->GetPassiveSkillManager();
        if (hasSparks) passives.AddPassiveSkill(1204, 1, PassiveSkillType::Common);
        // A rate of 1 makes the hits critical, so the sparks come in the middle of the blow that
        // is counted.
        lan.GetProperty().SetBatAttr(AttrType_t::CriticalHitRate, 1);
        lan.GetSkills()->ReleaseSkill(lan.GetSkills()->GetSkill(1003));
        fight.Run(2);
        int hits = 0;
        // Attacks of other skills, the sparks among them, are passed over.
        for (const Attacks::Attack& attack : attacks.m_All)
            if (attack.m_Skill == 1003)
                for (const Ref<Character>& one : attack.m_Targets) hits += one.Get() == &imp;
        GameEntry::Character->HideCharacter(imp.GetCharacterData()->CharacterID);
        // Time for the skill to be ready again before the next round.
        fight.Run(8);
        return hits;
    };
    // The round without sparks has to be first, since nothing takes the passive skill away again.
    const int hits = countHits(false);
    EXPECT_GT(hits, 0);
    EXPECT_EQ(countHits(true), hits);
}

TEST_F(Moments, WhoWasFelledByHisOwnSparksHitsAgain) {
    Character& imp = fight.Spawn(2001, CampType::Enemy, {1, 0, 0});
    imp.GetCharacterData()->SetLockHP(true, 0.5f);
    const Attacks attacks;
    const auto strike = [&] {
        imp.GetObject().SetPosition(lan.GetPosition() + Vec3{1, 0, 0});
        lan.GetSkills()->ReleaseSkill(lan.GetSkills()->GetSkill(1001));
        fight.Run(0.15);
        return attacks.CountHits(imp);
    };
    ASSERT_EQ(strike(), 1);
    // From now on whatever he does to the imp comes back and kills him.
    imp.GetProperty().SetBatAttr(AttrType_t::ReflectDamage, 1000);
    lan.GetSkills()->ReleaseSkill(lan.GetSkills()->GetSkill(1214));
    // No step lies between: he dies within his own attack, before ReleaseSkill has returned.
    ASSERT_TRUE(lan.IsInState(CS::CS_DIE));
    lan.ReLive(true);
    ASSERT_TRUE(fight.RunUntil([&] { return lan.IsInState(CS::CS_IDLE); }, 3));
    // The sparks may have been counted too, so the next strike is measured against the count as it
    // is now.
    const int before = attacks.CountHits(imp);
    // Whatever the attack cut short by his death left behind must not swallow the next blow.
    EXPECT_EQ(strike(), before + 1);
}

TEST_F(Moments, WhoIsFelledBySparksDiesOnce) {
    // Counts the deaths that are announced, whoever dies.
    struct Deaths final : Live {
        Deaths() { BGEvent.RegistEvent(EVENT_FIGHT_CHARACTER_DIE, On(&Deaths::OnDeath, this)); }
        void OnDeath(Ptr<CharacterData>) { ++m_Count; }
        int m_Count = 0;
    } deaths;
    const Ref<Character> imp = &fight.Spawn(2001, CampType::Enemy, {1, 0, 0});
    lan.GetSkills()->GetPassiveSkillManager()->AddPassiveSkill(1204, 1, PassiveSkillType::Common);
    lan.GetProperty().SetBatAttr(AttrType_t::CriticalHitRate, 1);
    lan.GetProperty().SetCurMP(0);
    // So little that the blow alone could kill him, while the sparks of the same critical hit
    // strike him as well.
    imp->GetProperty().SetCurHP(5);
    const int32_t ofKill = dynamic_cast<CharacterMonster&>(*imp).GetMonsterData()->MonsterInfo->Kill_GetMP;
    lan.GetSkills()->ReleaseSkill(lan.GetSkills()->GetSkill(1001));
    EXPECT_TRUE(fight.RunUntil([&] { return imp->IsInState(CS::CS_DIE); }, 1));
    fight.Run(0.1);
    EXPECT_EQ(deaths.m_Count, 1);
    // Other gains may be added, but two rewards for one kill must not be there.
    EXPECT_LT(lan.GetProperty().GetCurMP(), 2 * ofKill);
}

// Steam, which leaves the legs their own clip: another skill breaks it off, and a blow that comes back kills
// him.
TEST_F(Moments, NothingIsLeftOfSteam) {
    Skill& steam = *lan.GetSkills()->GetSkill(5006);
    // The row is shared with whoever else uses the skill. It is changed in place and put back from
    // the copy at the end.
    auto& stage = const_cast<SkillStageRow&>(*steam.GetSkillStageData(1));
    const SkillStageRow own = stage;
    stage.SKILL_PROGRESS = {};  // no button needs to be held
    const Animation& player = *lan.GetAnimation();
    lan.GetSkills()->ReleaseSkill(&steam);
    fight.Run(0.3);
    ASSERT_TRUE(player.IsPlaying("charge"));
    // The strike replaces the steam, whose clip must not play on beneath it.
    lan.GetSkills()->ReleaseSkill(lan.GetSkills()->GetSkill(1001));
    fight.Run(1.5);
    EXPECT_FALSE(player.IsPlaying("charge"));

    Character& imp = fight.Spawn(2001, CampType::Enemy, {lan.GetPosition().x + 1, 0, 0});
    // Strong enough that his own steam kills him as soon as it touches the imp.
    imp.GetProperty().SetBatAttr(AttrType_t::ReflectDamage, 1000);
    // Also gives the steam a beam to its target, so that there is something more to be cleared
    // away.
    stage.GO_INTO_EFFECT = 4;
    stage.LINEEFFECT_ID = LastingText("CommonEffect/Effect_Common_Beam");
    lan.GetSkills()->ReleaseSkill(&steam);
    EXPECT_TRUE(fight.RunUntil([&] { return lan.IsInState(CS::CS_DIE); }, 1));
    fight.Run(0.3);
    // Death has to have the whole body: no idle clip left on the legs and no beam left to the imp.
    EXPECT_TRUE(player.IsPlaying("death"));
    EXPECT_FALSE(player.IsPlaying("idle"));
    EXPECT_FALSE(lan.GetEffects().HaveLineEffect(imp.GetId()));
    stage = own;
}

TEST_F(Moments, WhatBeginsAsASkillEndsGoesOn) {
    // The listener takes itself off before it casts, or the end of 1004 would call it again and
    // start another cast. It is a global so that it can name itself.
    Say("ends = function() BGEvent.UnRegistEvent(GameEvent.FightingEvent.EVENT_FIGHT_CHARACTER_SKILL_OVER, "
        "ends)"
        "  me.m_SkillController:ReleaseSkill(me.m_SkillController:GetSkill(1004)) end "
        "BGEvent.RegistEvent(GameEvent.FightingEvent.EVENT_FIGHT_CHARACTER_SKILL_OVER, ends)"
        "me.m_SkillController:ReleaseSkill(me.m_SkillController:GetSkill(1001))");
    const auto casts = [&] {
        const Ptr<Skill> skill = lan.GetSkills()->GetCurrentSkill();
        return skill && skill->GetSkillID() == 1004 && lan.IsInState(CS::CS_SKILL);
    };
    EXPECT_TRUE(fight.RunUntil(casts, 2));
    // The end of the first skill would lead him to idle; it must not do so over the skill that was
    // begun in its last event.
    fight.Run(0.2);
    EXPECT_TRUE(casts());
}

TEST_F(Moments, ABossWhoIsRevivedAsHeBlinksAwayStays) {
    const Ref<Character> boss = &fight.Spawn(3001, CampType::Enemy, {3, 0, 0});
    boss->GetProperty().SetCurHP(0);
    boss->JudgeIsDie();
    // Long enough for him to be on his way out, and short enough that he is still there.
    fight.Run(2.5);
    ASSERT_TRUE(boss);
    boss->ReLive(true);
    fight.Run(2);
    // The removal already under way has to be called off by the revival, and he has to be visible
    // again.
    EXPECT_TRUE(boss && boss->IsVisible() && !boss->IsInState(CS::CS_DIE));
}

// Ice covers him in the midst of a flash; the second time his own materials have changed places.
TEST_F(Moments, NothingGlowsAfterAThaw) {
    // The strongest glow on any of his materials; 0 means that none is left over.
    const auto getGlow = [this] {
        float most = 0;
        for (const Ref<Renderer>& part : lan.GetLook().GetBodyMesh())
            for (const Shared<Material>& material : part->GetMaterials())
                most = std::max(most, material->GetNumber("_HitRim"));
        return most;
    };
    for (int round = 0; round < 2; ++round) {
        lan.GetLook().StartSetCharacterMaterial(HitMaterialsType::HIT, 0.15f);
        EXPECT_EQ(getGlow(), 1);
        // The flash of 0.15 s has only just begun when the ice comes. It runs out while other
        // materials cover him, so his own ones must not come back with the glow they had when they
        // were put aside.
        fight.Step();
        Give(lan, 5041);
        fight.Run(0.1);
        ASSERT_TRUE(lan.IsInState(CS::CS_FROZEN));
        EXPECT_TRUE(fight.RunUntil([&] { return lan.IsInState(CS::CS_IDLE); }, 8));
        EXPECT_EQ(getGlow(), 0) << round;
    }
}

// A change of quality gives him other materials, below the ice.
TEST_F(Moments, IceStaysWhateverHeWearsBelowIt) {
    // Builds a part from a piece of template text and hangs a copy of it on his model.
    const auto add = [this](const std::string& components) -> Renderer& {
        return *fight.GetWorld()
                    .ReadTemplate("components: [" + components + "]", "part")
                    ->Copy(*lan.GetModel())
                    .Get<Renderer>();
    };
    Renderer& sleeve =
        add("Cube: {Materials: [Figures/Body.mat]}, MeshQualityPathSetting: {MaterialsPath: [Sleeve]}");
    const auto getName = [&] { return sleeve.GetSharedMaterials()[0]->GetName(); };
    const std::string whole = getName();
    // Now the sleeve wears the weapon's material, and RefreshMat is called so that the look takes
    // notice of it before the ice comes.
    sleeve.SetMaterials(add("Cube: {Materials: [Figures/Weapon.mat]}").GetSharedMaterials());
    lan.GetLook().RefreshMat();
    Give(lan, 5041);
    fight.Run(0.1);
    const std::string ice = getName();
    GameEntry::Setting->SetInt(Constant::Setting::QualityLevel.m_Key, 1);
    // The change of quality comes while he is frozen. It has to be remembered for later but must
    // not show through the ice.
    BGEvent.SendEvent(EVENT_SYS_SceneCharacter_Mat_Change, {});
    EXPECT_EQ(getName(), ice);
    EXPECT_TRUE(fight.RunUntil([&] { return lan.IsInState(CS::CS_IDLE); }, 8));
    // The material of the new quality appears, not the weapon's that lay below the ice when it
    // came. So the change was not lost.
    EXPECT_EQ(getName(), whole);
}

TEST_F(Moments, AJumpIsAsHighAndARollAsLongAtAnyFrameRate) {
    // Steps from about 4 ms up to 83 ms. A height or a way that is summed up carelessly from step
    // to step would differ between them.
    for (const float rate : {240.0f, 60.0f, 20.0f, 12.0f}) {
        const auto play = [&](double seconds, const auto& watch) {
            for (double time = 0; time < seconds; time += 1 / rate) {
                fight.GetWorld().Step(1 / rate);
                watch();
            }
        };
        lan.GetObject().SetPosition({});
        // Half a second to come to rest after he was moved back.
        play(0.5, [] {});
        float high = 0;
        BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_PLAYERJUMP);
        // Looks after every step, since the highest point lies somewhere within the flight.
        play(2, [&] { high = std::max(high, lan.GetPosition().y); });
        EXPECT_NEAR(high, 1.95f, 0.05f) << rate;
        const float from = lan.GetPosition().x;
        BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_PLAYERDODGE);
        play(1, [] {});
        EXPECT_NEAR(lan.GetPosition().x - from, 3, 0.05f) << rate;
    }
}

// The blow stops him for a moment as it lands.
TEST_F(Moments, ARollOutOfABlowIsAsLongAsAnyOther) {
    fight.Spawn(2001, CampType::Enemy, {0.9f, 0, 0}).GetCharacterData()->SetLockHP(true, 0.5f);
    // The roll begins as the blow lands or shortly after, at different points of the hit pause.
    for (const double later : {0.0, 0.03, 0.06}) {
        lan.GetObject().SetPosition({});
        fight.Run(1);
        const Attacks attacks;
        Press(-1);
        ASSERT_TRUE(fight.RunUntil([&] { return !attacks.m_All.empty(); }, 1));
        Press(-1, false);
        fight.Run(later);
        const float from = lan.GetPosition().x;
        // Away from the imp, so that nobody stands in his way. Time lost to the pause must not be
        // missing from the 3 m.
        lan.Dodge({-1, 0, 0});
        fight.Run(1);
        EXPECT_NEAR(from - lan.GetPosition().x, 3, 0.05f) << later;
    }
}

TEST_F(Moments, AFlightThatIsBrokenOffAsItBeginsTakesNothingFromHisHeight) {
    const float high = lan.GetProperty().High;
    lan.GetSkills()->ReleaseSkill(lan.GetSkills()->GetSkill(1002));
    fight.Run(0.1);
    // Answers the end of the charge by sending him into the win state, once: isTold keeps a
    // further event from starting it all again.
    Say("local isTold = false "
        "BGEvent.RegistEvent(GameEvent.FightingEvent.EVENT_FIGHT_SHOW_SKILLCANCELBTN, function()"
        "  if isTold then return end"
        "  isTold = true ai:SendStateMessage(CHARACTER_STATE.CS_WIN) end)");
    // The flight breaks off the charge, the event calls the script, and the script breaks off the
    // flight before it has been entered completely.
    lan.GetAI().SendStateMessage(CS::CS_KNOCKFLY);
    ASSERT_TRUE(lan.IsInState(CS::CS_WIN));
    EXPECT_EQ(lan.GetProperty().High, high);
    lan.GetAI().SendStateMessage(CS::CS_IDLE);
    // Looked at again after the win, since a height remembered by the flight could also be put
    // back too late.
    EXPECT_EQ(lan.GetProperty().High, high);
}

TEST_F(Moments, WhoIsCalledStandsBeforeAClosedWall) {
    // The wall is 0.6 thick around x = 1, so its near face is at 0.7.
    fight.GetWorld()
        .ReadTemplate(
            "layer: NodeLockAll\nposition: [1, 2, 0]\ncomponents: [BoxCollider: {Size: [0.6, 8, 20]}]",
            "wall")
        ->Copy(fight.GetWorld().GetRoot());
    fight.Run(0.1);
    lan.GetSkills()->ReleaseSkill(lan.GetSkills()->GetSkill(1010));
    // The first summoned character in the fight, or null as long as there is none.
    const auto findMonk = [] {
        for (const Ref<Character>& one : GameEntry::Character->GetAllCharacters())
            if (dynamic_cast<CharacterSummoner*>(one.Get())) return Ptr<Character>(one.Get());
        return Ptr<Character>(nullptr);
    };
    ASSERT_TRUE(fight.RunUntil([&] { return findMonk(); }, 3));
    // At least 0.2 m before the face, not in the wall and not behind it.
    EXPECT_LT(findMonk()->GetPosition().x, 0.5f);
}

// He has room beside him, too.
TEST_F(Moments, WhoIsCalledBesideAWallStandsClearOfIt) {
    // This wall runs along x beside him and is 1 thick around z = 1, so its face is at 0.5.
    fight.GetWorld()
        .ReadTemplate(
            "layer: NodeLockAll\nposition: [0, 2, 1]\ncomponents: [BoxCollider: {Size: [20, 8, 1]}]", "wall")
        ->Copy(fight.GetWorld().GetRoot());
    fight.Run(0.1);
    const Ptr<Skill> call = lan.GetSkills()->GetSkill(1010);
    // Goes through the stages that call somebody, ten times each, in case the place differs from
    // one call to the next.
    for (const SkillStageRow* stage : call->GetAllSkillStageInfoInfo())
        for (int time = 0; stage->Summoned_ID > 0 && time < 10; ++time) {
            // Calls the callback directly instead of casting, so no clip or cooldown stands
            // between the calls.
            lan.OnSkillAniCallback(1010, stage->SKILL_STAGE_ID, new SkillDamageInfo(call));
            // The one called last stands at the end of the list.
            const Shared<CharacterData> monk = GameEntry::Character->GetAllCharacterDatas().back();
            EXPECT_TRUE(dynamic_cast<CharacterSummonerData*>(&*monk));
            EXPECT_LT(monk->Position.z, 0.05f);
        }
}

TEST_F(Moments, WhoIsHeldUpStaysInHisCart) {
    // The first parameter is the seat; 2 makes him the driver.
    lan.GetAI().SendStateMessage(CS::CS_GoIntoVehicle, {"2", "0", "10101", "6"});
    fight.Run(0.1);
    lan.GetSkills()->ReleaseSkill(lan.GetSkills()->GetSkill(1001));
    ASSERT_TRUE(lan.IsInState(CS::CS_SKILL));
    lan.GetSkills()->ForceToStopSkill();
    // The end of a skill otherwise leads to idle, but from here he has to return to his seat.
    EXPECT_TRUE(lan.IsInState(CS::CS_DriveVehicle)) << "a skill is broken off";
    // With movement forbidden the message to move cannot be followed, and refusing it must not put
    // him out of the cart either.
    lan.GetCCManager().m_IsCanMove = false;
    lan.GetAI().SendStateMessage(CS::CS_MOVE, {MoveType::MT_MoveToDir, Vec3{1, 0, 0}, 1.0f});
    fight.Step();
    EXPECT_TRUE(lan.IsInState(CS::CS_DriveVehicle));
}

TEST_F(Moments, WhoSitsDownWithoutAClipSitsStill) {
    // Seat 1 lets him ride along, seat 2 lets him drive.
    for (const auto& [seat, state] : {std::pair{"1", CS::CS_StayVehicle}, {"2", CS::CS_DriveVehicle}}) {
        lan.m_IsRockerControl = true;
        lan.m_JoyStickDirection = {1, 0, 0};
        // He comes running, so a running clip is playing when he sits down.
        lan.GetAI().SendStateMessage(CS::CS_MOVE, {MoveType::MT_MoveToDir, lan.m_JoyStickDirection, 1.0f});
        fight.Run(0.3);
        lan.m_IsRockerControl = false;
        lan.GetAI().SendStateMessage(CS::CS_GoIntoVehicle, {seat, "", "", "6"});
        fight.Run(0.5);
        ASSERT_TRUE(lan.IsInState(state));
        // With no clip for the seat, idle has to take over; otherwise his legs would run on in the
        // cart.
        EXPECT_EQ(lan.GetCurrentPlayingAnimationClip(), "idle") << seat;
        lan.GetAI().SendStateMessage(CS::CS_GoOutVehicle);
        fight.Run(0.5);
    }
}

TEST_F(Moments, AFinisherIsShownWhoeverSharesItsStages) {
    // Another skill now names the same group of stages as the finisher, so the group alone no
    // longer tells which skill it is.
    const Temporarily shares(DataConfigSkillInfoInfoList::Singleton().GetSkillConfigByID(1003)->SKILL_GROUP,
                             1009);
    GameEntry::Character->HideCharacter(1);
    fight.Run(0.1);
    // A new player, made after the table was changed, so that his skills are set up from the
    // changed row.
    CharacterPlayer& other = fight.SpawnPlayer({});
    fight.Run(0.2);
    other.GetSkills()->ReleaseSkill(other.GetSkills()->GetSkill(1009));
    EXPECT_TRUE(fight.RunUntil([] { return GameEntry::Camera->IsInCloseUP(); }, 1));
}

TEST_F(Moments, ASkillWithoutAClipStrikesOnceAPress) {
    LastingText& clip =
        DataConfigSkillStageInfoInfoList::Singleton().GetSkillStageDataConfigByID(1003, 1)->ANIMATION;
    // With this name the stage has no clip whose end or events could pace the strikes.
    const Temporarily none(clip, LastingText("null"));
    fight.Spawn(2001, CampType::Enemy, {0.8f, 0, 0}).GetCharacterData()->SetLockHP(true, 0.5f);
    const Attacks attacks;
    Press(1003);
    // The button stays down all the while, and still the one press must bring one attack and no
    // more.
    fight.Run(0.5);
    Press(1003, false);
    EXPECT_EQ(attacks.m_All.size(), 1u);
}

}  // namespace
}  // namespace game
