#pragma once

#include <optional>

#include "character/Enumerations.h"
#include "core/Class.h"
#include "schema/ConfigModel/Names.h"

// The records that travel between skills, attacks and their victims. They know nobody.

// clang-format off
#define DAMAGE_RESULT_TYPES(X) \
    X(DT_Null_DAMAGE, 0) X(DT_COMMON_DAMAGE, 1) X(DT_CRIT_DAMAGE, 2) X(DT_BUFF_DAMAGE, 3) X(DT_IMMUNE_DAMAGE, 4) \
    X(DT_UNHIT_DAMAGE, 5) X(DT_HEAL_DAMAGE, 6) X(DT_DAMAGE_ABSORB, 7) X(DT_DIZZY, 8) X(DT_SLIENT, 9) \
    X(DT_FIXEDBODY, 10) X(DT_HITFLY, 11) X(DT_SLEEP, 12) X(DT_DECELERATION, 13) X(DT_KNOCKDOWN, 14) \
    X(DT_Break, 15) X(DT_Parry, 16) X(DT_DeterRence, 17) X(DT_BreakBrock, 18) X(DT_BreakBrockCrtit, 19) \
    X(DT_Back, 20) X(DT_Frozen, 21) X(DT_Ammu, 22) X(DT_MANA, 23)
// clang-format on

namespace game {

class BulletBase;
class Character;
class Skill;

using SkillStageRow = ConfigModel::SkillStageInfoInfo;

NAMED_ENUM(DamageResultType, DAMAGE_RESULT_TYPES)

// The column DAMAGE_TYPE: 1 is the body, 3 a treatment, and all others are weapons.
constexpr bool IsWeaponDamage(int32_t type) { return type == 2 || (type >= 4 && type <= 7); }

struct DamageResult {
    static const ClassOf<DamageResult> s_Class;
    int32_t damage = 0;
    DamageResultType resultType = DamageResultType::DT_Null_DAMAGE;
    const ConfigModel::BuffConfigInfo* buffConfig = nullptr;  // of the buff that deals it; none for skills
};

// What belongs to one cast. It is shared on purpose: a charge counts for later stages and for bullets, too.
class SkillDamageInfo final : public Counted {
public:
    static const ClassOf<SkillDamageInfo> s_Class;
    explicit SkillDamageInfo(Ptr<Skill> skill = nullptr);
    ~SkillDamageInfo() override;

    Shared<Skill> m_Skill;
    int32_t nDamageIndex = 0;  // of the present moment of damage in its stage, from 1
    int32_t ChargeCount = 0;   // steps reached, of
    int32_t MaxChargeCount = 0;
    bool IsMaxChargeCount = false;
    int32_t ChargeSkillStage = 0;  // in which it was charged
    CharacterHitState hitState = CharacterHitState::None;
    float buffDuration = 0;  // of that state
    std::optional<DamageResult> buffDamageResult;
    float SkillChargeProjectile = 0;
    int32_t m_ThrownByShots = 0;  // further ones
    CharacterDirection ForceSetDir = CharacterDirection::None;
    int32_t MoveAngle = 0;  // degrees by which the stage's own motion is turned
};

// One attack and whom it meets. It is made anew each time; who keeps it copies it.
struct AttackInfo {
    static const ClassOf<AttackInfo> s_Class;
    Ref<Character> Attacker;
    Ref<BulletBase> AttackBullet;
    std::vector<Ref<Character>> Targets;
    Ref<game::Skill> Skill;
    const SkillStageRow* SkillStage = nullptr;  // none for damage by a buff
    float HitRadio = 1;                         // the share of the stage's damage
    int32_t LightingHitIndex = 0;               // place in a lightning's chain, from 2; 0 outside of one
    Shared<game::SkillDamageInfo> SkillDamageInfo;
};

struct BeHitInfo {
    static const ClassOf<BeHitInfo> s_Class;
    Ref<Character> Target;
    game::AttackInfo AttackInfo;
};

// What a picked-up weapon loses by one use.
struct GunCost {
    static const ClassOf<GunCost> s_Class;
    Ref<game::Skill> Skill;
    int32_t CostCount = 0;
};

struct SkillOverInfo {
    static const ClassOf<SkillOverInfo> s_Class;
    Ref<Character> owner;
    int32_t skillType = 0;
};

}  // namespace game
