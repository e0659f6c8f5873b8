/*
 * Buffs that guard their bearer against damage, reactions, death or other buffs, along with some
 * that strip buffs, kill him, shift his skill waits or resize him. Many work by writing flags,
 * counters or lists on the character or his buff manager. Several buffs of one kind may run at
 * once, so an exit does not simply clear what it set: it rebuilds the state from those FindActive
 * still lists, or takes back just its own part. The exits count on the ending buff no longer being
 * among them.
 */
#include "buff/BuffManager.h"
#include "buff/kinds/BuffKinds.h"
#include "character/Character.h"
#include "character/look/BodyLook.h"
#include "combat/SkillController.h"
#include "engine/Tweens.h"

// What nothing can do to its bearer, what takes other buffs away, and the odd ones.

namespace game {
namespace {

using Numbers = std::vector<int32_t>;

bool Holds(const Numbers& numbers, int32_t number) {
    return std::ranges::find(numbers, number) != numbers.end();
}

// Buffs that refuse others, and may end those that are there.
class RefusingBuff : public BuffBase {
protected:
    // Which of the manager's two lists the values belong to, and what Purge compares them with.
    enum class By : uint8_t { ResultType, Number };

    void Refuse(const Numbers& values, By by) {
        // Makes a second call replace the values instead of doubling them. It must come before
        // m_By changes, since GetRefused picks the list by m_By and would otherwise search the
        // wrong one.
        TakeBack();
        m_By = by;
        m_Refused = values;
        Numbers& refused = GetRefused();
        refused.insert(refused.end(), values.begin(), values.end());
    }
    // How many it has ended, the oldest first.
    int32_t Purge(const Numbers& values, By by, int32_t most = INT32_MAX) {
        int32_t count = 0;
        const Shared<BuffManager> manager = m_Manager.Get();
        // A live list, not a copy: it can grow and shrink during the loop, which is why the size
        // is asked anew at each turn.
        const BuffManager::Buffs& all = manager->GetAllBuffs();  // also what others bring as they end
        for (size_t i = 0; i < all.size();) {
            // Holding it here keeps the buff alive while the manager removes it.
            const Shared<BuffBase> buff = all[i++];
            const int32_t value = by == By::Number ? buff->GetBuffInfo().Buff_ID : buff->GetBuffResultType();
            // Passing over those already ending matters because the search starts again after each
            // removal; one that is still listed would otherwise be found over and over.
            if (buff.Get() != this && !buff->IsEnding() && Holds(values, value)) {
                manager->RemoveBuff(*buff);
                ++count;
                i = 0;  // it may have taken others with it
            }
            // A removal can also end this very buff, and then it has no more say.
            if (count >= most || !IsEnabled()) break;
        }
        return count;
    }
    void OnExitBuff() override { TakeBack(); }

private:
    // Takes out one copy for each value it had put in: if the list holds 5, 5 and 7 and this buff
    // refused 5, then 5 and 7 remain, and the other buff's refusal stands. The own list is emptied
    // on the way, so a second call takes nothing.
    void TakeBack() {  // others may refuse the same
        Numbers& refused = GetRefused();
        for (const int32_t value : std::exchange(m_Refused, {}))
            if (const auto own = std::ranges::find(refused, value); own != refused.end()) refused.erase(own);
    }
    Numbers& GetRefused() const {
        return m_By == By::Number ? m_Manager->ImmuneBuffIDs : m_Manager->ImmuneBuffTypes;
    }
    By m_By = By::ResultType;
    Numbers m_Refused;
};

class InvincibleBuff final : public RefusingBuff {
    void OnExecuteBuff() override {
        const Ptr<Character> owner = GetOwner();
        GetProperty().IsInvincible_Buff = true;
        // A counter, not a flag, as several buffs may hold him. m_IsStanding lets each buff count
        // once however often it is executed, to match the single step down at its end.
        if (Whole(0) == 0 && !std::exchange(m_IsStanding, true)) ++GetProperty().MustStand_Buff;
        m_IsHidden = owner && Whole(1) == 0;
        if (m_IsHidden) owner->SetModelState(false);
        const Numbers types = List(2);
        if (!types.empty()) {
            // Refused before the purge, so the list is already in place for whatever the ending
            // buffs bring along.
            Refuse(types, By::ResultType);
            Purge(types, By::ResultType);
        }
        // Asked after the purge, which may have ended this buff too.
        m_IsFlashing = owner && IsEnabled() && Whole(3) == 1;
        if (m_IsFlashing)
            owner->GetLook().StartSetCharacterMaterial(HitMaterialsType::Invincible, GetRemoveBuffTime());
    }
    void OnExitBuff() override {
        const Ptr<Character> owner = GetOwner();
        const std::vector<InvincibleBuff*> others = FindActive<InvincibleBuff>(*m_Manager);
        // True when this buff did the thing and no remaining one does it. If two buffs hide him,
        // the end of the first leaves him hidden and the end of the second shows him again.
        const auto isLast = [&](bool InvincibleBuff::*does) {
            return this->*does && owner &&
                   std::ranges::none_of(others, [&](const InvincibleBuff* other) { return other->*does; });
        };
        GetProperty().IsInvincible_Buff = !others.empty();
        if (m_IsStanding) --GetProperty().MustStand_Buff;
        if (isLast(&InvincibleBuff::m_IsHidden)) owner->SetModelState(true);
        if (isLast(&InvincibleBuff::m_IsFlashing)) owner->GetLook().StopRim();
        // Without this call the types it refused would stay refused after its end.
        RefusingBuff::OnExitBuff();
    }

