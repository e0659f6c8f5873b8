#pragma once

#include <optional>

#include "buff/SkillModifiers.h"
#include "combat/Attack.h"
#include "framework/Module.h"

namespace game {

class CharacterProperty;

// Turns attacks into what they do. Whoever strikes raises EVENT_FIGHT_CHARACTER_ATTACK; for each target this
// gives the stage's buffs, reckons the damage, takes it from shield and life, and shows the number. Buffs
// hear the event first. Online only the server decides; see IsOnline().
class BattleManager final : public Module {
public:
    static const ClassOf<BattleManager, Module> s_Class;

    void Init();  // hears attacks; again after the bus was emptied

    DamageResult BattleDamage(Character& attacker, Character& target, const Skill& skill,
                              const SkillStageRow& stage, float hitRadio, const SkillDamageInfo& cast,
                              float hitExValue, int32_t hitCount);
    // `damageType` as in the stage's column DAMAGE_TYPE.
    static bool IsImmune(const CharacterProperty& property, DamageResultType type, int32_t damageType);
    // Takes life, unless the target is immune to damage of that type. The stage is none for damage by a buff.
    void SetCharacterHP(DamageResultType type, float damage, Character& attacker, Character& target,
                        const SkillStageRow* stage);
    void ShowDamageHUD(Character& target, int32_t damageType, DamageResultType type, int32_t damage,
                       const ConfigModel::BuffConfigInfo* buff, bool isShieldAbsorb);
    // The buffs that a stage gives to who strikes.
    void ProgressBuff(const SkillStageRow& stage, Character& attacker, const Value& param = {});
    // Draws what a shot throws where it hits: "0.5&3001|1&3002".
    void IsCanCreateNewProjectilt(std::string_view hitProjectile, int32_t bullet);

private:
    using Buffs = std::vector<TriggerBuffsInfo>;

    void OnStart() override { Init(); }
    void OnHandleCharacterAttack(const AttackInfo& sent);
    void ZoomCamera(const AttackInfo& attack) const;
    static void AddBuffs(const Buffs& buffs, const AttackInfo& attack, Character& target);
    bool HitTarget(const AttackInfo& attack, Character& target);  // whether it has done damage
    DamageResult HitProcess(const AttackInfo& attack, Character& target);
    DamageResult FindDamage(const AttackInfo& attack, Character& target);
    void Land(const AttackInfo& attack, Character& target, const DamageResult& result, float damage);
    void SuckBlood(Character& attacker, int32_t damageType, const DamageResult& result);

    std::optional<std::pair<float, float>> m_DamageRandomValue;  // read once
};

}  // namespace game
