/*
 * Moves a character along while its clip plays. SetAutoMove turns a requested motion into one
 * fixed velocity, limits it and, for players, tells the server. AutoMove then spends that velocity
 * step by step through AutoMoveStep until the time is used up, and EndAutoMove restores gravity. A
 * falling attack may instead be planned whole by PlanFall, which online hands the movement over to
 * the owner. Direction, total time and elapsed time are shared by all these steps, so an old
 * motion has to be settled before a new one overwrites them.
 */
#include "action/Appear.h"
#include "character/CharacterManager.h"
#include "character/kinds/Kinds.h"
#include "combat/BattleHelper.h"
#include "combat/SkillAppear.h"
#include "combat/SkillController.h"
#include "common/Constant.h"
#include "common/GameEntry.h"
#include "common/Geometry.h"
#include "common/GlobalCacheValueManager.h"

// Motions that clips give to whoever plays them: a punch steps ahead, a stop slides on.

namespace game {
namespace {

// The order matters: LimitSpeed picks the first two types with "<= kAtTarget", so a new type must
// not be put below that.
enum Type { kAhead = 0, kAtTarget = 1, kToTarget = 2, kToMaster = 3, kAheadWithoutLimit = 4 };

Ptr<Skill> GetCurrentSkill(const Character& character) {
    return character.GetSkills() ? character.GetSkills()->GetCurrentSkill() : nullptr;
}

// Whom a distant fighter aims at only his own game knows, which also leads him there. Somebody is in its
// reach.
bool SeemsToAim(const Character& distant, Ptr<Skill> skill) {
    // No skill, or a range of 0, counts as aiming without any search.
    const float range = skill ? skill->m_SkillConfigInfo->IS_AUTOTURN_RANGE : 0;
    return range == 0 || GameEntry::Character->GetNearestRivalCampCharacterInAlert(
                             distant, {true, range, range, Constant::AreaType::Circle});
}

}  // namespace

void Appear::SetAutoMove(const AutoMotion& motion) {
    Character& owner = GetOwner();
    CharacterControllerManager& body = owner.GetCCManager();
    IsSyncAutoMove = false;
    // Has to run before the fields below change, since it finishes the old motion with its old
    // direction and time.
    LastAutoMove();
    IsUseGravity = motion.m_UseGravity;
    m_AutoMoveType = motion.m_Type;
    m_AutoMoveDir = ChooseVelocity(motion);
    if (motion.m_SpeedLimit != 0) LimitSpeed(motion.m_SpeedLimit);
    // Checked after the limit, which may have taken away all the speed; then there is no motion to
    // run.
    m_CanAutoMove = m_AutoMoveDir != Vec3{};
    if (motion.m_Time > 0 && m_CanAutoMove) {
        m_AutoMoveTime = motion.m_Time;
        m_CurAutoMoveStarTime = 0;
        if (owner.BelongsToPlayer()) {
            const auto* stage = dynamic_cast<SkillAppear*>(this);
            const bool isFall =
                stage && stage->GetSkillID() == owner.FalldownAttackSkillId && m_AutoMoveDir.y < 0;
            // Once the fall is led elsewhere, the gravity change at the end is skipped too.
            // Offline, PlanFall returns false and the fall runs here step by step.
            if (isFall && PlanFall()) return;
            if (!isFall) {
                // Only a player's timed motion that is no fall reports each step; a fall has
                // already been reported as a whole.
                IsSyncAutoMove = true;
                owner.m_Velocity = {m_AutoMoveDir.x, 0, m_AutoMoveDir.z};
                owner.SyncCharacterPosInfo(MoveMode::Forward, 1);
            }
            owner.SyncCharacterInfo();
        }
    }
    // Also clears the fall speed gathered so far, which would otherwise go on pulling down.
    // EndAutoMove or DeActive gives the gravity back.
    if (!motion.m_UseGravity) body.CharacterGravitySpeed = body.Gravity = 0;
}

Vec3 Appear::ChooseVelocity(const AutoMotion& motion) const {
    const Character& owner = GetOwner();
    const Ptr<Character> target = owner.GetMyCurrentTarget();
    const Ptr<Skill> skill = GetCurrentSkill(owner);
    const int32_t type = motion.m_Type;
    const bool isAhead = type == kAhead || type == kAheadWithoutLimit;
    const Ptr<SkillAppear> stage = skill ? skill->GetSkillAppear(skill->GetLastSkillStage()) : nullptr;
    const Ptr<SkillDamageInfo> cast = stage ? stage->GetSkillDamageInfo() : nullptr;
    const int32_t angle = cast ? cast->MoveAngle : 0;
    // Turned about the upright axis by the angle of the current skill stage, 0 without one. The
    // sideways speed is not used here.
    if ((type == kAtTarget && target) || (isAhead && !owner.m_IsRockerControl))
        return Turn({0, 1, 0}, static_cast<float>(angle)) * Vec3{motion.m_XSpeed, motion.m_YSpeed, 0};
    // The speed is chosen to arrive just in time: a point 3 m off with 0.5 s to go gives 6 m/s.
    // Time 0 would divide by zero, so such motions take the plain speeds at the end.
    if ((type == kToTarget || type == kToMaster) && motion.m_Time != 0) {
        const auto* pet = dynamic_cast<const CharacterPet*>(&owner);
        const bool isAimed = dynamic_cast<const SkillAppear*>(this) && skill && skill->m_IsIndicator;
        const Vec3 point = type == kToMaster && pet
                               ? GetAutoMoveByTarget(pet->m_Master.Get(), motion.m_XRealSpeed)
                           : type == kToTarget && isAimed ? skill->GetLastCastPosition()
                                                          : GetAutoMoveByTarget(target, motion.m_XRealSpeed);
        // A zero vector stands for "no point found". A distant fighter that seems to aim keeps its
        // upward or downward speed; others do not move.
        if (point == Vec3{})
            return owner.IsNetCharacter() && SeemsToAim(owner, skill) ? Vec3{0, motion.m_YSpeed, 0} : Vec3{};
        const Vec3 way = point - owner.GetPosition();
        return {way.x / motion.m_Time, motion.m_YSpeed, way.z / motion.m_Time};
    }
    Vec3 velocity{motion.m_XSpeed, motion.m_YSpeed, 0};
    const float stick = owner.m_IsRockerControl ? owner.m_JoyStickDirection.z : 0;
    // The stick gives only the sign, and only past half its way: a ZSpeed of 2 with the stick at
    // -0.8 gives -2, at 0.3 nothing.
    if (motion.m_ZSpeed > 0 && std::abs(stick) > 0.5f) velocity.z = std::copysign(motion.m_ZSpeed, stick);
    return velocity;
}

void Appear::LimitSpeed(float limit) {
    const Character& owner = GetOwner();
    const Ptr<Character> target = owner.GetMyCurrentTarget();
    // For this type the limit is a top speed, held for x and z separately; for types 0 and 1 it is
    // a distance, and height speed stays. Types 3 and 4 ignore it.
    if (m_AutoMoveType == kToTarget) {
        m_AutoMoveDir.x = Clamp(m_AutoMoveDir.x, -limit, limit);
        m_AutoMoveDir.z = Clamp(m_AutoMoveDir.z, -limit, limit);
    } else if (m_AutoMoveType <= kAtTarget && target && owner.Distance(*target) < limit) {
        m_AutoMoveDir.x = m_AutoMoveDir.z = 0;
    }
}

// A falling attack is one straight way down, which the server is told at once. True: it now leads the fall.
bool Appear::PlanFall() {
    Character& owner = GetOwner();
    const Vec3 here = owner.GetPosition();
    float height = 0;
    const bool isWall = BattleHelper::GetHitWallPoint(here, Normalized(m_AutoMoveDir), height);
    // Needs a downward speed other than 0, which the caller has checked. From height 5 to 0 at -10
    // m/s takes 0.5 s, and an x speed of 4 carries it 2 m ahead.
    float seconds = std::abs((here.y - height) / m_AutoMoveDir.y);
    const Vec3 hit{here.x + m_AutoMoveDir.x * seconds, height, here.z + m_AutoMoveDir.z * seconds};
    Vec3 end = hit;
    if (isWall) {  // it slides down there
        end.y = OtherTool::GetPointOnGround_Y(hit.x, hit.z);
        // The slide keeps the same downward speed: a wall met at height 3 after 0.2 s, with ground
        // at 0, adds 0.3 s.
        seconds += std::abs((height - end.y) / m_AutoMoveDir.y);
    }
    owner.SyncCharacterPosInfo(end, hit, seconds, 1);
    if (!IsOnline()) return false;
    // Stops AutoMove from moving the body as well while DoLinerMove leads it.
    m_CanAutoMove = false;
    m_AutoMoveTime = 0;
    owner.DoLinerMove(end, hit, seconds);
    return true;
}

void Appear::AutoMove(float seconds) {
    CharacterControllerManager& body = GetOwner().GetCCManager();
    if (!m_CanAutoMove) {
        body.IsStopUseGravitySpeed = false;
        return;
    }
    // During a frame pause the motion slows by the given share, and its clock with it, so the
    // distance stays the same.
    if (GetOwner().IsPauseFram()) seconds *= GetOwner().PauseFrameAniPercent;
    const float left = m_AutoMoveTime - m_CurAutoMoveStarTime;
    if (m_AutoMoveTime > 0) m_CurAutoMoveStarTime += seconds;
    const bool isLast = m_AutoMoveTime > 0 && m_AutoMoveTime <= m_CurAutoMoveStarTime;
    if (!isLast && !IsUseGravity) body.Gravity = 0;
    // The last step covers only the time left: with 0.48 of 0.5 s gone, a step of 0.03 moves for
    // 0.02. The way covered thus does not depend on the frame rate.
    AutoMoveStep(isLast ? left : seconds);
    if (isLast) EndAutoMove();
}

void Appear::EndAutoMove() {
    m_AutoMoveTime = m_CurAutoMoveStarTime = 0;
    m_CanAutoMove = false;
    GetOwner().GetCCManager().Gravity = m_RoleGravity;
}

void Appear::AutoMoveStep(float seconds) {
    Character& owner = GetOwner();
    if (!owner.IsNetCharacter()) {  // the server moves those along the ground
        owner.m_Velocity = {m_AutoMoveDir.x, 0, m_AutoMoveDir.z};
        owner.GetCCManager().Move(owner.m_Velocity * seconds);
    }
    // Height is moved apart from the ground plane, so that it also applies to characters the
    // server moves.
    owner.GetCCManager().Move({0, m_AutoMoveDir.y * seconds, 0});
    if (IsSyncAutoMove) owner.SyncCharacterPosInfo(MoveMode::Forward, 1);
}

void Appear::LastAutoMove() {
    const float left = m_AutoMoveTime - m_CurAutoMoveStarTime;
    // A motion that has not taken its first step is dropped, not made up, and so is one without a
    // time.
    if (GetOwner().IsNetCharacter() || m_CurAutoMoveStarTime <= 0 || m_AutoMoveTime <= 0 || left <= 0) return;
    GetOwner().GetCCManager().Move(m_AutoMoveDir * left);
}

// Level with the target, at its side: the near one, or its front or back.
Vec3 Appear::GetAutoMoveByTarget(Ptr<Character> target, float xRealSpeed) const {
    if (!target) return {};
    const Vec3 there = target->GetPosition();
    const bool looksLeft = target->GetCharacterDirection() == CharacterDirection::Left;
    // The sign picks the side: positive is the target's front, negative its back, 0 the side where
    // the owner stands.
    const bool isRight = xRealSpeed == 0  ? there.x <= GetOwner().GetPosition().x
                         : xRealSpeed > 0 ? !looksLeft
                                          : looksLeft;
    // Here the value is a gap, not a speed, counted from the target's edge. With x 10, radius 0.5
    // and value 1, a target facing right gives 11.5, one facing left 8.5.
    const float way = std::abs(xRealSpeed) + target->GetProperty().Radius;
    return {there.x + (isRight ? way : -way), there.y, there.z};
}

}  // namespace game