    bool m_IsStanding = false, m_IsHidden = false, m_IsFlashing = false;
};

class ImmuneDamageBuff final : public BuffBase {
    enum Cause : int32_t { Common = 1, Weapon = 2, Buff = 3 };

    void OnInit() override {
        // Flags may already be set from elsewhere, and those must outlast these buffs. Only the
        // first buff can read them unmixed; later ones copy its note, because by then the flags
        // also show what the first one guards. If Weapon was set before and the buff lists 3, its
        // end clears Buff and leaves Weapon.
        const std::vector<ImmuneDamageBuff*> all = FindActive<ImmuneDamageBuff>(*m_Manager);
        m_Before.clear();
        if (!all.empty() && all.front() != this) m_Before = all.front()->m_Before;
        else
            for (const Cause cause : {Common, Weapon, Buff})
                if (Flag(cause)) m_Before.push_back(cause);
    }
    void OnExecuteBuff() override {
        m_Causes = List(0);
        SetFlags();
    }
    void OnExitBuff() override { SetFlags(); }
    // Builds all three anew from the note and the running buffs, so start and end can share it.
    void SetFlags() {
        for (const Cause cause : {Common, Weapon, Buff})
            Flag(cause) = Holds(m_Before, cause) ||
                          std::ranges::any_of(FindActive<ImmuneDamageBuff>(*m_Manager),
                                              [&](const auto* buff) { return Holds(buff->m_Causes, cause); });
    }
    // Gives a reference, so the same choice serves for reading and for writing.
    bool& Flag(Cause cause) const {
        CharacterProperty& property = GetProperty();
        return cause == Common   ? property.ImmunityHitDamage_Common
               : cause == Weapon ? property.ImmunityHitDamage_Weapon
                                 : property.ImmunityHitDamage_Buff;
    }

    Numbers m_Causes, m_Before;  // what guarded him when the first one began
};

class ImmuneBuffBuff final : public RefusingBuff {
    void OnExecuteBuff() override {
        const Numbers values = List(0);
        const By by = Whole(1) == 0 ? By::ResultType : By::Number;
        if (values.empty()) return;
        Refuse(values, by);
        // Otherwise buffs already there run on, and just new ones are refused.
        if (Whole(2) == 1) Purge(values, by);
    }
};

class ImmuneHardStraightBuff final : public BuffBase {
    enum Reaction : int32_t { Hit = 1, AirBorne = 2, Repel = 3 };

    void OnExecuteBuff() override {
        // Stored before SetFlags, which finds this buff among the active ones and reads its list.
        m_Reactions = List(0);
        SetFlags();
        const Ptr<Character> owner = GetOwner();
        if (owner && IsFlashing()) owner->GetLook().StartSetImmuneStraightMaterial(1);
    }
    void OnExitBuff() override {
        SetFlags();
        const Ptr<Character> owner = GetOwner();
        // The look is shared, so it stops only when no other running buff still asks for it.
        const bool isLast = std::ranges::none_of(FindActive<ImmuneHardStraightBuff>(*m_Manager),
                                                 &ImmuneHardStraightBuff::IsFlashing);
        if (owner && IsFlashing() && isLast) owner->GetLook().StopImmuneStraightMaterialCoroutine();
    }
    void SetFlags() {
        CharacterProperty& property = GetProperty();
        property.ImmunityHit_Buff = IsGuarded(Hit);
        property.ImmunityAirBorne_Buff = IsGuarded(AirBorne);
        property.ImmunityRepel_Buff = IsGuarded(Repel);
    }
    bool IsGuarded(Reaction reaction) const {
        return std::ranges::any_of(FindActive<ImmuneHardStraightBuff>(*m_Manager),
                                   [&](const auto* buff) { return Holds(buff->m_Reactions, reaction); });
    }
    // Read from the arguments each time and not remembered, so start and end go by the same rule.
    bool IsFlashing() const { return Whole(1) == 1 && !Text(0).empty(); }

