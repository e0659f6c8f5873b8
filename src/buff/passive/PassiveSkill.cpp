/*
 * Turns the row of one passive skill at one level into a chain of checks and results, and runs it
 * when an occasion of its type is told. Init builds the chain, TriggerPassiveSkill asks it and
 * executes what it yields, and Shutdown and the removing methods undo what the results have left
 * standing. The methods share m_Chain: without one every trigger is ignored, so Init has to come
 * first. A result may replace the chain while it is being run, so they work on a copy of the
 * pointer.
 */
#include "buff/passive/PassiveSkill.h"

#include "base/Log.h"
#include "base/Random.h"
#include "character/Character.h"
#include "common/GameEntry.h"
#include "common/GlobalCacheValueManager.h"
#include "common/OtherTool.h"
#include "config/tables/BuffTables.h"
#include "scene/LevelState.h"

namespace game {

using Trigger = PassiveSkillTriggerType;

// What its rows say, ready to be asked.
struct PassiveSkill::Chain final : Counted {
    Trigger m_Trigger{};
    Check m_Qualifies;
    float m_Ratio = 0;
    // All of the first must hold; of the second one is enough, and an empty list asks nothing.
    std::vector<Check> m_Necessary, m_Either;
    std::vector<Shared<PassiveSkillResult>> m_Results;

