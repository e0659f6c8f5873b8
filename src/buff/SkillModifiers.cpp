#include "buff/SkillModifiers.h"

#include "common/StringUtil.h"
#include "schema/ConfigModel/SkillInfoInfo.h"

namespace game {

const ClassOf<SkillChargeInfo> SkillChargeInfo::s_Class{
    "SkillChargeInfo",
    Field("MaxChargeCount", &SkillChargeInfo::MaxChargeCount),
    Field("ChargeTime", &SkillChargeInfo::ChargeTime),
    Field("ChargeDamage", &SkillChargeInfo::ChargeDamage),
    Field("ChargeArea", &SkillChargeInfo::ChargeArea),
};
const ClassOf<TriggerBuffsInfo> TriggerBuffsInfo::s_Class{
    "TriggerBuffsInfo",
    Field("buffId", &TriggerBuffsInfo::buffId),
    Field("triggerType", &TriggerBuffsInfo::triggerType),
    Field("m_prob", &TriggerBuffsInfo::m_prob),
    Field("m_BuffTarget", &TriggerBuffsInfo::m_BuffTarget),
    Field("Used", &TriggerBuffsInfo::Used),
};

TriggerBuffsInfo::TriggerBuffsInfo(int32_t buff, std::string_view chance) : buffId(buff) {
    std::optional<std::string_view> rest = chance;
    triggerType = StringUtil::ToInt(StringUtil::TakePiece(rest, "&"));
    if (rest) m_prob = StringUtil::ToFloat(StringUtil::TakePiece(rest, "&"));
}

int32_t SkillModifiers::GetProjectileID(const Row& row) const {
    const auto found = m_Projectiles.find(row);
    return found == m_Projectiles.end() ? row.PROJECTILEINFO : found->second;
}

int32_t SkillModifiers::GetHitAirborne(const Row& row) const {
    const auto found = m_Airborne.find(row);
    return found == m_Airborne.end() ? row.HIT_AIRBORNE : found->second;
}

int32_t SkillModifiers::GetDamageType(const Row* row) const {
    if (!row) return 0;
    const auto found = m_DamageTypes.find(*row);
    return found == m_DamageTypes.end() ? row->DAMAGE_TYPE : found->second;
}

int32_t SkillModifiers::GetComboType(const ConfigModel::SkillInfoInfo* row) const {
    if (!row) return 0;
    const auto found = m_ComboTypes.find(row->SKILL_ID);
    return found == m_ComboTypes.end() ? row->Skill_Combo : found->second;
}

void SkillModifiers::AddSkillRange(int32_t skill, SkillRange change) {
    SkillRange& range = m_Ranges[skill];
    range.m_CastDis_Z += change.m_CastDis_Z;
    range.m_CastDis_X += change.m_CastDis_X;
}

void SkillModifiers::AddSkillStageRange(Stage stage, const SkillStageRange& change, bool changesType) {
    const auto [entry, isNew] = m_StageRanges.try_emplace(stage, change);
    if (isNew) return;
    SkillStageRange& range = entry->second;
    if (changesType) range.m_AreaType = change.m_AreaType;
    range.m_Form1 += change.m_Form1;
    range.m_Form2 += change.m_Form2;
    range.m_Form3 += change.m_Form3;
    range.m_Form4 += change.m_Form4;
}

void SkillModifiers::SetSkillStageEffect(Stage stage, const SkillStageEffect& effect, bool changesEffect,
                                         bool changesHit) {
    const auto [entry, isNew] = m_Effects.try_emplace(stage, effect);
    if (isNew) return;
    if (changesEffect) entry->second.m_EffectPath = effect.m_EffectPath;
    if (changesHit) entry->second.m_BeHitEffectPath = effect.m_BeHitEffectPath;
}

void SkillModifiers::SetSkillStageSound(Stage stage, const SkillStageSound& sound, bool changesSound,
                                        bool changesHit) {
    const auto [entry, isNew] = m_Sounds.try_emplace(stage, sound);
    if (isNew) return;
    if (changesSound) entry->second.m_SoundId = sound.m_SoundId;
    if (changesHit) entry->second.m_BeHitSoundId = sound.m_BeHitSoundId;
}

static void Add(PassiveSkillDamageChange& to, PassiveSkillDamageChange change) {
    to.damage += change.damage;
    to.damageRadio += change.damageRadio;
}

void SkillModifiers::AddSkillDamage(Stage stage, PassiveSkillDamageChange change) {
    Add(m_Damage[stage], change);
}
void SkillModifiers::AddSkillDamage(PassiveSkillDamageChange change) { Add(m_AllDamage, change); }

int32_t SkillModifiers::AddSkillStageBuff(Stage stage, TriggerBuffsInfo buff) {
    buff.m_Number = ++m_LastNumber;
    m_Buffs[stage].push_back(buff);
    return buff.m_Number;
}

void SkillModifiers::RemoveSkillStageBuff(Stage stage, int32_t number) {
    std::erase_if(m_Buffs[stage], [&](const TriggerBuffsInfo& buff) { return buff.m_Number == number; });
}

void SkillModifiers::AddSkillAmmuCostReduce(Stage stage, SkillAmmuCostReduce change) {
    SkillAmmuCostReduce& cost = m_AmmuCosts[stage];
    cost.m_Probability += change.m_Probability;
    cost.m_Reduce += change.m_Reduce;
}

void SkillModifiers::AddSkillCharge(Stage stage, const SkillChargeInfo& change) {
    SkillChargeInfo& charge = m_Charges[stage];
    charge.MaxChargeCount += change.MaxChargeCount;
    charge.ChargeTime += change.ChargeTime;
    charge.ChargeDamage += change.ChargeDamage;
    charge.ChargeArea += change.ChargeArea;
}

}  // namespace game
