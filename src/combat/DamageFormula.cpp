#include "combat/DamageFormula.h"

#include "common/Constant.h"
#include "common/OtherTool.h"
#include "common/StringUtil.h"
#include "config/tables/SmallTables.h"
#include "schema/ConfigModel/LevelConfigInfo.h"

// Attributes are doubles, but all of this is reckoned in single precision, as the servers do.

namespace game {
namespace {

using Attr = AttrType_t;
namespace DamageType = Constant::DamageType;

// How a rating stands to a constant; the ratings may be negative.
float RatingShare(float rating, float constant) {
    return rating == 0 ? 0 : rating / std::abs(constant + rating);
}

std::pair<float, float> ReadConstant(const char* key, float first, float second) {
    const auto* row = DataConfigSystemConstantInfoList::Singleton().GetInfoById(key);
    if (!row) return {first, second};
    return {StringUtil::ToFloat(row->VALUE1), StringUtil::ToFloat(row->VALUE2)};
}

}  // namespace

DamageFormula::Rules DamageFormula::Rules::Read(const ConfigModel::LevelConfigInfo* level) {
    Rules rules;
    rules.m_Defence = ReadConstant("Combat_Formula_Ratio", 1, 1).first;
    std::tie(rules.m_BodyHit, rules.m_WeaponHit) = ReadConstant("Combat_Formula_HitRatio", 0, 0);
    std::tie(rules.m_BodyCrit, rules.m_WeaponCrit) = ReadConstant("Combat_Formula_CirtRatio", 0, 0);
    std::tie(rules.m_LeastRandom, rules.m_MostRandom) = ReadConstant("DamageRandomValue", 0.9f, 1.1f);
    std::vector<float> power;
    if (level)
        for (const std::string& number : OtherTool::SplitToString(level->PowerRepressRatio, "|"))
            power.push_back(StringUtil::ToFloat(number));
    if (power.size() < 7) return rules;
    rules.m_Rivals = power[0];
    rules.m_Attacking = power[1];
    rules.m_Attacked = power[2];
    rules.m_LeastOnOthers = power[3];
    rules.m_MostOnOthers = power[4];
    rules.m_LeastOnOwner = power[5];
    rules.m_MostOnOwner = power[6];
    return rules;
}

DamageFormula::DamageFormula(const Side& attacker, const Side& target, const Blow& blow, const Rules& rules)
    : m_Attacker(attacker),
      m_Target(target),
      m_Blow(blow),
      m_Rules(rules),
      m_Kind(blow.m_Modifiers.GetDamageType(&blow.m_Stage)) {}

DamageResult DamageFormula::Draw(Random& random) const {
    if (m_Target.m_Property.IsImmuneAllDamage) return {};
    DamageResult result{0, DamageResultType::DT_UNHIT_DAMAGE};
    if (GetHitChance() < random.Float(0, 1)) return result;
    const bool isCritical = random.Float(0, 1) < GetCritChance();
    result.resultType = isCritical ? DamageResultType::DT_CRIT_DAMAGE : DamageResultType::DT_COMMON_DAMAGE;

    const float bonus = Clamp(Get(Attr::DamBouns) + 1 - GetTargets(Attr::DamDrain), 0.4f, 2.5f);
    float damage = GetBase() * GetRivalry() * GetPowerFactor() * bonus *
                   random.Float(m_Rules.m_LeastRandom, m_Rules.m_MostRandom);
    if (isCritical) damage *= GetCritFactor();
    damage *= 1 - GetReduction();

    const SkillModifiers::Stage stage = m_Blow.m_Stage;
    const PassiveSkillDamageChange change = m_Blow.m_Modifiers.GetSkillDamageChange(stage);
    damage = change.damage + damage * (m_Blow.m_HitRadio * GetChargeFactor() + change.damageRadio) +
             m_Blow.m_Extra;
    if (m_Blow.m_Targets > 1)
        damage *= m_Blow.m_Stage.MULTI_INCREASE * static_cast<float>(m_Blow.m_Targets - 1) + 1;
    result.damage = std::max(Truncate(damage * m_Blow.m_Vulnerability), 1);
    return result;
}

float DamageFormula::GetLevelFactor() const {
    const SkillStageRow& row = m_Blow.m_Stage;
    const auto levels = static_cast<float>(m_Blow.m_SkillLevel - 1);
    return m_Blow.m_Modulus == DamageModulusType::NormalType ? row.PCTBASE + row.PCTBASEGROWTH * levels
                                                             : row.PCTBASE1 + row.PCTBASEGROWTH1 * levels;
}

float DamageFormula::GetBase() const {
    if (m_Kind == DamageType::Body) return GetBodyBase();
    return IsWeaponDamage(m_Kind) ? GetWeaponBase() : 0;
}

float DamageFormula::GetBodyBase() const {
    const float attack = Get(Attr::Atk) + Get(Attr::SacredAttack);
    const float defence =
        GetTargets(Attr::Defence) + GetTargets(Attr::SacredDefense) - Get(Attr::SBreakArmor);
    const float factor = Get(Attr::SkillIncrease) + 1 - GetTargets(Attr::SkillReduction);
    return GetBase(attack, defence, factor,
                   attack * attack * GetLevelFactor() * (1 + Get(Attr::SkillRatioAdd)));
}

float DamageFormula::GetWeaponBase() const {
    const int32_t weapon = m_Kind == DamageType::MachineGun ? 0 : m_Kind - DamageType::Artillery + 1;
    const auto own = [&](Attr first) { return Get(static_cast<Attr>(static_cast<int32_t>(first) + weapon)); };
    const float attack = Get(Attr::Atk) + Get(Attr::WeaponAttack);
    const float defence =
        GetTargets(Attr::Defence) + GetTargets(Attr::WeaponDefense) - Get(Attr::WBreakArmor);
    // Both attributes of the weapon are the attacker's.
    const float factor = Get(Attr::WeaponDamageIncrease) + 1 - GetTargets(Attr::WeaponDamageReduction) +
                         own(Attr::W1DmgAdd) - own(Attr::W1DmgDec);
    return GetBase(attack, defence, factor, attack * attack * GetLevelFactor());
}

float DamageFormula::GetBase(float attack, float defence, float factor, float square) const {
    const SkillStageRow& row = m_Blow.m_Stage;
    const float own = row.DAMGBASE + row.DAMGBASEGROWTH * static_cast<float>(m_Blow.m_SkillLevel - 1);
    return std::max(factor, 0.0f) *
           (own + m_Rules.Against(square, attack, defence) - GetTargets(Attr::AbsDef));
}

// Between two players the stronger one hits harder.
float DamageFormula::GetRivalry() const {
    if (!m_Attacker.m_IsPlayerKind || !m_Target.m_IsPlayerKind) return 1;
    const int32_t least = std::min(m_Attacker.m_FightPower, m_Target.m_FightPower);
    const auto difference = static_cast<float>(m_Attacker.m_FightPower - m_Target.m_FightPower);
    const float ratio = least > 0 ? m_Rules.m_Rivals * difference / static_cast<float>(least) + 1 : 1;
    return (1 - GetTargets(Attr::PVPInjuryReduction)) * ratio;
}

float DamageFormula::GetHitChance() const {
    const float own = Get(m_Kind == DamageType::Body ? Attr::SHitRating : Attr::WeaponHit);
    const float share = RatingShare(Get(Attr::HitRating) + own - GetTargets(Attr::DodgeRating),
                                    m_Kind == DamageType::Body ? m_Rules.m_BodyHit : m_Rules.m_WeaponHit);
    return std::max(std::max(share + 1, 0.4f) + Get(Attr::HitRate) - GetTargets(Attr::DodgeRate), 0.0f);
}

float DamageFormula::GetCritChance() const {
    const float own = Get(m_Kind == DamageType::Body ? Attr::SCritRating : Attr::WeaponCriticalHit);
    const float share = RatingShare(Get(Attr::CritRating) + own - GetTargets(Attr::CritResisRating),
                                    m_Kind == DamageType::Body ? m_Rules.m_BodyCrit : m_Rules.m_WeaponCrit);
    const float chance = std::max(
        std::min(share + 0.05f, 0.6f) + Get(Attr::CriticalHitRate) - GetTargets(Attr::AntiRiotRate), 0.0f);
    return chance + m_Blow.m_Stage.SKILL_CRITRATING + m_Blow.m_Modifiers.GetSkillCriChange(m_Blow.m_Stage);
}

float DamageFormula::GetCritFactor() const {
    const float own = Get(m_Kind == DamageType::Body ? Attr::SCritDam : Attr::WeaponExplosion);
    return Clamp(Get(Attr::CritDam) + own - GetTargets(Attr::CritBlockDam), 1.2f, 2.5f) +
           m_Blow.m_Modifiers.GetSkillCriDamageChange(m_Blow.m_Stage);
}

// How the player's power stands to what the level asks for.
float DamageFormula::GetPowerFactor() const {
    if (!m_Attacker.m_IsOwner && !m_Target.m_IsOwner) return 1;
    const float own = m_Rules.m_OwnerPower, level = m_Rules.m_LevelPower > 0 ? m_Rules.m_LevelPower : own;
    float factor = 1;
    if (m_Attacker.m_IsOwner && level > 0) factor += m_Rules.m_Attacking * (own - level) / level;
    if (!m_Attacker.m_IsOwner && own > 0) factor += m_Rules.m_Attacked * (level - own) / own;
    return m_Target.m_IsOwner ? std::max(std::min(m_Rules.m_MostOnOwner, factor), m_Rules.m_LeastOnOwner)
                              : std::max(std::min(m_Rules.m_MostOnOthers, factor), m_Rules.m_LeastOnOthers);
}

float DamageFormula::GetReduction() const {
    const CharacterProperty::DamageReduction& reduction = m_Target.m_Property.Damage_Reduction;
    if (m_Kind == DamageType::Body) return reduction.GetBodyDamageReductionRadio();
    return m_Kind == DamageType::MachineGun ? reduction.GetWeaponDamageReductionRadio() : 0;
}

float DamageFormula::GetChargeFactor() const {
    if (m_Blow.m_ChargeCount == 0) return 1;
    const SkillStageRow& row = m_Blow.m_Stage;
    const std::vector<std::string> extras = OtherTool::SplitToString(row.Skill_Charge_Damage2, "|");
    const auto step = static_cast<size_t>(std::max(m_Blow.m_ChargeCount, 0));
    const float extra = step > 0 && step <= extras.size() ? StringUtil::ToFloat(extras[step - 1]) : 0;
    const float each = row.Skill_Charge_Damage + m_Blow.m_Modifiers.GetSkillChargeChange(row).ChargeDamage;
    return extra + each * static_cast<float>(m_Blow.m_ChargeCount) + 1;
}

}  // namespace game
