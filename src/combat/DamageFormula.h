#pragma once

#include "base/Random.h"
#include "buff/SkillModifiers.h"
#include "character/CharacterProperty.h"
#include "combat/Attack.h"

namespace game {

// What one hit of a skill stage does to one target: whether it lands, whether it is critical, and how much it
// takes. It knows two sets of attributes and some rules, and changes nothing.
//     const DamageResult result = DamageFormula(attacker, target, blow, rules).Draw(GameRandom);
class DamageFormula {
public:
    struct Side {
        const CharacterProperty& m_Property;
        int32_t m_FightPower = 0;
        bool m_IsOwner = false;       // the local player's own fighter
        bool m_IsPlayerKind = false;  // CharacterPlayer: two of them are rivals by power
    };
    struct Blow {
        const SkillStageRow& m_Stage;
        const SkillModifiers& m_Modifiers;  // the attacker's
        int32_t m_SkillLevel = 1;
        DamageModulusType m_Modulus = DamageModulusType::NormalType;
        float m_HitRadio = 1;  // the share of the stage's damage
        float m_Extra = 0;     // added at the end
        int32_t m_ChargeCount = 0;
        int32_t m_Targets = 1;      // that the attack has
        float m_Vulnerability = 1;  // the target's
    };
    // Blows with the body and those with weapons have constants of their own.
    struct Rules {
        static Rules Read(const ConfigModel::LevelConfigInfo* level);
        template <class T>
        T Against(T square, T attack, T defence) const {  // what defence leaves; `square`: of the attack
            return square / (attack + m_Defence * std::max<T>(defence, 0));
        }

        float m_Defence = 1;
        float m_BodyHit = 0, m_WeaponHit = 0;
        float m_BodyCrit = 0, m_WeaponCrit = 0;
        float m_LeastRandom = 0.9f, m_MostRandom = 1.1f;

        // How much a difference of power counts, between players and against the level; and its limits.
        float m_Rivals = 0, m_Attacking = 0, m_Attacked = 0;
        float m_LeastOnOthers = 0, m_MostOnOthers = 1;
        float m_LeastOnOwner = 0, m_MostOnOwner = 1;
        float m_OwnerPower = 0, m_LevelPower = 0;
    };

    DamageFormula(const Side& attacker, const Side& target, const Blow& blow, const Rules& rules);
    DamageResult Draw(Random& random) const;

private:
    float Get(AttrType_t type) const { return Read(m_Attacker, type); }
    float GetTargets(AttrType_t type) const { return Read(m_Target, type); }
    static float Read(const Side& side, AttrType_t type) {
        return static_cast<float>(side.m_Property.GetBaseBatAttr(type, true));
    }

    float GetLevelFactor() const;
    float GetBase() const;
    float GetBodyBase() const;
    float GetWeaponBase() const;
    float GetBase(float attack, float defence, float factor, float square) const;
    float GetRivalry() const;
    float GetHitChance() const;
    float GetCritChance() const;
    float GetCritFactor() const;
    float GetPowerFactor() const;
    float GetReduction() const;
    float GetChargeFactor() const;

    const Side& m_Attacker;
    const Side& m_Target;
    const Blow& m_Blow;
    const Rules& m_Rules;
    const int32_t m_Kind;
};

}  // namespace game
