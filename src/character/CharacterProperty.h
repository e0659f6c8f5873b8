#pragma once

#include <map>

#include "base/OrderedMap.h"
#include "character/Enumerations.h"
#include "core/Callback.h"
#include "schema/ConfigModel/Names.h"

// Plain values of a fighter: type, name, what a new one has. Most come from the character's row.
// clang-format off
#define CHARACTER_VALUES(X) \
    /* who it is */ \
    X(int32_t, JobId, 0) X(int64_t, CharacterID, 0) X(int32_t, Level, 0) X(std::string, CharacterName, {}) \
    X(int32_t, PortraitId, 0) X(int32_t, ProfressionId, 0) X(int32_t, RealID, 0) X(std::string, ModelID, {}) \
    X(int32_t, ModelType, 0) /* 1 round, 2 a wall; others have no size */ X(float, ModelWidth, 0) \
    X(int32_t, BeAttack, 0) /* 0: may be chosen as a target */ \
    /* a shield from a buff */ \
    X(bool, HaveShield, false) X(double, CurrentShield, 0) \
    /* armour, which breaks and mends */ \
    X(bool, HaveArmor, false) X(bool, IsArmorBreaking, false) X(float, ArmorRestTime, 0) \
    X(float, ArmorRestNeedTime, 0) X(float, LastArmorRecoverTime, 0) X(double, ArmorRecover, 0) \
    X(float, Shield_DamageReduction, 0) X(float, Shield_WeaponDamageReduction, 0) \
    /* dodging */ \
    X(bool, IsDodgeInvincible, false) X(float, DodgeInvincibleTime, 0) X(float, DodgeSpeed, 0) X(float, DodgeTime, 0) \
    X(float, DodgeCD, 0) X(float, previousDodgeTime, 0) \
    /* what regenerates */ \
    X(float, AmmuRecoverInternal, 0) X(float, MPRecoverInternal, 0) X(float, MPRec, 0) \
    X(float, MPRec_InBeHit, 0) /* for a whole life lost */ \
    X(bool, IsLockHP, false) X(float, LockHPValue, 0) /* the share of its life below which it does not fall */ \
    X(bool, IsImmuneAllDamage, false) \
    /* weapons: for scripts */ \
    X(float, LastUseWeaponTime, 0) X(float, WeaponCD, 0) X(std::vector<int32_t>, BagWeaponInfo, {}) \
    /* moving and size */ \
    X(float, FalldownAttackHigh, 0) X(float, JumpPower, 0) X(float, JumpSpeed, 0) X(float, TurningSpeed, 0) \
    X(float, ChangeSpeed_Buff, 1) \
    X(int32_t, MustStand_Buff, 0) /* how many buffs forbid it to walk */ X(float, High, 0) X(float, HighOffset, 0) X(float, Radius, 0) \
    X(float, Mass_InAir_Max, 0) X(float, Mass_InAir_Recover, 0) \
    /* how it takes hits */ \
    X(float, HitLevelInSkill, 0) X(int32_t, HitLevelInGround, 0) X(int32_t, HitRepelLevelInGround, 0) \
    X(int32_t, HitLevelInAir, 0) X(bool, ImmunityHit_Config, false) X(bool, ImmunityRepel_Config, false) \
    X(bool, ImmunityHit_Buff, false) X(bool, ImmunityAirBorne_Config, false) X(bool, ImmunityAirBorne_Buff, false) \
    X(bool, ImmunityRepel_Buff, false) X(float, FallDownTime, 0) \
    /* each cause has a flag of its own */ \
    X(bool, IsInvincible_PlayAnim, false) X(bool, IsInvincible_CameraEffect, false) X(bool, IsInvincible_AI, false) \
    X(bool, IsInvincible_Config, false) X(bool, IsInvincible_Buff, false) X(bool, IsInvincible_Hide, false) \
    X(bool, IsInvincible_SkillStage, false) X(bool, ImmunityHitDamage_SkillStage, false) \
    X(bool, ImmunityHitDamage_AI, false) X(bool, ImmunityHitDamage_Common, false) \
    X(bool, ImmunityHitDamage_Weapon, false) X(bool, ImmunityHitDamage_Buff, false) \
    /* hits in the air make it heavier */ \
    X(bool, IsAirHitLimit, false) X(float, AirHitDamageInitial, 0) X(int32_t, AirHitCountInitial, 0) \
    X(float, AirHitDamageRaise, 0) X(float, AirHitDamageRaise_Mass, 0) X(int32_t, AirHitCountRaise, 0) \
    X(float, AirHitCountRaise_Mass, 0) \
    /* what it notices */ \
    X(int32_t, AlertType, 1) X(float, AlertDistance, 0) X(float, AlertAngle, 0) X(float, WarningDis, 0)
// clang-format on

namespace game {

class WeaponData;

// One attribute as scripts note it.
struct AttrDetail {
    static const ClassOf<AttrDetail> s_Class;
    AttrType_t AttrType = AttrType_t::Power;
    float AttrValue = 0, AttrPercent = 0;
};

// A fighter's attributes: each has a stored value, changes by buffs and passive skills, and perhaps another
// attribute that raises it by a share. Current values are capped by their maximum.
//     property.SetBatAttrChange(AttrType_t::HPMax, 50, true);    // a buff; the same with -50 takes it back
//     property.GetMaxHP();
// Beside them stand the plain values and flags of the fight.
class CharacterProperty final : public Counted {
public:
    static const ClassOf<CharacterProperty> s_Class;

