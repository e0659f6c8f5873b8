#pragma once

#include "common/NamedEnum.h"

// What tables, scripts and servers call the things that concern every fighter.

// clang-format off
#define CAMP_TYPES(X) X(Unknown, 0) X(Player, 1) X(Enemy, 2) X(Neutral, 3) X(Player2, 4) X(Enemy2, 5) X(Neutral2, 6)

#define RELATION_TYPES(X) \
    X(Unknown, 0) X(Friendly, 1) X(Hostile, 2) X(All, 3) X(Neutral, 4) X(Me, 5) X(Other, 6) X(OtherFriend, 7)

#define CHARACTER_DIRECTIONS(X) X(Left, -1) X(None, 0) X(Right, 1) X(Forward, 2) X(Back, 3)

// The lower one wins when there are several.
#define CHARACTER_HIT_STATES(X) \
    X(None, 0) X(HIT_FROZEN, 1) X(HIT_GRASP, 2) X(HIT_Fly, 3) X(HIT_Back, 4) X(HIT_DIZZY, 5) X(HIT_SLEEP, 6) \
    X(HIT_CHARM, 7)

// How the fighters of a scene may turn.
#define SCENE_CHARACTER_FACES(X) X(Free, 0) X(LeftAndRight, 1) X(Right, 2) X(Left, 3)

#define HIT_MATERIALS_TYPES(X) \
    X(None, 0) X(NORMAL, 1) X(HIT, 2) X(BLOCK, 3) X(Invincible, 4) X(ImmunityHardStraight, 5)

#define DAMAGE_MODULUS_TYPES(X) X(NormalType, 0) X(BattleBalanceType, 1)

// Where things hang on a fighter; its model has children of these names.
#define HIT_POINTS(X) \
    X(Point_Top, 0) X(Point_Center, 1) X(Point_Bottom, 2) X(Point_Head, 3) X(Point_Body, 4) X(Point_L_Hand, 5) \
    X(Point_R_Hand, 6) X(Point_L_Foot, 7) X(Point_R_Foot, 8) X(Point_L_Weapon, 9) X(Point_R_Weapon, 10) \
    X(Point_U_Weapon, 11) X(Point_D_Weapon, 12) X(Point_C_Weapon, 13) X(Point_K_Weapon, 14) X(Point_S_Weapon, 15)

// Attributes. A current value's number follows that of its maximum. Servers know those up to AttB_End.
#define ATTR_TYPES(X) \
    X(Power, 1) X(Agile, 2) X(Strength, 3) X(Endurance, 4) X(HPMax, 5) X(CurrentHP, 6) X(MaxMP, 7) X(CurrentMP, 8) \
    X(Ammu_Max, 9) X(Ammu_Current, 10) X(Atk, 11) X(Defence, 12) X(SacredAttack, 13) X(SacredDefense, 14) \
    X(HitRating, 15) X(DodgeRating, 16) X(CritRating, 17) X(CritResisRating, 18) X(CritDam, 19) \
    X(CritBlockDam, 20) X(SkillIncrease, 21) X(SkillReduction, 22) X(CriticalHitRate, 23) X(AntiRiotRate, 24) \
    X(HitRate, 25) X(DodgeRate, 26) X(WeaponAttack, 27) X(WeaponDefense, 28) X(WeaponHit, 29) \
    X(WeaponCriticalHit, 30) X(WeaponExplosion, 31) X(WeaponDamageIncrease, 32) X(WeaponDamageReduction, 33) \
    X(DamBouns, 34) X(DamDrain, 35) X(PVPInjuryReduction, 36) X(Speed, 37) X(ReduceTime, 38) X(HardStraight, 39) \
    X(AttackSpeed, 40) X(LifeRecovery, 41) X(AmmuRec, 42) X(MagicResistance, 43) X(WBreakArmor, 44) \
    X(SBreakArmor, 45) X(AmmuCost, 46) X(AbsDef, 47) X(BloodSuck, 48) X(ReflectDamage, 49) X(CureRecovery, 50) \
    X(W1DmgAdd, 51) X(W2DmgAdd, 52) X(W3DmgAdd, 53) X(W4DmgAdd, 54) X(W5DmgAdd, 55) X(W1DmgDec, 56) \
    X(W2DmgDec, 57) X(W3DmgDec, 58) X(W4DmgDec, 59) X(W5DmgDec, 60) X(SHitRating, 61) X(SCritRating, 62) \
    X(SCritDam, 63) X(PercentageAttack, 64) X(PercentageDefense, 65) X(PercentageLife, 66) \
    X(PercentageAmmuRec, 67) X(PercentageWeaponAttack, 68) X(PercentageSacredAttack, 69) X(SkillRatioAdd, 70) \
    X(AttB_End, 71) X(MaxShield, 72) X(CurrentShield, 73) X(ShieldInRecover, 74) X(AirHitMass, 75)

// What the interface is told of a change.
#define UNIT_MOD_TYPES(X) \
    X(UMT_Null, 0) X(UMT_HP, 1) X(UMT_HPMax, 2) X(UMT_MP, 3) X(UMT_MPMax, 4) X(UMT_Shield, 5) X(Ammu, 6) \
    X(Ammu_Max, 7) X(AirHitMass, 8)
// clang-format on

namespace game {

NAMED_ENUM(CampType, CAMP_TYPES)
NAMED_ENUM(RelationType, RELATION_TYPES)
NAMED_ENUM(CharacterDirection, CHARACTER_DIRECTIONS)
NAMED_ENUM(CharacterHitState, CHARACTER_HIT_STATES)
NAMED_ENUM(SceneCharacterFace, SCENE_CHARACTER_FACES)
NAMED_ENUM(HitMaterialsType, HIT_MATERIALS_TYPES)
NAMED_ENUM(DamageModulusType, DAMAGE_MODULUS_TYPES)
NAMED_ENUM(HitPoint, HIT_POINTS)
NAMED_ENUM(AttrType_t, ATTR_TYPES)
NAMED_ENUM(UnitModType, UNIT_MOD_TYPES)

inline Vec3 VectorOf(CharacterDirection side) { return {static_cast<float>(side), 0, 0}; }

}  // namespace game
