#include "combat/weapons/Weapon.h"

#include "common/StringUtil.h"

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

int32_t WeaponData::GetWeaponSkillId() const {
    if (!WeaponInfoInfo || WeaponInfoInfo->Skill_ID_.empty()) return 0;
    std::optional<std::string_view> rest = WeaponInfoInfo->Skill_ID_[0];
    return StringUtil::ToInt(StringUtil::TakePiece(rest, "|"));
}

}  // namespace game
