#pragma once

#include "action/Appear.h"

namespace game {

// Stands. A weapon in the hand has a clip of its own, and so has the city.
class IdleAppear : public Appear {
public:
    IdleAppear(int32_t idle, int32_t idleInCity) : Appear(idle), m_IdleId(idle), m_IdleMainId(idleInCity) {}
    IdleAppear(AppearState idle, AppearState idleInCity)
        : IdleAppear(static_cast<int32_t>(idle), static_cast<int32_t>(idleInCity)) {}

    void Active() override;
    void Update(float seconds) override;
    void PhysicsUpdate(float seconds) override;

private:
    int32_t ChooseClip() const;

    int32_t m_IdleId, m_IdleMainId;
};

// The player's own fighter fidgets when he is left alone.
class PlayerIdleAppear final : public IdleAppear {
public:
    PlayerIdleAppear() : IdleAppear(AppearState::Idle, AppearState::IdleMain) {}

    void Active() override;
    void Update(float seconds) override;

private:
    float m_IdleTime = 0, m_ChangeIdleTimeInternal = 0;
};

class IdleSpecialAppear final : public Appear {
public:
    void Active() override;
    void OnDeActive() override;
};

}  // namespace game
