#pragma once

#include "core/Value.h"

namespace game {

class Character;
class Skill;

// What fighters need who fight as players do, without one.

// Lets go of skills that are charged, after a random number of steps. The player's own fighter charges to the
// end.
class ChargeRelease final : public Live {
public:
    void Begin(Character& owner);
    void Update(float seconds);
    void End();  // lets go at once

private:
    void OnCharge(const Value& payload);
    void OnChargeOver(const Value& whose);
    void LetGo() const;

    Ref<Character> m_Owner;
    float m_Left = 0;  // seconds; 0: nothing is charged
};

// The main weapon that fires this skill comes to where it is fired from, the other one to its place. Gives
// the first one's slot; 0 without one.
int32_t PlaceMainWeapons(const Character& owner, const Skill& skill);
int32_t GetMainWeaponSkill(const Character& owner);  // of the one in use; 0 without one

}  // namespace game
