#pragma once

#include "combat/Attack.h"

namespace game {

// One skill of one character.
class Skill : public Counted {
public:
    static const ClassOf<Skill> s_Class;
    Skill(Character& owner, int32_t id, int32_t level);

    int32_t GetSkillID() const { return m_SkillID; }
    Ptr<Character> GetOwner() const { return m_SkillOwner.Get(); }

protected:
    Ref<Character> m_SkillOwner;
    int32_t m_SkillID, m_SkillLevel;
};

}  // namespace game
