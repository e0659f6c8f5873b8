/*
 * Runs a fighter's behaviour as a machine of stages, of which one is current. StartGroup builds
 * the stages from table rows, Initialize files them by id, and StartAI enters the first. From then
 * on Update drives the current stage, and ChangeState leads to another through Enter, which alone
 * swaps stages and queues a change asked for during a swap. Clear ends it all, and as stages may
 * call it from their own hooks, Update and Enter hold references to what they are using.
 */
#include "ai/AIFSM.h"

#include "action/State.h"
#include "ai/stages/Stages.h"
#include "base/Log.h"
#include "base/Temporarily.h"
#include "character/Character.h"
#include "common/GameEntry.h"
#include "config/tables/AITables.h"
#include "scene/LevelState.h"
#include "schema/ConfigModel/CharacterInfoInfo.h"

namespace game {

// The quoted names are what scripts call, so changing one breaks them even where the C++ still
// builds.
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
    // An AI group set on this one fighter goes before that of his character row; 0 means none is
    // set.
    const int32_t group = data.CharacterAIID != 0 ? data.CharacterAIID : character.CHARACTER_AI;
    const auto* rows =
        DataConfigCharacterStageAIInfoList::Singleton().GetCharacterStageAIInfosByAIGroupId(group);
    if (!rows) return;
    const auto complain = [](int32_t row, const std::string& what) {
        LogError("CharacterStageAI " + std::to_string(row) + " " + what);
    };
    Stages stages;
    const auto has = [&](int32_t id) { return std::ranges::count(stages, id, &AIFSMState::GetStageId) > 0; };
    for (const ConfigModel::CharacterStageAIInfo* row : *rows) {
        const Shared<AIFSMState> stage = MakeAIStage(row->AI_TYPE);
        // An unknown type gives up the whole group, and the fighter stays without stages. A
        // repeated stage merely costs its own row, since Initialize would throw on it.
        if (!stage) return complain(row->ID, "has an unknown AI_TYPE: " + std::string(row->AI_TYPE));
        if (has(row->CHARACTER_STAGE_AI)) {
            complain(row->ID, "is left out: its group has that stage already");
            continue;
        }
        // Comes before the push, because has() compares the stage ids that the rows supply.
        stage->SetCharacterStageAIInfo(*m_Owner, *row);
        stages.push_back(stage);
    }
    // The character's own first stage is required even when InitAIState names another to begin
    // with.
    if (!has(character.CHARACTER_STAGE_AI))
        return LogError("AI group " + std::to_string(group) + " lacks the first stage of character " +
                        std::to_string(character.CHARACTER_ID));
    // This is logged without stopping: StartAI then enters nothing, and Update idles for want of a
    // current stage.
    if (data.InitAIState != 0 && !has(data.InitAIState))
        LogError("AI group " + std::to_string(group) + " has no stage " + std::to_string(data.InitAIState) +
                 " for character " + std::to_string(character.CHARACTER_ID) + " to begin with");
    Initialize(m_Owner.Get(), stages);
    StartAI(data.InitAIState != 0 ? data.InitAIState : character.CHARACTER_STAGE_AI);
}

void AIFSM::Initialize(Ptr<Character> /*owner*/, const Stages& stages) {
    for (const Shared<AIFSMState>& stage : stages) {
        if (!stage) throw std::invalid_argument("AIFSM states is invalid.");
        // A stage id may be filed once; emplace leaves the earlier stage in place and the second
        // one throws.
        if (!m_States.emplace(stage->GetStageId(), stage).second)
            throw std::invalid_argument("FSM  stateId '" + std::to_string(stage->GetStageId()) +
                                        "' is already exist.");
        stage->SetMachine(*this);
    }
    m_IsDestroyed = false;
}

void AIFSM::StartAI(int32_t stage) {
    m_CurrentAIStageId = stage;
    if (const Shared<AIFSMState> first(GetAIFSMState(stage)); first) Enter(first);
}

