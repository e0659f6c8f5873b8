/*
 * Carries a fighter's state between this program and the server, in both directions. Incoming
 * packets pass through ChangeValueNet for movement and the PushDamage methods for hits; these
 * change the AI state, facing, flashes and counters, and hand the actual travel to m_syncMove.
 * Outgoing hits and bullets are packed into a BGGSFSMBaseData and given to GameRealTimeComp at
 * once, while positions are only queued in m_SyncMove. Both directions share m_NetPos, m_Velocity
 * and the StopGravity flag, so a timed move has to be ended through StopLinerMove before another
 * takes over.
 */
#include "action/states/Acts.h"
#include "action/states/Air.h"
#include "action/states/Ground.h"
#include "action/states/Hits.h"
#include "buff/PassiveSkillManager.h"
#include "character/Character.h"
#include "character/kinds/Kinds.h"
#include "character/look/BodyLook.h"
#include "combat/BulletComponent.h"
#include "combat/SkillController.h"
#include "combat/bullets/BulletBase.h"
#include "common/Constant.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/Geometry.h"
#include "common/GlobalCacheValueManager.h"
#include "common/GlobalConst.h"
#include "common/OtherTool.h"
#include "config/tables/BuffTables.h"
#include "config/tables/SkillTables.h"
#include "effect/sound/SoundExtension.h"
#include "engine/Tweens.h"
#include "hud/ShowHUDInfo.h"
#include "net/GameRealTimeComponent.h"
#include "net/sync/CharacterSyncMove.h"
#include "schema/ConfigModel/CharacterInfoInfo.h"

// What the server is told of this fighter, and what it says of it.

