#pragma once

#include <map>
#include <string>

#include "ai/AIFSMState.h"
#include "ai/Conditions.h"

namespace game {

// A fighter's mind: it behaves by one stage at a time, and that stage's conditions lead to others. The stages
// are a group of rows in the table CharacterStageAI.
//     fighter.GetAIFSM()->ChangeState(3);  // a level's script sends a boss into his rage
class AIFSM final : public Counted {
public:
    static const ClassOf<AIFSM> s_Class;
    using Stages = std::vector<Shared<AIFSMState>>;

    explicit AIFSM(Character& owner);
    ~AIFSM() override;

    void StartGroup();  // the stages that its character has; without any it does nothing
    void Initialize(Ptr<Character> owner, const Stages& stages);
    void StartAI(int32_t stage);
    void Update(float seconds);
    // Also to the present one, which begins anew; 0 changes nothing. Within another change it waits for its
    // end.
    void ChangeState(int32_t stage);
    void Clear();

    Ptr<Character> GetOwner() const { return m_Owner.Get(); }
    Ptr<AIFSMState> GetAIFSMState(int32_t stage) const;
    Ptr<AIFSMState> GetCurrentAIState() const { return m_CurrentAIState.Get(); }
    int32_t GetCurrentAIStageId() const { return m_CurrentAIStageId; }
    Ptr<game::AIConditionManager> GetConditions() const { return m_Conditions.get(); }
    bool IsDestroyed() const { return m_IsDestroyed; }
    bool IsInPetStage() const;

    // Where scripts note things about this fighter.
    Value GetData(const std::string& name) const;  // nothing when there is none
    void SetData(const std::string& name, const Value& data);
    bool RemoveData(const std::string& name);

    bool AutoChangeTarget = true;  // false: who has a target keeps it

private:
    static Shared<AIFSM> Make(Character& owner) { return new AIFSM(owner); }
    AIFSMState& Demand(int32_t stage) const;
    void Enter(const Shared<AIFSMState>& stage);

    Ref<Character> m_Owner;
    std::map<int32_t, Shared<AIFSMState>> m_States;
    Shared<AIFSMState> m_CurrentAIState;
    int32_t m_CurrentAIStageId = 0;
    bool m_IsChanging = false;
    int32_t m_Wanted = 0;  // the stage to which the present change leads on
    std::unique_ptr<game::AIConditionManager> m_Conditions;
    std::map<std::string, Value> m_Datas;
    bool m_IsDestroyed = false;
};

}  // namespace game
