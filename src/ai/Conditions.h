#pragma once

#include <memory>
#include <vector>

#include "core/Class.h"
#include "schema/ConfigModel/Names.h"

namespace game {

class Character;

// One way out of a stage: a row of CharacterConditionAI and, when it holds, the stages that may follow, each
// as likely as its weight. The kinds stand in Conditions.cpp. There is a fresh one each time a stage begins,
// which keeps what it counts and hears.
class ConditionBase : public Live {
public:
    using Row = ConfigModel::CharacterConditionAIInfo;

    void Init(Character& owner, const Row& row, std::string_view nextStages);  // "2&50;3&50"
    virtual void OnEnter() {}
    virtual bool Execute(float seconds) = 0;
    int32_t GetNextStageId() const;
    const Row& GetRow() const { return *m_Row; }

protected:
    ConditionBase() = default;
    Character& GetOwner() const { return *m_Owner; }

private:
    struct Next {
        int32_t m_Stage, m_End;  // of its range; it begins where the one before ends
    };
    Ref<Character> m_Owner;
    const Row* m_Row = nullptr;
    std::vector<Next> m_Next;
};

// The conditions of the stage that runs.
class AIConditionManager final : public Live {
public:
    static const ClassOf<AIConditionManager> s_Class;
    explicit AIConditionManager(Character& owner) : Live(&s_Class), m_Owner(&owner) {}

    void SetCurrentStageInfo(const ConfigModel::CharacterStageAIInfo& stage);
    void ClearCurrentStageInfo() { m_Conditions.clear(); }
    std::optional<int32_t> GotoNextStage(float seconds) const;  // the first one that holds decides
    std::vector<int32_t> GetCurrentConditionIds() const;
    std::vector<ConditionBase*> GetCurrentConditons() const;

private:
    Ref<Character> m_Owner;
    std::vector<std::unique_ptr<ConditionBase>> m_Conditions;
};

}  // namespace game
