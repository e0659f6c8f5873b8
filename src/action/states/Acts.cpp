/*
 * Runs a character's set pieces: coming into the world, victory, picking up, playing a clip on
 * request and working at a thing. A state sets the character state in Enter, starts its appear
 * through ChangeAppear, and then in Execute watches the appear's IsActive, a timer or the ground
 * to learn when to go on. The appear only plays clips and sounds and switches the body on or off.
 * Whatever SetParam stores has to be there before Enter, which reads it. For characters run by the
 * server some states leave the ending to it and return early.
 */
#include "action/states/Acts.h"

#include "action/InteractionInfo.h"
#include "action/states/Air.h"
#include "action/states/Ground.h"
#include "buff/BuffManager.h"
#include "character/kinds/Kinds.h"
#include "character/look/BodyLook.h"
#include "common/AssetUtility.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/OtherTool.h"
#include "common/StringUtil.h"
#include "effect/EffectManager.h"
#include "effect/sound/SoundExtension.h"
#include "engine/motion/Animation.h"
#include "engine/physics/CharacterController.h"
#include "scene/CameraComponent.h"
#include "scene/LevelState.h"
#include "schema/ConfigModel/AIStageAnimationInfo.h"
#include "schema/ConfigModel/LevelConfigInfo.h"

namespace game {

static float FrameTime(CharacterAI& ai) { return ai.GetOwner().GetWorld().GetClock().m_FrameTime; }

const ClassOf<InteractionInfo> InteractionInfo::s_Class{
    "InteractionInfo",
    Field("Owner", &InteractionInfo::Owner),
    Field("Label", &InteractionInfo::Label),
    Field("TriggerTime", &InteractionInfo::TriggerTime),
};

// ---- born ----

void BornState::Enter(CharacterAI& ai) {
    constexpr float kDropsFrom = 6;  // metres, where a level revives from above
    Character& owner = ai.GetOwner();
    ai.SetCharacterState(kState);
    m_IsMonster = dynamic_cast<CharacterMonster*>(&owner);
    m_IsAir = true;
    if (!m_IsMonster) {
        if (owner.IsMainPlayer()) GameEntry::Camera->SetLockY(true);
        if (const auto* level = LevelState::Get().GetCurrentLevelData(); level && level->Revive_Place == 1) {
            owner.GetCCManager().Move({0, kDropsFrom, 0});
            m_IsAir = owner.GetCCManager().IsHanging();  // or it first has to leave the ground
        }
    }
    owner.GetLook().StopLeaving();
    owner.SetMeshState(true);
    owner.GetCCManager().m_ConstantSpeed = owner.GetCharacterData()->ConstantSpeed;  // death has its own
    owner.ChangeAppear(*owner.m_BornAppear, false);
}

// Landing counts only after he has been in the air: m_IsAir stays set once a frame finds him off
// the ground, and the next ground contact then ends the state. Without it, one whom the lift in
// Enter did not raise would land in his first frame.
void BornState::Execute(CharacterAI& ai) {
    if (m_IsMonster) {  // the server ends it, if there is one
        if (!ai.GetOwner().IsNetCharacter() && !ai.GetOwner().m_BornAppear->IsActive()) ReturnToIdle(ai);
        return;
    }
    const bool isGround = ai.GetOwner().GetCCManager().IsGround();
    if (!isGround) m_IsAir = true;
    if (!m_IsAir || !isGround) return;
    // LandState keeps its last IsRun, so false is set here, before ChangeTo, to get the plain
    // landing clip rather than the one after a run.
    ai.Get<LandState>().SetParam({false});
    ai.ChangeTo<LandState>();
}

void BornState::Exit(CharacterAI& ai) {
    if (ai.GetOwner().IsMainPlayer()) GameEntry::Camera->SetLockY(false);
}

static void EnableBody(const Character& owner, bool isOn) {
    // A character without a controller is left as it is.
    if (const Ptr<CharacterController> body = owner.GetCCManager().GetController()) body->SetEnabled(isOn);
}

void BornAppear::Active() {
    Appear::Active();
    EnableBody(GetOwner(), true);
    PlayToItsEnd();
}

void MonsterBornAppear::Active() {
    BornAppear::Active();
    // Has to follow BornAppear::Active, which has just switched the body on; DeActive switches it
    // on again.
    EnableBody(GetOwner(), false);
}

void MonsterBornAppear::DeActive() {
    BornAppear::DeActive();
    EnableBody(GetOwner(), true);
}

// ---- victory ----

void WinState::Enter(CharacterAI& ai) {
    Character& owner = ai.GetOwner();
    ai.SetCharacterState(kState);
    m_PlayIdle = false;
    owner.RemoveWeapon(false);
    owner.ChangeAppear(*owner.m_WinAppear, false);
}

void WinState::Execute(CharacterAI& ai) {
    Character& owner = ai.GetOwner();
    // m_PlayIdle lets the idle clip start once, when the winning clip is over; otherwise it would
    // be started again each frame. Nothing here leaves the state, so he stays in it until
    // something else changes it.
    if (m_PlayIdle || owner.m_WinAppear->IsActive()) return;
    m_PlayIdle = true;
    owner.ChangeAppear(*owner.m_WinIdleAppear, false);
}

// ---- picking up ----

void PickUpState::Enter(CharacterAI& ai) {
    m_TriggerTime = 0;
    m_HasPickedUp = false;
    ai.SetCharacterState(kState);
    ai.GetOwner().ChangeAppear(*ai.GetOwner().m_PickUpAppear, false);
}

void PickUpState::Execute(CharacterAI& ai) {
    constexpr float kHandIsDown = 0.17f;  // seconds into the clip
    m_TriggerTime += FrameTime(ai);
    // The flag makes it happen once. At 0.05 s a frame the sums are 0.05, 0.10, 0.15 and 0.20, so
    // he picks up in the fourth frame.
    if (!m_HasPickedUp && m_TriggerTime > kHandIsDown) {
        m_HasPickedUp = true;
        ai.GetOwner().PickUp();
    }
    // The state is asked for as well, so that a change made during PickUp is not overwritten with
    // idle.
    if (!ai.GetOwner().m_PickUpAppear->IsActive() && ai.IsInState(kState)) ReturnToIdle(ai);
}

void PickUpAppear::Active() {
    Appear::Active();
    PlayToItsEnd();
}

void PickUpAppear::Update(float /*seconds*/) {
    if (AdvanceDeActive(4)) OnDeActive();
}

// ---- clips that are asked for ----

void PlayAnimationState::SetParam(const StateParams& params) {
    if (params.IsEmpty()) return;
    // The first parameter decides how the rest is read. With a row the clip is number 1 and an
    // earlier callback is dropped; without one the clip is number 0 and the callback number 1.
    m_Row = params.Get<const ConfigModel::AIStageAnimationInfo>(0);
    m_Over = m_Row ? StateCallback() : params.Call(1);
    m_AnimationId = Truncate(params.Number(m_Row ? 1 : 0, m_AnimationId));
}

void PlayAnimationState::Enter(CharacterAI& ai) {
    Character& owner = ai.GetOwner();
    ai.SetCharacterState(kState);
    PlayAnimationAppear& playing = static_cast<PlayAnimationAppear&>(*owner.m_PlayAnimationAppear);
    // Comes before ChangeAppear because PlayAnimationAppear::Active reads the row, the phase and
    // the clip.
    playing.SetAIStageAnimationInfo(m_Row, m_AnimationId);
    owner.ChangeAppear(playing, true);
}

void PlayAnimationState::Execute(CharacterAI& ai) {
    const Character& owner = ai.GetOwner();
    if (owner.IsNetCharacter() && dynamic_cast<const CharacterMonster*>(&owner))
        return;  // the server ends it
    if (!owner.m_PlayAnimationAppear->IsActive()) ReturnToIdle(ai);
}

void PlayAnimationState::Exit(CharacterAI& ai) {
    m_AnimationId = 0;
    // Told however the state ends, so also when another state cuts the clip short.
    m_Over.Tell(ai.GetOwner());
}

void PlayAnimationAppear::PlaySoundOf(std::string_view sound) const {
    if (!sound.empty()) SoundExtension::PlaySound(*GameEntry::Sound, std::string(sound));
}

void PlayAnimationAppear::SetAIStageAnimationInfo(const ConfigModel::AIStageAnimationInfo* row,
                                                  int32_t clip) {
    // If a row has 10 to enter, 11 as its clip and 12 to exit, then 10 gives Beginning, 11 gives
    // Loop, and 12 gives End, as does any clip without a row. Should the first two be equal,
    // Beginning wins.
    m_Phase = row && clip == row->ANIMATION_ENTER ? Phase::Beginning
              : row && clip == row->ANIMATION_ID  ? Phase::Loop
                                                  : Phase::End;
    m_Row = row;
    SetAnimationId(clip);
}

void PlayAnimationAppear::Active() {
    if (m_Row && m_Row->LOOP == 1) {
        if (m_Phase == Phase::Beginning) PlaySoundOf(m_Row->ANIMATION_ENTER_SOUND);
        else if (m_AnimationId == m_Row->ANIMATION_EXIT) PlaySoundOf(m_Row->ANIMATION_EXIT_SOUND);
    } else if (m_Row) {
        // A row without a loop plays its ANIMATION_ID once, whatever clip was asked for. Dropping
        // the row afterwards makes PhysicsUpdate end it after one length and GoesRoundAndRound say
        // no.
        SetAnimationId(m_Row->ANIMATION_ID);
        PlaySoundOf(m_Row->ANIMATION_ID_SOUND);
        m_Row = nullptr;
    }
    Appear::Active();
    const Ptr<ClipState> clip = GetClip();
    if (!clip) return;
    m_ToNextTime = clip->GetLength();
    PlayToItsEnd();
}

// With a beginning of 1.2 s and a loop of 2 s, the loop starts at 1.2 and m_ToNextTime becomes
// 3.2. From then on each step returns at the exchange, so a loop does not end by itself: something
// outside has to change the appear.
void PlayAnimationAppear::PhysicsUpdate(float seconds) {
    m_TimeSinceBegin += seconds;
    if (m_TimeSinceBegin < m_ToNextTime) return;
    if (!m_Row || m_Phase == Phase::End) return OnDeActive();
    if (std::exchange(m_Phase, Phase::Loop) == Phase::Loop) return;  // round and round
    SetAnimationId(m_Row->ANIMATION_ID);
    animationName = GetName(m_Row->ANIMATION_ID);
    if (const Ptr<ClipState> clip = GetClip()) {
        // Added, not assigned, because m_TimeSinceBegin goes on counting from the beginning.
        m_ToNextTime += clip->GetLength();
        GetOwner().PlayAnimation(animationName, crossAnimation, 0.1f);
    }
    PlaySoundOf(m_Row->ANIMATION_ID_SOUND);
}

// ---- work at a thing ----

void InteractionState::SetParam(const StateParams& params) {
    // Takes all seven texts or none; with fewer the former values stay.
    if (!params.Has(6)) return;
    m_Label = StringUtil::ToInt(params.Text(0));
    m_AnimationID = StringUtil::ToInt(params.Text(1));
    m_Duration = StringUtil::ToFloat(params.Text(2));
    m_TriggerTime = StringUtil::ToFloat(params.Text(3));
    m_EffectInteraction = params.Text(4);
    m_EffectComplete = params.Text(5);
    m_BuffComplete = StringUtil::ToInt(params.Text(6));
}

void InteractionState::Enter(CharacterAI& ai) {
    Character& owner = ai.GetOwner();
    ai.SetCharacterState(kState);
    // Before m_EffectId can be overwritten below, or an effect still showing could no longer be
    // hidden.
    HideEffect();
    owner.m_InteractionAppear->SetAnimationId(m_AnimationID);
    owner.ChangeAppear(*owner.m_InteractionAppear, false);
    m_IsOver = false;
    if (owner.IsNetCharacter()) return;  // what it works at hears of it from the server
    if (!m_EffectInteraction.empty())
        m_EffectId =
            GameEntry::Effect->ShowCommonFollowEffect(m_EffectInteraction, owner, m_Duration - m_TriggerTime);
    BGEvent.SendEvent(EVENT_FIGHT_START_INTERACTION, m_Label);
}

void InteractionState::Execute(CharacterAI& ai) {
    if (ai.GetOwner().IsNetCharacter()) return;  // the server ends it
    // Goes on from the seconds done before. With a duration of 5 and 2 done, 3 s are left, which
    // is also how long the effect was asked to show.
    m_TriggerTime += FrameTime(ai);
    m_IsOver = m_TriggerTime >= m_Duration;
    // A clip that ends early leads to idle too, but with m_IsOver false. The flag is set first
    // because Report reads it on the way out.
    if (m_IsOver || !ai.GetOwner().m_InteractionAppear->IsActive()) ReturnToIdle(ai);
}

void InteractionState::HideEffect() {
    // 0 means no effect, and taking the id away makes a second call do nothing.
    if (const int32_t effect = std::exchange(m_EffectId, 0)) GameEntry::Effect->HideEffect(effect);
}

void InteractionState::Exit(CharacterAI& ai) {
    HideEffect();
    if (!ai.GetOwner().IsNetCharacter()) Report(ai.GetOwner());
}

void InteractionState::Report(Character& owner) {
    // Sent for finished and broken-off work alike, with the seconds reached, so that it can be
    // resumed. Only finished work goes on to Complete, and only while the owner is available.
    BGEvent.SendEvent(EVENT_FIGHT_STOP_INTERACTION, {&owner, m_Label, m_TriggerTime});
    if (std::exchange(m_IsOver, false) && owner.IsAvailable()) Complete(owner);
}

void InteractionState::Complete(Character& owner) const {
    // The text is a name and its seconds: "glow|2.5" shows glow for 2.5 s. Without the second part
    // no effect is shown.
    const std::vector<std::string> effect = OtherTool::SplitToString(m_EffectComplete, "|");
    if (effect.size() > 1)
        GameEntry::Effect->ShowCommonFollowEffect(effect[0], owner, StringUtil::ToFloat(effect[1]));
    const Ptr<CharacterData> data = owner.GetCharacterData();
    // 0 means no buff. The owner's data is passed for both parties.
    if (m_BuffComplete != 0) data->BuffManager->AddBuff(m_BuffComplete, data, data);
}

}  // namespace game
