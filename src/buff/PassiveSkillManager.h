#pragma once

#include "buff/SkillModifiers.h"
#include "combat/SkillData.h"
#include "common/NamedEnum.h"

// clang-format off
#define PASSIVE_SKILL_TRIGGERS(X) \
    X(PassiveSkillTriggerType_Null, 0) X(PassiveSkillTriggerType_Die, 1) X(PassiveSkillTriggerType_ReleaseSkill, 2) \
    X(PassiveSkillTriggerType_HitTarget, 3) X(PassiveSkillTriggerType_Cri, 4) X(PassiveSkillTriggerType_BeHit, 5) \
    X(PassiveSkillTriggerType_TriggerInLevelOnce, 6) X(PassiveSkillTriggerType_HitEnd, 7) \
    X(PassiveSkillTriggerType_Collider, 8) X(PassiveSkillTriggerType_Time, 10) X(PassiveSkillTriggerType_Dodge, 11) \
    X(PassiveSkillTriggerType_TriggerTarget, 12) X(PassiveSkillTriggerType_KillEnymy, 13) \
    X(PassiveSkillTriggerType_BeCrit, 14)
// clang-format on

namespace game {

class Character;
class SkillDamageInfo;

NAMED_ENUM(PassiveSkillTriggerType, PASSIVE_SKILL_TRIGGERS)

// A character's passive skills, and what they have changed of its other ones.
class PassiveSkillManager final : public Counted {
public:
    static const ClassOf<PassiveSkillManager> s_Class;
    explicit PassiveSkillManager(Character& owner);

    SkillModifiers m_Modifiers;

    // Tells all of them what has happened. The target is the other fighter, if there is one.
    void TriggerPassiveSkill(PassiveSkillTriggerType trigger, Ptr<SkillDamageInfo> cast,
                             Ptr<Character> target, const Value& param = {});

private:
    Ref<Character> m_Owner;
};

}  // namespace game
