#pragma once

#include "action/Appear.h"
#include "action/states/PlainState.h"

namespace game {

class IdleState final : public State {
public:
    static constexpr CHARACTER_STATE kState = CHARACTER_STATE::CS_IDLE;
    void Enter(CharacterAI& ai) override;
};

// Walks or runs: along a way to a place or a character, or in a direction.
// {MoveType, place, direction or character, speed factor, stop distance, Callback<Character*, Value>}
class MoveState final : public State {
public:
    static constexpr CHARACTER_STATE kState = CHARACTER_STATE::CS_MOVE;
    void SetParam(const StateParams& params) override;
    void Enter(CharacterAI& ai) override;
    void Execute(CharacterAI& ai) override;
    void Exit(CharacterAI& ai) override;

private:
    MoveType m_MoveType = MoveType::MT_Null;
    Vec3 m_MovePos, m_MoveDir;
    float m_MoveSpeed = 0, m_StopDis = 0, m_MoveTime = 0;
    Ref<Character> m_Target;
};

using StopMoveState = PlainState<CHARACTER_STATE::CS_STOPMOVE, &Character::m_StopMoveAppear>;

// The clip follows the speed: see the table CharacterInfo.
class MoveAppear : public Appear {
public:
    static const ClassOf<MoveAppear, Appear> s_Class;
    MoveAppear(int32_t moveAnimation, int32_t runAnimation, bool isBackMove);

    void SetMovePosition(MoveType type, Vec3 point, float stopDis, Ptr<Character> target);
    void SetMoveDirection(MoveType type, Vec3 direction, float speed);
    MoveMode GetMoveMode() const { return m_MoveMode; }
    void SetMoveMode(MoveMode mode) { m_MoveMode = mode; }
    float GetAnimSpeed(MoveMode mode = MoveMode::Null) const;
    float GetRealMoveSpeed(MoveMode mode = MoveMode::Null) const;

    void Active() override;
    void Update(float seconds) override;

    Vec3 m_MovePoint, m_MoveDir;

protected:
    int32_t m_MoveID, m_RunID;
    bool m_IsBackMove;
    size_t m_MovePathIndex = 0;
    MoveType m_MoveType = MoveType::MT_Null;
    Ref<Character> m_Target;
    float m_StopDis = 0, m_MoveSpeed = 1;
    MoveMode m_MoveMode = MoveMode::Forward;
};

}  // namespace game
