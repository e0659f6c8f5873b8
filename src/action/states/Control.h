#pragma once

#include <set>

#include "action/Appear.h"
#include "action/State.h"
#include "character/Character.h"

namespace game {

// Held by a buff, which also lets go.
template <CHARACTER_STATE State_, auto Appearance>
class ControlState final : public State {
public:
    static constexpr CHARACTER_STATE kState = State_;

    void Enter(CharacterAI& ai) override {
        ai.GetOwner().StopLinerMove();  // that of a roll would lead him on
        ai.SetCharacterState(kState);
        ai.GetOwner().ChangeAppear(*(ai.GetOwner().*Appearance), true);
    }
    void Exit(CharacterAI& ai) override {
        (ai.GetOwner().*Appearance)->SetHitStage(CharacterHitState::None, 0);
    }
};
using DizzyState = ControlState<CHARACTER_STATE::CS_DIZZY, &Character::m_DizzyAppear>;
using FrozenState = ControlState<CHARACTER_STATE::CS_FROZEN, &Character::m_FrozenAppear>;
using SleepState = ControlState<CHARACTER_STATE::CS_SLEEP, &Character::m_SleepAppear>;
using CharmState = ControlState<CHARACTER_STATE::CS_CHARM, &Character::m_CharmAppear>;
using GraspState = ControlState<CHARACTER_STATE::CS_GRASP, &Character::m_GraspAppear>;

// Without a clip of its own the one that plays goes on.
class ControlAppear : public Appear {
public:
    explicit ControlAppear(int32_t animation = 0) : Appear(animation) {}
    void Active() override;
    void Update(float seconds) override;
};

// Hurries after the server, two steps a frame.
class CharmAppear final : public ControlAppear {
public:
    void Update(float seconds) override {
        ControlAppear::Update(seconds);
        ControlAppear::Update(seconds);
    }
};

// Holds the clips that play where they are.
class FrozenAppear final : public ControlAppear {
public:
    void Active() override;
    void DeActive() override;

private:
    std::set<std::string> m_Frozen;
};

// Dies, and removes the body as its row says. Who is killed in the air first falls.
class DieState final : public State {
public:
    static constexpr CHARACTER_STATE kState = CHARACTER_STATE::CS_DIE;
    void Enter(CharacterAI& ai) override;
    void Execute(CharacterAI& ai) override;
    void Exit(CharacterAI& ai) override;

private:
    void ShowDeath(CharacterAI& ai);
    void Play(Character& owner, AppearState clip);
    void FallOffline(Character& owner);
    void DestroyCharacter(Character& owner);

    AppearState m_Clip{};  // of the fall; none when the death appearance plays
    Vec3 m_Direction;
    float m_Speed = 0, m_LyingTime = 0;
    bool m_IsOver = false;
};

class DieAppear final : public Appear {
public:
    void Init() override;
    void Active() override;
};

}  // namespace game
