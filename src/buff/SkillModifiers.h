#pragma once

#include <map>
#include <string>
#include <vector>

#include "core/Class.h"
#include "schema/ConfigModel/SkillStageInfoInfo.h"

namespace game {

struct SkillRange {
    float m_CastDis_Z = 0, m_CastDis_X = 0;  // ahead, and beside
};
struct SkillStageRange {
    int32_t m_AreaType = -1;                                   // -1: that of the stage
    float m_Form1 = 0, m_Form2 = 0, m_Form3 = 0, m_Form4 = 0;  // added to the parts of AREA_FORM
};
struct SkillStageEffect {
    std::string m_EffectPath, m_BeHitEffectPath;  // empty: those of the stage
};
struct SkillStageSound {
    std::string m_SoundId;
    int32_t m_BeHitSoundId = 0;
};
struct PassiveSkillDamageChange {
    float damage = 0, damageRadio = 0;
};
struct SkillChargeInfo {
    static const ClassOf<SkillChargeInfo> s_Class;
    int32_t MaxChargeCount = 0;
    float ChargeTime = 0, ChargeDamage = 0, ChargeArea = 0;
};
struct SkillAmmuCostReduce {
    float m_Probability = 0, m_Reduce = 0;
};

// One more buff that a stage gives to whom it hits.
struct TriggerBuffsInfo {
    static const ClassOf<TriggerBuffsInfo> s_Class;
    TriggerBuffsInfo() = default;
    TriggerBuffsInfo(int32_t buff, int32_t type, float probability)
        : buffId(buff), triggerType(type), m_prob(probability) {}
    TriggerBuffsInfo(int32_t buff, std::string_view chance);  // "type&probability"

    int32_t buffId = 0;
    int32_t triggerType = 0;  // 0: one draw for the attack, else one for each target
    float m_prob = 0;
    int32_t m_BuffTarget = 0;  // the column Target of its row; filled in by the attack
    bool Used = false;         // it has only changed one of the stage's own
    int32_t m_Number = 0;      // by which it is taken back
};

// How passive skills change a fighter's skills. Rows never change: whoever reads a column adds what stands
// here. What was never changed reads as nothing. A stage is known by the group and number of its row.
//     modifiers.AddCD(1003, -1);
//     row.CD + modifiers.GetCDChange(1003);
class SkillModifiers {
public:
    using Row = ConfigModel::SkillStageInfoInfo;
    struct Stage {
        Stage(int32_t skill, int32_t stage) : m_Skill(skill), m_Stage(stage) {}
        Stage(const Row& row) : Stage(row.SKILL_GROUP, row.SKILL_STAGE_ID) {}
        auto operator<=>(const Stage&) const = default;
        int32_t m_Skill, m_Stage;
    };

    float GetCDChange(int32_t skill) const { return Find(m_CD, skill); }
    SkillRange GetSkillRangeChange(int32_t skill) const { return Find(m_Ranges, skill); }
    SkillStageRange GetSkillStageRangeChange(Stage stage) const { return Find(m_StageRanges, stage); }
    SkillStageEffect GetSkillStageEffectChange(Stage stage) const { return Find(m_Effects, stage); }
    SkillStageSound GetSkillStageSoundChange(Stage stage) const { return Find(m_Sounds, stage); }
    PassiveSkillDamageChange GetSkillDamageChange(Stage stage) const { return Find(m_Damage, stage); }
    PassiveSkillDamageChange GetSkillDamageChange() const { return m_AllDamage; }  // of every skill
    float GetSkillCriChange(Stage stage) const { return Find(m_Crits, stage); }
    float GetSkillCriDamageChange(Stage stage) const { return Find(m_CritDamage, stage); }
    std::vector<TriggerBuffsInfo> GetSkillStageBuffChange(Stage stage) const { return Find(m_Buffs, stage); }
    int32_t GetProjectileID(const Row& row) const;  // with the row's own value
    float GetSkillChargeSpeedChange(Stage stage) const { return Find(m_ChargeSpeeds, stage); }
    SkillAmmuCostReduce GetSkillAmmuCostReduceChange(Stage stage) const { return Find(m_AmmuCosts, stage); }
    SkillChargeInfo GetSkillChargeChange(Stage stage) const { return Find(m_Charges, stage); }
    int32_t GetSkillDamageNumberLimitChange(Stage stage) const { return Find(m_NumberLimits, stage); }
    int32_t GetHitAirborne(const Row& row) const;  // the same
    float GetSkillHitAirbornePowerChange(Stage stage) const { return Find(m_AirbornePowers, stage); }
    float GetSkillJoystickMoveSpeedChange(Stage stage) const { return Find(m_JoystickSpeeds, stage); }
    int32_t GetDamageType(const Row* row) const;                        // the same; 0 without a row
    int32_t GetComboType(const ConfigModel::SkillInfoInfo* row) const;  // the same

