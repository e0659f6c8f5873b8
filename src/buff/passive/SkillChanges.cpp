/*
 * Changes how skills work by editing the SkillModifiers of the target's passive skill manager.
 * ChangeSkill looks up the way in kChanges and splits the place into stages, and the act it
 * returns calls that way's function once for each stage. The same function serves for doing and
 * undoing: Edit carries a flag, and its accessors turn numbers negative or texts empty when the
 * change ends. A new way therefore has to work in both directions.
 */
#include "action/AnimationEventCallBack.h"
#include "base/Log.h"
#include "buff/passive/Kinds.h"
#include "character/Character.h"
#include "combat/SkillController.h"
#include "config/tables/SkillTables.h"

// How a passive skill changes others: a row names one of these twenty ways, "skill|stage&stage", and up to
// four values.

namespace game {
namespace {

// One change, or its end: what was added is subtracted, what was set is removed.
struct Edit {
    SkillModifiers& m_Modifiers;
    SkillModifiers::Stage m_Stage;
    const Params& m_Params;
    bool m_IsUndo;
    // A reference into the caller's list, so that the number EditBuff gets when adding is there
    // again when it removes.
    int32_t& m_Buff;  // the number by which it is taken back

    // Values are counted from 0 after the way and the place, hence the 2: Float(1) reads the row's
    // fourth parameter.
    float Float(size_t value) const {
        return m_IsUndo ? -m_Params.Float(value + 2) : m_Params.Float(value + 2);
    }
    int32_t Int(size_t value) const { return m_IsUndo ? -m_Params.Int(value + 2) : m_Params.Int(value + 2); }
    std::string Text(size_t value) const { return m_IsUndo ? "" : m_Params.Text(value + 2); }
    // Asks the row even when undoing, unlike Text. A setter thus gets the same flags both times,
    // and an empty text the second time.
    bool HasText(size_t value) const { return !m_Params.Text(value + 2).empty(); }
};

void EditArea(const Edit& edit) {
    // Read directly from the parameters because Int would negate it on the way back, and the type
    // is no sum.
    const int32_t type = edit.m_Params.Int(2);
    const Params sizes = edit.m_Params.Parts(3);
    const float sign = edit.m_IsUndo ? -1.0f : 1.0f;
    // Sizes "2|0.5" are added as 2, 0.5, 0, 0 and later as -2, -0.5, 0, 0. The last argument tells
    // both times whether the row names a type, with -1 for none.
    edit.m_Modifiers.AddSkillStageRange(edit.m_Stage,
                                        {edit.m_IsUndo ? -1 : type, sign * sizes.Float(0),
                                         sign * sizes.Float(1), sign * sizes.Float(2), sign * sizes.Float(3)},
                                        type != -1);
}

void EditBuff(const Edit& edit) {
    // "3|0.5" is read as the whole number 3 and the fraction 0.5.
    const Params chance = edit.m_Params.Parts(3);
    if (edit.m_IsUndo) edit.m_Modifiers.RemoveSkillStageBuff(edit.m_Stage, edit.m_Buff);
    else
        edit.m_Buff = edit.m_Modifiers.AddSkillStageBuff(
            edit.m_Stage, {edit.m_Params.Int(2), chance.Int(0), chance.Float(1)});
}

void EditCombo(const Edit& edit) {
    const int32_t skill = edit.m_Stage.m_Skill;
    const auto* row = DataConfigSkillInfoInfoList::Singleton().GetSkillConfigByID(skill);
    // The undo sets the combo of the skill's own row again, and without such a row it leaves the
    // combo alone. The new one is the third value.
    if (!edit.m_IsUndo || row)
        edit.m_Modifiers.SetSkillComboType(skill, edit.m_IsUndo ? row->Skill_Combo : edit.Int(2));
}

using Stage = SkillModifiers::Stage;

// A value that is set while the change stands.
template <void (SkillModifiers::*Set)(Stage, int32_t), void (SkillModifiers::*Remove)(Stage)>
void EditValue(const Edit& edit) {
    if (edit.m_IsUndo) (edit.m_Modifiers.*Remove)(edit.m_Stage);
    else (edit.m_Modifiers.*Set)(edit.m_Stage, edit.Int(0));
}

// Needs no branch for the undo, since Float already gives the negative: 0.2 is added, then -0.2.
template <void (SkillModifiers::*Add)(Stage, float)>
void EditSum(const Edit& edit) {
    (edit.m_Modifiers.*Add)(edit.m_Stage, edit.Float(0));
}

using M = SkillModifiers;
// Where m_IsOfSkill is set, the function runs once with stage 0 and uses only the skill's number.
// The others run for each stage the row lists.
constexpr struct {
    int32_t m_Type;
    void (*m_Edit)(const Edit&);
    bool m_IsOfSkill = false;  // not of its stages
} kChanges[] = {
    {1, [](const Edit& e) { e.m_Modifiers.AddCD(e.m_Stage.m_Skill, e.Float(1)); }, true},
    {2,
     [](const Edit& e) {
         e.m_Modifiers.AddSkillRange(e.m_Stage.m_Skill, {e.Float(1), e.Float(0)});
     },
     true},
    {3, EditArea},
    {4,
     [](const Edit& e) {
         e.m_Modifiers.SetSkillStageEffect(e.m_Stage, {e.Text(0), ""}, e.HasText(0), false);
     }},
    {5,
     [](const Edit& e) {
         e.m_Modifiers.SetSkillStageEffect(e.m_Stage, {"", e.Text(0)}, false, e.HasText(0));
     }},
    {6,
     [](const Edit& e) {
         e.m_Modifiers.SetSkillStageSound(e.m_Stage, {e.Text(0), 0}, e.HasText(0), false);
     }},
    {7, EditBuff},
    {8,
     [](const Edit& e) {
         e.m_Modifiers.AddSkillDamage(e.m_Stage, {e.Float(0), e.Float(1)});
     }},
    {9, EditSum<&M::AddSkillCri>},
    {10, EditSum<&M::AddSkillCriDamage>},
    {11, EditSum<&M::AddSkillChargeSpeed>},
    {12, EditValue<&M::SetProjectileID, &M::RemoveProjectileID>},
    {13,
     [](const Edit& e) {
         e.m_Modifiers.AddSkillAmmuCostReduce(e.m_Stage, {e.Float(0), e.Float(1)});
     }},
    {14,
     [](const Edit& e) {
         e.m_Modifiers.AddSkillCharge(e.m_Stage, {e.Int(0), e.Float(1), e.Float(2), e.Float(3)});
     }},
    {15, [](const Edit& e) { e.m_Modifiers.AddSkillDamageNumberLimit(e.m_Stage, e.Int(0)); }},
    {16, EditValue<&M::SetSkillHitAirborne, &M::RemoveSkillHitAirborne>},
    {17, EditSum<&M::AddSkillHitAirbornePower>},
    {18, EditSum<&M::AddSkillJoystickMoveSpeed>},
    {19, EditValue<&M::SetSkillDamageType, &M::RemoveSkillDamageType>},
    {20, EditCombo, true},
};

}  // namespace

// Each time it is done again; the last time is taken back.
PassiveSkillResult::Act ChangeSkill(const Params& params) {
    const auto* const change =
        std::ranges::find(kChanges, params.Int(0), [](const auto& kind) { return kind.m_Type; });
    // "1001|1&2" means stages 1 and 2 of skill 1001.
    const Params place = params.Parts(1);
    const int32_t skill = place.Int(0);
    std::vector<Stage> stages;
    if (change == std::end(kChanges)) {
        LogError("passive skills know no change " + params.Text(0) + " of a skill");
        // An act that does nothing, because Execute calls whatever it holds and an empty function
        // would throw.
        return [](PassiveSkillResult&, const Occasion&, Character&) {};
    }
    if (change->m_IsOfSkill) stages.emplace_back(skill, 0);
    else
        for (const int32_t stage : place.Ints(1, "&")) stages.emplace_back(skill, stage);

    return [=](PassiveSkillResult& result, const Occasion& occasion, Character& target) {
        const Ptr<SkillController> own = occasion.m_Owner->GetSkills(), skills = target.GetSkills();
        // A change to stages also requires that the owner himself has the skill, though it is the
        // target's modifiers that are edited.
        if (!own || !skills || (!change->m_IsOfSkill && !own->GetSkill(skill))) return;
        const Ref<PassiveSkillManager> passives = skills->GetPassiveSkillManager();
        std::vector<int32_t> buffs(stages.size());
        // Captures everything by value, so the undo can outlive this call. The Ref is asked before
        // each stage, and without a manager nothing is edited.
        const auto edit = [=](std::vector<int32_t>& numbers, bool isUndo) {
            for (size_t i = 0; passives && i < stages.size(); ++i)
                change->m_Edit({passives->m_Modifiers, stages[i], params, isUndo, numbers[i]});
        };
        edit(buffs, false);
        if (const Ptr<AnimationEventCallBack> clips = target.GetObject().GetBelow<AnimationEventCallBack>())
            clips->RegistChanges(skill);
        // Made only after the edit above has filled in the numbers, since it takes a copy of them.
        // It is mutable because edit wants a list it can write to.
        result.m_Undo = [edit, buffs]() mutable { edit(buffs, true); };
    };
}

}  // namespace game
