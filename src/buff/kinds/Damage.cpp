/*
 * Buffs that take life from their bearer, raise what blows do to him, or strike those around him,
 * with a table at the end that ties each to its number. Those built on BlowBuff reckon their
 * damage from the blow that brought them. The ticking ones send it out as a new attack event
 * marked as buff damage, while the others that hurt change life at once. The two event handlers
 * here pass over attacks with that mark, so a tick does not feed further buffs of these kinds.
 */
#include <numeric>

#include "buff/kinds/BuffKinds.h"
#include "character/Character.h"
#include "character/CharacterManager.h"
#include "combat/BattleManager.h"
#include "combat/DamageFormula.h"
#include "combat/Skill.h"
#include "common/Constant.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/GlobalCacheValueManager.h"

// What hurts. Most need the blow that has brought them: without one they do nothing.

namespace game {
namespace {

// True only for a blow that comes with a ready result of the buff type, as Tick makes them. A blow
// without cast info or without a ready result is an ordinary one.
bool IsBuffDamage(const AttackInfo& attack) {
    const Shared<SkillDamageInfo>& cast = attack.SkillDamageInfo;
    return cast && cast->buffDamageResult &&
           cast->buffDamageResult->resultType == DamageResultType::DT_BUFF_DAMAGE;
}

// A blow may carry no skill of its own, as the ticks of DamageBuff do; then the skill of its cast
// stands in. Null when neither is there, so callers must check.
Ptr<Skill> SkillOf(const AttackInfo& attack) {
    if (attack.Skill) return attack.Skill.Get();
    return attack.SkillDamageInfo ? attack.SkillDamageInfo->m_Skill.Get() : nullptr;
}

class BlowBuff : public PeriodicBuff {
protected:
    // What the blow does to the bearer, reckoned anew. Nothing for blows without a stage.
    float GetBlowDamage(const AttackInfo& blow) {
        const Ptr<Character> owner = GetOwner();
        const Ptr<Character> attacker = blow.Attacker.Get();
        const Ptr<Skill> skill = SkillOf(blow);
        // A 0 is still a result: SkillDamageBuff stores it like the others, so its list keeps one
        // entry for each blow it was told of.
        if (!owner || !attacker || !skill || !blow.SkillStage || !blow.SkillDamageInfo) return 0;
        const DamageResult result = GameEntry::Battle->BattleDamage(
            *attacker, *owner, *skill, *blow.SkillStage, blow.HitRadio, *blow.SkillDamageInfo, 0, 1);
        return static_cast<float>(result.damage);
    }
    // Strikes the bearer with ready damage, as a blow of the first attacker. It counts for the skill, if any.
    void Tick(double damage, Ptr<Skill> skill) {
        // Reads m_Attack unchecked, so CanTick must have said yes just before.
        AttackInfo tick;
        tick.Attacker = m_Attack->Attacker;
        tick.Skill = skill;
        tick.Targets = {GetOwner()};
        // A fresh cast, not the one of the first blow: that one is shared, and the ready result
        // written below would otherwise show up in it.
        tick.SkillDamageInfo = new SkillDamageInfo(SkillOf(*m_Attack));
        tick.SkillDamageInfo->buffDamageResult =
            DamageResult{Truncate(damage), DamageResultType::DT_BUFF_DAMAGE, &GetBuffInfo()};
        BGEvent.SendEvent(EVENT_FIGHT_CHARACTER_ATTACK, tick);
    }
    bool CanTick() {
        const Ptr<Character> owner = GetOwner();
        return !m_IsNet && m_Attack && owner && !owner->IsInState(CHARACTER_STATE::CS_DIE);
    }
};

// A share of the bearer's life.
class DamageBuff final : public BlowBuff {
    void OnInit() override {
        // The amount is fixed here, so later changes to his greatest life do not alter it.
        // Dropping the blow switches the buff off: CanTick fails without it, even if the immunity
        // ends while the buff runs.
        if (m_Attack && !GetProperty().IsImmuneAllDamage)
            m_Damage = GetGrowingAmount(GetProperty().GetMaxHP());
        else m_Attack.reset();
    }
    void OnExecuteBuff() override {
        // Layers and immunity are read at each tick: 30 a layer makes 90 with three layers, and a
        // guard that comes and goes only skips the ticks in between. The null skill keeps the
        // damage from counting for one.
        if (CanTick() && !GetProperty().ImmunityHitDamage_Buff) Tick(m_Damage * GetLayer(), nullptr);
    }

