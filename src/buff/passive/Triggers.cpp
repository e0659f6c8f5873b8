/*
 * Decides whether an occasion counts for a passive skill. GetTrigger finds the row's type in
 * kTriggers, and the maker there reads the parameters and returns a check, which the skill's chain
 * asks only for occasions of that type. Most checks look at the occasion alone; InTurn also keeps
 * a clock of its own, so its answer depends on when it last said yes.
 */
#include "ai/Camps.h"
#include "buff/passive/Kinds.h"
#include "character/Character.h"
#include "combat/Skill.h"
#include "config/UnknownKind.h"
#include "schema/ConfigModel/PassiveSkillTriggerNewInfo.h"

// What sets a passive skill off: whoever tells of an occasion names its type, and these say whether it
// counts.

namespace game {
namespace {

Check Always(const Params&, Character&) {
    return [](const Occasion&) { return true; };
}

// "1|types of skills" or "2|their ids", several with "&".
Check ByCertainSkills(const Params& params, Character&) {
    enum Mode { kTypes = 1, kIds };
    const Params filter = params.Parts(0);
    // "1|2&5" accepts skills of type 2 or 5, and "2|1001" only the skill with that id. An occasion
    // without a cast, or whose skill has no row, does not count.
    return [mode = filter.Int(0), wanted = filter.Ints(1, "&")](const Occasion& occasion) {
        const Ptr<Skill> skill = occasion.m_Cast ? occasion.m_Cast->m_Skill.Get() : nullptr;
        if (!skill || !skill->m_SkillConfigInfo || (mode != kTypes && mode != kIds)) return false;
        const ConfigModel::SkillInfoInfo& row = *skill->m_SkillConfigInfo;
        return std::ranges::count(wanted, mode == kTypes ? row.Skill_Type : row.SKILL_ID) > 0;
    };
}

// Enters 1, stays 0 or leaves 2; then anybody 0, an enemy 1 or a friend 2.
Check ByTouch(const Params& params, Character&) {
    enum Whose { kAnybodys, kEnemies, kFriends };
    return [touch = params.Int(0), whose = params.Int(1)](const Occasion& occasion) {
        if (!occasion.m_Owner || !occasion.m_Target) return false;
        // The camps decide the relation. One that is neither hostile nor friendly counts only when
        // the row means anybody.
        const RelationType relation = AIUtility::GetRelation(occasion.m_Owner->GetCharacterData()->CampType,
                                                             occasion.m_Target->GetCharacterData()->CampType);
        const bool isMeant = whose == kAnybodys || (whose == kEnemies && relation == RelationType::Hostile) ||
                             (whose == kFriends && relation == RelationType::Friendly);
        // The occasion's value says which touch it was and must be a number. With parameters 1 and
        // 2, a friend who enters counts, but one who leaves does not.
        return isMeant && occasion.m_Param.IsNumber() && occasion.m_Param.ToInt() == touch;
    };
}

// Told in every frame; counts twice a second, also in slow motion.
Check InTurn(const Params&, Character& owner) {
    constexpr double kPeriod = 0.5;
    // The clock starts when the check is made, so the first turn comes half a second later, and a
    // new chain starts it afresh. A copy of the check would keep its own time.
    return [last = owner.GetWorld().GetClock().m_RealTime](const Occasion& occasion) mutable {
        const double now = occasion.m_Owner->GetWorld().GetClock().m_RealTime;
        if (now - last < kPeriod) return false;
        // Set to now and not moved on by one period, so a long frame gives one turn and no
        // backlog: after a yes at 0.7 the next comes at 1.2 or later.
        last = now;
        return true;
    };
}

Check ByDeath(const Params&, Character&) {
    return [](const Occasion& occasion) {
        // The target must already be in the dying state when the occasion is told.
        return occasion.m_Target && occasion.m_Target->IsInState(CHARACTER_STATE::CS_DIE);
    };
}

using Type = PassiveSkillTriggerType;
constexpr struct {
    Type m_Type;
    Check (*m_Make)(const Params&, Character& owner);
} kTriggers[] = {
    {Type::PassiveSkillTriggerType_Null, Always},
    {Type::PassiveSkillTriggerType_Die, Always},
    {Type::PassiveSkillTriggerType_ReleaseSkill, ByCertainSkills},
    {Type::PassiveSkillTriggerType_HitTarget, ByCertainSkills},
    {Type::PassiveSkillTriggerType_Cri, ByCertainSkills},
    {Type::PassiveSkillTriggerType_BeHit, Always},
    {Type::PassiveSkillTriggerType_TriggerInLevelOnce, Always},
    {Type::PassiveSkillTriggerType_HitEnd, Always},
    {Type::PassiveSkillTriggerType_Collider, ByTouch},
    {Type::PassiveSkillTriggerType_Time, InTurn},
    {Type::PassiveSkillTriggerType_Dodge, Always},
    {Type::PassiveSkillTriggerType_TriggerTarget, ByCertainSkills},
    {Type::PassiveSkillTriggerType_KillEnymy, ByDeath},
    {Type::PassiveSkillTriggerType_BeCrit, ByCertainSkills},
};

}  // namespace

Check PassiveSkillHelper::GetTrigger(const ConfigModel::PassiveSkillTriggerNewInfo& row, Character& owner) {
    // An unknown type gives an empty check, and MakeChain then builds no chain.
    for (const auto& kind : kTriggers)
        if (static_cast<int32_t>(kind.m_Type) == row.Trigger_Way)
            return kind.m_Make(row.Trigger_WayParam, owner);
    LogUnknownKind("PassiveSkillTriggerNEW", row.Trigger_ID, "Trigger_Way", row.Trigger_Way);
    return {};
}

}  // namespace game
