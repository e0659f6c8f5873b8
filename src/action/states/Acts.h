#pragma once

#include "action/Appear.h"
#include "action/State.h"
#include "character/Character.h"

namespace ConfigModel {
struct AIStageAnimationInfo;
}

namespace game {

// Comes into the world: monsters with a clip, everybody else falls and lands.
class BornState final : public State {
public:
    static constexpr CHARACTER_STATE kState = CHARACTER_STATE::CS_BORN;
    void Enter(CharacterAI& ai) override;
    void Execute(CharacterAI& ai) override;
    void Exit(CharacterAI& ai) override;

private:
    bool m_IsAir = false, m_IsMonster = false;
};

class BornAppear : public Appear {
public:
    explicit BornAppear(AppearState clip = AppearState::JumpDown) : Appear(clip) {}
    void Active() override;
};

// Nobody collides with it meanwhile.
class MonsterBornAppear final : public BornAppear {
public:
    MonsterBornAppear() : BornAppear(AppearState::Idle) {}
    void Active() override;
    void DeActive() override;
};

class WinState final : public State {
public:
    static constexpr CHARACTER_STATE kState = CHARACTER_STATE::CS_WIN;
    void Enter(CharacterAI& ai) override;
    void Execute(CharacterAI& ai) override;

private:
    bool m_PlayIdle = false;
};

class PickUpState final : public State {
public:
    static constexpr CHARACTER_STATE kState = CHARACTER_STATE::CS_PICKUP;
    void Enter(CharacterAI& ai) override;
    void Execute(CharacterAI& ai) override;

private:
    float m_TriggerTime = 0;
    bool m_HasPickedUp = false;
};

class PickUpAppear final : public Appear {
public:
    PickUpAppear() : Appear(AppearState::Pick) {}
    void Active() override;
    void Update(float seconds) override;
};

// Plays a clip that somebody wants. {clip, StateCallback}, or {row of AIStageAnimation, clip}, whose clips
// may form a beginning, a loop and an end.
class PlayAnimationState final : public State {
public:
    static constexpr CHARACTER_STATE kState = CHARACTER_STATE::CS_PLAYANIMATION;
    void SetParam(const StateParams& params) override;
    void Enter(CharacterAI& ai) override;
    void Execute(CharacterAI& ai) override;
    void Exit(CharacterAI& ai) override;

private:
    const ConfigModel::AIStageAnimationInfo* m_Row = nullptr;
    int32_t m_AnimationId = 0;
    StateCallback m_Over;
};

class PlayAnimationAppear final : public Appear {
public:
    void SetAIStageAnimationInfo(const ConfigModel::AIStageAnimationInfo* row, int32_t clip);
    void Active() override;
    void PhysicsUpdate(float seconds) override;
    bool GoesRoundAndRound() const { return m_Row && m_Phase != Phase::End; }

private:
    void PlaySoundOf(std::string_view sound) const;

    enum class Phase { Beginning, Loop, End };  // of a row with a loop

    const ConfigModel::AIStageAnimationInfo* m_Row = nullptr;
    Phase m_Phase = Phase::End;
    float m_ToNextTime = 0;
};

// Works at a thing for a while. Seven texts: label, clip, seconds, seconds done before, effect meanwhile,
// effect and buff when it is done.
class InteractionState final : public State {
public:
    static constexpr CHARACTER_STATE kState = CHARACTER_STATE::CS_INTERACTION;
    void SetParam(const StateParams& params) override;
    void Enter(CharacterAI& ai) override;
    void Execute(CharacterAI& ai) override;
    void Exit(CharacterAI& ai) override;

private:
    void HideEffect();
    void Report(Character& owner);
    void Complete(Character& owner) const;

    int32_t m_Label = 0, m_AnimationID = 0, m_BuffComplete = 0, m_EffectId = 0;
    float m_Duration = 0, m_TriggerTime = 0;
    std::string m_EffectInteraction, m_EffectComplete;
    bool m_IsOver = false;
};

}  // namespace game
