#pragma once

#include "combat/Skill.h"
#include "combat/SkillData.h"

namespace game {

// A character's skills: which it has, which it casts, and which may start now.
class SkillController final : public Counted {
public:
    static const ClassOf<SkillController> s_Class;
    SkillController(Character& owner, const std::vector<SkillData>& skills);
};

}  // namespace game
