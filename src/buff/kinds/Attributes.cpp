#include "buff/PassiveSkillManager.h"
#include "buff/kinds/BuffKinds.h"
#include "buff/passive/PassiveSkill.h"
#include "character/Character.h"
#include "combat/SkillController.h"
#include "common/GlobalCacheValueManager.h"

// What changes a fighter's numbers: attributes, a lent passive skill, and what comes back by and by.

namespace game {
namespace {

// A share (2) and an amount (1) of the attribute (0), each with its growth (4, 3) from level 2 on. Layers
// compound.
class ChangeAttrBuff final : public BuffBase {
    void OnExecuteBuff() override {
        const float levels = static_cast<float>(m_Level) - 1;
        const double value = GetProperty().GetBaseBatAttr(GetType(), true);
        const double change =
            value * (Argument(2) + Argument(4) * levels) + (Argument(1) + Argument(3) * levels);
        GetProperty().SetBatAttrChange(GetType(), static_cast<float>(change), true);
        m_Change += change;
    }
    void OnAddBuffLayer() override { OnExecuteBuff(); }
    void OnExitBuff() override {
        GetProperty().SetBatAttrChange(GetType(), static_cast<float>(-m_Change), true);
        m_Change = 0;
    }
    AttrType_t GetType() const { return static_cast<AttrType_t>(Whole(0)); }

    double m_Change = 0;
};

class GetPassiveSkillBuff final : public BuffBase {
    void OnExecuteBuff() override {
        OnExitBuff();  // a script may execute it again
        if (const Ptr<PassiveSkillManager> passives = GetPassives())
            m_Lent = passives->AddPassiveSkill(Whole(0), std::max(1, Whole(1)), PassiveSkillType::Common);
        if (!IsEnabled()) OnExitBuff();  // it has ended this buff at once
    }
    void OnExitBuff() override {
        const Ptr<PassiveSkillManager> passives = GetPassives();
        if (passives && m_Lent) passives->RemoveSkill(*m_Lent);
    }
    Ptr<PassiveSkillManager> GetPassives() {
        const Ptr<Character> owner = GetOwner();
        const Ptr<SkillController> skills = owner && owner->IsAvailable() ? owner->GetSkills() : nullptr;
        return skills ? skills->GetPassiveSkillManager() : nullptr;
    }

    Ref<PassiveSkill> m_Lent;  // the bearer may have the same one himself
};

// How heavy blows in the air can make it. Stays so until its next life.
class ChangeMassInAirBuff final : public BuffBase {
    void OnExecuteBuff() override {
        if (IsOnline() || !GetOwner()) return;
        float& most = GetProperty().Mass_InAir_Max;
        most = std::max(0.0f, (Argument(0) + 1) * most);
    }
};

class PercentageAddHPBuff final : public PeriodicBuff {
    void OnExecuteBuff() override {
        CharacterProperty& property = GetProperty();
        const Ptr<Character> owner = GetOwner();
        if (m_IsNet || property.IsImmuneAllDamage || !owner || owner->IsInState(CHARACTER_STATE::CS_DIE))
            return;
        const double life = GetGrowingAmount(property.GetMaxHP()) * GetLayer() *
                            (1 + property.GetBaseBatAttr(AttrType_t::CureRecovery, true));
        property.SetCurHP(property.GetCurHP() + life);
        const bool hurts = GetBuffResultType() == static_cast<int32_t>(BuffResultType::Debuff);
        if (hurts) ShowNumber(*owner, DamageResultType::DT_BUFF_DAMAGE, GetPrefixed(life));
        else ShowNumber(*owner, DamageResultType::DT_HEAL_DAMAGE, std::to_string(Truncate(life)));
        if (life < 0 && owner->IsAvailable()) owner->JudgeIsDie();
    }
};

class PercentageAddAmmuBuff final : public PeriodicBuff {
    void OnExecuteBuff() override {
        CharacterProperty& property = GetProperty();
        if (!m_IsNet)
            property.SetCurAmmu(property.GetCurAmmu() + GetGrowingAmount(property.GetMaxAmmu()) * GetLayer());
    }
};

class PercentageAddMPBuff final : public PeriodicBuff {
    void OnExecuteBuff() override {
        if (!m_IsNet) GetProperty().AddCurMP(GetGrowingAmount(GetProperty().GetMaxMP()) * GetLayer());
    }
};

}  // namespace

std::span<const BuffKind> AttributeBuffs() {
    static constexpr BuffKind kinds[] = {
        {101, MakeBuff<ChangeAttrBuff>},        {102, MakeBuff<GetPassiveSkillBuff>},
        {103, MakeBuff<ChangeMassInAirBuff>},   {201, MakeBuff<PercentageAddHPBuff>},
        {202, MakeBuff<PercentageAddAmmuBuff>}, {203, MakeBuff<PercentageAddMPBuff>},
    };
    return kinds;
}

}  // namespace game
