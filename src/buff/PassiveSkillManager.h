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

#define PASSIVE_SKILL_RESULTS(X) \
    X(PSResult_Null, 0) X(PSResult_ChangeProperty, 1) X(PSResult_GetBuff, 2) X(PSResult_UseSkill, 3) \
    X(PSResult_ChangeSkill, 4) X(PSResult_RemoveSkillCD, 5) X(PSResult_ChangeSkillLevel, 6) \
    X(PSResult_ChangeSkillDamage, 7) X(PSResult_AttributeAura, 8)
// clang-format on

namespace game {

class Character;
class PassiveSkill;
class PassiveSkillResult;
class SkillDamageInfo;

NAMED_ENUM(PassiveSkillTriggerType, PASSIVE_SKILL_TRIGGERS)
NAMED_ENUM(PassiveSkillResultType, PASSIVE_SKILL_RESULTS)

// A character's passive skills, and what they have changed of its other ones. The folder passive/ holds what
// one is made of.
class PassiveSkillManager final : public Counted {
public:
    static const ClassOf<PassiveSkillManager> s_Class;
    explicit PassiveSkillManager(Character& owner);
    ~PassiveSkillManager() override;

    SkillModifiers m_Modifiers;

    // Tells all of them what has happened. The target is the other fighter, if there is one.
    void TriggerPassiveSkill(PassiveSkillTriggerType trigger, Ptr<SkillDamageInfo> cast,
                             Ptr<Character> target, const Value& param = {});

    void InitPassiveSkill(const std::vector<SkillData>& skills);  // in place of all; others are left out

    // Gives the one that was added; none when it is no passive skill. The same one may be there twice.
    Ptr<PassiveSkill> AddPassiveSkill(int32_t skill, int32_t level, PassiveSkillType type);
    // In place of all others of the type; only those of weapons stay.
    void AddPassiveSkill(const std::vector<SkillData>& skills, PassiveSkillType type);
    void RemoveSkill(const std::vector<SkillData>& skills);  // of a weapon that is put away; his own stay
    void RemoveSkill(int32_t skill);                         // the first one
    void RemoveSkill(PassiveSkill& skill);
    void RemoveAllSkillBySkillType(PassiveSkillType type);
    Ptr<PassiveSkill> GetSkill(int32_t skill) const;       // the first one
    void RemovePassiveSkill(PassiveSkillResultType type);  // undoes those of its results that stand
    void RemovePassiveSkill(PassiveSkillTriggerType trigger);
    // What would follow now, without doing it. Those that it would come from cool down.
    std::vector<Shared<PassiveSkillResult>> TriggerPassiveSkillGetResult(PassiveSkillTriggerType trigger,
                                                                         Ptr<SkillDamageInfo> cast,
                                                                         Ptr<Character> target);

private:
    Ref<Character> m_Owner;
    std::vector<Shared<PassiveSkill>> m_Skills;
};

}  // namespace game
