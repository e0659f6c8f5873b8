/*
 * Places a picked-up weapon at its owner's hit point and wears it down as that owner casts. OnShow
 * takes the data, looks up the owner by entity id and asks for the attachment; OnAttachTo then
 * makes this the owner's current weapon, and OnHide withdraws it. The owner found in OnShow is
 * what the later callbacks work with, so it has to be set before the attachment is requested.
 */
#include "combat/weapons/Weapon.h"

#include "character/Character.h"
#include "combat/Skill.h"
#include "combat/WeaponComponent.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/GlobalCacheValueManager.h"
#include "common/StringUtil.h"
#include "schema/ConfigModel/SceneUnitInfo.h"
#include "schema/ConfigModel/WeaponInfoInfo.h"

namespace game {

const ClassOf<WeaponData> WeaponData::s_Class{
    "WeaponData",
    Field("OwnerId", &WeaponData::OwnerId),
    Field("OwnerJob", &WeaponData::OwnerJob),
    Field("EntityId", &WeaponData::EntityId),
    Field("Durability", &WeaponData::Durability),
    Field("HavePersistence", &WeaponData::HavePersistence),
    Field("Persistence", &WeaponData::Persistence),
    Field("SceneUnitInfo", &WeaponData::SceneUnitInfo),
    Field("WeaponInfoInfo", &WeaponData::WeaponInfoInfo),
    Property("WeaponSkillId", &WeaponData::GetWeaponSkillId),
};
const ClassOf<Weapon, Entity> Weapon::s_Class{
    "Weapon",
    Property("WeaponData", &Weapon::GetWeaponData),
    Property("Point", &Weapon::GetPoint),
};

// Reads the id before the first "|" of the first entry, so "1203|1|5" gives 1203. Without a row or
// an entry it is 0.
int32_t WeaponData::GetWeaponSkillId() const {
    if (!WeaponInfoInfo || WeaponInfoInfo->Skill_ID_.empty()) return 0;
    std::optional<std::string_view> rest = WeaponInfoInfo->Skill_ID_[0];
    return StringUtil::ToInt(StringUtil::TakePiece(rest, "|"));
}

void Weapon::OnInit(const Value& userData) {
    Entity::OnInit(userData);
    m_Point = GetObject().Find("Point_F_Weapon");
}

void Weapon::OnShow(const Value& userData) {
    Entity::OnShow(userData);
    Hear(EVENT_FIGHT_CHARACTER_CASTWEAPON, &Weapon::OnUseSkillCastWeapon);
    m_WeaponData = userData.Find<game::WeaponData>();
    if (!m_WeaponData) return;
    m_Owner = GameEntry::Entity->Find(m_WeaponData->OwnerId).As<Character>();
    // With nobody to carry it the weapon hides itself at once, and m_Owner stays empty for the
    // callbacks that follow.
    if (!m_Owner) return GameEntry::Entity->Hide(*this);
    GameEntry::Entity->Attach(GetId(), m_Owner->GetId(),
                              m_Owner->GetHitPoint(m_WeaponData->WeaponInfoInfo->Weapon_Point));
    m_Owner->HideNewParts();
}

void Weapon::OnAttachTo(EntityLogic& parent, Object& parentTransform, const Value& userData) {
    Entity::OnAttachTo(parent, parentTransform, userData);
    GetObject().SetLocalPose({}, {}, {1, 1, 1});
    if (m_Owner) m_Owner->SetWeapon(this);
}

void Weapon::OnHide(bool isShutdown, const Value& userData) {
    Entity::OnHide(isShutdown, userData);
    // The owner may already hold a newer weapon by now; the comparison keeps this one from
    // clearing it.
    if (m_Owner && m_Owner->GetWeapon() == this) m_Owner->SetWeapon(nullptr);
}

void Weapon::OnUseSkillCastWeapon(const GunCost& cost) {
    // Casts by other characters are heard too, so the skill's owner decides whether this weapon
    // pays.
    if (!m_WeaponData || !m_Owner || !cost.Skill || cost.Skill->GetOwner() != m_Owner.Get()) return;
    m_WeaponData->Durability -= cost.CostCount;
    // A cost may exceed what is left: 2 uses less 3 gives -1, which still counts as used up.
    // Online, reaching zero removes nothing here.
    if (m_WeaponData->Durability <= 0 && !IsOnline())
        GameEntry::Weapon->RemoveWeapon(m_Owner->GetCharacterData()->CharacterID, false);
}

}  // namespace game
