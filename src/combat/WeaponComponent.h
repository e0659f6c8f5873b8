#pragma once

#include "combat/weapons/ServerWeapon.h"
#include "combat/weapons/Weapon.h"
#include "framework/Module.h"

namespace game {

class CharacterData;

// Puts weapons into hands: a character's main weapons, one for each slot of its WeaponInfos, and the one that
// it has picked up in the level.
class WeaponComponent final : public Module {
public:
    static const ClassOf<WeaponComponent, Module> s_Class;
    using SceneUnitRow = ConfigModel::SceneUnitInfo;

    // ---- picked up ----
    void AddPickUpWeapon(int64_t character, const SceneUnitRow& unit, int32_t durability);
    void AddPickUpServerWeapon(int32_t weapon, CharacterData& character);
    void RemoveWeapon(int64_t character, bool beHit);  // by a blow, or because it is spent

    // ---- main weapons ----
    void AddWeapon(int64_t character);
    void AddWeapon(Ptr<CharacterData> character);  // all of them
    Shared<ServerWeaponData> SetWeaponData(CharacterData& character, int32_t slot, MainWeaponInfo& weapon);
    // A hand wears the weapon in place of its own model. 3 is the left one, 7 the right one.
    void SetGlovesAsset(int32_t slot, int32_t weapon, int32_t profession, CharacterData& character,
                        int32_t stars);
    // After a slot has changed.
    void ChangeWeapon(int64_t character, int32_t slot, int32_t weapon);
    void ChangeWeaponSkin(int64_t character, int32_t slot, int32_t cloth);
    void ChangeWeaponSkinAndItemId(int64_t character, int32_t slot, int32_t cloth, int32_t item,
                                   int32_t state);
    void ChangeWeaponForTest(int32_t slot, int32_t item, int32_t stars);  // the player's, for developers

private:
    void GiveWeapon(CharacterData& character, const Shared<WeaponData>& weapon);
    static void DropWeapon(const Character& character, const WeaponData& weapon, bool beHit);
    bool ShowSlot(CharacterData& character, int32_t slot);
    void ClearSlot(CharacterData& character, int32_t slot);
};

}  // namespace game
