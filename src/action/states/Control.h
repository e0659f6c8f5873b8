#pragma once

#include "action/states/PlainState.h"

namespace game {

using DizzyState = PlainState<CHARACTER_STATE::CS_DIZZY, &Character::m_DizzyAppear>;
using FrozenState = PlainState<CHARACTER_STATE::CS_FROZEN, &Character::m_FrozenAppear>;
using SleepState = PlainState<CHARACTER_STATE::CS_SLEEP, &Character::m_SleepAppear>;
using CharmState = PlainState<CHARACTER_STATE::CS_CHARM, &Character::m_CharmAppear>;
using GraspState = PlainState<CHARACTER_STATE::CS_GRASP, &Character::m_GraspAppear>;

// Dies, and removes the body as its row says.
class DieState final : public State {
public:
    static constexpr CHARACTER_STATE kState = CHARACTER_STATE::CS_DIE;
    void Enter(CharacterAI& ai) override;
    void Execute(CharacterAI& ai) override;

private:
    bool m_IsOver = false;
};

}  // namespace game
