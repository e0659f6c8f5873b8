/*
 * Keeps a fighter's attributes as stored values in m_Values with the changes by buffs beside them
 * in m_Changes, and joins the two when an attribute is read. Writing goes the other way:
 * SetBatAttr takes the lent part out of the value it is given, stores the rest, and then caps it,
 * settles the shield or grants power. A change by a buff passes through SetBatAttrChange, which
 * moves a current value along with its maximum by calling SetBatAttr. Both end in a notice to the
 * callback. The table at the end opens the class to scripts.
 */
#include "character/CharacterProperty.h"

#include <algorithm>
#include <cmath>

#include "combat/weapons/Weapon.h"
#include "common/GlobalCacheValueManager.h"
#include "common/OtherTool.h"
#include "config/LuaTables.h"
#include "core/PlainMembers.h"
#include "schema/ConfigModel/CharacterInfoInfo.h"

namespace game {
namespace {

using Attr = AttrType_t;

// Relies on AttrType_t placing the current value right after its maximum for the three maxima that
// IsMaximum knows. An enumerator put between such a pair would make SetBatAttrChange write to the
// wrong attribute.
Attr CurrentOf(Attr maximum) { return static_cast<Attr>(static_cast<int32_t>(maximum) + 1); }
bool IsMaximum(Attr type) { return type == Attr::HPMax || type == Attr::MaxMP || type == Attr::Ammu_Max; }

UnitModType ChangeOf(Attr type) {
    switch (type) {
        case Attr::HPMax: return UnitModType::UMT_HPMax;
        case Attr::CurrentHP: return UnitModType::UMT_HP;
        case Attr::MaxMP: return UnitModType::UMT_MPMax;
        case Attr::CurrentMP: return UnitModType::UMT_MP;
        case Attr::Ammu_Max: return UnitModType::Ammu_Max;
        case Attr::Ammu_Current: return UnitModType::Ammu;
        case Attr::CurrentShield:
        case Attr::ShieldInRecover: return UnitModType::UMT_Shield;
        case Attr::AirHitMass: return UnitModType::AirHitMass;
        // TellChange stays silent on UMT_Null, so an attribute without a case here, such as
        // MaxShield, changes without a notice.
        default: return UnitModType::UMT_Null;
    }
}

// Some professions draw more from an attribute than others.
int32_t FactorOf(const PropertyTransformInfo& row, int32_t job) {
    switch (job) {
        case 1: return row.ProfessionId1;
        case 2: return row.ProfessionId2;
        case 3: return row.ProfessionId3;
        case 4: return row.ProfessionId4;
        default: return 0;
    }
}

}  // namespace

// The cause is the key: giving the same cause twice replaces its share and does not stack, and one
// removal is enough. Removing a cause that is not there does nothing.
void CharacterProperty::DamageReduction::Change(Ratios& ratios, int32_t type, float value, bool add) {
    if (add) ratios[type] = value;
    else ratios.erase(type);
}

float CharacterProperty::DamageReduction::Sum(const Ratios& ratios) {
    float sum = 0;
    for (const auto& [type, value] : ratios) sum += value;
    return Clamp(sum, 0, 1);
}

CharacterProperty::CharacterProperty(const Callback<UnitModType>& changed)
    : Counted(&s_Class), m_Changed(changed) {}
CharacterProperty::~CharacterProperty() = default;

double CharacterProperty::GetBaseBatAttr(Attr type, bool withChanges) const {
    const auto stored = m_Values.find(type);
    // An attribute that was never stored reads as 0 even if a change is noted for it, which is why
    // SetBatAttrChange also stores a 0 for its type.
    if (stored == m_Values.end()) return 0;
    double value = stored->second;
    const auto& table = DataConfigPropertyConfigInfoList::Singleton();
    const auto id = static_cast<int32_t>(type);
    if (withChanges) {
        // The partner holds the share, and its own changes count too. With 200 stored, a change of
        // 50 and a partner at 0.1 the result is 50 + 200 * 1.1 = 270: the share raises the stored
        // value but not the change.
        const auto partner = static_cast<Attr>(table.GetPropertyPercentage(id));
        float share = 0;
        if (const auto found = m_Values.find(partner); found != m_Values.end())
            share = static_cast<float>(found->second) + GetPropChange(partner);
        value = GetPropChange(type) + value * (1 + share);
    }
    const PropertyConfigInfo* row = table.GetInfoById(id);
    if (row && row->IsMinus == 0) value = std::max(value, 0.0);
    // Float changes that are added and taken back can leave a tiny rest, and callers compare with
    // 0, so such a rest counts as nothing.
    return std::abs(value) <= 0.00001f ? 0 : value;
}

float CharacterProperty::GetPropChange(Attr type) const {
    const auto found = m_Changes.find(type);
    return found == m_Changes.end() ? 0 : found->second;
}

void CharacterProperty::SetBatAttr(Attr type, double value, bool ignoreMaxValue) {
    // The value given is what GetBaseBatAttr is to show afterwards. Without a share, 30 lent and a
    // value of 120 store 90. If a buff takes 30 from a stored 100, 70 is shown, and setting 50
    // stores 100 + 50 - 70 = 80, which shows 50 again.
    const double old = m_Values[type], lent = GetLent(type);
    // What a buff takes may be more than there is: only that comes back.
    m_Values[type] = lent < 0 ? std::max(old + value - GetBaseBatAttr(type, true), 0.0) : value - lent;
    switch (type) {
        case Attr::CurrentHP:
            if (!ignoreMaxValue && m_Values.count(Attr::HPMax)) {
                // The cap comes first because AddMpInBeHit compares with what is stored by then.
                // If the maximum drops to 100 under a stored life of 130, both sides become 100
                // and the loss is 0.
                Cap(type, Attr::HPMax, GetMaxHP());
                AddMpInBeHit(std::min(old, GetMaxHP()));  // a maximum that falls is no blow
            }
            break;
        case Attr::CurrentMP: Cap(type, Attr::MaxMP, GetMaxMP()); break;
        case Attr::Ammu_Current: Cap(type, Attr::Ammu_Max, GetMaxAmmu()); break;
        case Attr::CurrentShield:
        case Attr::ShieldInRecover: SettleShield(type); break;
        default: break;
    }
    TellChange(type);
}

// What buffs add to the life itself, or its like, is not stored with it: each blow would bring it back.
double CharacterProperty::GetLent(Attr type) const {
    // For a maximum the answer is 0, so SetBatAttr stores it as given and its changes come on top
    // when it is read.
    const bool isRest = type == Attr::CurrentHP || type == Attr::CurrentMP || type == Attr::Ammu_Current ||
                        type == Attr::CurrentShield || type == Attr::AirHitMass;
    return isRest && !IsOnline() ? GetPropChange(type) : 0;
}

void CharacterProperty::Cap(Attr current, Attr maximum, double capped) {
    // No entry for the maximum means that no limit is known yet, not a limit of 0.
    if (!m_Values.count(maximum)) return;
    // The stored part is what gets capped, so lent life can stand above the maximum: 100 stored
    // with 30 lent shows 130 of 100.
    double& value = m_Values[current];
    if (value > capped) value = capped;
    else if (capped < 0) value = 0;
}

// Works on the armour's attributes; the plain field CurrentShield, which belongs to a buff's
// shield, is another value and is not touched.
void CharacterProperty::SettleShield(Attr type) {
    const double lent = GetLent(type);
    double& value = m_Values[type];
    // With 30 lent the stored part may fall to -30, where the shown shield is 0. The bounds stay
    // on either side of zero because std::clamp needs a lower one that does not exceed the upper.
    value = std::clamp(value, std::min(-lent, 0.0), std::max(m_Values[Attr::MaxShield], 0.0));
    if (m_Values[Attr::CurrentShield] + GetLent(Attr::CurrentShield) <= 0) {
        IsArmorBreaking = true;
        Damage_Reduction.BodyDamageReductionChange(2, 0, false);
        Damage_Reduction.WeaponDamageReductionChange(2, 0, false);
    }
    // This method raises IsArmorBreaking but does not lower it. After a break the reductions
    // return once the flag has been cleared elsewhere and a shield value is set again.
    if (!HaveArmor || IsArmorBreaking) return;
    Damage_Reduction.BodyDamageReductionChange(2, Shield_DamageReduction, true);
    Damage_Reduction.WeaponDamageReductionChange(2, Shield_WeaponDamageReduction, true);
}

// Entries are set in the order of the map. The flag lifts the cap on life alone, so MaxShield has
// to come before CurrentShield: with no maximum stored the shield would be clamped to 0 and the
// armour marked as breaking.
void CharacterProperty::InitBatAttr(const OrderedMap<int32_t, double>& values) {
    for (const auto& [type, value] : values) SetBatAttr(static_cast<Attr>(type), value, true);
}

// Who loses life gains power for it.
void CharacterProperty::AddMpInBeHit(double oldValue) {
    if (IsOnline() || MPRec_InBeHit <= 0) return;
    // The loss is measured against the stored maximum, without buffs: 100 lost of 1000 with
    // MPRec_InBeHit at 50 adds 5. Healing makes the loss negative and adds nothing.
    const double loss = oldValue - m_Values[Attr::CurrentHP], whole = m_Values[Attr::HPMax];
    if (loss > 0 && whole > 0) AddCurMP(loss / whole * MPRec_InBeHit);
}

void CharacterProperty::SetBatAttrChange(Attr type, float change, bool isAdd) {
    const auto id = static_cast<int32_t>(type);
    // What a change feeds into other attributes goes straight into their stored values.
    // RemoveBatAttrChange erases the noted change and leaves that part standing; the same change
    // with the opposite sign takes it back, as long as JobId is the same.
    const auto& rows = DataConfigPropertyTransformInfoList::Singleton().GetAllInfo();
    // The scripts close this table with a row that does not count.
    for (size_t i = 0; i + 1 < rows.size(); ++i)
        if (rows[i]->FirstID == id)
            m_Values[static_cast<Attr>(rows[i]->SecondID)] +=
                static_cast<float>(FactorOf(*rows[i], JobId)) * change;

    // With -1 the type stands for itself; otherwise the related attribute is the one that may
    // move, and its current value has to follow.
    const int32_t relation = DataConfigPropertyConfigInfoList::Singleton().GetPropertyRelationId(id);
    const Attr maximum = relation == -1 ? type : static_cast<Attr>(relation);
    const bool movesMaximum = IsMaximum(maximum);
    // Both are read before m_Changes is touched, since the growth and the end of lent life are
    // found by comparing with them.
    const double before = movesMaximum ? GetBaseBatAttr(maximum, true) : 0, life = GetCurHP();
    // Stored life can be below zero while life is lent: -20 stored with 30 lent shows 10. When the
    // 30 end nothing would be left, so life is set to 1. A total below zero is life taken by
    // buffs, and that may kill.
    m_Changes[type] = isAdd ? GetPropChange(type) + change : change;
    m_Values.try_emplace(type, 0);
    // Lent life that ends kills nobody.
    if (type == Attr::CurrentHP && m_Changes[type] >= 0 && life > 0 && GetCurHP() <= 0) SetCurHP(1);
    // With 40 of 100 and a change of 50 life becomes 90 of 150; after -50 it stays at 90 of 100.
    if (movesMaximum) {
        // A maximum that grows brings as much along; one that falls only caps. The dead get no life, and
        // online the server tells what has come.
        const double grown = GetBaseBatAttr(maximum, true) - before;
        const Attr current = CurrentOf(maximum);
        const double now = GetBaseBatAttr(current, true);
        // The test of before lets a fighter whose maximum was 0 so far receive its first life,
        // although it reads as dead.
        const bool brings = maximum != Attr::HPMax || ((now > 0 || before <= 0) && !IsOnline());
        SetBatAttr(current, now + (brings ? std::max(grown, 0.0) : 0));
    }
    TellChange(type);
}

void CharacterProperty::TellChange(Attr type) const {
    if (const UnitModType kind = ChangeOf(type); kind != UnitModType::UMT_Null) m_Changed(kind);
}

// Online the server's values stand alone.
double CharacterProperty::GetMaxHP() const { return GetBaseBatAttr(Attr::HPMax, !IsOnline()); }
double CharacterProperty::GetCurHP() const { return GetBaseBatAttr(Attr::CurrentHP, !IsOnline()); }

void CharacterProperty::SetCurHP(double value) {
    // With a maximum of 1000 and LockHPValue at 0.3 the limit is 300. From 500 a blow down to 100
    // stops at 300, from 200 a blow down to 150 leaves 200, and a heal from 200 to 250 goes up to
    // 300.
    const double least = GetMaxHP() * LockHPValue, now = GetCurHP();
    // Blows heal nobody who is below the lock already, nor do those that take nothing.
    if (IsLockHP && value < least)
        return SetBatAttr(Attr::CurrentHP, value <= now ? std::min(least, now) : least);
    // If a buff takes 30 from a stored 100, 70 is shown. Setting -30 then stores 100 - 30 - 70 =
    // 0, where a plain 0 would keep 30 for the buff's end.
    if (value <= 0) value += std::min(GetLent(Attr::CurrentHP), 0.0);  // nothing comes back to the dead
    SetBatAttr(Attr::CurrentHP, static_cast<float>(value));
}

float CharacterProperty::Ratio(double current, double maximum) {
    return maximum == 0 ? 0 : current == maximum ? 1 : static_cast<float>(current / maximum);
}

int32_t CharacterProperty::GetMPPoint() const {
    const auto each = static_cast<float>(GlobalCacheValueManager::MPValue);
    // With 100 for each point a power of 250 makes 2 points.
    return each == 0 ? 0 : Truncate(static_cast<float>(GetCurMP()) / each);
}

float CharacterProperty::GetArmorRatio() const {
    return Ratio(GetBaseBatAttr(Attr::CurrentShield, true), GetBaseBatAttr(Attr::MaxShield, true));
}

float CharacterProperty::GetAirHitMassRadio() const {
    return Mass_InAir_Max == 0 ? 0
                               : static_cast<float>(GetBaseBatAttr(Attr::AirHitMass, true)) / Mass_InAir_Max;
}

float CharacterProperty::GetMass() const {
    // SetMass replaces m_Mass alone, so writing back what was read here would count the mass
    // gained in the air twice.
    return m_Mass + static_cast<float>(GetBaseBatAttr(Attr::AirHitMass, true));
}

bool CharacterProperty::IsArmorAgainst(int32_t kind) const {
    if (!HaveArmor || IsArmorBreaking || !CharacterConfigInfo) return false;
    // A text of 1&2 covers both kinds that are asked for: 1 by ImmunityHit_Armor, 2 by
    // ImmunityAirBorne_Armor. It is split anew on each call, after the cheap tests.
    const std::vector<int32_t> kinds = OtherTool::SplitToInt(CharacterConfigInfo->ARMOR_TYPE, "&");
    return std::ranges::count(kinds, kind) > 0;
}

bool CharacterProperty::IsInvincible() const {
    // One flag is enough, so the end of one cause leaves the others in force. IsDodgeInvincible is
    // not counted here.
    return IsInvincible_AI || IsInvincible_CameraEffect || IsInvincible_Config || IsInvincible_Buff ||
           IsInvincible_Hide || IsInvincible_PlayAnim || IsInvincible_SkillStage;
}

void CharacterProperty::SetOwnPropertyFightBefore() {
    // The copy holds the values as buffs make them at this moment; later changes do not reach it.
    m_FightBefore.clear();
    for (const auto& [type, value] : m_Values) m_FightBefore[type] = GetBaseBatAttr(type, true);
}

double CharacterProperty::GetCreateMonsterUsePlayerProperty(int32_t attribute) const {
    const auto found = m_FightBefore.find(static_cast<Attr>(attribute));
    return found == m_FightBefore.end() ? 0 : found->second;
}

static Shared<CharacterProperty> MakeProperty() { return new CharacterProperty; }
static Shared<CharacterProperty> MakePropertyFor(const ScriptRef& changed) {
    return new CharacterProperty(On(changed));
}
static AttrDetail MakeDetail(AttrType_t type, float value, float percent) { return {type, value, percent}; }

const ClassOf<AttrDetail> AttrDetail::s_Class{
    "AttrDetail",
    Function("AttrDetail", &MakeDetail),
    Field("AttrType", &AttrDetail::AttrType),
    Field("AttrValue", &AttrDetail::AttrValue),
    Field("AttrPercent", &AttrDetail::AttrPercent),
};

// Turns the list in the header into one Field for each value. The comma is part of the macro, so
// the table sets none after the list, and a value added there reaches scripts without a change
// here.
#define CHARACTER_VALUE(type, name, value) Field(#name, &CharacterProperty::name),
// Damage_Reduction is handed out as a copy, so changing that copy leaves the fighter as it was.
// BaseBatAttr is m_Values itself: what is written there passes by the caps and notices of
// SetBatAttr.
const ClassOf<CharacterProperty> CharacterProperty::s_Class{
    "CharacterProperty",
    Function("CharacterProperty", &MakeProperty),
    Function("CharacterProperty", &MakePropertyFor),
    CallbackField("PropertyChange", &CharacterProperty::m_Changed),
    CHARACTER_VALUES(CHARACTER_VALUE)  //
    Field("CharacterConfigInfo", &CharacterProperty::CharacterConfigInfo),
    Field("BaseBatAttr", &CharacterProperty::m_Values),
    Property(
        "Mass_InAir",
        +[](CharacterProperty& self) { return self.GetBaseBatAttr(AttrType_t::AirHitMass, true); },
        +[](CharacterProperty& self, float mass) { self.SetMass_InAir(mass); }),
    Property(
        "Damage_Reduction", +[](const CharacterProperty& self) { return self.Damage_Reduction; }),
    Field("WeaponData", &CharacterProperty::WeaponData),
    Property("MoveSpeed", &CharacterProperty::GetMoveSpeed, &CharacterProperty::SetMoveSpeed),
    Property("BackMoveSpeed", &CharacterProperty::GetBackMoveSpeed, &CharacterProperty::SetBackMoveSpeed),
    Property("RunSpeed", &CharacterProperty::GetRunSpeed, &CharacterProperty::SetRunSpeed),
    Property("Mass", &CharacterProperty::GetMass, &CharacterProperty::SetMass),
    Property("ImmunityHit_Armor", &CharacterProperty::ImmunityHit_Armor),
    Property("ImmunityAirBorne_Armor", &CharacterProperty::ImmunityAirBorne_Armor),
    Property("ImmunityHit", &CharacterProperty::ImmunityHit),
    Property("ImmunityAirBorne", &CharacterProperty::ImmunityAirBorne),
    Property("IsInvincible", &CharacterProperty::IsInvincible),
    Property("ImmunityHitDamage", &CharacterProperty::ImmunityHitDamage),
    Method("GetBaseBatAttr", &CharacterProperty::GetBaseBatAttr),
    Method("SetBatAttr", &CharacterProperty::SetBatAttr),
    Method(
        "InitBatAttr",
        +[](CharacterProperty& self, std::optional<OrderedMap<int32_t, double>> values) {
            if (values) self.InitBatAttr(*values);
        }),
    Method("SetBatAttrChange", &CharacterProperty::SetBatAttrChange),
    Method("RemoveBatAttrChange", &CharacterProperty::RemoveBatAttrChange),
    Method("GetPropChange", &CharacterProperty::GetPropChange),
    Method("GetMaxHP", &CharacterProperty::GetMaxHP),
    Method("GetCurHP", &CharacterProperty::GetCurHP),
    Method("SetCurHP", &CharacterProperty::SetCurHP),
    Method("GetHPRatio", &CharacterProperty::GetHPRatio),
    Method("GetMaxMP", &CharacterProperty::GetMaxMP),
    Method("GetCurMP", &CharacterProperty::GetCurMP),
    Method("SetCurMP", &CharacterProperty::SetCurMP),
    Method("AddCurMP", &CharacterProperty::AddCurMP),
    Method("GetMPRatio", &CharacterProperty::GetMPRatio),
    Method("GetMPPoint", &CharacterProperty::GetMPPoint),
    Method("GetMaxAmmu", &CharacterProperty::GetMaxAmmu),
    Method("GetCurAmmu", &CharacterProperty::GetCurAmmu),
    Method("SetCurAmmu", &CharacterProperty::SetCurAmmu),
    Method("GetAmmuRatio", &CharacterProperty::GetAmmuRatio),
    Method("SetCurShield", &CharacterProperty::SetCurShield),
    Method("SetShieldInRecover", &CharacterProperty::SetShieldInRecover),
    Method("GetArmorRatio", &CharacterProperty::GetArmorRatio),
    Method("GetAirHitMassRadio", &CharacterProperty::GetAirHitMassRadio),
    Method("SetBeAttack", &CharacterProperty::SetBeAttack),
    Method("GetBeAttack", &CharacterProperty::GetBeAttack),
    Method("SetOwnPropertyFightBefore", &CharacterProperty::SetOwnPropertyFightBefore),
    Method("GetCreateMonsterUsePlayerProperty", &CharacterProperty::GetCreateMonsterUsePlayerProperty),
};
#undef CHARACTER_VALUE

}  // namespace game
