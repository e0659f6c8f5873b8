#include "common/Classes.h"

#include "combat/BattleManager.h"
#include "combat/BulletComponent.h"
#include "combat/SkillController.h"
#include "combat/WeaponComponent.h"
#include "combat/bullets/BulletBase.h"
#include "combat/weapons/ServerWeapon.h"
#include "combat/weapons/Weapon.h"

namespace game {

std::span<const ClassInfo* const> CombatClasses() {
    static const ClassInfo* const classes[] = {
        &AttackInfo::s_Class,       &BattleManager::s_Class,   &BeHitInfo::s_Class,
        &BulletBase::s_Class,       &BulletComponent::s_Class, &DamageResult::s_Class,
        &GunCost::s_Class,          &MainWeaponInfo::s_Class,  &ServerWeapon::s_Class,
        &ServerWeaponData::s_Class, &Skill::s_Class,           &SkillController::s_Class,
        &SkillDamageInfo::s_Class,  &SkillData::s_Class,       &SkillOverInfo::s_Class,
        &Weapon::s_Class,           &WeaponComponent::s_Class, &WeaponData::s_Class,
        &WeaponInfos::s_Class,
    };
    return classes;
}

}  // namespace game
