#include "common/Classes.h"

#include "character/Character.h"
#include "combat/BattleHelper.h"
#include "combat/BattleManager.h"
#include "combat/BulletComponent.h"
#include "combat/SkillAppear.h"
#include "combat/SkillController.h"
#include "combat/WeaponComponent.h"
#include "combat/bullets/Bullets.h"

namespace game {

std::span<const ClassInfo* const> CombatClasses() {
    static const ClassInfo* const classes[] = {
        &AreaDurationBullet::s_Class,
        &AttackInfo::s_Class,
        &BattleHelper::ClipPlanePoints::s_Class,
        &BattleManager::s_Class,
        &BeHitInfo::s_Class,
        &BounceBullet::s_Class,
        &BulletBase::s_Class,
        &BulletComponent::s_Class,
        &BulletData::s_Class,
        &BulletTriggerAgent::s_Class,
        &DamageResult::s_Class,
        &DestroyBullet::s_Class,
        &FollowBullet::s_Class,
        &GraspBullet::s_Class,
        &GunCost::s_Class,
        &HoriOnceBullet::s_Class,
        &HoriThroughBullet::s_Class,
        &HorizontalBullet::s_Class,
        &MagicSkill::s_Class,
        &MagicSkillAppear::s_Class,
        &MainWeaponInfo::s_Class,
        &MonsterMagicSkill::s_Class,
        &MonsterMagicSkillAppear::s_Class,
        &MoveBombBullet::s_Class,
        &ProjectSpawnInfo::s_Class,
        &ServerWeapon::s_Class,
        &ServerWeaponData::s_Class,
        &Skill::s_Class,
        &SkillAppear::s_Class,
        &SkillController::s_Class,
        &SkillDamageAction::s_Class,
        &SkillDamageInfo::s_Class,
        &SkillData::s_Class,
        &SkillOverInfo::s_Class,
        &TurnAroundAppear::s_Class,
        &Weapon::s_Class,
        &WeaponClickInfo::s_Class,
        &WeaponComponent::s_Class,
        &WeaponData::s_Class,
        &WeaponInfos::s_Class,
        &kBattleHelper,
    };
    return classes;
}

}  // namespace game
