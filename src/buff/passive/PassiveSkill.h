#pragma once

#include "buff/passive/Kinds.h"
#include "schema/ConfigModel/SkillInfoInfo.h"

namespace game {

class PassiveSkillBase {};  // there for whoever names it

// A skill that nobody casts: something sets it off, its conditions are asked, and its results follow. The
// rows of its group in the table PassiveSkill, one for each level, say which.
class PassiveSkill final : public Counted {
public:
    PassiveSkill(Character& owner, const ConfigModel::SkillInfoInfo& row, int32_t level,
                 PassiveSkillType type);
    ~PassiveSkill() override;

    void Init();      // some act at once
    void Shutdown();  // takes back what it did
    bool IsInit() const { return m_IsInit; }

    int32_t GetSkillID() const { return m_Skill.SKILL_ID; }
    PassiveSkillType GetPassiveSkillType() const { return m_Type; }
    int32_t GetSkillLevel() const { return m_Level; }
    void SetSkillLevel(int32_t level);                   // and does what that level does
    void LowerSkillLevel(int32_t by) { m_Level -= by; }  // the number alone

    using Results = std::vector<Shared<PassiveSkillResult>>;
    void TriggerPassiveSkill(PassiveSkillTriggerType trigger, const Occasion& occasion);
    // What would follow now. It cools down as if it had.
    Results TriggerPassiveSkillGetResult(PassiveSkillTriggerType trigger, const Occasion& occasion);
    void RemovePassiveSkillResult(PassiveSkillResultType type);
    void RemovePassiveSkillResult(PassiveSkillTriggerType trigger);

    float GetSkillCD() const;
    bool IsInCD() const;

private:
    struct Chain;
    Shared<Chain> MakeChain() const;
    double Now() const;

    Ref<Character> m_Owner;
    const ConfigModel::SkillInfoInfo& m_Skill;
    const ConfigModel::PassiveSkillInfo* m_Row;  // of its level; none without such a level
    int32_t m_Level;
    PassiveSkillType m_Type;
    Shared<Chain> m_Chain;
    double m_FinishTime = 0;  // of its cool-down; game time
    bool m_IsInit = false;
};

}  // namespace game
