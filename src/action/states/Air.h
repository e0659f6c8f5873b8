#pragma once

#include "action/Appear.h"
#include "action/State.h"
#include "character/Character.h"
#include "combat/Skill.h"

namespace game {

// Rushes to the target of a skill, and casts that there. {Skill, Character}
class DashState final : public State {
public:
    static constexpr CHARACTER_STATE kState = CHARACTER_STATE::CS_DASH;
    void SetParam(const StateParams& params) override;
    void Enter(CharacterAI& ai) override;
    void Execute(CharacterAI& ai) override;
    void Exit(CharacterAI&) override { m_CanChangeTarget = false; }

private:
    void ReleaseSkill(CharacterAI& ai);

    Shared<Skill> m_Skill;
    Ref<Character> m_Target;
    bool m_CanChangeTarget = false;  // with the stick
    float m_Timer = 0;
};

class DashAppear final : public Appear {
public:
    DashAppear(int32_t animation, float speed, float animationSpeed)
        : Appear(animation), m_AnimSpeed(animationSpeed), m_DashSpeed(speed * animationSpeed) {}

    void SetSkill(Ptr<Skill> skill, Ptr<Character> target);
    void Active() override;
    void Update(float seconds) override;

private:
    void OnDeActive() override;
    Vec3 GetEndPoint() const;

    float m_AnimSpeed, m_DashSpeed;
    Shared<Skill> m_Skill;
    Ref<Character> m_Target;
};

// Rolls through whatever comes, unharmed at first. {direction}
class DodgeState final : public State {
public:
    static constexpr CHARACTER_STATE kState = CHARACTER_STATE::CS_Dodge;
    static constexpr float kSpeed = 10;
    void SetParam(const StateParams& params) override;
    void Enter(CharacterAI& ai) override;
    void Execute(CharacterAI& ai) override;

private:
    void PlanRoll(Character& owner) const;

    Vec3 m_MoveDir;
    float m_TimeLeft = 0;
};

class DodgeAppear final : public Appear {
public:
    DodgeAppear() : Appear(AppearState::Dodge) {}

    void Active() override;
    void DeActive() override;
    void Update(float seconds) override;
    void PhysicsUpdate(float seconds) override;

private:
    float m_DodgeTime = 0;
};

// What the rise and the fall of a jump share: steering in the air. A turn ends a run.
class AirState : public State {
public:
    bool IsRun = false;

protected:
    void Steer(Character& owner, Vec3 direction);
    void LookAgain(const Character& owner);

    Vec3 m_MoveDir;
    CharacterDirection m_Direction = CharacterDirection::Right;  // at the start of the phase
};

// As high as he can, from the ground. The parameters are those of JumpUpState.
void StartJump(Character& owner, const StateParams& params);

// {CharacterDirection, whether it runs, direction}. The upward speed is set by whoever asks for it.
class JumpUpState final : public AirState {
public:
    static constexpr CHARACTER_STATE kState = CHARACTER_STATE::CS_JUMPUP;
    void SetParam(const StateParams& params) override;
    void Enter(CharacterAI& ai) override;
    void Execute(CharacterAI& ai) override;
};

// {CharacterDirection, whether it runs}
class FallDownState final : public AirState {
public:
    static constexpr CHARACTER_STATE kState = CHARACTER_STATE::CS_FALLDOWN;
    void SetParam(const StateParams& params) override;
    void Enter(CharacterAI& ai) override;
    void Execute(CharacterAI& ai) override;
};

// {whether it runs}
class LandState final : public State {
public:
    static constexpr CHARACTER_STATE kState = CHARACTER_STATE::CS_LAND;
    void SetParam(const StateParams& params) override;
    void Enter(CharacterAI& ai) override;
    void Execute(CharacterAI& ai) override;

    bool IsRun = false;
};

void FallFrom(CharacterAI& ai, bool isRun);  // as it looks now

}  // namespace game
