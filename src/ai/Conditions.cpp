#include "ai/Conditions.h"

#include <algorithm>
#include <map>

#include "action/State.h"
#include "ai/Targets.h"
#include "base/Random.h"
#include "character/CharacterManager.h"
#include "character/kinds/Kinds.h"
#include "combat/Attack.h"
#include "combat/SkillController.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/OtherTool.h"
#include "common/StringUtil.h"
#include "config/UnknownKind.h"
#include "config/tables/AITables.h"

namespace game {
namespace {

using CS = CHARACTER_STATE;
using Row = ConditionBase::Row;

// ---- what can be seen at any time ----

int32_t Num1(const Row& row) { return StringUtil::ToInt(row.CONDITION_NUM1); }
int32_t Num2(const Row& row) { return StringUtil::ToInt(row.CONDITION_NUM2); }

bool IsAt(float distance, const LastingText& isNearer, const LastingText& limit) {
    const bool isNear = distance < StringUtil::ToFloat(limit);
    return StringUtil::ToInt(isNearer) != 0 ? isNear : !isNear;
}

bool IsNever(Character&, const Row&) { return false; }

bool IsInDistance(Character& owner, const Row& row) {
    const Ptr<Character> target = owner.GetMyCurrentTarget();
    if (!target || target->IsInState(CS::CS_DIE)) return false;
    const Vec3 way = target->GetPosition() - owner.GetPosition();
    return IsAt(std::abs(way.x), row.CONDITION_NUM1, row.CONDITION_NUM2) &&
           IsAt(std::abs(way.z), row.CONDITION_NUM3, row.CONDITION_NUM4);
}

bool HasTarget(Character& owner, const Row& row) { return (Num1(row) == 1) == !!owner.GetMyCurrentTarget(); }

bool HasLife(Character& owner, const Row& row) {
    const Ptr<Character> whose = Num1(row) == 0 ? Ptr(&owner) : owner.GetMyCurrentTarget();
    if (!whose) return false;
    const bool isBelow = whose->GetProperty().GetHPRatio() < StringUtil::ToFloat(row.CONDITION_NUM3);
    return Num2(row) == 0 ? !isBelow : isBelow;
}

bool HasWeapon(Character& owner, const Row& row) {
    const bool has = owner.GetWeapon();
    return Num1(row) == 1 ? has : Num1(row) == 0 && !has;
}

bool IsTargetOnSide(Character& owner, const Row& row) {
    const Ptr<Character> target = owner.GetMyCurrentTarget();
    if (!target) return false;
    const Vec3 way = target->GetPosition() - owner.GetPosition();
    switch (Num1(row)) {
        case 1: return way.x < 0;
        case 2: return way.x > 0;
        case 3: return way.z > 0;
        case 4: return way.z < 0;
        default: return false;
    }
}

bool IsInTheAir(Character& owner, const Row& row) {
    const Ptr<Character> target = owner.GetMyCurrentTarget();
    if (Num1(row) == 1) return target && !target->GetCCManager().IsGround();
    return Num1(row) == 0 && !owner.GetCCManager().IsGround();
}

bool AreSkillsReady(Character& owner, const Row& row) {
    int32_t ready = 0;
    if (const Ptr<SkillController> skills = owner.GetSkills())
        for (const int32_t type : OtherTool::SplitToInt(row.CONDITION_NUM1, "&"))
            for (const Shared<Skill>& skill : skills->GetSkillsWithButtons(type))
                ready += skill->IsCanCastSkill() == SkillCanNotCastReason::SCNCR_CAST;
    return ready >= Num2(row);
}

bool IsMasterAt(Character& owner, const Row& row) {
    const Ptr<Character> master = FindMaster(owner);
    if (!master) return false;
    const float distance = Distance(owner.GetPosition(), master->GetPosition());
    const float limit = StringUtil::ToFloat(row.CONDITION_NUM2);
    return Num1(row) != 0 ? distance < limit : distance > limit;
}

bool IsSomebodyNear(Character& owner, const Row& row) {
    CharacterManager::Area area;
    area.m_Relation = Num2(row) == 0   ? RelationType::Friendly
                      : Num2(row) == 2 ? RelationType::All
                                       : RelationType::Hostile;
    const CharacterManager::Characters near = GameEntry::Character->GetCharacterInCircleArea(
        area, owner, owner.GetPosition(), static_cast<float>(Num1(row)));
    return std::ranges::any_of(near, [&](const Ref<Character>& other) { return other.Get() != &owner; });
}

template <bool (*holds)(Character&, const Row&)>
class Seen final : public ConditionBase {
    bool Execute(float) override { return holds(GetOwner(), GetRow()); }
};

// ---- what is counted from the stage's beginning ----

template <int32_t Character::*count>
class Counts final : public ConditionBase {
    void OnEnter() override { GetOwner().*count = 0; }
    bool Execute(float) override { return GetOwner().*count >= Num1(GetRow()); }
};

class TimeCondition final : public ConditionBase {
    void OnEnter() override {
        const float least = StringUtil::ToFloat(GetRow().CONDITION_NUM1);
        m_End = Now() + GameRandom.Float(least, StringUtil::ToFloat(GetRow().CONDITION_NUM2));
    }
    bool Execute(float) override { return Now() > m_End; }
    double Now() const { return GetOwner().GetWorld().GetClock().m_GameTime; }
    double m_End = 0;
};

// Only counts the frames in which somebody asks.
class StateTimeCondition final : public ConditionBase {
    bool Execute(float seconds) override {
        return (m_Time += seconds) >= StringUtil::ToFloat(GetRow().CONDITION_NUM1);
    }
    float m_Time = 0;
};

// ---- what is heard ----

class ArmorCondition final : public ConditionBase {
    enum Kind { kHit = 1, kBroken, kBack };
    void OnEnter() override {
        BGEvent.RegistEvent(EVENT_FIGHT_CHARACTER_ARMORBEHIT, On(&ArmorCondition::OnHeard<kHit>, this));
        BGEvent.RegistEvent(EVENT_FIGHT_CHARACTER_ARMORBROKEN, On(&ArmorCondition::OnHeard<kBroken>, this));
        BGEvent.RegistEvent(EVENT_FIGHT_CHARACTER_ARMORECOVER, On(&ArmorCondition::OnHeard<kBack>, this));
    }
    bool Execute(float) override { return m_HasHappened; }
    template <Kind kind>
    void OnHeard(Ptr<Character> whose) {
        if (whose == &GetOwner() && Num1(GetRow()) == kind) m_HasHappened = true;
    }
    bool m_HasHappened = false;
};

class SkillOverCondition final : public ConditionBase {
    void OnEnter() override {
        BGEvent.RegistEvent(EVENT_FIGHT_CHARACTER_SKILL_OVER, On(&SkillOverCondition::OnSkillOver, this));
    }
    bool Execute(float) override { return m_Count >= Num2(GetRow()); }
    void OnSkillOver(const SkillOverInfo& over) {
        if (over.owner == &GetOwner() && over.skillType == Num1(GetRow())) ++m_Count;
    }
    int32_t m_Count = 0;
};

// It has jumped or rolled, and stands again.
class StateChangeCondition final : public ConditionBase {
    void OnEnter() override {
        BGEvent.RegistEvent(EVENT_FIGHT_CHARACTER_STATE_CHANGE,
                            On(&StateChangeCondition::OnStateChange, this));
    }
    bool Execute(float) override { return m_HasHappened && GetOwner().IsInState(CS::CS_IDLE); }
    void OnStateChange(Ptr<Character> whose) {
        const CS awaited = Num1(GetRow()) == 1   ? CS::CS_JUMPUP
                           : Num1(GetRow()) == 2 ? CS::CS_Dodge
                                                 : CS::CS_Null;
        if (whose == &GetOwner() && awaited != CS::CS_Null && whose->IsInState(awaited)) m_HasHappened = true;
    }
    bool m_HasHappened = false;
};

// ---- the kinds, by CONDITION_TYPE ----

constexpr int32_t kStateChange = 18;

struct ConditionKind {
    int32_t m_Type;
    std::unique_ptr<ConditionBase> (*m_Make)();
};
template <class C>
std::unique_ptr<ConditionBase> Make() {
    return std::make_unique<C>();
}
constexpr ConditionKind kKinds[] = {
    {0, Make<Seen<IsNever>>},
    {1, Make<Seen<IsInDistance>>},
    {2, Make<Seen<HasTarget>>},
    {3, Make<Counts<&Character::BeHitCount>>},
    {4, Make<Counts<&Character::HitCount>>},
    {5, Make<TimeCondition>},
    {6, Make<Seen<IsNever>>},
    {7, Make<Seen<HasLife>>},
    {9, Make<Seen<HasWeapon>>},
    {11, Make<ArmorCondition>},
    {12, Make<Counts<&Character::HitDamageCount>>},
    {13, Make<Seen<IsTargetOnSide>>},
    {14, Make<Seen<IsInTheAir>>},
    {15, Make<StateTimeCondition>},
    {16, Make<Seen<AreSkillsReady>>},
    {17, Make<SkillOverCondition>},
    {kStateChange, Make<StateChangeCondition>},
    {19, Make<Seen<IsMasterAt>>},
    {20, Make<Seen<IsSomebodyNear>>},
};

}  // namespace

void ConditionBase::Init(Character& owner, const Row& row, std::string_view nextStages) {
    m_Owner = &owner;
    m_Row = &row;
    int32_t end = 0;
    for (const std::string& next : StringUtil::Split(nextStages, ";")) {
        const std::vector<int32_t> numbers = OtherTool::SplitToInt(next, "&");
        if (numbers.empty()) continue;
        end += numbers.size() > 1 ? numbers[1] : 0;
        m_Next.push_back({numbers[0], end});
    }
}

// Where two ranges meet, the first one has the number, so that a weight of 0 still leaves it a chance.
int32_t ConditionBase::GetNextStageId() const {
    const int32_t drawn = m_Next.empty() ? 0 : GameRandom.Int(0, m_Next.back().m_End);
    for (const Next& next : m_Next)
        if (drawn <= next.m_End) return next.m_Stage;
    return 0;
}

const ClassOf<AIConditionManager> AIConditionManager::s_Class{
    "AIConditionManager",
    Property("CurrentConditionIds", &AIConditionManager::GetCurrentConditionIds),
    Property("CurrentConditons", &AIConditionManager::GetCurrentConditons),
};

void AIConditionManager::SetCurrentStageInfo(const ConfigModel::CharacterStageAIInfo& stage) {
    m_Conditions.clear();
    const std::vector<int32_t> ids = OtherTool::SplitToInt(stage.CONDITION, "|");
    const std::vector<std::string> next = StringUtil::Split(stage.TARGET_AI, "|");
    if (ids.size() != next.size()) return;
    for (size_t i = 0; i < ids.size(); ++i) {
        const Row* row = DataConfigCharacterConditionAIInfoList::Singleton().GetInfoByConditionId(ids[i]);
        const ConditionKind* kind =
            row ? std::ranges::find(kKinds, row->CONDITION_TYPE, &ConditionKind::m_Type) : nullptr;
        if (row && kind == std::end(kKinds))
            LogUnknownKind("CharacterConditionAI", row->CONDITION_ID, "CONDITION_TYPE", row->CONDITION_TYPE);
        if (!row || kind == std::end(kKinds)) continue;
        ConditionBase& condition = *m_Conditions.emplace_back(kind->m_Make());
        condition.Init(*m_Owner, *row, next[i]);
        condition.OnEnter();
    }
}

std::optional<int32_t> AIConditionManager::GotoNextStage(float seconds) const {
    for (const auto& condition : m_Conditions)
        if (condition->Execute(seconds)) return condition->GetNextStageId();
    // A monster waits for no jump or roll that does not come.
    const bool waitsForMove = std::ranges::any_of(m_Conditions, [](const auto& condition) {
        return condition->GetRow().CONDITION_TYPE == kStateChange;
    });
    if (waitsForMove && dynamic_cast<CharacterMonster*>(m_Owner.Get())) return 1;
    return std::nullopt;
}

std::vector<ConditionBase*> AIConditionManager::GetCurrentConditons() const {
    std::vector<ConditionBase*> all;
    for (const auto& condition : m_Conditions) all.push_back(condition.get());
    return all;
}

std::vector<int32_t> AIConditionManager::GetCurrentConditionIds() const {
    std::vector<int32_t> ids;
    for (const auto& condition : m_Conditions) ids.push_back(condition->GetRow().CONDITION_ID);
    return ids;
}

}  // namespace game
