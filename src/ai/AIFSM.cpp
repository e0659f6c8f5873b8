#include "ai/AIFSM.h"

#include "action/State.h"
#include "ai/stages/Stages.h"
#include "character/Character.h"
#include "common/GameEntry.h"
#include "config/tables/AITables.h"
#include "scene/LevelState.h"
#include "schema/ConfigModel/CharacterInfoInfo.h"

namespace game {

const ClassOf<AIFSM> AIFSM::s_Class{
    "AIFSM",
    Function("AIFSM", &AIFSM::Make),
    Field("AutoChangeTarget", &AIFSM::AutoChangeTarget),
    Property("AIConditionManager", &AIFSM::GetConditions),
    Property("Owner", &AIFSM::GetOwner),
    Property("CurrentAIStageId", &AIFSM::GetCurrentAIStageId),
    Property("CurrentAIState", &AIFSM::GetCurrentAIState),
    Property("IsDestroyed", &AIFSM::IsDestroyed),
    Method("Initialize", &AIFSM::Initialize),
    Method("StartAI", &AIFSM::StartAI),
    Method("GetAIFSMState", &AIFSM::GetAIFSMState),
    Method("Update", &AIFSM::Update),
    Method("ChangeState", &AIFSM::ChangeState),
    Method("Clear", &AIFSM::Clear),
    Method("GetData", &AIFSM::GetData),
    Method("SetData", &AIFSM::SetData),
    Method("RemoveData", &AIFSM::RemoveData),
};

AIFSM::AIFSM(Character& owner)
    : Counted(&s_Class), m_Owner(&owner), m_Conditions(std::make_unique<game::AIConditionManager>(owner)) {}
AIFSM::~AIFSM() = default;

void AIFSM::StartGroup() {
    const CharacterData& data = *m_Owner->GetCharacterData();
    const ConfigModel::CharacterInfoInfo& character = m_Owner->GetRow();
    const int32_t group = data.CharacterAIID != 0 ? data.CharacterAIID : character.CHARACTER_AI;
    const auto* rows =
        DataConfigCharacterStageAIInfoList::Singleton().GetCharacterStageAIInfosByAIGroupId(group);
    if (!rows) return;
    Stages stages;
    bool hasFirst = false;
    for (const ConfigModel::CharacterStageAIInfo* row : *rows) {
        const Shared<AIFSMState> stage = MakeAIStage(row->AI_TYPE);
        if (!stage) return;
        stage->SetCharacterStageAIInfo(*m_Owner, *row);
        stages.push_back(stage);
        hasFirst |= row->CHARACTER_STAGE_AI == character.CHARACTER_STAGE_AI;
    }
    if (!hasFirst) return;
    Initialize(m_Owner.Get(), stages);
    StartAI(data.InitAIState != 0 ? data.InitAIState : character.CHARACTER_STAGE_AI);
}

void AIFSM::Initialize(Ptr<Character> /*owner*/, const Stages& stages) {
    for (const Shared<AIFSMState>& stage : stages) {
        if (!stage) throw std::invalid_argument("AIFSM states is invalid.");
        if (!m_States.emplace(stage->GetStageId(), stage).second)
            throw std::invalid_argument("FSM  stateId '" + std::to_string(stage->GetStageId()) +
                                        "' is already exist.");
        stage->SetMachine(*this);
    }
    m_IsDestroyed = false;
}

void AIFSM::StartAI(int32_t stage) {
    m_CurrentAIStageId = stage;
    const Shared<AIFSMState> first(GetAIFSMState(stage));
    if (!first) return;
    m_CurrentAIState = first;
    first->OnEnter();
}

void AIFSM::Update(float seconds) {
    if (!m_CurrentAIState || !m_Owner || !LevelState::Get().IsGameStart) return;
    const CharacterAI& ai = m_Owner->GetAI();
    if (ai.IsStopAI || ai.IsStopAI_InJump || ai.IsStopAI_InBuff || ai.IsInState(CHARACTER_STATE::CS_DIE))
        return;
    const Shared<AIFSM> keep = this;  // a stage can remove its own fighter
    const Shared<AIFSMState> stage = m_CurrentAIState;
    stage->Update(seconds);
}

void AIFSM::ChangeState(int32_t stage) {
    if (stage == 0) return;
    if (!m_CurrentAIState) throw std::invalid_argument("Current state is invalid.");
    const Shared<AIFSMState> next(GetAIFSMState(stage)), last = m_CurrentAIState;
    if (!next)
        throw std::invalid_argument("FSM  can not change state to id '" + std::to_string(stage) +
                                    "' which is not exist.");
    last->OnLeave();
    if (m_IsDestroyed) return;
    m_CurrentAIStageId = stage;
    m_CurrentAIState = next;
    next->OnEnter();
}

void AIFSM::Clear() {
    m_IsDestroyed = true;
    if (const Shared<AIFSMState> last = std::exchange(m_CurrentAIState, nullptr)) last->OnLeave();
    m_States.clear();
    m_Datas.clear();
    m_Owner = nullptr;
}

Ptr<AIFSMState> AIFSM::GetAIFSMState(int32_t stage) const {
    const auto found = m_States.find(stage);
    return found == m_States.end() ? nullptr : found->second.Get();
}

bool AIFSM::IsInPetStage() const {
    return m_CurrentAIState && m_CurrentAIState->GetCharacterStageAIInfo()->AI_TYPE == "AIStagePet";
}

static const std::string& Checked(const std::string& name) {
    if (name.empty()) throw std::invalid_argument("Data name is invalid.");
    return name;
}

Value AIFSM::GetData(const std::string& name) const {
    const auto found = m_Datas.find(Checked(name));
    return found == m_Datas.end() ? Value() : found->second;
}

void AIFSM::SetData(const std::string& name, const Value& data) { m_Datas[Checked(name)] = data; }
bool AIFSM::RemoveData(const std::string& name) { return m_Datas.erase(Checked(name)) > 0; }

}  // namespace game
