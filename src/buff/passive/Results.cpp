/*
 * Builds and runs the effects of passive skills. GetResult finds a row's type in kResults, whose
 * maker reads the parameters once and gives back the act that Execute later runs on the character
 * the row means. An act that can be reversed leaves an undo in its result, and RemoveResult runs
 * it. There is room for one undo, so the acts differ in what a repeat does: some refuse while one
 * stands, some put a new one in its place, and the aura corrects the amount already given. Buffs,
 * casts and cool-downs leave no undo.
 */
#include "base/Random.h"
#include "buff/passive/PassiveSkill.h"
#include "character/kinds/Kinds.h"
#include "combat/SkillController.h"
#include "config/UnknownKind.h"
#include "config/tables/BuffTables.h"
#include "config/tables/SkillTables.h"

// What passive skills do.

namespace game {

PassiveSkillResult::PassiveSkillResult(PassiveSkillResultType type, int32_t who, Act act)
    : m_Type(type), m_Who(who), m_Act(std::move(act)) {}

void PassiveSkillResult::Execute(const Occasion& occasion) {
    // When nobody is found nothing is done, and an earlier undo stays. The act gets the result
    // itself so that it can store its undo there.
    if (const Ptr<Character> target = occasion.Find(m_Who)) m_Act(*this, occasion, *target);
}

void PassiveSkillResult::RemoveResult() {
    // Taken out of the member first, so that each undo runs at most once and a second call does
    // nothing.
    if (const Undo undo = std::exchange(m_Undo, {})) undo();
}

namespace {

using Result = PassiveSkillResult;
using Act = Result::Act;

Result::Undo AddToAttribute(Character& target, AttrType_t type, float change) {
    // Shared ownership gives the undo a property to write to even when the character is gone. It
    // applies the opposite change and restores no old value, so what others have changed meanwhile
    // is kept.
    const Shared<CharacterProperty> property = &target.GetProperty();
    property->SetBatAttrChange(type, change, true);
    return [=] { property->SetBatAttrChange(type, -change, true); };
}

Act ChangeProperty(const Params& params) {
    return [type = static_cast<AttrType_t>(params.Int(0)), change = params.Float(1)](
               Result& result, const Occasion&, Character& target) {
        // While an undo stands a repeat adds nothing, not even to another target, since the one
        // undo could not cover both.
        if (!result.m_Undo) result.m_Undo = AddToAttribute(target, type, change);
    };
}

// The buff's own row says who gets it.
Act GetBuff(const Params& params) {
    return [id = params.Int(0), probability = params.Float(2)](Result&, const Occasion& occasion,
                                                               Character& target) {
        enum BuffTarget { kSelf = 2, kMaster, kRivals };
        const auto* row = DataConfigBuffConfigInfoList::Singleton().GetInfoById(id);
        if (!row || GameRandom.Real() >= probability) return;
        // The effect's own target counts for kRivals alone, yet Execute must have found it before
        // this is reached. Any other number in the buff's row gives no buff.
        const Ptr<Character> receiver = row->Target == kSelf     ? occasion.Find(Occasion::kOwner)
                                        : row->Target == kMaster ? occasion.Find(3)
                                        : row->Target == kRivals ? Ptr(&target)
                                                                 : nullptr;
        if (receiver)
            receiver->GetBuffs().AddBuff(id, occasion.m_Owner->GetCharacterData(),
                                         receiver->GetCharacterData(), occasion.m_Param);
    };
}

Act UseSkill(const Params& params) {
    return [id = params.Int(0)](Result&, const Occasion&, Character& owner) {
        const Ptr<SkillController> skills = owner.GetSkills();
        const Ptr<Skill> skill = skills ? skills->GetSkill(id) : nullptr;
        if (!skill || !skills->CheckSkillCastState(id)) return;
        const Ptr<Skill> current = skills->GetCurrentSkill();
        // Against a current skill of weight 3, one of weight 3 or 4 is released and one of weight
        // 2 is not.
        if (!current || current->GetSkillWeight() <= skill->GetSkillWeight()) skills->ReleaseSkill(skill);
    };
}

// Those of a type (1) or a certain one (2): by seconds, and by the share that does not stay.
Act RemoveSkillCD(const Params& params) {
    // The fourth parameter is the share that goes. With 0.25 there, -1 for the seconds and 8 from
    // GetSkillCD, the new value is 8 * 0.75 - 1 = 5.
    return [mode = params.Int(0), which = params.Int(1), seconds = params.Float(2),
            share = 1 - params.Float(3)](Result&, const Occasion&, Character& owner) {
        const Ptr<SkillController> skills = owner.GetSkills();
        SkillController::Skills changed;
        if (skills && mode == 1) changed = skills->GetSkillsWithButtons(which);
        if (skills && mode == 2 && skills->GetSkill(which)) changed.emplace_back(skills->GetSkill(which));
        for (const Shared<Skill>& skill : changed)
            if (skill->IsInCD()) skill->ChangeSkillCurCD(skill->GetSkillCD() * share + seconds);
    };
}

// Again each time; one step is taken back.
Act ChangeSkillLevel(const Params& params) {
    return [id = params.Int(0), levels = params.Int(1)](Result& result, const Occasion&, Character& owner) {
        const Ptr<SkillController> skills = owner.GetSkills();
        if (!skills || levels == 0) return;  // one that sets itself anew would never end
        // Passive skills are looked through first, then the others; an id that neither knows
        // changes nothing. The local Shared keeps the passive skill alive while its new level
        // acts.
        if (const Shared<PassiveSkill> passive(skills->GetPassiveSkillManager()->GetSkill(id)); passive) {
            passive->SetSkillLevel(passive->GetSkillLevel() + levels);
            // The undo holds a Ref and asks it first, because the skill may be gone by then.
            result.m_Undo = [raised = Ref<PassiveSkill>(passive.Get()), levels] {
                if (raised) raised->LowerSkillLevel(levels);
            };
        } else if (const auto known = skills->GetAllSkills().find(id);
                   known != skills->GetAllSkills().end()) {
            const Ref<Skill> skill = known->second.Get();
            skill->SetSkillLevel(skill->GetSkillLevel() + levels);
            result.m_Undo = [skill, levels] {
                if (skill) skill->SetSkillLevel(skill->GetSkillLevel() - levels);
            };
        }
    };
}

// Until the blow that is just being struck has landed.
Act ChangeSkillDamage(const Params& params) {
    return [change = PassiveSkillDamageChange{params.Float(0), params.Float(1)}](
               Result& result, const Occasion&, Character& target) {
        // A repeat is ignored while the change stands, so the undo subtracts exactly what was
        // added.
        if (result.m_Undo || !target.GetSkills()) return;
        const Ref<PassiveSkillManager> passives = target.GetSkills()->GetPassiveSkillManager();
        passives->m_Modifiers.AddSkillDamage(change);
        result.m_Undo = [passives, change] {
            if (passives) passives->m_Modifiers.AddSkillDamage({-change.damage, -change.damageRadio});
        };
    };
}

// So much for each step that life (1) or ammunition (2) is above (1) or below (0) a share. Only the
// difference is ever added: most life that went and came again would heal.
Act AttributeAura(const Params& params) {
    // What the aura has added so far, and to whom. The act and its undo share one of these, so
    // both know the standing amount.
    struct Given {
        Shared<CharacterProperty> m_To;
        float m_Amount = 0;
    };
    const auto given = std::make_shared<Given>();
    const Params steps = params.Parts(2);
    return [given, judged = params.Int(0), isAbove = params.Int(1) == 1,
            isKnown = params.Int(1) <= 1 && steps.GetCount() > 1, from = steps.Float(0),
            step = steps.Float(1), type = static_cast<AttrType_t>(params.Int(3)),
            change = params.Float(4)](Result& result, const Occasion&, Character& target) {
        if (!isKnown || (judged != 1 && judged != 2)) return;
        const Shared<CharacterProperty> property = &target.GetProperty();
        const float ratio = judged == 1 ? property->GetHPRatio() : property->GetAmmuRatio();
        // Below 0.8 in steps of 0.1, a ratio of 0.55 lies 0.25 beyond, which makes 2 whole steps;
        // with a change of 5 the amount is 10. Back at 0.75 there is no whole step, so -10 is
        // added.
        const float beyond = isAbove ? ratio - from : from - ratio;
        constexpr float kSlack = 1e-4f;  // 1 - 0.8 is a little less than two tenths
        const int32_t count = beyond > 0 && step != 0 ? Truncate(beyond / step + kSlack) : 0;
        // For another target the first one's amount is taken back. This must happen before
        // m_Amount is read below, as the undo sets it to 0 and the new target starts from nothing.
        if (given->m_To.Get() != property.Get()) result.RemoveResult();
        const float amount = change * static_cast<float>(count), before = given->m_Amount;
        if (amount == before) return;
        *given = {property, amount};
        property->SetBatAttrChange(type, amount - before, true);
        result.m_Undo = [given, type] {
            // Emptied as it is taken back, so that the next call adds the full amount again.
            const Given last = std::exchange(*given, {});
            last.m_To->SetBatAttrChange(type, -last.m_Amount, true);
        };
    };
}

using Type = PassiveSkillResultType;
// A new kind needs an entry here to be found. Where m_IsOfOwner is set, the act always receives
// the owner.
constexpr struct {
    Type m_Type;
    Act (*m_Make)(const Params&);
    bool m_IsOfOwner = false;  // whomever the row means
} kResults[] = {
    {Type::PSResult_ChangeProperty, ChangeProperty},
    {Type::PSResult_GetBuff, GetBuff},
    {Type::PSResult_UseSkill, UseSkill, true},
    {Type::PSResult_ChangeSkill, ChangeSkill},
    {Type::PSResult_RemoveSkillCD, RemoveSkillCD, true},
    {Type::PSResult_ChangeSkillLevel, ChangeSkillLevel, true},
    {Type::PSResult_ChangeSkillDamage, ChangeSkillDamage},
    {Type::PSResult_AttributeAura, AttributeAura},
};

}  // namespace

Shared<PassiveSkillResult> PassiveSkillHelper::GetResult(const ConfigModel::PassiveSkillEffectNEWInfo& row) {
    // An unknown type gives null, which MakeChain leaves out while the skill's other results still
    // work.
    for (const auto& kind : kResults)
        if (static_cast<int32_t>(kind.m_Type) == row.EffectChange_Type)
            return new PassiveSkillResult(kind.m_Type,
                                          kind.m_IsOfOwner ? Occasion::kOwner : row.EffectTarget_Type,
                                          kind.m_Make(row.EffectChange_Param));
    LogUnknownKind("PassiveSkillEffectNEW", row.EffectChange_ID, "EffectChange_Type", row.EffectChange_Type);
    return nullptr;
}

}  // namespace game
