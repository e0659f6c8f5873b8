/*
 * Runs a skill from cast to end, one stage after another. ComeFrom and SetParam fill the state
 * before Enter, which may carry a jump's speed over or resume a combo; Execute then starts further
 * stages or leaves for driving, walking or falling. Exit notes the combo window that the next
 * Enter reads, so those fields outlive a cast, while the skill and its damage info do not.
 */
#include "action/states/SkillState.h"

#include "action/states/Air.h"
#include "action/states/Ground.h"
#include "action/states/Vehicles.h"
#include "character/look/HangingEffects.h"
#include "combat/SkillAppear.h"
#include "combat/weapons/ServerWeapon.h"
#include "common/GameEvent.h"
#include "common/GlobalCacheValueManager.h"
#include "engine/motion/Animation.h"
#include "schema/ConfigModel/SkillStageInfoInfo.h"

namespace game {

using CS = CHARACTER_STATE;

// Has to run while the jump or fall is still the current state, since that decides whose IsRun is
// copied. From other states both flags stay as they are.
void SkillState::ComeFrom(CharacterAI& ai) {
    if (ai.IsInState(CS::CS_JUMPUP)) IsRun = ai.Get<JumpUpState>().IsRun;
    else if (ai.IsInState(CS::CS_FALLDOWN)) IsRun = ai.Get<FallDownState>().IsRun;
    else return;
    IsJumpMoveToSkill = ai.GetOwner().m_JoyStickDirection != Vec3{};
}

void SkillState::SetParam(const StateParams& params) {
    m_CurSkill = params.Get<Skill>(0);
    m_DamageInfo = params.Get<SkillDamageInfo>(1);
}

void SkillState::Enter(CharacterAI& ai) {
    Character& owner = ai.GetOwner();
    if (IsJumpMoveToSkill) {
        const CharacterProperty& property = owner.GetProperty();
        // A run speed of 6 and a JumpSpeed of 0.5 give 3, or -3 when he faces left.
        MoveSpeed = (IsRun ? property.GetRunSpeed() : property.GetMoveSpeed()) * property.JumpSpeed;
        if (owner.GetCharacterDirection() == CharacterDirection::Left) MoveSpeed = -MoveSpeed;
    }
    if (!m_CurSkill) return ReturnToIdle(ai);
    // Held here because Exit empties m_CurSkill, should a call below lead out of this state.
    const Shared<Skill> skill = m_CurSkill;
    const bool isDash = ai.GetPreviousState().As<DashState>();
    ai.SetCharacterState(kState, IsRun);
    const bool isSoon = m_CanComboTime > owner.GetWorld().GetClock().m_GameTime;
    // Exit left the stage at 0 and noted the one he had come to. With a window until 10.8, the
    // same skill cast at 10.5 takes up the noted stage; cast at 11 it begins from the start.
    if (isSoon && skill->GetSkillStage() == 0 && m_LastSkillStage != 0 &&
        m_LastSkillID == skill->GetSkillID()) {
        skill->SetSkillStage(m_LastSkillStage);
        owner.ForceSetToDir(owner.GetCharacterDirection());
    }
    // The window serves one entry, whichever skill is cast.
    m_CanComboTime = 0;
    m_LastSkillID = 0;
    skill->PlayNextStage(m_DamageInfo, false, isDash);
    GoOnJumping();
}

void SkillState::Execute(CharacterAI& ai) {
    Character& owner = ai.GetOwner();
    const Shared<Skill> skill = m_CurSkill;
    if (!skill) return ReturnToIdle(ai);
    // A stage that repeats ends when its button is up or nobody is left to strike.
    const auto goesOn = [&] { return !skill->IsRoundTheLast() && skill->PlayNextAutoStage(m_DamageInfo); };
    // goesOn starts the next stage in the asking, so IsCanCombo has to be tested first.
    if (owner.IsCanCombo && goesOn()) {
        owner.IsCanCombo = false;
        return;
    }
    if (!skill->IsSkillCommonActive() && skill->GetSkillStage() == 1 && !skill->IsRoundTheLast()) {
        skill->PlayNextStage(m_DamageInfo, false, false);
        GoOnJumping();
    }
    // Asked anew, because the stage started just above may be running by now.
    if (!skill->IsSkillCommonActive()) {
        if (goesOn()) return;
        if (owner.IsNetCharacter() && IsOnline()) return;  // the server ends it
        return Leave(ai);
    }
    const SkillStageRow* stage = skill->GetCurrSkillStageData();
    // While the gravity speed is above 0 he still rises, and the ground he is just leaving must
    // not count as a landing.
    const bool hasLanded = owner.GetCCManager().CharacterGravitySpeed <= 0 && stage &&
                           stage->LAND_OVER == 1 && owner.GetCCManager().IsGround();
    if (hasLanded) FallFrom(ai, IsRun);
}

// Who strikes in a jump flies on.
void SkillState::GoOnJumping() {
    const SkillStageRow* stage =
        IsJumpMoveToSkill && m_CurSkill ? m_CurSkill->GetCurrSkillStageData() : nullptr;
    const Ptr<SkillAppear> first = stage ? m_CurSkill->GetSkillAppear(1) : nullptr;
    if (!first || !first->IsActive()) return;
    Appear::AutoMotion motion;
    motion.m_XSpeed = motion.m_XRealSpeed = MoveSpeed;
    motion.m_Type = stage->MOVE_TYPE;
    motion.m_ZSpeed = stage->MOVE_SPEED_2;
    motion.m_SpeedLimit = stage->MOVE_SPEED_LIMIT;
    first->SetAutoMove(motion);
    first->IsSyncAutoMove = true;  // it has no end that could be told at once
}

void SkillState::Leave(CharacterAI& ai) {
    // IsInVehicle outlasts the skill, so a driver gets back to driving before the ground is asked
    // about.
    if (ai.GetOwner().IsInVehicle) ai.ChangeTo<DriveVehicleState>();
    else if (ai.GetOwner().GetCCManager().IsGround()) WalkOnOrRest(ai);
    else FallFrom(ai, IsRun);
}

void SkillState::Exit(CharacterAI& ai) {
    Character& owner = ai.GetOwner();
    IsJumpMoveToSkill = false;
    MoveSpeed = 0;
    const Shared<Skill> skill = std::exchange(m_CurSkill, nullptr);
    m_DamageInfo = nullptr;
    if (!skill) return;
    if (const auto stage = owner.GetCurAppear().As<SkillAppear>(); stage && stage->isJoystickMove == 1)
        owner.GetAnimation()->Stop(stage->animationName);
    owner.ClearSkillStageInfo();

    // Both rows must be fetched before the stage is set back to 0 below.
    const SkillStageRow* played = skill->GetSkillStageData(skill->GetLastSkillStage());
    const SkillStageRow* next = skill->GetSkillStageData(skill->GetSkillStage());
    for (const SkillStageRow* stage : {played, next})
        if (const Ptr<SkillAppear> appear = stage ? skill->GetSkillAppear(stage->SKILL_STAGE_ID) : nullptr)
            appear->StopSkillDamageAction();
    if (played && next) {  // the combo window
        const bool waitsForHit = next->AUTO_ENTER == 2;
        // With ANIMATION_END 0.6, a last hit at 20.0 and an exit at 20.5, the window closes at
        // 20.6 if the next stage waits for a hit, else at 21.1.
        m_CanComboTime = (waitsForHit ? owner.m_LastHitTime : owner.GetWorld().GetClock().m_GameTime) +
                         played->ANIMATION_END;
        m_LastSkillID = skill->GetSkillID();
        m_LastSkillStage = skill->GetSkillStage();
    }
    for (const auto& [slot, weapon] : owner.GetCharacterData()->MainWeaponInfo)
        if (slot == 1 || slot == 2) weapon->SetCurrentWeaponPoint(weapon->m_Point);
    if (skill->GetSkillID() == owner.FalldownAttackSkillId) owner.GetEffects().StopAllSkillEffect(false);
    skill->StopSkill();
    owner.IsCanCombo = true;
    // Comes after m_LastSkillStage is noted; Enter resumes a combo only when it finds stage 0
    // here.
    skill->SetSkillStage(0);
    const int32_t type = skill->m_SkillConfigInfo ? skill->m_SkillConfigInfo->Skill_Type : 0;
    BGEvent.SendEvent(EVENT_FIGHT_CHARACTER_SKILL_OVER, {&owner, type});
}

}  // namespace game