    double m_Damage = 0;  // of one layer
};

// A share of what the blows did that have brought its layers.
class SkillDamageBuff final : public BlowBuff {
    void OnInit() override {
        const Ptr<Character> owner = GetOwner();
        const auto isOwner = [&](const Ref<Character>& target) { return target.Get() == owner; };
        // Leaving here keeps m_Share at 0, and OnExecuteBuff takes that as the sign to do nothing.
        if (!m_Attack || !m_Attack->SkillStage || !owner || std::ranges::none_of(m_Attack->Targets, isOwner))
            return;  // it has spread to somebody who was not hit
        const float level = static_cast<float>(m_Level);
        // With arguments 0.2, 0.05 and 0.1 at level 3 this is 0.05 * 3 + 0.2 * (0.1 * 3 + 1) =
        // 0.41 of the blows' damage.
        m_Share = Argument(1) * level + Argument(0) * (Argument(2) * level + 1);
        m_Blows.push_back(GetBlowDamage(*m_Attack));
    }
    void OnAddBlow(const AttackInfo& attack) override { m_Blows.push_back(GetBlowDamage(attack)); }
    void OnUpdate(float seconds) override {
        if (m_Attack) BlowBuff::OnUpdate(seconds);
    }
    void OnExecuteBuff() override {
        if (m_Share == 0 || !CanTick()) return;
        // Only as many of the latest blows count as there are layers. Blows of 100, 120 and 90
        // with two layers give 210, and a share of 0.41 makes that 86.1. The smaller of the two
        // sizes is taken because layers may outnumber the stored blows, and the sum would then
        // start before the list.
        const size_t newest = std::min(m_Blows.size(), static_cast<size_t>(GetLayer()));
        Tick(std::accumulate(m_Blows.end() - static_cast<ptrdiff_t>(newest), m_Blows.end(), 0.0f) * m_Share,
             m_Attack->Skill.Get());
    }

    // Oldest first; the sum over the newest relies on this order.
    std::vector<float> m_Blows;
    float m_Share = 0;
};

// Each further blow hurts a little more, before it lands.
class InducedBuff final : public BlowBuff {
    void OnInit() override {
        if (!m_Attack || !m_Attack->SkillStage) return;
        const float level = static_cast<float>(m_Level);
        const auto grow = [&](float value) {
            return Argument(2) * level + value * (Argument(3) * level + 1);
        };
        // A flat part plus a share of the blow, both grown by level. With arguments 0.2, 20, 0 and
        // 0.1 at level 5 both grow by 1.5, to 0.3 and 30; a blow of 100 then gives 30 + 0.3 * 100
        // = 60, and two layers 120.
        m_Damage = Truncate((grow(Argument(1)) + grow(Argument(0)) * GetBlowDamage(*m_Attack)) *
                            static_cast<float>(GetLayer()));
        BGEvent.RegistEvent(EVENT_BEHIT_INFO_CHANGE, On(&InducedBuff::OnHandleCharacterAttack, this));
    }
    // It answers hits, not time, so the periodic beat of the base is left out.
    void OnUpdate(float) override {}
    // The event tells of hits on anyone, so those on others are sorted out first. Hits that are
    // buff damage are skipped as well, or one buff's damage would call forth another's.
    void OnHandleCharacterAttack(const BeHitInfo& hit) {
        const Ptr<Character> owner = IsEnabled() ? GetOwner() : nullptr;
        const Ptr<Character> attacker = hit.AttackInfo.Attacker.Get();
        if (!owner || !attacker || owner != hit.Target.Get() || owner->IsInState(CHARACTER_STATE::CS_DIE) ||
            IsBuffDamage(hit.AttackInfo) || m_Damage <= 0)
            return;
        // Healing arrives by the same event and must not hurt.
        const int32_t kind = attacker->GetModifiers().GetDamageType(hit.AttackInfo.SkillStage);
        if (kind == Constant::DamageType::None || kind == Constant::DamageType::Treatment) return;
        if (BattleManager::IsImmune(owner->GetProperty(), DamageResultType::DT_BUFF_DAMAGE, kind))
            return;  // no number either
        // The damage counts for whoever struck now, who need not be the one that brought the buff.
        GameEntry::Battle->SetCharacterHP(DamageResultType::DT_BUFF_DAMAGE, static_cast<float>(m_Damage),
                                          *attacker, *owner, hit.AttackInfo.SkillStage);
        // Losing this life may have removed him, so he is asked again before a number is shown
        // over him.
        if (owner->IsAvailable())
            GameEntry::Battle->ShowDamageHUD(*owner, 0, DamageResultType::DT_BUFF_DAMAGE, m_Damage,
                                             &GetBuffInfo(), false);
    }
    void OnExitBuff() override {
        BGEvent.UnRegistEvent(EVENT_BEHIT_INFO_CHANGE, On(&InducedBuff::OnHandleCharacterAttack, this));
    }

    int32_t m_Damage = 0;
};

// Blows hurt more: those of the first attacker, of the first skill, or all. Attacks tell this buff before
// they are reckoned, so it counts for the very first one.
class VulnerableBuff final : public BuffBase {
    enum Mode : int32_t { SameAttacker = 1, SameSkill = 2 };

