#pragma once

#include "core/duel/Events.h"
#include "engine/Routine.h"

namespace game {

class Character;

// Takes the blows for the character beside it, and burns him as long as a burn lasts.
class BuffManager : public Component {
public:
    static const ClassOf<BuffManager, Component> s_Class;

    void StartBurn(float damage, int ticks);  // one tick a second; a new burn replaces the old one
    bool IsBurning() const { return m_Burn.IsRunning(); }

private:
    void OnCreated() override;

    void OnAttack(const AttackInfo& attack);
    Routine Burn(float damage, int ticks);
    void Hurt(float damage);

    Ref<Character> m_Character;
    RoutineRef m_Burn;
};

}  // namespace game
