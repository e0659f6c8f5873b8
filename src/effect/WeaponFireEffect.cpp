/*
 * Hangs a flash on the weapon named in its data by attaching its own entity to the weapon's at the
 * point the weapon gives. If no weapon can take it, the effect hides itself.
 */
#include "effect/WeaponFireEffect.h"

#include "combat/weapons/ServerWeapon.h"
#include "combat/weapons/Weapon.h"
#include "common/GameEntry.h"
#include "framework/EntityModule.h"

namespace game {

const ClassOf<WeaponFireEffectData, DurationEffectData> WeaponFireEffectData::s_Class{
    "WeaponFireEffectData",
    Field("Weapon", &WeaponFireEffectData::Weapon),
    Field("ServerWeapon", &WeaponFireEffectData::ServerWeapon),
};
const ClassOf<WeaponFireEffect, DurationEffect> WeaponFireEffect::s_Class{"WeaponFireEffect"};
const ClassOf<WeaponEffect> WeaponEffect::s_Class{
    "WeaponEffect",
    Field("EntityId", &WeaponEffect::EntityId),
    Field("weaponPoint", &WeaponEffect::weaponPoint),
    Field("layer", &WeaponEffect::layer),
};

void WeaponFireEffect::OnShow(const Value& data) {
    DurationEffect::OnShow(data);
    const auto* own = data.Find<WeaponFireEffectData>();
    // Generic because the two weapon types differ; both must offer IsAvailable, GetId and
    // GetPoint.
    const auto hangOn = [&](const auto& weapon) {
        if (!weapon || !weapon->IsAvailable()) return false;
        GameEntry::Entity->Attach(GetId(), weapon->GetId(), weapon->GetPoint());
        return true;
    };
    // The ServerWeapon goes first, and the other is tried just when that one is missing or
    // unavailable.
    if (!own || (!hangOn(own->ServerWeapon) && !hangOn(own->Weapon))) HideSelf();
}

}  // namespace game