void AIFSM::Update(float seconds) {
    // Time stands still for the stage before the level has started, and below while the AI is
    // stopped or the fighter is dead.
    if (!m_CurrentAIState || !m_Owner || !LevelState::Get().IsGameStart) return;
    const CharacterAI& ai = m_Owner->GetAI();
    if (ai.IsStopAI || ai.IsStopAI_InJump || ai.IsStopAI_InBuff || ai.IsInState(CHARACTER_STATE::CS_DIE))
        return;
    const Shared<AIFSM> keep = this;  // a stage can remove its own fighter
    // Clear drops both m_States and m_CurrentAIState, so without this reference a stage that
    // clears the machine would be destroyed during its own Update.
    const Shared<AIFSMState> stage = m_CurrentAIState;
    stage->Update(seconds);
}

// Throws before the first stage is entered as well as for an unknown id.
AIFSMState& AIFSM::Demand(int32_t stage) const {
    if (!m_CurrentAIState) throw std::invalid_argument("Current state is invalid.");
    if (const Ptr<AIFSMState> found = GetAIFSMState(stage)) return *found;
    throw std::invalid_argument("FSM  can not change state to id '" + std::to_string(stage) +
                                "' which is not exist.");
}

void AIFSM::ChangeState(int32_t stage) {
    if (stage == 0) return;
    // Looked up even when the change has to wait, so a wrong id throws at the caller who gave it.
    const Shared<AIFSMState> next = &Demand(stage);
    // The last wish wins: if a stage asks for 3 and then 5 while it begins, 5 follows and 3 is not
    // entered.
    if (m_IsChanging) m_Wanted = stage;
    else Enter(next);
}

// What a stage brings as it begins, such as a buff, may already lead to the next one. That waits, or what
// comes after it would be left behind.
void AIFSM::Enter(const Shared<AIFSMState>& stage) {
    constexpr int kMost = 8;  // those that lead to each other would never end
    const Shared<AIFSM> keep = this;
    Shared<AIFSMState> next = stage;
    for (int i = 0; next; ++i) {
        // Eight stages can be entered in one call. If the eighth asks for yet another, that wish
        // is dropped and the eighth stays current.
        if (i == kMost)
            return LogError("AI stages of character " + std::to_string(m_Owner->GetRow().CHARACTER_ID) +
                            " lead to each other again and again");
        m_Wanted = 0;
        {
            // Covers OnLeave and OnEnter alike. What OnLeave asks for is thus entered after the
            // stage already chosen, unless OnEnter asks for something else. An early return resets
            // the flag too.
            const Temporarily changing(m_IsChanging, true);
            if (const Shared<AIFSMState> last = m_CurrentAIState) last->OnLeave();
            // OnLeave may have cleared the machine; going on would give it a current stage again.
            if (m_IsDestroyed) return;
            m_CurrentAIStageId = next->GetStageId();
            m_CurrentAIState = next;
            next->OnEnter();
        }
        next = m_IsDestroyed ? nullptr : GetAIFSMState(m_Wanted);
    }
}

void AIFSM::Clear() {
    m_IsDestroyed = true;
    // Taken out before OnLeave, so that a second Clear from in there does not leave the same stage
    // twice. Stages, data and owner go afterwards, as OnLeave may still need them.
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

// A missing name gives an empty Value, but an empty name throws, as it does in SetData and
// RemoveData.
Value AIFSM::GetData(const std::string& name) const {
    const auto found = m_Datas.find(Checked(name));
    return found == m_Datas.end() ? Value() : found->second;
}

void AIFSM::SetData(const std::string& name, const Value& data) { m_Datas[Checked(name)] = data; }
// False when nothing was stored under that name.
bool AIFSM::RemoveData(const std::string& name) { return m_Datas.erase(Checked(name)) > 0; }

}  // namespace game