    // The roll comes before the trigger, which may keep a clock: a failed roll leaves InTurn
    // unasked and still due, while a condition that fails afterwards has used up that turn.
    bool Holds(const Occasion& occasion) const {
        const auto holds = [&](const Check& check) { return check(occasion); };
        return GameRandom.Float(0, 1) <= m_Ratio && m_Qualifies(occasion) &&
               std::ranges::all_of(m_Necessary, holds) &&
               (m_Either.empty() || std::ranges::any_of(m_Either, holds));
    }
    void TakeBack() const {
        for (const Shared<PassiveSkillResult>& result : m_Results) result->RemoveResult();
    }
};

PassiveSkill::PassiveSkill(Character& owner, const ConfigModel::SkillInfoInfo& row, int32_t level,
                           PassiveSkillType type)
    : m_Owner(&owner),
      m_Skill(row),
      m_Row(DataConfigPassiveSkillInfoList::Singleton().GetInfoByIdAndLevel(row.SKILL_GROUP, level)),
      m_Level(level),
      m_Type(type) {}
PassiveSkill::~PassiveSkill() = default;

void PassiveSkill::Init() {
    m_IsInit = true;
    if (!m_Row || m_Row->Trigger_Factor == 0) return;
    m_Chain = MakeChain();
    // In the main city, or without level data, the chain is kept for later but nothing acts at
    // once.
    if (!LevelState::Get().GetCurrentLevelData() || LevelState::Get().IsMainCity()) return;
    TriggerPassiveSkill(Trigger::PassiveSkillTriggerType_Null, {m_Owner, nullptr, m_Owner, {}});
    TriggerPassiveSkill(Trigger::PassiveSkillTriggerType_TriggerInLevelOnce, {m_Owner, nullptr, nullptr, {}});
}

Shared<PassiveSkill::Chain> PassiveSkill::MakeChain() const {
    const auto* row = DataConfigPassiveSkillTriggerInfoList::Singleton().GetInfoById(m_Row->Trigger_Factor);
    const Shared<Chain> chain = new Chain;
    if (row) chain->m_Qualifies = PassiveSkillHelper::GetTrigger(*row, *m_Owner);
    // This also covers a missing row, which leaves the check empty, so row can be used below.
    if (!chain->m_Qualifies) return nullptr;
    chain->m_Trigger = static_cast<Trigger>(row->Trigger_Way);
    chain->m_Ratio = m_Row->Trigger_Ratio;

    const auto addConditions = [&](std::string_view ids, std::vector<Check>& conditions) {
        for (const int32_t id : OtherTool::SplitToInt(ids, "|")) {
            const auto* condition = DataConfigPassiveSkillconditionInfoList::Singleton().GetInfoById(id);
            conditions.push_back(condition ? PassiveSkillHelper::GetCondition(*condition) : Check());
            if (conditions.back()) continue;
            LogError("passive skill " + std::to_string(GetSkillID()) + ": no condition " +
                     std::to_string(id));
            return false;
        }
        return true;
    };
    // A condition that cannot be built drops the whole chain, as the skill would otherwise go off
    // without being asked it. An effect that cannot be built is only skipped.
    if (!addConditions(m_Row->Condition_Necessary, chain->m_Necessary) ||
        !addConditions(m_Row->Condition_Either, chain->m_Either))
        return nullptr;
    for (const int32_t id : OtherTool::SplitToInt(m_Row->PassiveSkill_Effect, "|"))
        if (const auto* effect = DataConfigPassiveSkillEffectInfoList::Singleton().GetInfoById(id))
            if (const Shared<PassiveSkillResult> result = PassiveSkillHelper::GetResult(*effect))
                chain->m_Results.push_back(result);
    return chain;
}

PassiveSkill::Results PassiveSkill::TriggerPassiveSkillGetResult(Trigger trigger, const Occasion& occasion) {
    const Shared<Chain> chain = m_Chain;
    // Holds comes last because asking it may restart a trigger's clock.
    if (!chain || chain->m_Trigger != trigger || IsInCD() || !chain->Holds(occasion)) return {};
    m_FinishTime = Now() + GetSkillCD();  // first, so that what it causes does not set it off again
    return chain->m_Results;
}

void PassiveSkill::TriggerPassiveSkill(Trigger trigger, const Occasion& occasion) {
    const Shared<Chain> chain = m_Chain;
    for (const Shared<PassiveSkillResult>& result : TriggerPassiveSkillGetResult(trigger, occasion)) {
        // The local pointer keeps the old chain alive, so a new one cannot lie at the same address
        // and pass for it.
        if (m_Chain.Get() != chain.Get()) return;  // a result has removed it, or changed its level
        // Online only a ChangeSkill result is executed here, but the cool-down has begun all the
        // same.
        if (!IsOnline() || result->CanExecuteInServer()) result->Execute(occasion);
    }
}

void PassiveSkill::Shutdown() {
    const Shared<Chain> chain = std::exchange(m_Chain, nullptr);
    if (chain) chain->TakeBack();
}

void PassiveSkill::RemovePassiveSkillResult(PassiveSkillResultType type) {
    if (const Shared<Chain> chain = m_Chain)
        for (const Shared<PassiveSkillResult>& result : chain->m_Results)
            if (result->GetType() == type) result->RemoveResult();
}

void PassiveSkill::RemovePassiveSkillResult(Trigger trigger) {
    const Shared<Chain> chain = m_Chain;
    if (chain && chain->m_Trigger == trigger) chain->TakeBack();
}

void PassiveSkill::SetSkillLevel(int32_t level) {
    const auto* row =
        DataConfigPassiveSkillInfoList::Singleton().GetInfoByIdAndLevel(m_Skill.SKILL_GROUP, level);
    // Kept even without a row, so that steps back count from it: with rows up to 5, two levels
    // more make 7, and lowering by 2 gives 5 again.
    m_Level = level;
    if (!row) return;  // it goes on as before
    // This must come before Init, which overwrites m_Chain and with it the undos.
    if (const Shared<Chain> chain = m_Chain) chain->TakeBack();
    m_Row = row;
    Init();
}

double PassiveSkill::Now() const { return m_Owner->GetWorld().GetClock().m_GameTime; }
float PassiveSkill::GetSkillCD() const {
    return m_Skill.CD + m_Owner->GetModifiers().GetCDChange(GetSkillID());
}
// Set off at 20 with a cool-down of 5, it is held back at 24.9 and free at 25.
bool PassiveSkill::IsInCD() const { return m_FinishTime != 0 && m_FinishTime > Now(); }

}  // namespace game
