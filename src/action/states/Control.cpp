/*
 * Carries a character through being held by a buff and through its death, from the last blow to
 * the removal of the body. The held appearances restart a clip or leave the playing one alone; the
 * frozen one stops the clips and sets them going again when it ends. For a death, Enter does the
 * parting work, ShowDeath chooses between the death appearance and a fall told in clips, and
 * Execute follows that choice frame by frame until DestroyCharacter. The choice lives in m_Clip:
 * empty means the death appearance, otherwise it names the step of the fall.
 */
#include "action/states/Control.h"

#include "action/states/Hits.h"
#include "buff/BuffBase.h"
#include "buff/BuffManager.h"
#include "buff/PassiveSkillManager.h"
#include "character/CharacterManager.h"
#include "character/look/BodyLook.h"
#include "character/look/HangingEffects.h"
#include "common/GameEntry.h"
#include "common/GlobalCacheValueManager.h"
#include "effect/EffectManager.h"
#include "effect/sound/SoundExtension.h"
#include "engine/motion/Animation.h"
#include "scene/LevelState.h"
#include "schema/ConfigModel/CharacterInfoInfo.h"

namespace game {

void ControlAppear::Active() {
    if (GetCurrentAnimationId() != 0) Appear::Active();
    // A clip that does not loop may still stand at its end from an earlier time, so it is rewound.
    // A looping one keeps its place.
    if (const Ptr<ClipState> clip = GetClip(); clip && !clip->Loops()) clip->SetTime(0);
    PlayUntilChanged();
}

void ControlAppear::Update(float seconds) { GetOwner().MoveToPos(seconds); }

void FrozenAppear::Active() {
    GetOwner().EndPause();  // whose end would set it going
    if (const Ptr<Animation> player = GetOwner().GetAnimation())
        for (ClipState* clip : player->GetClips())
            if (clip->IsPlaying()) {
                // Only clips that were playing are stopped and noted, so that DeActive sets going
                // just those and wakes no others.
                clip->SetSpeed(0);
                m_Frozen.insert(clip->GetName());
            }
    ControlAppear::Active();
}

void FrozenAppear::DeActive() {
    Appear::DeActive();
    GetOwner().EndPause();
    // The exchange empties the set before the loop, so that a second DeActive finds nothing to do.
    // The clips go back to speed 1, not to a remembered speed.
    for (const std::string& clip : std::exchange(m_Frozen, {})) GetOwner().SetAnimationSpeed(clip, 1);
}

// ---- death ----

// DIE_DESTORY of a character's row: what comes of the body.
enum Remains { kBlinksAway = 1, kGoes = 2, kIsHidden = 3 };

void DieState::Enter(CharacterAI& ai) {
    Character& owner = ai.GetOwner();
    ai.SetCharacterState(kState);
    if (const Ptr<Character> player = GameEntry::Character->GetMainPlayer()) {
        if (player->GetMyCurrentTarget() == &owner) player->SetMyCurrentTarget(nullptr);
        if (!IsOnline()) player->GetCCManager().IsStopUseGravitySpeed = false;
    }
    // Who has no skills object is done at once: Execute then returns early, and neither clip nor
    // removal follows from here.
    m_IsOver = !owner.GetSkills();
    if (m_IsOver) return;

    owner.ResetAirHitDamage(true);
    owner.TriggerPassiveSkill(PassiveSkillTriggerType::PassiveSkillTriggerType_Die, nullptr);
    owner.GetEffects().StopAllSkillEffect(true);
    // Asked after the passive skill and again after the buffs are removed, since either may end
    // this state. Going on would play a death over whatever came instead.
    const auto isBack = [&] { return !owner.IsAvailable() || !ai.IsInState(kState); };
    if (isBack()) return;  // by a last passive skill
    // Held in a local list, so that RemoveBuff can change the manager's own while the loop runs.
    const BuffManager::Buffs buffs = owner.GetBuffs().GetAllBuffs();
    for (const Shared<BuffBase>& buff : buffs)
        if (buff->GetBuffInfo().Dead_Remove == 1) owner.GetBuffs().RemoveBuff(*buff);
    if (isBack()) return;
    // Exit does not clear this time, so each death has to start it anew.
    m_LyingTime = 0;
    owner.SetHudActive(false);
    ShowDeath(ai);
    GameEntry::Effect->ShowDieEffect(&owner);
    SoundExtension::PlaySound(*GameEntry::Sound, owner.GetRow().DIE_SOUND, &owner);
    owner.GetCCManager().m_ConstantSpeed =
        LevelState::Get().GetCharacterSpeed(owner.GetCharacterData()->Label, 2);
}

// The cases are tried in order. Online, who is in the air gets the falling clip. Offline, who was
// thrown keeps the direction and speed of the throw and begins with the rise, and who already lay
// stays on the ground. The rest get the death appearance.
void DieState::ShowDeath(CharacterAI& ai) {
    Character& owner = ai.GetOwner();
    const bool isOnline = IsOnline();
    const auto flight = ai.GetPreviousState().As<KnockFlyState>();
    if (isOnline && !owner.GetCCManager().IsGround()) return Play(owner, AppearState::HitAirDown);
    if (!isOnline && flight) {
        m_Direction = flight->GetDirection();
        m_Speed = flight->GetSpeed();
        return Play(owner, AppearState::HitAirUp);
    }
    if (!isOnline && ai.GetPreviousState().As<KnockDownState>()) return Play(owner, AppearState::HitAirLand);
    m_Clip = {};
    owner.ChangeAppear(*owner.m_DieAppear, true);
}

void DieState::Play(Character& owner, AppearState clip) {
    m_Clip = clip;
    owner.PlayAnimation(Appear::GetName(static_cast<int32_t>(clip)), true, 0.1f);
    if (clip == AppearState::HitAirLand)
        SoundExtension::PlaySound(*GameEntry::Sound, owner.GetRow().LAND_SOUND, &owner);
}

void DieState::Execute(CharacterAI& ai) {
    Character& owner = ai.GetOwner();
    if (m_IsOver) return;
    if (m_Clip == AppearState{}) {
        if (!owner.m_DieAppear->IsActive()) DestroyCharacter(owner);
        return;
    }
    constexpr float kLies = 0.8f;  // also who lay before
    // Offline the clip must have ended and 0.8 seconds must have passed: after a clip of 0.5
    // seconds the body still waits until 0.8, after one of 1.2 until its end. Online the end of
    // the clip is enough.
    if (m_Clip == AppearState::HitAirLand && (IsOnline() || m_LyingTime >= kLies) &&
        !owner.GetAnimation()->IsPlaying(Appear::GetName(static_cast<int32_t>(m_Clip))))
        return DestroyCharacter(owner);
    if (!IsOnline()) FallOffline(owner);
    else if (m_Clip == AppearState::HitAirDown && owner.GetCCManager().IsGround())
        Play(owner, AppearState::HitAirLand);
}

void DieState::FallOffline(Character& owner) {
    constexpr float kSlides = 0.5f;  // seconds on the ground
    const float seconds = owner.GetWorld().GetClock().m_FrameTime;
    const bool isFalling = owner.GetCCManager().CharacterGravitySpeed <= 0;
    // This test comes before the landing, so that who turns downwards and touches the ground in
    // one frame passes through both steps at once.
    if (isFalling && m_Clip == AppearState::HitAirUp) Play(owner, AppearState::HitAirDown);
    if (isFalling && owner.GetCCManager().IsGround() && m_Clip != AppearState::HitAirLand) {
        // The flight that he was in would begin its fall anew.
        if (const Ptr<Appear> flight = owner.GetCurAppear(); flight && flight->IsActive()) flight->DeActive();
        Play(owner, AppearState::HitAirLand);
        // A quarter of the speed is left for sliding: 8 becomes 2, until the lying time passes
        // half a second.
        m_Speed *= 0.25f;
    }
    if (m_Clip == AppearState::HitAirLand) m_LyingTime += seconds;
    if (m_LyingTime > kSlides) m_Speed = 0;
    if (m_Speed > 0 && m_Direction != Vec3{}) owner.SlideAlong(m_Direction, m_Speed, seconds, true);
}

void DieState::DestroyCharacter(Character& owner) {
    // Set whatever the row says, or Execute would come here again in the next frame.
    m_IsOver = true;
    switch (owner.GetRow().DIE_DESTORY) {
        case kBlinksAway: return owner.GetLook().DestroyCharacter(0);
        case kGoes: return GameEntry::Character->HideCharacter(owner.GetCharacterData()->CharacterID);
        case kIsHidden: return owner.GetLook().HideCharacter(0);
        default: return;  // it stays where it lies
    }
}

// ShowDeath sets direction and speed only after a throw, so values left from this death would make
// a later one slide.
void DieState::Exit(CharacterAI&) {
    m_Speed = 0;
    m_Direction = {};
    m_Clip = {};
}

void DieAppear::Init() {
    Appear::Init();
    const int32_t own = GetOwner().GetRow().DIE_ANIMATION;
    // A 0 in the row stands for no clip of its own, and the common one is taken.
    SetAnimationId(own != 0 ? own : static_cast<int32_t>(AppearState::Die));
}

void DieAppear::Active() {
    Appear::Active();
    PlayToItsEnd();
    GetOwner().SetMyCurrentTarget(nullptr);
}

}  // namespace game