    // How much less damage it takes, by the cause's number: 1 its AI stage, 2 whole armour.
    struct DamageReduction {
        void BodyDamageReductionChange(int32_t type, float value, bool add) {
            Change(m_Body, type, value, add);
        }
        void WeaponDamageReductionChange(int32_t type, float value, bool add) {
            Change(m_Weapon, type, value, add);
        }
        float GetBodyDamageReductionRadio() const { return Sum(m_Body); }
        float GetWeaponDamageReductionRadio() const { return Sum(m_Weapon); }

    private:
        using Ratios = std::map<int32_t, float>;
        static void Change(Ratios& ratios, int32_t type, float value, bool add);
        static float Sum(const Ratios& ratios);
        Ratios m_Body, m_Weapon;
    };

    explicit CharacterProperty(const Callback<UnitModType>& changed = {});
    ~CharacterProperty() override;

#define CHARACTER_VALUE(type, name, value) type name = value;
    CHARACTER_VALUES(CHARACTER_VALUE)
#undef CHARACTER_VALUE
    const ConfigModel::CharacterInfoInfo* CharacterConfigInfo = nullptr;
    Shared<game::WeaponData> WeaponData;  // the weapon that it has picked up
    DamageReduction Damage_Reduction;

    // With changes by buffs, or as stored.
    double GetBaseBatAttr(AttrType_t type, bool withChanges) const;
    void SetBatAttr(AttrType_t type, double value, bool ignoreMaxValue = false);
    void InitBatAttr(const OrderedMap<int32_t, double>& values);
    void SetBatAttrChange(AttrType_t type, float change, bool isAdd);
    void RemoveBatAttrChange(AttrType_t type) { m_Changes.erase(type); }
    float GetPropChange(AttrType_t type) const;

    double GetMaxHP() const;
    double GetCurHP() const;
    void SetCurHP(double value);
    float GetHPRatio() const { return Ratio(GetCurHP(), GetMaxHP()); }
    double GetMaxMP() const { return GetBaseBatAttr(AttrType_t::MaxMP, true); }
    double GetCurMP() const { return GetBaseBatAttr(AttrType_t::CurrentMP, true); }
    void SetCurMP(double value) { SetBatAttr(AttrType_t::CurrentMP, static_cast<float>(value)); }
    void AddCurMP(double value) { SetBatAttr(AttrType_t::CurrentMP, GetCurMP() + static_cast<float>(value)); }
    float GetMPRatio() const { return Ratio(GetCurMP(), GetMaxMP()); }
    int32_t GetMPPoint() const;
    double GetMaxAmmu() const { return GetBaseBatAttr(AttrType_t::Ammu_Max, true); }
    double GetCurAmmu() const { return GetBaseBatAttr(AttrType_t::Ammu_Current, true); }
    void SetCurAmmu(double value) { SetBatAttr(AttrType_t::Ammu_Current, value); }
    float GetAmmuRatio() const { return Ratio(GetCurAmmu(), GetMaxAmmu()); }
    void SetCurShield(double value) { SetBatAttr(AttrType_t::CurrentShield, value); }
    void SetShieldInRecover(double value) { SetBatAttr(AttrType_t::ShieldInRecover, value); }
    float GetArmorRatio() const;
    void SetMass_InAir(float value) { SetBatAttr(AttrType_t::AirHitMass, value); }
    float GetAirHitMassRadio() const;

    // Speeds, slowed by buffs.
    float GetMoveSpeed() const { return MustStand_Buff > 0 ? 0 : m_MoveSpeed * ChangeSpeed_Buff; }
    float GetBackMoveSpeed() const { return m_BackMoveSpeed * ChangeSpeed_Buff; }
    float GetRunSpeed() const { return m_RunSpeed * ChangeSpeed_Buff; }
    void SetMoveSpeed(float speed) { m_MoveSpeed = speed; }
    void SetBackMoveSpeed(float speed) { m_BackMoveSpeed = speed; }
    void SetRunSpeed(float speed) { m_RunSpeed = speed; }
    float GetMass() const;  // with what hits in the air have added
    void SetMass(float mass) { m_Mass = mass; }

    void SetBeAttack(int32_t beAttack) { BeAttack = beAttack; }
    bool GetBeAttack() const { return BeAttack == 0; }
    bool ImmunityHit_Armor() const { return IsArmorAgainst(1); }
    bool ImmunityAirBorne_Armor() const { return IsArmorAgainst(2); }
    bool ImmunityHit() const { return ImmunityHit_Buff || ImmunityHit_Armor(); }
    bool ImmunityAirBorne() const { return ImmunityAirBorne_Buff || ImmunityAirBorne_Armor(); }
    bool IsInvincible() const;
    bool ImmunityHitDamage() const { return ImmunityHitDamage_AI || ImmunityHitDamage_SkillStage; }

    // What scripts keep of the player before a fight, to make monsters like him.
    void SetOwnPropertyFightBefore();
    double GetCreateMonsterUsePlayerProperty(int32_t attribute) const;

private:
    static float Ratio(double current, double maximum);
    bool IsArmorAgainst(int32_t kind) const;
    double GetLent(AttrType_t type) const;
    void Cap(AttrType_t current, AttrType_t maximum, double capped);
    void SettleShield(AttrType_t type);
    void AddMpInBeHit(double oldValue);
    void TellChange(AttrType_t type) const;

    Callback<UnitModType> m_Changed;
    std::map<AttrType_t, double> m_Values;
    std::map<AttrType_t, float> m_Changes;
    std::map<AttrType_t, double> m_FightBefore;
    float m_MoveSpeed = 0, m_BackMoveSpeed = 0, m_RunSpeed = 0, m_Mass = 1;
};

}  // namespace game
