/*
 * Moves a character through the dash before a skill, the roll and the jump. A jump goes from
 * StartJump to JumpUpState, by FallFrom to FallDownState once he sinks, to LandState on the ground
 * and then to idle. Each stage gives the next its parameters by SetParam before the change, since
 * Enter chooses the clip from them. The dash ends by releasing its skill, the roll by walking on,
 * resting or falling. The states decide and change over, while DashAppear itself does the moving
 * of a dash.
 */
#include "action/states/Air.h"

#include "action/states/Ground.h"
#include "character/CharacterManager.h"
#include "combat/SkillController.h"
#include "common/GameEntry.h"
#include "common/GlobalCacheValueManager.h"
#include "effect/EffectManager.h"
#include "engine/physics/Physics.h"
#include "scene/CameraComponent.h"

namespace game {

using Side = CharacterDirection;

// ---- the dash before a skill ----

void DashState::SetParam(const StateParams& params) {
    if (params.IsEmpty()) return;
    m_Skill = params.Get<Skill>(0);
    m_Target = params.Get<Character>(1);
}

void DashState::Enter(CharacterAI& ai) {
    Character& owner = ai.GetOwner();
    ai.SetCharacterState(kState);
    // Before ChangeAppear, as DashAppear::Update ends the dash at once if it has no skill or
    // target.
    static_cast<DashAppear&>(*owner.m_DashAppear).SetSkill(m_Skill.Get(), m_Target.Get());
    owner.ChangeAppear(*owner.m_DashAppear, false);
    m_CanChangeTarget = m_Skill && m_Skill->m_SkillConfigInfo->DASH_CHANGE_TARGET == 1;
    m_Timer = 0;
    GameEntry::Effect->ShowDashEffect(&owner);
}

void DashState::Execute(CharacterAI& ai) {
    Character& owner = ai.GetOwner();
    // The appear stops itself when the target is within the skill's area or out of dash range.
    // Otherwise DASH_TIME ends the dash, and only then is m_OverDashTime set. The skill is
    // released either way.
    if (!owner.m_DashAppear->IsActive()) return ReleaseSkill(ai);
    m_Timer += owner.GetWorld().GetClock().m_FrameTime;
    if (m_Skill && m_Timer >= m_Skill->m_SkillConfigInfo->DASH_TIME) {
        m_Skill->m_OverDashTime = true;
        return ReleaseSkill(ai);
    }
    if (m_CanChangeTarget && owner.m_IsRockerControl && owner.m_JoyStickDirection != Vec3{})
        owner.GetSkills()->JudgeIsAutoturnRange(m_Skill->GetSkillID());
}

void DashState::ReleaseSkill(CharacterAI& ai) {
    if (m_Skill && ai.GetOwner().GetSkills()) ai.GetOwner().GetSkills()->ReleaseSkill(m_Skill.Get());
    else ReturnToIdle(ai);
}

void DashAppear::SetSkill(Ptr<Skill> skill, Ptr<Character> target) {
    m_Skill = static_cast<Skill*>(skill);
    m_Target = target;
}

void DashAppear::Active() {
    Appear::Active();
    PlayUntilChanged();
    GetOwner().SetAnimationSpeed(animationName, m_AnimSpeed);
}

void DashAppear::Update(float /*seconds*/) {
    Character& owner = GetOwner();
    // He goes on while the target is not yet in the skill's area but still in dash range.
    const bool isOnTheWay =
        m_Skill && m_Target &&
        !GameEntry::Character->GetTargetIsInSkillArea(owner, m_Skill.Get(), m_Target.Get()) &&
        owner.GetSkills()->GetTargetIsInDashRange(m_Target.Get(), m_Skill.Get(), false);
    if (!isOnTheWay) return OnDeActive();
    Vec3 way = GetEndPoint() - owner.GetPosition();
    // Height is left out, so that a target above or below does not pull him off the level.
    way.y = 0;
    owner.Move(way, m_DashSpeed);
}

void DashAppear::OnDeActive() {
    Appear::OnDeActive();
    // DashState holds its own reference to the skill, so it can still release it after this.
    m_Skill = nullptr;
    m_Target = nullptr;
}

// Before the target, on the near side.
Vec3 DashAppear::GetEndPoint() const {
    const Vec3 there = m_Target->GetPosition();
    // With a follow point of 1 and two radii of 0.5 the gap is 2. For a target at x 10 he stops at
    // 8 when coming from 4, and at 12 when coming from 15.
    const float gap = m_Skill->m_SkillConfigInfo->ATTACK_FOLLOW_POINT + m_Target->GetProperty().Radius +
                      GetOwner().GetProperty().Radius;
    return there + Vec3{there.x > GetOwner().GetPosition().x ? -gap : gap, 0, 0};
}

// ---- the roll ----

void DodgeState::SetParam(const StateParams& params) {
    if (!params.IsEmpty()) m_MoveDir = params.Vector(0).value_or(Vec3{});
}

void DodgeState::Enter(CharacterAI& ai) {
    Character& owner = ai.GetOwner();
    const bool isOnline = IsOnline();
    // Planned before SetCharacterState, because the report of the state carries the end that
    // PlanRoll puts into m_Velocity. Online m_TimeLeft is then 0, so Execute does not move him a
    // second time.
    if (m_MoveDir != Vec3{} && isOnline) PlanRoll(owner);
    m_TimeLeft = isOnline ? 0 : owner.GetProperty().DodgeTime;
    ai.SetCharacterState(kState);
    owner.ChangeAppear(*owner.m_DodgeAppear, true);
    GameEntry::Effect->ShowRollingEffect(&owner);
}

// Online it is one straight way, up to what would stop his steps; the report of this state tells its end.
void DodgeState::PlanRoll(Character& owner) const {
    constexpr float kStep = 0.1f;
    const Ptr<CharacterController> body = owner.GetCCManager().GetController();
    const Vec3 here = owner.GetPosition(), step = Normalized(m_MoveDir) * kStep;
    const float whole = kSpeed * owner.GetProperty().DodgeTime * Length(m_MoveDir);
    Vec3 end = here;
    // Stopping at half a step rounds the way to whole steps: 0.37 m takes four, 0.32 m three. It
    // also keeps rounding errors in left from adding one.
    for (float left = whole; body && left > kStep / 2; left -= kStep) {
        body->Move(step);
        // What the body did beyond or short of the step it was told. Height does not count, so
        // slopes do not end the way; more than 0.02 m sideways or short does, and end stays at the
        // last good point.
        const Vec3 there = owner.GetPosition(), off = there - end - step;
        if (Length({off.x, 0, off.z}) > kStep / 5) break;
        end = there;
    }
    // The trial steps moved the real body, so it goes back before the planned move begins.
    owner.GetObject().SetPosition(here);
    owner.m_Velocity = end;
    // A way cut short takes less time, so the speed stays kSpeed.
    owner.DoLinerMove(end, end, game::Distance(here, end) / kSpeed);
}

void DodgeState::Execute(CharacterAI& ai) {
    Character& owner = ai.GetOwner();
    if (owner.m_DodgeAppear->IsActive()) {
        const float frame = owner.GetWorld().GetClock().m_FrameTime, seconds = std::min(frame, m_TimeLeft);
        // In the last frame only part of the time is left: with 0.005 s of a 0.02 s frame he moves
        // at a quarter of the speed. The test also avoids dividing by a frame of 0.
        if (seconds > 0) owner.Move(m_MoveDir, kSpeed * seconds / frame);  // just as far at any frame rate
        m_TimeLeft -= seconds;
    } else if (owner.GetCCManager().IsGround()) {
        WalkOnOrRest(ai);
    } else {
        FallFrom(ai, false);
    }
}

void DodgeAppear::Active() {
    GetOwner().EndPause();  // of his last blow: it would shorten his way
    Appear::Active();
    PlayToItsEnd();
    m_DodgeTime = 0;
    GetOwner().GetProperty().IsDodgeInvincible = true;
}

void DodgeAppear::DeActive() {
    Appear::DeActive();
    // Needed although PhysicsUpdate clears it too: a roll that is cut short may end before
    // DodgeInvincibleTime is over.
    GetOwner().GetProperty().IsDodgeInvincible = false;
}

void DodgeAppear::Update(float /*seconds*/) {
    if (AdvanceDeActive(3)) OnDeActive();
}

void DodgeAppear::PhysicsUpdate(float seconds) {
    Appear::PhysicsUpdate(seconds);
    CharacterProperty& property = GetOwner().GetProperty();
    m_DodgeTime += seconds;
    if (m_DodgeTime > property.DodgeInvincibleTime) property.IsDodgeInvincible = false;
}

// ---- the jump ----

void StartJump(Character& owner, const StateParams& params) {
    // Set before the message, because JumpUpState takes a speed of 0 on the ground for no jump and
    // goes back to idle.
    owner.GetCCManager().CharacterGravitySpeed = owner.GetProperty().JumpPower;
    owner.GetAI().SendStateMessage(CHARACTER_STATE::CS_JUMPUP, params);
}

void AirState::Steer(Character& owner, Vec3 direction) {
    // The position is reported with each call, the rest only when the direction changes, so a
    // stick held still does not send it again each frame.
    const bool isNew = std::exchange(m_MoveDir, direction) != direction;
    if (direction != Vec3{}) {
        // Kept from before the turn and the move below, and given to SetFaceDir after them.
        const Vec3 face = VectorOf(owner.GetCharacterDirection());
        // A push without x, straight into the depth, leaves his side as it is.
        if (direction.x != 0) owner.SetCharacterDirection(direction.x > 0 ? Side::Right : Side::Left);
        const CharacterProperty& property = owner.GetProperty();
        owner.Move(direction,
                   (IsRun ? property.GetRunSpeed() : property.GetMoveSpeed()) * property.JumpSpeed);
        owner.SetFaceDir(face);
    }
    owner.SyncCharacterPosInfo(IsRun ? MoveMode::JumpRun : MoveMode::Jump, 1);
    if (isNew) owner.SyncCharacterInfo();
}

void AirState::LookAgain(const Character& owner) {
    // m_Direction is the side he started this stage with. Once he turns away from it the run is
    // lost for the rest of the jump, since nothing here sets it again: he steers at walking speed
    // and lands with the plain clip.
    if (m_Direction != owner.GetCharacterDirection()) IsRun = false;
}

void FallFrom(CharacterAI& ai, bool isRun) {
    // The present side is handed over, so a turn made while rising is not held against him again.
    ai.Get<FallDownState>().SetParam({ai.GetOwner().GetCharacterDirection(), isRun});
    ai.ChangeTo<FallDownState>();
}

void JumpUpState::SetParam(const StateParams& params) {
    if (params.IsEmpty()) return;
    m_Direction = params.Constant<Side>(0);
    IsRun = params.IsTrue(1);
    if (params.Has(2)) m_MoveDir = params.Vector(2).value_or(Vec3{});
}

void JumpUpState::Enter(CharacterAI& ai) {
    Character& owner = ai.GetOwner();
    ai.SetCharacterState(kState, IsRun);
    owner.m_JumpUpAppear->SetAnimationId(IsRun ? AppearState::RunJumpUp : AppearState::JumpUp);
    owner.ChangeAppear(*owner.m_JumpUpAppear, false);
    owner.GetCCManager().IsStopUseGravitySpeed = false;
}

void JumpUpState::Execute(CharacterAI& ai) {
    Character& owner = ai.GetOwner();
    const CharacterControllerManager& body = owner.GetCCManager();
    // Below 0 he is past the top. Exactly 0 in the air meets neither test, and he simply steers on
    // for another frame.
    if (body.CharacterGravitySpeed < 0) return FallFrom(ai, IsRun);
    if (body.CharacterGravitySpeed == 0 && body.IsGround()) return ReturnToIdle(ai);  // nothing threw him up
    const Vec3 direction = owner.BelongsToPlayer() ? owner.m_JoyStickDirection : m_MoveDir;
    // Letting go clears m_MoveDir, so that pushing the same way again counts as new in Steer.
    if (direction != Vec3{}) Steer(owner, direction);
    else m_MoveDir = {};
    LookAgain(owner);
}

void FallDownState::SetParam(const StateParams& params) {
    if (params.IsEmpty()) return;
    m_Direction = params.Constant<Side>(0);
    IsRun = params.IsTrue(1);
}

void FallDownState::Enter(CharacterAI& ai) {
    Character& owner = ai.GetOwner();
    ai.SetCharacterState(kState, IsRun);
    owner.m_FallDownAppear->SetAnimationId(IsRun ? AppearState::RunJumpDown : AppearState::JumpDown);
    owner.ChangeAppear(*owner.m_FallDownAppear, false);
}

void FallDownState::Execute(CharacterAI& ai) {
    Character& owner = ai.GetOwner();
    if (owner.GetCCManager().IsGround()) {
        ai.Get<LandState>().SetParam({IsRun});
        return ai.ChangeTo<LandState>();
    }
    // Called with a released stick too, so that the position still goes out and letting go is
    // reported.
    if (owner.BelongsToPlayer()) Steer(owner, owner.m_JoyStickDirection);
    LookAgain(owner);
}

void LandState::SetParam(const StateParams& params) {
    if (!params.IsEmpty()) IsRun = params.IsTrue(0);
}

void LandState::Enter(CharacterAI& ai) {
    Character& owner = ai.GetOwner();
    ai.SetCharacterState(kState, IsRun);
    owner.m_LandAppear->SetAnimationId(IsRun ? AppearState::RunJumpLand : AppearState::JumpLand);
    owner.ChangeAppear(*owner.m_LandAppear, false);
    owner.GetCCManager().IsStopUseGravitySpeed = false;
}

void LandState::Execute(CharacterAI& ai) {
    Character& owner = ai.GetOwner();
    if (owner.m_LandAppear->IsActive()) return;
    ReturnToIdle(ai);
    // The camera is shared, so only the main player's landing may release its height.
    if (owner.IsMainPlayer() && GameEntry::Camera->IsLockY()) GameEntry::Camera->SetLockY(false);
}

}  // namespace game
