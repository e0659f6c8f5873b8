#pragma once

#include "core/duel/Events.h"
#include "engine/Object.h"

namespace game {

// A fighter with his attributes. Each change of one is told on the bus.
class Character : public Component {
public:
    static const ClassOf<Character, Component> s_Class;
    static Ptr<Character> Find(EntityId id);

    EntityId GetId() const { return m_Id; }
    float GetHp() const { return m_Hp; }
    float GetHpMax() const { return m_HpMax; }
    void SetHp(float hp);
    bool IsDead() const { return m_Hp <= 0; }

    void Attack(Character& target, float damage);
    void Hide();  // takes him out of the game

private:
    void OnCreated() override;
    void OnDestroyed() override;

    EntityId m_Id{};
    float m_HpMax = 100;
    float m_Hp = 100;
};

}  // namespace game
