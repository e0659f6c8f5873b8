/*
 * Plays one stage of a skill on its owner and gives him back his own height and protection when it
 * ends. Active copies the row's values into the character and makes a SkillDamageAction, which
 * walks the strike moments and charge steps on its own clock and writes them into the shared cast
 * info. Update drives that action first, then ends the stage early or when the button is let go.
 * Time left over at an end is kept for the stage numbered one higher, if that begins in the same
 * frame. A strike can end the stage from within its own update, so the skill is held and
 * references are asked again.
 */
#include "combat/SkillAppear.h"

#include "buff/BuffBase.h"
#include "buff/SkillModifiers.h"
#include "character/Character.h"
#include "character/kinds/Kinds.h"
#include "character/look/HangingEffects.h"
#include "combat/SkillController.h"
#include "combat/weapons/ServerWeapon.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/OtherTool.h"
#include "common/StringUtil.h"
#include "engine/motion/Animation.h"
#include "scene/CameraComponent.h"

// What every stage does to the one who plays it.

namespace game {
namespace {

// Compared as whole values, not as bits: a row gives one protection or the other, and any other
// number gives neither.
enum Guard { kNoDamage = 1, kInvincible = 2 };  // BREAK_OFF_ATTACK
constexpr int32_t kFacesTarget = 1;             // AUTO_TURNFACE
// In seconds. With kEarlyFrames it puts the end 3 * 0.03 = 0.09 s before the clip's; the row's
// camera times use kRowFrames instead, where 45 means 1.5 s.
constexpr float kFrame = 0.03f;
constexpr float kRowFrames = 30;  // a second, in OFFSET_START and its like
constexpr int kEarlyFrames = 3;  // a stage ends a little before its clip, for the next one to follow

}  // namespace

const ClassOf<SkillAppear, Appear> SkillAppear::s_Class{
    "SkillAppear",
    Field("isJoystickMove", &SkillAppear::isJoystickMove),
    Property("m_SkillID", &SkillAppear::GetSkillID),
    Property("SkillDamageInfo", &SkillAppear::GetSkillDamageInfo, &SkillAppear::SetSkillDamageInfo),
    Method("GetSkillStageConfig", &SkillAppear::GetSkillStageConfig),
    Method("StopSkillDamageAction", &SkillAppear::StopSkillDamageAction),
};
const ClassOf<MonsterMagicSkillAppear, SkillAppear> MonsterMagicSkillAppear::s_Class{
    "MonsterMagicSkillAppear"};

// A stage number without a row leaves m_Row null. Such a stage can still be played and ended, so
// what runs outside Active's own test has to check m_Row itself.
SkillAppear::SkillAppear(const ClassInfo* itsClass, Skill& skill, int32_t stage)
    : Appear(itsClass, 0), m_Skill(skill), m_Stage(stage), m_Row(skill.GetSkillStageData(stage)) {
    if (m_Row) animationName = m_Row->ANIMATION;
}

// The character's skills may be exchanged while one of them plays.
SkillAppear::~SkillAppear() { RestoreOwner(); }

bool SkillAppear::IsWeaponSkill() const { return SkillController::IsWeaponSkill(m_Skill); }
SkillController& SkillAppear::GetController() const { return *GetOwner().GetSkills(); }

void SkillAppear::Active() {
    Character& owner = GetOwner();
    owner.EndPause();  // of the clip before
    m_StartTime = owner.GetWorld().GetClock().m_GameTime;
    m_CameraTime = 0;
    m_IsCameraBack = false;
    if (GameEntry::Camera) {
        int32_t& index = GameEntry::Camera->CameraOffsetIndex;
        // Starts again at 1, since a signed overflow would be undefined. Each activation thus
        // gives the camera a number that differs from the last one.
        index = index == std::numeric_limits<int32_t>::max() ? 1 : index + 1;
    }
    if (!m_Row) return;
    ApplyToOwner();
    m_JoyStickMoveSpeed =
        m_Row->JOYSTICK_MOVE_SPEED + owner.GetModifiers().GetSkillJoystickMoveSpeedChange(*m_Row);
    isJoystickMove = m_Row->IS_JOYSTICK_MOVE;
    animationName = m_Row->ANIMATION;
    crossAnimation = true;
    SetAnimationSpeed(m_Row->SKILL_SPEED);
    // For a net character no action is made, so his stage neither strikes nor charges from here.
    if (!owner.IsNetCharacter()) StartSkillDamageAction();
    HearBuffs(owner.IsNetCharacter() && m_Row->LINE_BUFF != 0);
    PlayWeaponAnimation();
    if (m_Row->AUTO_TURNFACE == kFacesTarget) GetController().AutoTurnToTarget(owner.GetMyCurrentTarget());
    if (owner.IsMainPlayer() && m_Row->SKILL_CANCLE == 1)
        BGEvent.SendEvent(EVENT_FIGHT_SHOW_SKILLCANCELBTN, true);
}

// Whom a distant fighter's beam holds is known by the buff that it gives him.
void SkillAppear::HearBuffs(bool hears) {
    const auto handler = On(&SkillAppear::OnHandleAddBuff, this);
    BGEvent.UnRegistEvent(EVENT_FIGHT_BUFF_ADD_SHOW, handler);  // a stage that repeats begins without an end
    if (hears) BGEvent.RegistEvent(EVENT_FIGHT_BUFF_ADD_SHOW, handler);
}

void SkillAppear::OnHandleAddBuff(Ptr<BuffBase> buff) {
    // The handler is registered only after Active has found a row, so m_Row can be read here. The
    // releaser must be the owner: the same buff from another fighter draws no line.
    if (!buff || !buff->IsEnabled() || buff->GetBuffInfo().Buff_ID != m_Row->LINE_BUFF ||
        buff->GetReleaser() != GetOwner().GetCharacterData())
        return;
    if (const Ptr<Character> held = buff->GetOwner()) GetOwner().ShowStageLine(*m_Row, *held);
}

void SkillAppear::ApplyToOwner() {
    CharacterProperty& property = GetOwner().GetProperty();
    // A repeating stage is activated again without an end between, when High is already scaled.
    // Reading it anew would multiply twice: 2 with a MODEL_HIGH of 1.5 gives 3, and the next round
    // would give 4.5.
    if (!m_IsApplied) m_ModelHigh = property.High;
    property.HitLevelInSkill = static_cast<float>(m_Row->SKILL_HIT_LEVEL);
    property.ImmunityHitDamage_SkillStage = m_Row->BREAK_OFF_ATTACK == kNoDamage;
    property.IsInvincible_SkillStage = m_Row->BREAK_OFF_ATTACK == kInvincible;
    property.High = m_StageHigh = m_ModelHigh * m_Row->MODEL_HIGH;
    m_IsApplied = true;
}

void SkillAppear::RestoreOwner() {
    // Both DeActive and the destructor come here, and the flag makes the second call do nothing.
    if (!m_IsApplied || !m_Owner || !m_Owner->GetCharacterData()) return;
    m_IsApplied = false;
    CharacterProperty& property = m_Owner->GetProperty();
    // The exact comparison of floats works because m_StageHigh is a copy of the very value
    // written. Any other value was set by someone else since, and stays.
    if (property.High == m_StageHigh) property.High = m_ModelHigh;  // the end of a ride sets its own
    property.ImmunityHitDamage_SkillStage = property.IsInvincible_SkillStage = false;
}

void SkillAppear::PlayWeaponAnimation() const {
    if (m_Row->WEAPON_ANIMATION.empty()) return;
    const Ptr<ServerWeaponData> weapon = GetOwner().GetCharacterData()->GetUsedWeapon();
    // Holds a clip and, after a bar, an optional number: "fire|0.5" plays fire with 0.5, and
    // "fire" alone plays it with 0.
    std::optional<std::string_view> rest = m_Row->WEAPON_ANIMATION;
    const std::string clip(StringUtil::TakePiece(rest, "|"));
    if (weapon) weapon->PlayAnimation(clip, rest ? StringUtil::ToFloat(StringUtil::TakePiece(rest, "|")) : 0);
}

void SkillAppear::StartSkillDamageAction() {
    StopSkillDamageAction();
    m_SkillDamageAction = std::make_unique<SkillDamageAction>(GetOwner(), GetSkillID(), *m_Row, *this);
    // The new clock starts at the time left over, not at 0: with 0.04 s left, a strike set at 0.1
    // s comes 0.06 s from now.
    m_SkillDamageAction->SkipTo(TakeTimeLeft());
}

// From stage to stage no time is lost, however long the frames are.
void SkillAppear::End(float left) {
    // Both marks are written before OnDeActive, so that a next stage begun from within it already
    // finds them.
    m_TimeLeft = left;
    m_LastFrame = GetOwner().GetWorld().GetClock().m_Frame;
    OnDeActive();
}

float SkillAppear::TakeTimeLeft() const {
    const Ptr<SkillAppear> last = m_Skill.GetSkillAppear(m_Stage - 1);
    const bool isSameFrame = last && last->m_LastFrame == GetOwner().GetWorld().GetClock().m_Frame;
    // The exchange empties the store, so the time is handed on once. A stage that begins in a
    // later frame gets 0.
    return isSameFrame ? std::exchange(last->m_TimeLeft, 0) : 0;
}

void SkillAppear::StopSkillDamageAction() {
    if (!m_SkillDamageAction) return;
    // Moved out before the event, so a listener that calls this again finds nothing to stop. The
    // action itself lives until the return, as its Owner is still read for the event.
    const std::unique_ptr<SkillDamageAction> ended = std::move(m_SkillDamageAction);
    BGEvent.SendEvent(EVENT_FIGHT_STOP_SKILLCHARGE, ended->Owner.Get());
}

void SkillAppear::Update(float seconds) {
    // A strike may make the owner drop his skills, and the skill owns this stage; holding it keeps
    // the members valid to the end of the method.
    const Shared<Skill> keep = &m_Skill;
    if (m_SkillDamageAction && m_SkillDamageAction->enable && IsActive())
        m_SkillDamageAction->Update(seconds);  // first: a long frame may also hold the end
    if (!m_Owner || !m_Owner->IsAvailable()) return;
    const float end = m_TimeLength - kEarlyFrames * kFrame;
    // For a clip of 1.2 s the end is 1.11; if the clock stands at 1.13, the next stage gets 0.02
    // s. The clamp keeps this between nothing and one whole frame.
    if (AdvanceDeActive(kEarlyFrames)) End(std::clamp(m_TimeSinceBegin - end, 0.0f, seconds));
    if (m_IsActive && IsReleased()) End(seconds);
    if (m_Owner->BelongsToPlayer() && GameEntry::Camera) OffsetCamera(seconds);
}

// Told in every frame to the camera, which makes nothing of it.
void SkillAppear::OffsetCamera(float seconds) {
    CameraComponent& camera = *GameEntry::Camera;
    // An OFFSET_END of 0, or no row at all, means a stage without an offset, and the return two
    // lines below also guards the later reads of m_Row.
    const float end = m_Row ? static_cast<float>(m_Row->OFFSET_END) / kRowFrames : 0;
    // Takes the time before this frame is added, so the first frame counts as 0 and an
    // OFFSET_START of 0 works at once.
    const float time = std::exchange(m_CameraTime, m_CameraTime + seconds);
    if (end == 0) return camera.CameraStopAndReturn();
    if (!m_IsCameraBack && time >= end) {
        camera.CameraoffsetEnd();
        m_IsCameraBack = true;
    }
    Vec3 offset = OtherTool::SplitToVector3(m_Row->LENS_OFFSET, "|");
    if (offset == Vec3{} || time < static_cast<float>(m_Row->OFFSET_START) / kRowFrames) return;
    // The offset is written for one who faces right; for the left side x is mirrored, so 2|1|0
    // becomes -2, 1, 0.
    if (GetOwner().GetCharacterDirection() == CharacterDirection::Left) offset.x = -offset.x;
    camera.CameraOffsetStart(offset, static_cast<float>(m_Row->OFFSET_TIME) / kRowFrames,
                             camera.CameraOffsetIndex);
}

// A stage with a charge lasts while the player holds the button.
bool SkillAppear::IsReleased() const {
    if (!m_Row || m_Row->SKILL_PROGRESS.empty() || !m_Owner || !m_Owner->BelongsToPlayer()) return false;
    auto* player = dynamic_cast<CharacterPlayer*>(m_Owner.Get());
    // In auto fight no button needs to be held, so letting go does not count there and the charge
    // is not cut short.
    return player && !player->IsPressing(m_Skill) && !player->IsInAutoFight();
}

void SkillAppear::PhysicsUpdate(float seconds) {
    // A negative length is never ended here, a positive one ends at its full time, and 0 lasts
    // until no enabled action is left. Without strikes or charge such a stage ends at the first
    // step.
    if (m_TimeLength < 0) return;
    // SkillDamageAction::Update slows its clock by the same factor, which keeps the strikes in
    // step with the clip during a pause.
    if (GetOwner().IsPauseFram()) seconds *= GetOwner().PauseFrameAniPercent;
    m_TimeSinceBegin += seconds;
    const bool strikesOn = m_SkillDamageAction && m_SkillDamageAction->enable;
    if (m_TimeLength > 0 ? m_TimeSinceBegin >= m_TimeLength : !strikesOn) OnDeActive();
}

void SkillAppear::DeActive() {
    // Clearing m_Cast at the end may let go of the last hold on the skill, and so on this stage;
    // the local one puts that off until the method returns.
    const Shared<Skill> keep = &m_Skill;
    Character& owner = GetOwner();
    if (owner.IsMainPlayer()) BGEvent.SendEvent(EVENT_FIGHT_SHOW_SKILLCANCELBTN, false);
    Appear::DeActive();
    if (isJoystickMove == 1 && owner.GetAnimation())
        owner.GetAnimation()->Stop(animationName);  // over walking legs no other clip ends it
    SetAnimationSpeed(1);
    StopSkillDamageAction();
    HearBuffs(false);
    RestoreOwner();
    if (m_Row && m_Row->Effect_Broken == 1) owner.GetEffects().StopAllSkillEffect(false);
    owner.GetEffects().RemoveSkillWarnEffect();
    owner.GetEffects().ClearAllLineEffect();
    m_Cast = nullptr;  // it holds the skill, which holds this
}

void SkillAppear::MoveToDir(float seconds) {
    if (m_MoveDir == Vec3{}) return;
    // Only the direction counts, not its length: 3, 0, 4 becomes 0.6, 0, 0.8, which at speed 5 and
    // 0.02 s is a step of 0.06 and 0.08. A zero vector has left above, having no direction to
    // normalise.
    m_MoveDir = Normalized(m_MoveDir);
    Character& owner = GetOwner();
    const Vec3 velocity = m_MoveDir * m_JoyStickMoveSpeed;
    // The gravity speed is there for the sync call only; the step itself is made without it, and
    // the field is cleared afterwards.
    owner.m_Velocity = {velocity.x, owner.GetCCManager().CharacterGravitySpeed, velocity.z};
    owner.GetCCManager().Move(velocity * seconds);
    owner.SyncCharacterPosInfo(MoveMode::Forward, 1);
    owner.m_Velocity = {};
}

// ---- moments and charge ----

const ClassOf<SkillDamageAction> SkillDamageAction::s_Class{
    "SkillDamageAction",
    Property("m_SkillAppear", &SkillDamageAction::GetSkillAppear),
    Field("enable", &SkillDamageAction::enable),
    Field("Owner", &SkillDamageAction::Owner),
    Field("SkillId", &SkillDamageAction::SkillId),
    Field("DamageTime", &SkillDamageAction::DamageTime),
    Field("DamageStage", &SkillDamageAction::DamageStage),
    Field("Stage", &SkillDamageAction::Stage),
    Field("MaxStage", &SkillDamageAction::MaxStage),
    Field("ChargeTime", &SkillDamageAction::ChargeTime),
    Field("MaxChargeCount", &SkillDamageAction::MaxChargeCount),
    Field("CurChargeCount", &SkillDamageAction::CurChargeCount),
};

// MaxStage is counted from DamageTime, which must therefore stay declared before it in the class:
// members are initialised in the order of their declaration, not of this list.
SkillDamageAction::SkillDamageAction(Character& owner, int32_t skill, const SkillStageRow& stage,
                                     SkillAppear& appear)
    : Live(&s_Class),
      Owner(&owner),
      SkillId(skill),
      DamageTime(OtherTool::SplitToFloat(stage.Damage_Time, "|")),
      DamageStage(OtherTool::SplitToInt(stage.DAMAGE_STAGE, "|")),
      MaxStage(static_cast<int32_t>(DamageTime.size())),
      m_Appear(appear) {
    // Times "0.2|0.5" with stages "7" become 7 and 0; stages beyond the last time are cut off.
    DamageStage.resize(DamageTime.size());  // a stage that is missing is 0, which strikes nobody
    ReadCharge(stage);
    enable = MaxStage > 0 || HasCharge();
}

void SkillDamageAction::ReadCharge(const SkillStageRow& stage) {
    const SkillModifiers& modifiers = Owner->GetModifiers();
    const SkillChargeInfo change = modifiers.GetSkillChargeChange(stage);
    MaxChargeCount = change.MaxChargeCount;
    ChargeTime = change.ChargeTime;
    const std::vector<float> steps = OtherTool::SplitToFloat(stage.SKILL_PROGRESS, "|");
    if (steps.size() < 2 || !dynamic_cast<CharacterPlayer*>(Owner.Get())) return;
    MaxChargeCount += Truncate(steps[0]);
    // With "3|0.9", a speed change of 0.5 and a SKILL_SPEED of 1.2, each step takes 0.9 / 1.5 /
    // 1.2 = 0.5 s, and there are three of them besides what the modifiers add.
    ChargeTime = (ChargeTime + steps[1]) / (1 + modifiers.GetSkillChargeSpeedChange(stage));
    if (stage.SKILL_SPEED != 0) ChargeTime /= stage.SKILL_SPEED;
    if (HasCharge()) BGEvent.SendEvent(EVENT_FIGHT_START_SKILLCHARGE, this);
}

void SkillDamageAction::Update(float seconds) {
    // Asked before the clock moves, so enable falls one update after the last strike. With a
    // charge it stays true after the last moment too, and another condition has to end the stage.
    if (Stage >= MaxStage && !HasCharge()) {
        enable = false;
        return;
    }
    if (Owner->IsPauseFram()) seconds *= Owner->PauseFrameAniPercent;
    m_Time += seconds;
    const Ref<SkillDamageAction> self = this;
    Strike();
    if (!self) return;
    Charge();
    if (Owner && Owner->SkillBackSpeed != 0)
        Owner->SyncCharacterPosInfo(MoveMode::Forward, Owner->SkillBackSpeed);
}

// One moment a frame. Whoever is hit may end the stage, and this with it.
void SkillDamageAction::Strike() {
    const auto next = static_cast<size_t>(Stage);  // scripts may have changed all of this
    if (Stage >= MaxStage || next >= std::min(DamageTime.size(), DamageStage.size()) ||
        m_Time < DamageTime[next])
        return;
    const Shared<SkillDamageInfo> cast = m_Appear.GetSkillDamageInfo();
    const int32_t stage = DamageStage[next];
    // Counted before the callback, which may destroy this object; nothing of it is touched
    // afterwards. The index in the cast therefore starts at 1, and Skill::HasStruck reads 0 as no
    // strike yet.
    ++Stage;
    if (cast) cast->nDamageIndex = Stage;
    Owner->OnSkillAniCallback(SkillId, stage, cast);
}

void SkillDamageAction::Charge() {
    const Ptr<SkillDamageInfo> cast = m_Appear.GetSkillDamageInfo();
    if (!HasCharge() || !cast || CurChargeCount >= MaxChargeCount) return;
    // Written before the first step is reached, because Skill::HasAmmunition tells a charged cast
    // by this number.
    cast->MaxChargeCount = MaxChargeCount;
    if (m_Time < ChargeTime * static_cast<float>(CurChargeCount + 1)) return;
    // A long frame may pass several steps: with 0.5 s each, a jump from 0.4 to 1.1 s gives 2 at
    // once.
    CurChargeCount = Truncate(m_Time / ChargeTime);
    cast->ChargeCount = CurChargeCount;
    cast->ChargeSkillStage = m_Appear.GetStage();
    cast->IsMaxChargeCount = CurChargeCount >= MaxChargeCount;
}

}  // namespace game
