#include "combat/Skill.h"

#include "character/Character.h"

namespace game {

const ClassOf<Skill> Skill::s_Class{"Skill"};

Skill::Skill(Character& owner, int32_t id, int32_t level)
    : Counted(&s_Class), m_SkillOwner(&owner), m_SkillID(id), m_SkillLevel(level) {}

}  // namespace game
