#include "character/Character.h"
#include "character/CharacterManager.h"
#include "character/kinds/Kinds.h"
#include "combat/weapons/Weapon.h"
#include "common/GameEntry.h"
#include "config/tables/SmallTables.h"
#include "effect/EffectManager.h"
#include "scene/SceneUnits.h"

// What hangs on this fighter or lies within its reach.

namespace game {

// Hiding an effect takes it off the fighter's lists, so these are emptied first.
static void HideAll(const std::set<int32_t>& effects) {
    for (const int32_t effect : effects) GameEntry::Effect->HideEffect(effect);
}
static void HideAll(const std::map<int32_t, int32_t>& effects) {
    for (const auto& [target, effect] : effects) GameEntry::Effect->HideEffect(effect);
}
static void Clear(std::map<int32_t, int32_t>& effects, int32_t target, bool hides) {
    const auto found = effects.find(target);
    if (found == effects.end()) return;
    const int32_t effect = found->second;
    effects.erase(found);
    if (hides) GameEntry::Effect->HideEffect(effect);
}

void Character::AddEffect(int32_t effect, int32_t destroyType) {
    (destroyType != 0 ? m_SkillEffectsDestoryInDie : m_SkillEffects).insert(effect);
}

void Character::RemoveEffect(int32_t effect) {
    m_SkillEffects.erase(effect);
    m_SkillEffectsDestoryInDie.erase(effect);
    m_BuffEffects.erase(effect);
}

void Character::RemoveSkillWarnEffect() {
    if (const int32_t effect = std::exchange(m_SkillWarnEffect, 0); effect > 0)
        GameEntry::Effect->HideEffect(effect);
}

// When it dies, plain skill effects run to their end, while those of buffs go.
void Character::StopAllSkillEffect(bool isDying) {
    HideAll(std::exchange(m_SkillEffectsDestoryInDie, {}));
    HideAll(std::exchange(isDying ? m_BuffEffects : m_SkillEffects, {}));
    if (isDying) ClearAllConnetTargetLineEffect();
    RemoveSkillWarnEffect();
}

void Character::ClearLineEffect(int32_t target, bool hides) { Clear(m_LineEffects, target, hides); }
void Character::ClearLineEffect() { HideAll(std::exchange(m_LineEffects, {})); }
void Character::ClearConnetTargetLineEffect(int32_t target, bool hides) {
    Clear(m_LinesToTargets, target, hides);
}
void Character::ClearAllConnetTargetLineEffect() { HideAll(std::exchange(m_LinesToTargets, {})); }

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

void Character::SetMyPetModelState(bool isShow) {
    if (const auto pet = GetPetData().As<CharacterPetData>()) pet->SetIsMasterHide(!isShow);
}

void Character::ShowOrHideWeaponPoint(bool isShow) {
    const auto* row = DataConfigSystemConstantInfoList::Singleton().GetInfoById("Weapon_Hide_Point");
    if (const Ptr<Object> point = row ? GetObject().FindChild(row->VALUE1) : nullptr)
        point->SetActive(isShow);
}

void Character::SetWeapon(Ptr<game::Weapon> weapon) {
    m_Weapon = weapon;
    OnWeaponChange(weapon);
}

}  // namespace game
