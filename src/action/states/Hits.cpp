/*
 * Plays out what a blow does to a character: a push back, a throw with its fall, lying and
 * standing up, or a hit against a wall. Push and throw take a direction and a skill stage from
 * SetParam, and mass turns the stage's power into speed. In a throw the rising appearance hands
 * over to the falling one, which on the ground sends the message for CS_KNOCKDOWN; StandUpState
 * then leads back to rest. State and appearances share the controller's CharacterGravitySpeed,
 * positive while he rises. Online, the slides of push, throw and lying are skipped here.
 */
#include "action/states/Hits.h"

#include "action/states/Ground.h"
#include "buff/BuffManager.h"
#include "buff/SkillModifiers.h"
#include "common/GameEntry.h"
#include "common/GlobalCacheValueManager.h"
#include "common/GlobalConst.h"
#include "common/OtherTool.h"
#include "effect/sound/SoundExtension.h"
#include "engine/motion/Animation.h"
#include "schema/ConfigModel/CharacterInfoInfo.h"

namespace game {

using CS = CHARACTER_STATE;
using Side = CharacterDirection;

static float FrameTime(const Character& owner) { return owner.GetWorld().GetClock().m_FrameTime; }

// Who has no mass is not moved.
static float SpeedOf(float power, const Character& owner) {
    const float mass = owner.GetProperty().GetMass();
    // A power of 30 on a mass of 2 gives a speed of 15.
    return mass > 0 ? power / mass : 0;
}

// ---- pushed back ----

void BeHitState::SetParam(const StateParams& params) {
    if (params.IsEmpty()) return;
    m_Direction = Normalized(params.Vector(1).value_or(Vec3{}));
    m_Stage = params.Get<const SkillStageRow>(2);
}

void BeHitState::Enter(CharacterAI& ai) {
    Character& owner = ai.GetOwner();
    // Without a stage the time is 0, so offline the state ends in its first Execute.
    m_TimeLeft = m_Stage ? m_Stage->HIT_STATE_TIME : 0;
    ai.SetCharacterState(kState);
    // The two clips take turns, so that a second blow soon after the first is seen as a new one.
    // After anything but Hit1 comes Hit1.
    const bool wasFirst =
        owner.m_BeHitAppear->GetCurrentAnimationId() == static_cast<int32_t>(AppearState::Hit1);
    owner.m_BeHitAppear->SetAnimationId(wasFirst ? AppearState::Hit2 : AppearState::Hit1);
    owner.ChangeAppear(*owner.m_BeHitAppear, true);
    m_Speed = m_Stage ? SpeedOf(m_Stage->HIT_DISTANCE_POWER, owner) : 0;
    // Chosen so that the speed reaches zero just as the time runs out: 6 over 0.3 seconds loses 20
    // a second, which leaves 4 after the first 0.1.
    if (m_Speed > 0 && m_TimeLeft > 0) m_Deceleration = m_Speed / m_TimeLeft;
}

// Online the server ends it. But one's own fighter may have cast something when it began there, so that for
// the server it is long over.
void BeHitState::WaitForServer(CharacterAI& ai) {
    constexpr float kPatience = 0.5f;
    // The time runs on below zero. A hit of 0.3 seconds is given up a little after 0.8, and only
    // for the player's own character; others wait on.
    m_TimeLeft -= FrameTime(ai.GetOwner());
    if (ai.GetOwner().BelongsToPlayer() && m_TimeLeft < -kPatience) ReturnToIdle(ai);
}

void BeHitState::Execute(CharacterAI& ai) {
    if (IsOnline()) return WaitForServer(ai);
    Character& owner = ai.GetOwner();
    // A pause scales the countdown and the braking alike, so that they still end together. At a
    // factor of 0.5 a frame of 0.02 seconds counts as 0.01.
    const float seconds = FrameTime(owner) * (owner.IsPauseFram() ? owner.PauseFrameAniPercent : 1);
    m_TimeLeft -= seconds;
    if (m_Speed > 0 && m_Stage && m_Stage->HIT_STATE_TIME > 0) {
        m_Speed -= seconds * m_Deceleration;
        // Anything but a free slide skips the test of the time for this frame, though the
        // countdown above has already run.
        if (owner.SlideAlong(m_Direction, m_Speed, seconds, true) != Character::Slide::Free) return;
    }
    if (m_TimeLeft <= 0) ReturnToIdle(ai);
}

// ---- thrown up ----

void KnockFlyState::SetParam(const StateParams& params) {
    if (params.IsEmpty()) return;
    m_Direction = Normalized(params.Vector(1).value_or(Vec3{}));
    m_Stage = params.Get<const SkillStageRow>(2);
    if (params.Has(3)) m_Attacker = params.Get<Character>(3);
}

void KnockFlyState::Enter(CharacterAI& ai) {
    constexpr float kDrawnIn = 0.6f;
    constexpr int32_t kLaterFrame = 7;  // who flies or lies already needs no run-up
    Character& owner = ai.GetOwner();
    CharacterProperty& property = owner.GetProperty();
    // Must be asked before SetCharacterState, after which the answer would be yes for everyone.
    const bool isDown = ai.IsInAnyState({CS::CS_KNOCKFLY, CS::CS_KNOCKDOWN, CS::CS_BeHitToWallDown});
    static_cast<KnockFlyUpAppear&>(*owner.m_KnockFlyUpAppear).SetStartFrame(isDown ? kLaterFrame : 0);
    ai.SetCharacterState(kState);
    m_Speed = m_Stage ? SpeedOf(m_Stage->HIT_AIR_POWER, owner) : 0;
    if (!IsOnline()) Launch(owner);
    ChooseClips(owner);
    owner.ChangeAppear(*owner.m_KnockFlyUpAppear, true);  // a skill gives back his height
    if (ai.GetCurrentState() != this) return;             // who heard of its end has sent him elsewhere
    // While a height is still stored, the property already holds the reduced one. Storing that
    // would shrink him further with each blow: 2 becomes 1.2 and has to stay 1.2, not go on to
    // 0.72.
    if (!m_High) {
        m_High = property.High;
        m_HighOffset = property.HighOffset;
    }
    property.High = *m_High * kDrawnIn;
    owner.GetCCManager().IsStopUseGravitySpeed = false;
}

// Gives the upward speed and turns him. The attacker's change is added before the mass divides: 20
// and 4 more on a mass of 2 give 12. Without a stage the speed he has remains, and without a
// direction he is not turned.
void KnockFlyState::Launch(Character& owner) const {
    if (m_Stage) {
        const float more =
            m_Attacker ? m_Attacker->GetModifiers().GetSkillHitAirbornePowerChange(*m_Stage) : 0;
        owner.GetCCManager().CharacterGravitySpeed = SpeedOf(m_Stage->HIT_AIRBORNE_POWER + more, owner);
    }
    if (m_Direction == Vec3{}) return;
    // He faces against the throw: who flies towards positive x looks left.
    owner.SetCharacterDirection(m_Direction.x > 0 ? Side::Left : Side::Right);
    owner.ForceSetToDir(owner.GetCharacterDirection());
}

void KnockFlyState::ChooseClips(Character& owner) const {
    const int32_t kind = m_Stage ? m_Stage->HIT_AIR_ANIMATION : 0;
    const AppearState up = kind == 1   ? AppearState::HitAirUp2
                           : kind == 2 ? AppearState::HitAirUp3
                                       : AppearState::HitAirUp;
    // A special rise is used only if he has that clip. The fall then gets the id 0, so that the
    // special clip runs on to the ground; otherwise the common pair is used.
    const bool isOwn = up != AppearState::HitAirUp && owner.GetHaveAnimation(static_cast<int32_t>(up));
    owner.m_KnockFlyUpAppear->SetAnimationId(isOwn ? up : AppearState::HitAirUp);
    owner.m_KnockFlyDownAppear->SetAnimationId(isOwn ? 0 : static_cast<int32_t>(AppearState::HitAirDown));
}

void KnockFlyState::Execute(CharacterAI& ai) {
    constexpr float kOffTheWall = 5;  // it pops up again
    // Only the slide along the throw is done here. The appearances see to rise and fall.
    if (m_Speed <= 0 || IsOnline()) return;
    Character& owner = ai.GetOwner();
    if (owner.SlideAlong(m_Direction, m_Speed, FrameTime(owner), true) == Character::Slide::Bounced)
        owner.GetCCManager().CharacterGravitySpeed = kOffTheWall;
}

void KnockFlyState::Exit(CharacterAI& ai) {
    if (!m_High) return;  // it was broken off as it began
    ai.GetOwner().GetProperty().High = *m_High;
    ai.GetOwner().GetProperty().HighOffset = *m_HighOffset;
    m_High.reset();
}

void KnockFlyUpAppear::Active() {
    Appear::Active();
    // The rise has a gravity of its own, set after the base call; DeActive puts the usual one
    // back.
    GetOwner().GetCCManager().Gravity = static_cast<float>(GlobalConst::Gravity_Fly);
    if (m_StartFrame <= 0) PlayUntilChanged();
    else StartAnimFromFrame();
    m_IsActive = true;  // it leads on to the fall, also without a clip
}

void KnockFlyUpAppear::StartAnimFromFrame() {
    const Ptr<ClipState> clip = GetClip();
    if (!clip) return;
    // A frame counts as 0.03 seconds, so a start at frame 7 skips the first 0.21.
    clip->SetTime(static_cast<float>(m_StartFrame) * 0.03f);
    m_TimeSinceBegin = m_TimeLength = 0;
    GetOwner().PlayAnimation(animationName, false, 0);
}

void KnockFlyUpAppear::Update(float seconds) {
    Character& owner = GetOwner();
    const float speed = owner.GetCCManager().CharacterGravitySpeed;
    // Online nothing here calls Launch, so a speed of 0 does not show that the rise is over;
    // offline it does.
    if (speed < 0 || (speed == 0 && !IsOnline())) return Fall();  // who lies may be hit without being lifted
    const float height = owner.GetPosition().y;
    // The height is taken before the move, so that the first step downwards starts the fall even
    // when the speed does not tell of it.
    if (owner.MoveToPos(seconds) && owner.GetPosition().y < height) Fall();
}

void KnockFlyUpAppear::Fall() { GetOwner().ChangeAppear(*GetOwner().m_KnockFlyDownAppear, true); }

void KnockFlyUpAppear::DeActive() {
    Appear::DeActive();
    GetOwner().GetCCManager().Gravity = static_cast<float>(GlobalConst::Gravity);
}

void KnockFlyDownAppear::Active() {
    Appear::Active();  // without a clip of its own the one that plays goes on
    GetOwner().GetCCManager().Gravity = static_cast<float>(GlobalConst::Gravity_Down);
    PlayUntilChanged();
    m_IsActive = true;  // and this to the ground
}

void KnockFlyDownAppear::Update(float seconds) {
    Character& owner = GetOwner();
    // Touching the ground is not enough while his data stops gravity: the fall then goes on.
    if (owner.GetCCManager().IsGround() && !owner.GetCharacterData()->StopGravity) {
        const KnockFlyState& flight = owner.GetAI().Get<KnockFlyState>();
        // The full speed of the flight is passed on; KnockDownState reduces it itself.
        owner.GetAI().SendStateMessage(CS::CS_KNOCKDOWN, {flight.GetDirection(), flight.GetSpeed()});
        // The message may already have led to another appearance, which ended this one. Only if it
        // is still active is it ended here.
        if (IsActive()) DeActive();  // the dead are not told
    }
    if (owner.IsAvailable()) owner.MoveToPos(seconds);
}

void KnockFlyDownAppear::DeActive() {
    Appear::DeActive();
    GetOwner().GetCCManager().Gravity = static_cast<float>(GlobalConst::Gravity);
}

// ---- down, and up again ----

void KnockDownState::SetParam(const StateParams& params) {
    if (params.IsEmpty()) return;
    m_Direction = Normalized(params.Vector(0).value_or(Vec3{}));
    // A quarter of the speed is left for the slide, so 8 becomes 2. The direction comes first in
    // these parameters, not second as for push and throw.
    m_Speed = static_cast<float>(params.Number(1)) * 0.25f;
}

void KnockDownState::Enter(CharacterAI& ai) {
    Character& owner = ai.GetOwner();
    m_LyingTime = m_SlideTime = 0;
    ai.SetCharacterState(kState);
    owner.ChangeAppear(*owner.m_KnockDownEndAppear, true);
    SoundExtension::PlaySound(*GameEntry::Sound, owner.GetRow().LAND_SOUND, &owner);
}

void KnockDownState::Execute(CharacterAI& ai) {
    constexpr float kSlides = 0.5f;  // seconds
    if (IsOnline()) return;
    Character& owner = ai.GetOwner();
    const float seconds = FrameTime(owner);
    // The slide keeps its speed for half a second and then stops. The time counts even if there is
    // nothing to slide.
    if (m_SlideTime < kSlides) {
        m_SlideTime += seconds;
        if (m_Speed > 0 && m_Direction != Vec3{}) owner.SlideAlong(m_Direction, m_Speed, seconds, false);
    }
    // Lying counts only once the landing appearance has ended: with 0.6 seconds of that and a
    // FallDownTime of 1 he gets up after about 1.6.
    if (!owner.m_KnockDownEndAppear->IsActive()) m_LyingTime += seconds;
    if (m_LyingTime > owner.GetProperty().FallDownTime) ai.ChangeTo<StandUpState>();
}

void StandUpState::Enter(CharacterAI& ai) {
    Character& owner = ai.GetOwner();
    ai.SetCharacterState(kState);
    owner.ChangeAppear(*owner.m_StandUpAppear, true);
    const Ptr<CharacterData> data = owner.GetCharacterData();
    // The row lists numbers parted by a bar, so that 12|15 adds two buffs, with his own data in
    // both places of the call.
    for (const int32_t buff : OtherTool::SplitToInt(owner.GetRow().STAND_BUFF, "|"))
        data->BuffManager->AddBuff(buff, data, data);
}

void StandUpState::Execute(CharacterAI& ai) {
    if (ai.GetOwner().m_StandUpAppear->IsActive()) return;
    ReturnToIdle(ai);
    ai.GetOwner().ResetAirHitDamage(false);
}

// ---- against a wall, as servers and scripts ask ----

void BeHitToWallState::Enter(CharacterAI& ai) {
    ai.SetCharacterState(kState);
    ai.GetOwner().ChangeAppear(*ai.GetOwner().m_BeHitToWallAppear, true);
}

void BeHitToWallState::Execute(CharacterAI& ai) {
    // The appearance ends itself when he reaches the ground, and that leads on to lying.
    if (!ai.GetOwner().m_BeHitToWallAppear->IsActive()) ai.ChangeTo<BeHitToWallDownState>();
}

void BeHitToWallDownState::Enter(CharacterAI& ai) {
    m_LyingTime = 0;
    ai.SetCharacterState(kState);
    ai.GetOwner().ChangeAppear(*ai.GetOwner().m_BeHitToWallDownAppear, true);
}

void BeHitToWallDownState::Execute(CharacterAI& ai) {
    Character& owner = ai.GetOwner();
    // As after a throw, the time starts when the appearance has ended, but here it also counts
    // online.
    if (!owner.m_BeHitToWallDownAppear->IsActive()) m_LyingTime += FrameTime(owner);
    if (m_LyingTime > owner.GetProperty().FallDownTime) ai.ChangeTo<StandUpState>();
}

void BeHitToWallAppear::Active() {
    Appear::Active();
    PlayUntilChanged();
    // With neither pull nor speed left over from before, he hangs where he was hit until Update
    // brings gravity back.
    GetOwner().GetCCManager().Gravity = GetOwner().GetCCManager().CharacterGravitySpeed = 0;
    m_Time = 0;
}

void BeHitToWallAppear::Update(float seconds) {
    constexpr float kHangs = 1;
    CharacterControllerManager& body = GetOwner().GetCCManager();
    m_Time += seconds;
    // After a second m_RoleGravity pulls him down. The ground ends the appearance at any time,
    // also before that second is over.
    if (m_Time > kHangs) body.Gravity = m_RoleGravity;
    if (body.IsGround()) DeActive();
}

}  // namespace game
