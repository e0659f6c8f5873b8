#pragma once

#include "action/Appear.h"
#include "action/State.h"
#include "character/Character.h"

// Being hit: pushed back, thrown up, knocked down, and up again. Offline these states move the fighter and
// end by themselves; online the server does both.
namespace game {

// {CharacterHitState, direction, the row of the stage that hit}
class BeHitState final : public State {
public:
    static constexpr CHARACTER_STATE kState = CHARACTER_STATE::CS_BE_HIT;
    void SetParam(const StateParams& params) override;
    void Enter(CharacterAI& ai) override;
    void Execute(CharacterAI& ai) override;
    void Exit(CharacterAI&) override { m_Deceleration = 0; }

private:
    void WaitForServer(CharacterAI& ai);

    const SkillStageRow* m_Stage = nullptr;
    Vec3 m_Direction;
    float m_Speed = 0, m_Deceleration = 0;
    float m_TimeLeft = 0;
};

// {anything, direction, the row of the stage that hit, Character}
class KnockFlyState final : public State {
public:
    static constexpr CHARACTER_STATE kState = CHARACTER_STATE::CS_KNOCKFLY;
    void SetParam(const StateParams& params) override;
    void Enter(CharacterAI& ai) override;
    void Execute(CharacterAI& ai) override;
    void Exit(CharacterAI& ai) override;

    Vec3 GetDirection() const { return m_Direction; }
    float GetSpeed() const { return m_Speed; }

private:
    void Launch(Character& owner) const;
    void ChooseClips(Character& owner) const;

    const SkillStageRow* m_Stage = nullptr;
    Ref<Character> m_Attacker;
    Vec3 m_Direction;
    float m_Speed = 0;
    std::optional<float> m_High, m_HighOffset;  // the body's own, while it is drawn in
};

// {direction, speed of the flight}
class KnockDownState final : public State {
public:
    static constexpr CHARACTER_STATE kState = CHARACTER_STATE::CS_KNOCKDOWN;
    void SetParam(const StateParams& params) override;
    void Enter(CharacterAI& ai) override;
    void Execute(CharacterAI& ai) override;

private:
    Vec3 m_Direction;
    float m_Speed = 0, m_SlideTime = 0, m_LyingTime = 0;
};

class StandUpState final : public State {
public:
    static constexpr CHARACTER_STATE kState = CHARACTER_STATE::CS_STANDUP;
    void Enter(CharacterAI& ai) override;
    void Execute(CharacterAI& ai) override;
};

class BeHitToWallState final : public State {
public:
    static constexpr CHARACTER_STATE kState = CHARACTER_STATE::CS_BeHitToWall;
    void Enter(CharacterAI& ai) override;
    void Execute(CharacterAI& ai) override;
};

class BeHitToWallDownState final : public State {
public:
    static constexpr CHARACTER_STATE kState = CHARACTER_STATE::CS_BeHitToWallDown;
    void Enter(CharacterAI& ai) override;
    void Execute(CharacterAI& ai) override;

private:
    float m_LyingTime = 0;
};

// Hangs on the wall for a second, then falls.
class BeHitToWallAppear final : public Appear {
public:
    BeHitToWallAppear() : Appear(AppearState::HitAirDown2) {}
    void Active() override;
    void Update(float seconds) override;

private:
    float m_Time = 0;
};

class KnockFlyUpAppear final : public Appear {
public:
    KnockFlyUpAppear() : Appear(AppearState::HitAirUp) {}
    void SetStartFrame(int32_t frame) { m_StartFrame = frame; }
    void Active() override;
    void DeActive() override;
    void Update(float seconds) override;

private:
    void StartAnimFromFrame();
    void Fall();

    int32_t m_StartFrame = 0;
};

class KnockFlyDownAppear final : public Appear {
public:
    KnockFlyDownAppear() : Appear(AppearState::HitAirDown) {}
    void Active() override;
    void DeActive() override;
    void Update(float seconds) override;
};

}  // namespace game
