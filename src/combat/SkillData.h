/*
 * Describes one skill that a character brings along, with its level and kinds; the X lists pair
 * each name with its number, and NAMED_ENUM makes the enums from them.
 */
#pragma once

#include "common/NamedEnum.h"
#include "core/Class.h"

#define SKILL_DATA_TYPES(X) \
    X(BaseSkill, 0)         \
    X(WeaponSkill, 1)       \
    X(RunAttackSkill, 2)    \
    X(JumpAttackSkill, 3) X(FalldownAttackSkill, 4) X(PassvieSkill, 5) X(DriverSkill, 6) X(PetSkill, 7)
#define PASSIVE_SKILL_TYPES(X) X(Common, 0) X(Weapon, 1) X(Pet, 2)

namespace game {

NAMED_ENUM(SkillDataType, SKILL_DATA_TYPES)
NAMED_ENUM(PassiveSkillType, PASSIVE_SKILL_TYPES)

// A skill that a character brings along.
struct SkillData {
    static const ClassOf<SkillData> s_Class;
    // An entry left at 0 yields no skill.
    int32_t nSkillID = 0;
    int32_t nSkillLevel = 1;
    SkillDataType nSkillDataType = SkillDataType::BaseSkill;
    PassiveSkillType nPassiveSkillType = PassiveSkillType::Common;
};

}  // namespace game
