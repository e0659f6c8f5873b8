/*
 * Lists the fields of the combat records so that scripts can reach them by name, and builds
 * SkillDamageInfo, the one counted class among them. An AttackInfo only points to its
 * SkillDamageInfo, so copies of an attack still share one charge and one hit state, while a
 * BeHitInfo holds a whole AttackInfo of its own.
 */
#include "combat/Attack.h"

#include "character/Character.h"
#include "combat/Skill.h"
#include "combat/bullets/BulletBase.h"
#include "core/PlainMembers.h"
#include "schema/ConfigModel/BuffConfigInfo.h"

namespace game {

// The result does not own the row behind buffConfig, so the row has to outlive it.
const ClassOf<DamageResult> DamageResult::s_Class{
    "DamageResult",
    Field("damage", &DamageResult::damage),
    Field("resultType", &DamageResult::resultType),
    Field("buffConfig", &DamageResult::buffConfig),
};
// m_ThrownByShots is not listed, so this table does not offer it. buffDamageResult passes through
// two functions that hand over the whole optional by value: changing a result that was read does
// nothing to the cast until it is assigned back.
const ClassOf<SkillDamageInfo> SkillDamageInfo::s_Class{
    "SkillDamageInfo",
    Field("m_Skill", &SkillDamageInfo::m_Skill),
    Field("nDamageIndex", &SkillDamageInfo::nDamageIndex),
    Field("ChargeCount", &SkillDamageInfo::ChargeCount),
    Field("MaxChargeCount", &SkillDamageInfo::MaxChargeCount),
    Field("IsMaxChargeCount", &SkillDamageInfo::IsMaxChargeCount),
    Field("ChargeSkillStage", &SkillDamageInfo::ChargeSkillStage),
    Field("hitState", &SkillDamageInfo::hitState),
    Field("buffDuration", &SkillDamageInfo::buffDuration),
    Property(
        "buffDamageResult", +[](const SkillDamageInfo& self) { return self.buffDamageResult; },
        +[](SkillDamageInfo& self, std::optional<DamageResult> result) { self.buffDamageResult = result; }),
    Field("SkillChargeProjectile", &SkillDamageInfo::SkillChargeProjectile),
    Field("ForceSetDir", &SkillDamageInfo::ForceSetDir),
    Field("MoveAngle", &SkillDamageInfo::MoveAngle),
};
const ClassOf<AttackInfo> AttackInfo::s_Class{
    "AttackInfo",
    Field("Attacker", &AttackInfo::Attacker),
    Field("AttackBullet", &AttackInfo::AttackBullet),
    Field("Targets", &AttackInfo::Targets),
    Field("Skill", &AttackInfo::Skill),
    Field("SkillStage", &AttackInfo::SkillStage),
    Field("HitRadio", &AttackInfo::HitRadio),
    Field("LightingHitIndex", &AttackInfo::LightingHitIndex),
    Field("SkillDamageInfo", &AttackInfo::SkillDamageInfo),
};
const ClassOf<BeHitInfo> BeHitInfo::s_Class{
    "BeHitInfo",
    Field("Target", &BeHitInfo::Target),
    Field("AttackInfo", &BeHitInfo::AttackInfo),
};
const ClassOf<GunCost> GunCost::s_Class{
    "GunCost",
    Field("Skill", &GunCost::Skill),
    Field("CostCount", &GunCost::CostCount),
};
const ClassOf<SkillOverInfo> SkillOverInfo::s_Class{
    "SkillOverInfo",
    Field("owner", &SkillOverInfo::owner),
    Field("skillType", &SkillOverInfo::skillType),
};

// Defined here, where Skill.h is included, since the header only declares Skill while m_Skill has
// to take hold of one and let it go.
SkillDamageInfo::SkillDamageInfo(Ptr<Skill> skill) : Counted(&s_Class), m_Skill(skill) {}
SkillDamageInfo::~SkillDamageInfo() = default;

}  // namespace game
