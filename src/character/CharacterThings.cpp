#include "character/Character.h"
#include "character/CharacterManager.h"
#include "character/kinds/Kinds.h"
#include "combat/weapons/Weapon.h"
#include "common/GameEntry.h"
#include "config/tables/SmallTables.h"
#include "scene/units/Pickup.h"

// What lies within this fighter's reach, and what belongs to it.

namespace game {

void Character::AddSceneUnit_Pickup(SceneUnit_Pickup& unit) {
    if (std::ranges::find(m_Pickups, &unit, &Ref<SceneUnit_Pickup>::Get) == m_Pickups.end())
        m_Pickups.push_back(&unit);
}

void Character::RemoveSceneUnit_Pickup(SceneUnit_Pickup& unit) {
    std::erase_if(m_Pickups, [&](const Ref<SceneUnit_Pickup>& one) { return one.Get() == &unit; });
}

static bool CanTake(const Ref<SceneUnit_Pickup>& unit) {
    return unit && unit->GetData() && unit->GetData()->IsActive;
}

bool Character::IsCanSceneUnitPickUp() const { return std::ranges::any_of(m_Pickups, CanTake); }

void Character::PickUp() {
    for (size_t i = m_Pickups.size(); i-- > 0;) {  // the newest first
        const Ref<SceneUnit_Pickup> unit = m_Pickups[i];
        if (!CanTake(unit)) continue;
        unit->PickUp(*this);
        const Ptr<Character> player = GameEntry::Character->GetMainPlayer();
        if (unit && player && player != this) player->RemoveSceneUnit_Pickup(*unit);
        if (unit) RemoveSceneUnit_Pickup(*unit);
        return;
    }
}

int32_t Character::GetHavePickupCount(int32_t id) const {
    const auto found = m_HavePickups.find(id);
    return found == m_HavePickups.end() ? 0 : found->second;
}

void Character::RemoveHavePickup(int32_t id, int32_t count) {
    const auto found = m_HavePickups.find(id);
    if (found != m_HavePickups.end() && (found->second -= count) <= 0) m_HavePickups.erase(found);
}

void Character::SetPet(Ptr<CharacterPet> pet) { m_CurrentPet = pet; }

Ptr<CharacterData> Character::GetPetData() const {
    if (m_CurrentPet) return m_CurrentPet->GetCharacterData();
    return GameEntry::Character->GetPetDataByMasterID(m_CharacterData->CharacterID);
}

// While he is hidden, his own body may come back unseen, as when he is revived.
void Character::SetMyPetModelState(bool isShow) {
    if (const auto pet = GetPetData().As<CharacterPetData>())
        pet->SetIsMasterHide(!isShow || GetProperty().IsInvincible_Hide);
}

void Character::ShowOrHideWeaponPoint(bool isShow) {
    const auto* row = DataConfigSystemConstantInfoList::Singleton().GetInfoById("Weapon_Hide_Point");
    if (const Ptr<Object> point = row ? GetObject().Find(row->VALUE1) : nullptr) point->SetActive(isShow);
}

void Character::SetWeapon(Ptr<game::Weapon> weapon) {
    m_Weapon = weapon;
    OnWeaponChange(weapon);
}

}  // namespace game
