#pragma once

#include "effect/EffectBase.h"

namespace game {

class ServerWeapon;
class Weapon;

// A flash at the muzzle of a weapon: one that was picked up, or a main one.
class WeaponFireEffectData final : public DurationEffectData {
public:
    static const ClassOf<WeaponFireEffectData, DurationEffectData> s_Class;
    WeaponFireEffectData() : DurationEffectData(&s_Class) {}

    Ref<game::Weapon> Weapon;
    Ref<game::ServerWeapon> ServerWeapon;
};

class WeaponFireEffect final : public DurationEffect {
public:
    static const ClassOf<WeaponFireEffect, DurationEffect> s_Class;

private:
    void OnShow(const Value& data) override;
};

// What hangs on the model of a weapon that is worn, while its template loads.
struct WeaponEffect {
    static const ClassOf<WeaponEffect> s_Class;

    int32_t EntityId = 0;     // who wears it
    Ref<Object> weaponPoint;  // of the model
    int32_t layer = 0;        // 0: Default, else that of the point
};

}  // namespace game
