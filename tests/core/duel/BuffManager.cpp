#include "core/duel/BuffManager.h"

#include "core/duel/Character.h"

namespace game {

const ClassOf<BuffManager, Component> BuffManager::s_Class{
    "BuffManager",
    Method("StartBurn", &BuffManager::StartBurn),
};

void BuffManager::OnCreated() {
    m_Character = GetObject().Get<Character>();
    BGEvent.RegistEvent(EVENT_FIGHT_CHARACTER_ATTACK, On(&BuffManager::OnAttack, this));
}

void BuffManager::OnAttack(const AttackInfo& attack) {
    if (attack.m_Target == m_Character->GetId()) Hurt(attack.m_Damage);
}

void BuffManager::StartBurn(float damage, int ticks) {
    m_Burn.Stop();
    m_Burn = StartRoutine(Burn(damage, ticks));
}

Routine BuffManager::Burn(float damage, int ticks) {
    for (int i = 0; i < ticks; ++i) {
        co_await Seconds(1);
        Hurt(damage);
    }
}

// The dead leave at once, in the middle of the blow; that ends the burn too. Whoever hears of the new hp may
// have sent him away already.
void BuffManager::Hurt(float damage) {
    m_Character->SetHp(m_Character->GetHp() - damage);
    if (m_Character && m_Character->IsDead()) m_Character->Hide();
}

}  // namespace game
