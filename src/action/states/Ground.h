#pragma once

#include "action/State.h"
#include "action/appears/Move.h"
#include "character/Character.h"

namespace game {

// How states end: at rest, which is driving for whoever sits in a vehicle, or going on with the stick.
void ReturnToIdle(CharacterAI& ai);
void WalkOnOrRest(CharacterAI& ai);

class IdleState final : public State {
public:
    static constexpr CHARACTER_STATE kState = CHARACTER_STATE::CS_IDLE;
    void Enter(CharacterAI& ai) override;
};

// Walks or runs: along a way to a place or a character, or in a direction.
// {MoveType, place, direction or character, speed factor, stop distance, StateCallback}
class MoveState final : public State {
public:
    static constexpr CHARACTER_STATE kState = CHARACTER_STATE::CS_MOVE;
    void SetParam(const StateParams& params) override;
    void Enter(CharacterAI& ai) override;
    void Execute(CharacterAI& ai) override;
    void Exit(CharacterAI& ai) override;

    MoveType GetMoveType() const { return m_MoveType; }

private:
    MoveType m_MoveType = MoveType::MT_Null;
    Vec3 m_MovePos, m_MoveDir;
    float m_MoveSpeed = 0, m_StopDis = 0, m_MoveTime = 0;
    Ref<Character> m_Target;
    StateCallback m_Reached;
};

// After a run: nobody else has to ask for it.
class StopMoveState final : public State {
public:
    static constexpr CHARACTER_STATE kState = CHARACTER_STATE::CS_STOPMOVE;
    void Enter(CharacterAI& ai) override;
    void Execute(CharacterAI& ai) override;
};

}  // namespace game