    Numbers m_Reactions;
};

// A level may hold his life as well. Of all floors the highest counts.
class LockHPBuff final : public BuffBase {
    void OnExecuteBuff() override {
        const double whole = GetProperty().GetMaxHP();
        // Kept ahead of the division below.
        if (whole <= 0) return;
        // A share of life plus a flat amount, turned back into a share: with a life of 1000,
        // argument 1 at 0.2 and argument 0 at 50, it is 250 / 1000 = 0.25. It is capped at 1, the
        // whole life.
        m_Floor = static_cast<float>(std::min(1.0, (whole * Argument(1) + Argument(0)) / whole));
        SetFloor();
    }
    void OnExitBuff() override { SetFloor(); }
    void SetFloor() {
        // Stays 0 when no such buff is left, and that lifts the floor.
        float highest = 0;
        for (const LockHPBuff* buff : FindActive<LockHPBuff>(*m_Manager))
            highest = std::max(highest, buff->m_Floor);
        m_Target->SetLockHPByBuffs(highest);
    }

    float m_Floor = 0;  // a share of his life
};

class ScatterBuffBuff final : public RefusingBuff {
    void OnExecuteBuff() override { Purge(List(0), By::ResultType, Whole(1)); }
};

// Works at its end, not its start: the bearer dies when the buff leaves him, if he is still there
// and alive.
class SuicideBuff final : public BuffBase {
    void OnExitBuff() override {
        const Ptr<Character> owner = GetOwner();
        if (m_IsNet || !owner || !owner->IsAvailable() || owner->IsInState(CHARACTER_STATE::CS_DIE)) return;
        // The lock goes first, as it could hold his life above 0; death is judged last, once the
        // life is written.
        GetProperty().IsLockHP = false;
        GetProperty().SetCurHP(0);
        owner->JudgeIsDie();
    }
};

class ChangeSkillCDBuff final : public BuffBase {
    enum Which : int32_t { OfType = 1, One = 2 };

    void OnExecuteBuff() override {
        const Ptr<Character> owner = GetOwner();
        const Ptr<SkillController> skills = owner ? owner->GetSkills() : nullptr;
        if (!skills) return;
        if (Whole(0) == OfType)
            for (const Shared<Skill>& skill : skills->GetSkillsOfType(Whole(1))) Shift(*skill);
        if (const Ptr<Skill> skill = Whole(0) == One ? skills->GetSkill(Whole(1)) : nullptr) Shift(*skill);
    }
    void Shift(Skill& skill) const {  // who need not wait does not begin to
        // Reckoned from the full wait, not from what is left of it. With a full wait of 10,
        // argument 3 at 0.2 and argument 2 at -1, the value passed on is 10 * 0.8 - 1 = 7.
        if (skill.IsInCD()) skill.ChangeSkillCurCD(skill.GetSkillCD() * (1 - Argument(3)) + Argument(2));
    }
};

class ChangeModelScale final : public BuffBase {
    void OnExecuteBuff() override {
        // Executed again, it must not grow him again: 1.5 would become 2.25, and the end takes
        // back just one step.
        if (std::exchange(m_IsGrown, true)) return;
        m_Factor = Argument(0) != 0 ? Argument(0) : 1;  // nothing brings him back from no size at all
        Grow(m_Factor, Argument(1));
    }
    void OnExitBuff() override {
        if (std::exchange(m_IsGrown, false)) Grow(1 / m_Factor, Argument(2));
    }
    void Grow(float factor, float seconds) {
        const Ptr<Character> owner = GetOwner();
        const Ptr<Object> model = owner ? owner->GetModel() : nullptr;
        if (!model) return;
        // Factors are multiplied into one value on the owner, so overlapping buffs combine: 2 and
        // 1.5 make 3, and when the first ends 1.5 is left, whatever the order. The goal comes from
        // this value and not from the model's present size, so a tween cut short does no lasting
        // harm.
        owner->ModelScaleBuffVale = owner->ModelScaleBuffVale * factor;
        Vec3 scale = owner->ModelScaleBuffVale;
        scale.x = std::copysign(scale.x, model->GetScale().x);  // mirrored as he stands now
        owner->GetWorld().Get<Tweens>().Scale(*model, scale, seconds);
    }

    // Kept so that the end divides by just what the start multiplied with; it is not 0.
    float m_Factor = 1;
    bool m_IsGrown = false;
};

}  // namespace

std::span<const BuffKind> GuardBuffs() {
    static constexpr BuffKind kinds[] = {
        {601, MakeBuff<InvincibleBuff>},   {602, MakeBuff<ImmuneDamageBuff>},
        {603, MakeBuff<ImmuneBuffBuff>},   {604, MakeBuff<ImmuneHardStraightBuff>},
        {605, MakeBuff<LockHPBuff>},       {701, MakeBuff<ScatterBuffBuff>},
        {801, MakeBuff<SuicideBuff>},      {901, MakeBuff<ChangeSkillCDBuff>},
        {903, MakeBuff<ChangeModelScale>},
    };
    return kinds;
}

}  // namespace game