    // What one result adds, its end takes back with the opposite sign.
    void AddCD(int32_t skill, float seconds) { m_CD[skill] += seconds; }
    void AddSkillRange(int32_t skill, SkillRange change);
    void AddSkillStageRange(Stage stage, const SkillStageRange& change, bool changesType);
    void SetSkillStageEffect(Stage stage, const SkillStageEffect& effect, bool changesEffect,
                             bool changesHit);
    void SetSkillStageSound(Stage stage, const SkillStageSound& sound, bool changesSound, bool changesHit);
    void AddSkillDamage(Stage stage, PassiveSkillDamageChange change);
    void AddSkillDamage(PassiveSkillDamageChange change);
    void AddSkillCri(Stage stage, float change) { m_Crits[stage] += change; }
    void AddSkillCriDamage(Stage stage, float change) { m_CritDamage[stage] += change; }
    int32_t AddSkillStageBuff(Stage stage, TriggerBuffsInfo buff);  // gives the number to take it back by
    void RemoveSkillStageBuff(Stage stage, int32_t number);
    void SetProjectileID(Stage stage, int32_t projectile) { m_Projectiles[stage] = projectile; }
    void RemoveProjectileID(Stage stage) { m_Projectiles.erase(stage); }
    void AddSkillChargeSpeed(Stage stage, float change) { m_ChargeSpeeds[stage] += change; }
    void AddSkillAmmuCostReduce(Stage stage, SkillAmmuCostReduce change);
    void AddSkillCharge(Stage stage, const SkillChargeInfo& change);
    void AddSkillDamageNumberLimit(Stage stage, int32_t change) { m_NumberLimits[stage] += change; }
    void SetSkillHitAirborne(Stage stage, int32_t value) { m_Airborne[stage] = value; }
    void RemoveSkillHitAirborne(Stage stage) { m_Airborne.erase(stage); }
    void AddSkillHitAirbornePower(Stage stage, float change) { m_AirbornePowers[stage] += change; }
    void AddSkillJoystickMoveSpeed(Stage stage, float change) { m_JoystickSpeeds[stage] += change; }
    void SetSkillDamageType(Stage stage, int32_t type) { m_DamageTypes[stage] = type; }
    void RemoveSkillDamageType(Stage stage) { m_DamageTypes.erase(stage); }
    void SetSkillComboType(int32_t skill, int32_t type) { m_ComboTypes[skill] = type; }

private:
    template <class T>
    using BySkill = std::map<int32_t, T>;
    template <class T>
    using ByStage = std::map<Stage, T>;
    template <class M>
    static typename M::mapped_type Find(const M& changes, const typename M::key_type& key) {
        const auto found = changes.find(key);
        return found == changes.end() ? typename M::mapped_type() : found->second;
    }

    BySkill<float> m_CD;
    BySkill<SkillRange> m_Ranges;
    BySkill<int32_t> m_ComboTypes;
    ByStage<SkillStageRange> m_StageRanges;
    ByStage<SkillStageEffect> m_Effects;
    ByStage<SkillStageSound> m_Sounds;
    ByStage<PassiveSkillDamageChange> m_Damage;
    PassiveSkillDamageChange m_AllDamage;
    ByStage<float> m_Crits, m_CritDamage, m_ChargeSpeeds, m_AirbornePowers, m_JoystickSpeeds;
    ByStage<std::vector<TriggerBuffsInfo>> m_Buffs;
    ByStage<int32_t> m_Projectiles, m_NumberLimits, m_Airborne, m_DamageTypes;
    ByStage<SkillAmmuCostReduce> m_AmmuCosts;
    ByStage<SkillChargeInfo> m_Charges;
    int32_t m_LastNumber = 0;
};

}  // namespace game