namespace game {
namespace {

using CS = CHARACTER_STATE;

constexpr float kFlashSeconds = 0.15f;
constexpr int32_t kNoDamage = 25;  // a damage value that is not shown

// A sub-skill above 0 replaces the skill in the lookup: skill 100 with sub-skill 101 finds the
// stage of 101, with sub-skill 0 that of 100. The result may be null, and callers check for it.
const SkillStageRow* FindStage(int32_t skill, int32_t stage, int32_t subSkill) {
    return DataConfigSkillStageInfoInfoList::Singleton().GetSkillStageDataConfigByID(
        subSkill > 0 ? subSkill : skill, stage);
}
const SkillStageRow* FindStage(const BGGSFSMBaseData& data) {
    return FindStage(data.nSkillID, data.nSkillStageID, data.nSubSkillID);
}

// "radius|hits|ratio": each bounce leaves so much of the damage.
float GetRatioAfterBounces(const BulletData& shot) {
    // With fewer than three parts there is no ratio and the damage stays whole. Otherwise the
    // ratio is raised to the hits so far: 0.8 gives 1 before the first hit and 0.64 after two.
    const std::vector<float> bounce = OtherTool::SplitToFloat(shot.ProjectileInfo->BOUNCE, "|");
    return bounce.size() < 3 ? 1 : std::pow(bounce[2], static_cast<float>(shot.HitCount));
}

// Gate for all outgoing reports: a fighter without m_NeedNetSync, or any fighter while offline,
// tells the server nothing.
bool IsReporting(const Character& character) { return character.m_NeedNetSync && IsOnline(); }

}  // namespace

void Character::ChangeState(CS state, const Value& /*param*/) {
    // Any state but CS_DIE clears the flag, so a fighter who lives again can have his next death
    // told. Entering CS_DIE leaves it as it is.
    if (state != CS::CS_DIE) m_IsDeathTold = false;
    // A new state starts without the old net move and with gravity on, so a timed move cut short
    // by the change cannot leave him hanging in the air.
    if (m_syncMove) m_syncMove->ResetNetMove();
    m_CharacterData->StopGravity = false;
}

bool Character::MoveToPos(float seconds) { return m_syncMove && m_syncMove->MoveToPos(seconds); }

// ---- what the server says ----

void Character::ChangeValueNet(const BGGSFSMBaseData& state, CS kind) {
    // kind says how to handle the packet, and nStateId in what state he ends. They may differ:
    // kind CS_MOVE with nStateId CS_IDLE is the last stretch of a walk.
    if (kind == CS::CS_Null) kind = static_cast<CS>(state.nStateId);
    // The dead are not moved by late packets.
    if (kind == CS::CS_STOPMOVE || IsInState(CS::CS_DIE)) return;
    if (kind == CS::CS_IDLE) return ResetToNetTransform(state, false);
    // Who walks on after a rest would else walk back to where he rested.
    if (static_cast<CS>(state.nStateId) == CS::CS_MOVE) m_CharacterData->m_NetPackage = state;
    // By default the height comes from the ground under the point, not from the packet. Only
    // knock-fly, skill and grasp put the packet's own height in its place.
    m_NetPos = std::get<1>(OtherTool::GetPointOnGround(state.fPosX, state.fPosZ));
    m_Velocity = {state.fVelocityX, 0, state.fVelocityZ};
    ResetToNetCharacterDirection(state);
    if (kind == CS::CS_KNOCKFLY) {
        m_NetPos.y = state.fPosY;
        m_Velocity.y = state.fVelocityY;
    } else {
        // Who shall stand there goes the rest as fast as before, and as fast as he can if he had only begun.
        const bool isLast = static_cast<CS>(state.nStateId) == CS::CS_IDLE && m_syncMove;
        // Only the last stretch needs a real speed. For the others 1 merely gives the direction
        // below a length.
        const float speed =
            isLast ? std::max(m_syncMove->GetReportedSpeed(), m_MoveAppear->GetRealMoveSpeed()) : 1;
        // A packet without velocity still has to bring him to the goal, so he heads straight for
        // it. On the last stretch, with 2 reported and 4.5 as his walking speed, he goes at 4.5;
        // otherwise at 1.
        if (m_Velocity == Vec3{}) m_Velocity = Normalized(m_NetPos - GetPosition()) * std::max(1.0f, speed);
        switch (kind) {
            // MoveAfterServer reads m_NetPos, so it must run after the lines above.
            case CS::CS_MOVE: MoveAfterServer(state); break;
            case CS::CS_PLAYANIMATION:
                if (state.nAnimID == 0) break;
                GetAI().Get<PlayAnimationState>().SetParam({state.nAnimID});
                // If he is already playing an animation, only the parameter is renewed and the
                // state is not entered again.
                if (!IsInState(kind)) GetAI().ChangeTo<PlayAnimationState>();
                break;
            case CS::CS_SKILL:
                if (state.nTime <= 0) break;
                m_NetPos.y = state.fPosY;
                // For a timed skill the packet's velocity fields hold a point to pass on the way,
                // not a speed. SyncCharacterPosInfo fills them the same way. The return skips
                // SetMoveToPos, which would pull against the timed move.
                return DoLinerMove(m_NetPos, {m_Velocity.x, state.fVelocityY, m_Velocity.z}, state.nTime);
            // End and hit are the same point here, so DoLinerMove goes there in one straight
            // piece.
            case CS::CS_GRASP: m_NetPos.y = state.fPosY; return DoLinerMove(m_NetPos, m_NetPos, state.nTime);
            // The server decides here only whether the jump is a running one; the state itself is
            // not changed.
            case CS::CS_JUMPUP: GetAI().Get<JumpUpState>().IsRun = state.IsRunningJump(); break;
            case CS::CS_FALLDOWN: GetAI().Get<FallDownState>().IsRun = state.IsRunningJump(); break;
            case CS::CS_LAND: GetAI().Get<LandState>().IsRun = state.IsRunningJump(); break;
            default: break;
        }
    }
    if (m_syncMove) m_syncMove->SetMoveToPos(m_NetPos, kind == CS::CS_KNOCKFLY, kind == CS::CS_SKILL);
}

void Character::MoveAfterServer(const BGGSFSMBaseData& state) {
    // Mode 0 means that none was sent, and he keeps the one he has.
    if (state.nMoveMode != 0) m_MoveAppear->SetMoveMode(static_cast<MoveMode>(state.nMoveMode));
    MoveState& moving = GetAI().Get<MoveState>();
    moving.SetParam({MoveType::MT_TransToPos, m_NetPos, state.fSpeed});
    // While he already walks, only the goal of the running appearance is replaced. Entering the
    // state anew with every packet would start the walk over each time.
    if (GetCurAppear() == m_MoveAppear.get() && m_MoveAppear->IsActive() && IsInState(CS::CS_MOVE))
        return m_MoveAppear->SetMovePosition(MoveType::MT_TransToPos, m_NetPos, 0, nullptr);
    GetAI().ChangeState(moving);
}

void Character::FallAfterServer() {
    if (!IsInState(CS::CS_KNOCKFLY)) GetAI().ChangeTo<KnockFlyState>();
    // Checked after the state change, so it sees whatever appearance the knock-fly state has just
    // set.
    if (GetCurAppear() != m_KnockFlyDownAppear.get()) ChangeAppear(*m_KnockFlyDownAppear, false);
}

void Character::ResetToNetTransform(const BGGSFSMBaseData& state, bool resetY) {
    // A bound summoned fighter is not placed by the server's packets.
    if (IsSummonedBind()) return;
    const Vec3 here = GetPosition();
    const auto [isGround, ground] = OtherTool::GetPointOnGround(state.fPosX, state.fPosZ);
    const Vec3 goal = resetY ? ground : Vec3{state.fPosX, here.y, state.fPosZ};
    ResetToNetCharacterDirection(state);
    const bool isFollowed = dynamic_cast<CharacterPlayerNet*>(this) || dynamic_cast<CharacterMonster*>(this);
    // With resetY the time follows the height: 3 units take 0.3 seconds, and from 10 units on it
    // stays at 1. Otherwise other players and monsters glide for half a sync span, and everyone
    // else is placed at once.
    const float seconds = resetY       ? std::min(1.0f, std::abs(here.y - goal.y) / 10)
                          : isFollowed ? GlobalConst::SyncFrequencySpan * 0.5f
                                       : 0;
    // An older timed move would go on pulling him towards its own goal.
    StopLinerMove();
    const float way = game::Distance(here, goal);
    // Gaps of 3 or more are jumped, but only where there is ground to stand on; without it he
    // stays where he is.
    if (way >= 3 && !isGround) return;
    if (!IsLockedToSides()) GetObject().SetForward(state.GetFaceDir());
    if (way >= 3) return GetObject().SetPosition(ground);
    // Tiny gaps are closed at once. So is a sideways gap with resetY and no difference in height,
    // because the time is then 0.
    if (way <= 0.15f || seconds <= 0 || !m_syncMove) return GetObject().SetPosition(goal);
    m_syncMove->DoLinerMove(goal, seconds, false, {});
}

void Character::ResetToNetCharacterDirection(const BGGSFSMBaseData& state) {
    // Free faces turn by other means than left and right. For the rest an x of exactly 0 counts as
    // left.
    if (UseFaceType == SceneCharacterFace::Free) return;
    SetCharacterDirection(state.fFaceDirX > 0 ? CharacterDirection::Right : CharacterDirection::Left);
    ForceSetToDir(GetCharacterDirection());
}

void Character::ResetToNetCharacterHeight(const BGGSFSMBaseData& state) {
    if (IsSummonedBind() || !m_syncMove) return;
    const Vec3 here = GetPosition();
    const float height = OtherTool::GetPointOnGround_Y(state.fPosX, state.fPosZ),
                way = std::abs(here.y - height);
    // Only the height changes; x and z stay his own although the ground is measured at the
    // packet's point. A gap of 5 units takes 0.5 seconds, and one up to 0.1 is left alone.
    if (way > 0.1f) m_syncMove->DoLinerMove({here.x, height, here.z}, std::min(1.0f, way / 10), false, {});
}

// To the end, or first up to `hit` and then down.
void Character::DoLinerMove(Vec3 end, Vec3 hit, float seconds) {
    // Gravity would pull him off the line; EndLinerMove turns it on again.
    m_CharacterData->StopGravity = true;
    if (!m_syncMove) return;
    m_LinerEnd = end;
    // The way through hit is taken only if hit has the end's x and lies above it.
    if (hit.x != end.x || hit.y <= end.y)
        return m_syncMove->DoLinerMove(end, seconds, false, On(&Character::EndLinerMove, this));
    const float fall = hit.y - end.y, from = GetPosition().y - end.y;
    // Time is split by height. From 5 over the end with hit at 4, the share is 0.8, so the last
    // leg gets 80% of the time. If he stands level with the end, 2 stands in for the division by
    // zero and leads to the next line.
    float share = from == 0 ? 2 : std::abs(fall / from);
    // From 1 with hit at 4 he rises 3 and falls 4, so the fall gets 4/7 of the time: 0.4 of 0.7
    // seconds.
    if (share > 1) share = fall / (fall + std::abs(hit.y - GetPosition().y));  // it really rises first
    // Kept in a member, like m_LinerEnd, because the callback that starts the second leg takes no
    // arguments.
    m_LinerFall = share * seconds;
    m_syncMove->DoLinerMove(hit, seconds - m_LinerFall, false, On(&Character::FallLinerMove, this));
}
void Character::FallLinerMove() {
    m_syncMove->DoLinerMove(m_LinerEnd, m_LinerFall, false, On(&Character::EndLinerMove, this));
}
void Character::EndLinerMove() { m_CharacterData->StopGravity = false; }
void Character::StopLinerMove() {
    // This stops all tweens on his object, not just the timed moves begun here.
    GetWorld().Get<Tweens>().StopAll(GetObject());
    EndLinerMove();  // which it cannot do any more
}

void Character::PushDamageStateNet(bool /*isShowHUD*/, const BGGSFSMBaseData& damage) {
    if (IsInState(CS::CS_DIE)) return;
    const auto state = static_cast<CS>(damage.nStateId);
    // The player's own cast can withstand a hit: if the skill's check says so, nothing is changed
    // and the cast goes on.
    if (BelongsToPlayer() && IsInState(CS::CS_SKILL) && m_SkillController) {
        const Ptr<Skill> skill = m_SkillController->GetCurrentSkill();
        const bool isFlown = state == CS::CS_KNOCKFLY || state == CS::CS_KNOCKDOWN;
        if (skill && ((isFlown && skill->CheckIsStateCanRelease(7)) ||
                      (state == CS::CS_BE_HIT && skill->CheckIsStateCanRelease(6))))
            return;
    }
    StopLinerMove();
    // Stored before any state message goes out, so a state that reads m_NetPackage finds this hit
    // and not the one before.
    m_CharacterData->m_NetPackage = damage;
    ResetToNetCharacterDirection(damage);
    const SkillStageRow* stage = FindStage(damage);
    // Measured before ResetToNetTransform may move him; afterwards the distance he was thrown
    // would be lost.
    const Vec3 here = GetPosition(), offset{damage.fPosX - here.x, 0, damage.fPosZ - here.z};
    const auto hitState = static_cast<CharacterHitState>(damage.nDamageType);
    if (state == CS::CS_KNOCKDOWN) {
        // Placing comes first even if he already lies there; only the message is skipped then, so
        // he does not fall down twice.
        ResetToNetTransform(damage, true);
        if (IsInState(state)) return;
        GetAI().SendStateMessage(state, {offset, Length(offset) <= 0.01f ? 0 : damage.fSpeed});
        return BeHitRemoveWeapon(hitState);
    }
    // Follow-up packets of the same hit, with bStart false, only move him on and do not restart
    // the hit state.
    if (state != CS::CS_BE_HIT || damage.bStart) GetAI().SendStateMessage(state, {hitState, offset, stage});
    BeHitRemoveWeapon(hitState);
    // A hit that changes no state shows only the immunity flash.
    if (state == CS::CS_Null)
        return GetLook().StartSetCharacterMaterial(HitMaterialsType::ImmunityHardStraight, kFlashSeconds);
    if (state != CS::CS_BE_HIT && state != CS::CS_KNOCKFLY) return;
    GetLook().StartSetCharacterMaterial(HitMaterialsType::HIT, kFlashSeconds);
    if (state == CS::CS_KNOCKFLY) {
        m_CharacterData->StopGravity = true;
        return;
    }
    if (Length(offset) <= 0.02f || !m_syncMove) return;
    const float way = damage.fPosX - m_NetPos.x;
    // He has not yet passed the goal, seen from the last net position: from 2 to 5, standing at 4,
    // he still has to go on, but at 6 he does not.
    const bool isBefore = (way > 0 && here.x <= damage.fPosX) || (way < 0 && here.x >= damage.fPosX);
    const float mass = GetProperty().GetMass();
    // Power 600 and mass 60 give 10. Without a stage or a mass above 0, or once he is past the
    // goal on a follow-up, the speed is 0.
    m_Velocity.x = (damage.bStart || isBefore) && stage && mass > 0 ? stage->HIT_DISTANCE_POWER / mass : 0;
    m_Velocity.z = 0;
    m_syncMove->SetMoveToPos({damage.fPosX, 0, damage.fPosZ}, false, false);  // in the air he falls as always
}

// The player's own fighter is pushed back while he walks or strikes.
void Character::PushDamageStateNet(int32_t skill, int32_t stageId, int32_t subSkill,
                                   Ptr<Character> attacker) {
    const SkillStageRow* stage = FindStage(skill, stageId, subSkill);
    const CharacterProperty& property = GetProperty();
    if (!BelongsToPlayer() || !IsVisible() || !stage || !attacker || property.ImmunityRepel_Buff ||
        GetRow().IMMUNITY_REPEL != 0)
        return;
    const Ptr<Skill> casting = m_SkillController ? m_SkillController->GetCurrentSkill() : nullptr;
    const SkillStageRow* own =
        IsInState(CS::CS_SKILL) && casting ? casting->GetCurrSkillStageData() : nullptr;
    // The hit must outrank him: his own repel level counts while he walks, that of his skill stage
    // while he casts on the ground. In other states he is not pushed.
    const bool isPushed = IsInState(CS::CS_MOVE) ? GetRow().CHARACTER_REPEL_LEVEL < stage->REPEL_LEVEL
                                                 : own && own->SKILL_REPEL_LEVEL < stage->REPEL_LEVEL &&
                                                       own->BREAK_OFF_REPEL == 0 && !IsInAir();
    if (!isPushed || property.GetMass() <= 0) return;
    const bool looksSame = attacker->GetCharacterDirection() == GetCharacterDirection();
    const bool isRightOfMe = attacker->GetPosition().x > GetPosition().x;
    const bool looksAtIt = isRightOfMe == (GetCharacterDirection() == CharacterDirection::Right);
    bool isNegative = false;
    if (IsInState(CS::CS_SKILL)) {  // along the world's x
        const bool looksLeft = attacker->GetCharacterDirection() == CharacterDirection::Left;
        // Direction 1 pushes the way the attacker looks, 2 the opposite way, and 0 away from the
        // attacker.
        isNegative = stage->HIT_DIRECTION == 1   ? looksLeft
                     : stage->HIT_DIRECTION == 2 ? !looksLeft
                                                 : stage->HIT_DIRECTION == 0 && isRightOfMe;
    } else {  // ahead of itself
        // The same three directions, measured against his own facing. With direction 0 and the
        // attacker in front, the push is backwards; with the attacker behind him, it is forwards.
        isNegative = stage->HIT_DIRECTION == 1   ? !looksSame
                     : stage->HIT_DIRECTION == 2 ? looksSame
                                                 : stage->HIT_DIRECTION == 0 && looksAtIt;
    }
    const float speed = stage->HIT_DISTANCE_POWER / property.GetMass();
    m_BeHitTime = stage->HIT_STATE_TIME;
    SkillBackSpeed = isNegative ? -speed : speed;
    // The timer of an earlier push would otherwise end this one too soon: after a hit of 0.3
    // seconds, one that follows 0.2 later would last only 0.1.
    m_SkillBack.Stop();
    m_SkillBack = StartRoutine(EndSkillBack(stage->HIT_STATE_TIME));
}

Routine Character::EndSkillBack(float seconds) {
    co_await Seconds(seconds);
    SkillBackSpeed = m_BeHitTime = 0;
}

void Character::PushDamageValueNet(bool /*isAttacker*/, Ptr<Character> attacker,
                                   const BGGSFSMBaseData& damage) {
    GetLook().StartSetCharacterMaterial(HitMaterialsType::HIT, kFlashSeconds);
    BeAttackedBeforeHP = Truncate(GetProperty().GetCurHP());
    const SkillStageRow* stage = FindStage(damage);
    const bool isWeapon = GetModifiers().GetDamageType(stage) == Constant::DamageType::MachineGun;
    const auto* summoned =
        attacker ? dynamic_cast<CharacterSummonerData*>(attacker->m_CharacterData.Get()) : nullptr;
    // A summoned fighter's hits count as the player's, but only his direct owner is looked at.
    const bool isHis = attacker && (attacker->BelongsToPlayer() ||
                                    (summoned && summoned->m_Owner && summoned->m_Owner->BelongsToPlayer()));
    const float strength = std::abs(static_cast<float>(damage.nDamageValue));  // that of shots is below 0
    // Numbers are shown only if the player dealt or took the damage, so fights between others stay
    // off the screen.
    if (damage.nDamageType != kNoDamage && (isHis || BelongsToPlayer()))
        PushDamageHUD(damage.nDamageType, Truncate(strength), isWeapon, stage ? stage->SKILL_GROUP : 0);
    // Damage -40 with an armor base of 0.5 takes 20 from the armor; without a stage it takes the
    // full 40.
    BeHitSetArmor(strength * (stage ? stage->ARMOR_BASE : 1));
    if ((damage.nDamageType == kNoDamage || damage.nDamageValue < 0) && damage.nBulletIndex != 0 &&
        damage.eState == 0)
        GameEntry::Bullet->SetBulletHitCount(damage.nBulletIndex, attacker);
    if (attacker) {
        attacker->AddComboCount(1);
        ++attacker->HitDamageCount;
        attacker->AddHitTargetDamageCount(GetId());
        if (stage)
            BeHitBackHitFlyHitBroken(*attacker, *stage, static_cast<CharacterHitState>(damage.nDamageType), 0,
                                     0);
    }
    constexpr double kBetweenSounds = 0.02;  // seconds
    if (!IsAvailable() || !stage) return;
    // The time is stored only if a sound was really played. Of two hits 0.01 seconds apart the
    // second stays silent, so a burst does not pile up sounds.
    if (const double now = GetWorld().GetClock().m_RealTime;
        now - m_BeHitSoundTime > kBetweenSounds && SoundExtension::PlayBeHitSound(*this, *stage))
        m_BeHitSoundTime = now;
}

void Character::PushDamageHUD(int32_t type, int32_t value, bool isWeapon, int32_t buff) {
    const auto kind = static_cast<DamageResultType>(type);
    const auto* row = DataConfigBuffConfigInfoList::Singleton().GetInfoById(buff);
    // buff is the id of a row that helps to make the text; PushDamageValueNet passes the stage's
    // SKILL_GROUP for it. Nothing is drawn here: the event hands the finished text on.
    ShowHUDInfo info{this, HUDType::HT_DAMAGEVALUE, kind, TextOfDamage(kind, value, row)};
    info.IsWeapon = isWeapon;
    BGEvent.SendEvent(EVENT_FIGHT_SHOW_DAMAGE_VALUE, info);
}

// ---- what the server is told ----

void Character::OnSkillHitCharacters(const std::vector<Ref<Character>>& targets, const SkillDamageInfo& cast,
                                     Vec3 /*hitPos*/, Ptr<BulletBase> bullet, int32_t ammuCost,
                                     int32_t bulletState) {
    if (!IsReporting(*this) || !cast.m_Skill) return;
    Skill& skill = *cast.m_Skill;
    // A shot strikes with the stage that has fired it, whatever he does by now.
    const SkillStageRow* stage =
        bullet ? bullet->GetBulletData()->SkillStageInfo : skill.GetCurrSkillStageData();
    BGGSFSMBaseData report;
    report.nIndexID = m_CharacterData->CharacterID;
    report.fSkillRate = stage ? stage->PCTBASE : 0;
    report.fDamageRate = 1;
    report.SetPosition(bullet ? bullet->GetObject().GetPosition() : GetPosition());
    if (bullet) {
        report.nBulletIndex = bullet->GetId();
        report.nProgressCount = cast.ChargeCount;
        report.nProgressStageId = cast.ChargeSkillStage;
        const BulletData& shot = *bullet->GetBulletData();
        report.fDamageRate = GetRatioAfterBounces(shot);
        // The stage's share and the projectile's multiply: 1.2 and 0.5 give 0.6. Loss by bounces
        // stays apart in fDamageRate.
        report.fSkillRate *= shot.ProjectileInfo->ATTACK_BASE;
    }
    if (!targets.empty()) {
        report.Attacker = this;
        report.Targets = targets;
    }
    report.fFaceDirX = GetCharacterDirection() == CharacterDirection::Right ? 1.0f : -1.0f;
    const Ptr<Skill> last = m_SkillController ? m_SkillController->GetLastSkill() : nullptr;
    const int32_t id = skill.GetSkillID();
    // If the last skill names this one as its next combo step, the report carries the last skill's
    // id and puts this one in nSubSkillID. After 100 with next 101, casting 101 reports 100 and
    // 101, and FindStage turns that back into 101.
    const bool isFollowUp =
        last && last->m_SkillConfigInfo && last->m_SkillConfigInfo->Skill_Combo_Next == id;
    report.nSkillID = isFollowUp ? last->GetSkillID() : id;
    report.nSubSkillID = isFollowUp ? id : 0;
    report.nSkillStageID = bullet && stage ? stage->SKILL_STAGE_ID : skill.GetLastSkillStage();
    report.nDamageIndex = cast.nDamageIndex;
    report.nAmmuCost = ammuCost;
    report.eState = bulletState;
    GameEntry::GameRealTimeComp->OnSkillHitCharacters(report);
}

void Character::OnSpawnBullet(int32_t bullet, int32_t projectile, int32_t skill, int32_t stage,
                              int32_t damageIndex, Vec3 direction, Vec3 position, int32_t destroyCount,
                              int32_t cost, float destroyTime) {
    if (!IsReporting(*this)) return;
    BGGSFSMBaseData report;
    report.nIndexID = m_CharacterData->CharacterID;
    report.nSkillID = skill;
    report.nSkillStageID = stage;
    report.SetFaceDir(direction);
    report.SetPosition(position);
    report.nDamageIndex = damageIndex;
    report.nProjectileID = projectile;
    report.nBulletIndex = bullet;
    report.nDestroyCount = destroyCount;
    report.nAmmuCost = cost;
    // Spawns take the same call as hits; bGenBullet is set only here, and no targets are filled
    // in.
    report.bGenBullet = true;
    report.eState = 1;
    report.nDestroyTime = destroyTime;
    GameEntry::GameRealTimeComp->OnSkillHitCharacters(report);
}

void Character::SyncCharacterPosInfo(MoveMode mode, float speed) {
    if (IsReporting(*this))
        m_SyncMove.push_back(
            {GetPosition(), GetObject().GetForward(), m_Velocity, speed, static_cast<int32_t>(mode)});
}

void Character::SyncCharacterPosInfo(Vec3 end, Vec3 hit, float seconds, float speed) {
    // The end takes the slot of the position and hit that of the velocity, which is how
    // ChangeValueNet reads a timed skill move.
    if (IsReporting(*this)) m_SyncMove.push_back({end, GetObject().GetForward(), hit, speed, 0, seconds});
}

}  // namespace game