    void OnInit() override {
        BGEvent.RegistEvent(EVENT_FIGHT_CHARACTER_ATTACK, On(&VulnerableBuff::OnHandleCharacterAttack, this));
        if (!m_Attack) return;
        if (const Ptr<Skill> skill = SkillOf(*m_Attack); skill && Whole(0) == SameSkill)
            m_SkillID = skill->GetSkillID();
        // Passed on by hand, and only after m_SkillID is set, because the handler compares against
        // it.
        OnHandleCharacterAttack(*m_Attack);
    }
    void OnHandleCharacterAttack(const AttackInfo& attack) {
        const Ptr<Character> owner = IsEnabled() ? GetOwner() : nullptr;
        const Ptr<Skill> skill = SkillOf(attack);
        if (!owner || owner->IsInState(CHARACTER_STATE::CS_DIE) || IsBuffDamage(attack)) return;
        // An m_SkillID of 0 means no skill is asked for, so blows of all skills pass.
        if (m_Attack && Whole(0) == SameAttacker
                ? attack.Attacker.Get() != m_Attack->Attacker.Get()  // also when he has gone
                : m_SkillID != 0 && (!skill || skill->GetSkillID() != m_SkillID))
            return;
        const auto isOwner = [&](const Ref<Character>& target) { return target.Get() == owner; };
        if (std::ranges::none_of(attack.Targets, isOwner)) return;
        const float level = static_cast<float>(skill ? skill->GetSkillLevel() : 0);
        // The level is that of the striking skill, not of the buff. With 0.1, 0.02 and 0.5 as
        // arguments 1 to 3 and level 2 this is 0.04 + 0.2 = 0.24; three layers make the factor
        // 1.72. It is set, not multiplied in, so repeated blows do not pile up.
        const float more = Argument(2) * level + Argument(1) * (Argument(3) * level + 1);
        m_Target->VnlnerableRadio = more * static_cast<float>(GetLayer()) + 1;
    }
    void OnExitBuff() override {
        BGEvent.UnRegistEvent(EVENT_FIGHT_CHARACTER_ATTACK,
                              On(&VulnerableBuff::OnHandleCharacterAttack, this));
        m_Target->VnlnerableRadio = 1;
    }

    int32_t m_SkillID = 0;
};

// Hurts whoever is near its bearer. Neither luck nor shields count.
class RangeDamageBuff final : public PeriodicBuff {
    void OnUpdate(float seconds) override { ExecuteIfDue(seconds); }
    void OnExecuteBuff() override {
        const Ptr<Character> owner = GetOwner();
        if (IsOnline() || !owner) return;
        // Looked up anew at each beat, as he may have gone. His attack then counts as 0, and only
        // the flat amount and the share of life still hurt.
        const Ptr<Character> releaser =
            m_Releaser ? GameEntry::Character->GetCharacterByCharacterID(m_Releaser->CharacterID) : nullptr;
        const double attack = releaser ? releaser->GetProperty().GetBaseBatAttr(AttrType_t::Atk, true) : 0;
        CharacterManager::Area area;
        area.m_Relation = Whole(3) == 0 ? RelationType::Hostile : RelationType::Friendly;
        for (const Ref<Character>& target :
             GameEntry::Character->GetCharacterInCircleArea(area, *owner, owner->GetPosition(), Argument(0)))
            if (target && !target->GetProperty().IsImmuneAllDamage) Hurt(*target, attack);
    }
    void Hurt(Character& target, double attack) {
        CharacterProperty& property = target.GetProperty();
        const double defence = property.GetBaseBatAttr(AttrType_t::Defence, true);
        const double reduction = property.GetBaseBatAttr(AttrType_t::PVPInjuryReduction, true);
        const double left = attack == 0 ? 0 : m_Rules.Against(attack * attack, attack, defence);
        // The reduction lessens only the part that comes from attack. With 200 left after defence,
        // argument 4 at 1.5 and a reduction of 0.2, that part is 240; 5% of a life of 1000 and a
        // flat 10 bring it to 300.
        const double struck = left * Argument(4) * (1 - reduction);
        const double damage = struck + property.GetMaxHP() * Argument(2) + Argument(1);
        target.SetHudActive(true);
        // Life is written first, as the next step chooses by it: survivors show a number, the
        // others are judged for death.
        property.SetCurHP(std::max(0.0, property.GetCurHP() - damage));
        if (property.GetCurHP() > 0)
            ShowNumber(target, DamageResultType::DT_BUFF_DAMAGE, GetPrefixed(damage));
        else target.JudgeIsDie();
    }

    const DamageFormula::Rules m_Rules = DamageFormula::Rules::Read(nullptr);
};

}  // namespace

std::span<const BuffKind> DamageBuffs() {
    // Static, so the span handed out stays valid after the call.
    static constexpr BuffKind kinds[] = {
        {301, MakeBuff<DamageBuff>},     {302, MakeBuff<SkillDamageBuff>}, {303, MakeBuff<InducedBuff>},
        {304, MakeBuff<VulnerableBuff>}, {305, MakeBuff<RangeDamageBuff>},
    };
    return kinds;
}

}  // namespace game
