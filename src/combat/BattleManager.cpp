/*
 * Carries an attack from its event to its results. The handler draws buffs and scales the strength
 * for the whole attack, then takes the targets in turn: buffs go on first, then the damage is
 * found, shield and life are lowered, and last the dead are judged. Events, buffs and passive
 * skills run in the midst of this and can leave a Ref empty, so attacker and target are tested
 * again after such calls. Online the handler ends after the camera zoom and a bullet's follow-up
 * shots.
 */
#include "combat/BattleManager.h"

#include "ai/Camps.h"
#include "base/Random.h"
#include "buff/PassiveSkillManager.h"
#include "character/Character.h"
#include "character/CharacterManager.h"
#include "character/kinds/Kinds.h"
#include "combat/DamageFormula.h"
#include "combat/SkillController.h"
#include "combat/bullets/BulletBase.h"
#include "combat/weapons/Weapon.h"
#include "common/Constant.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/GlobalCacheValueManager.h"
#include "common/OtherTool.h"
#include "common/StringUtil.h"
#include "config/tables/BuffTables.h"
#include "effect/sound/SoundExtension.h"
#include "hud/ShowHUDInfo.h"
#include "scene/CameraComponent.h"
#include "scene/LevelState.h"
#include "schema/ConfigModel/ProjectileInfoInfo.h"

namespace game {
namespace {

using Result = DamageResultType;
namespace DamageType = Constant::DamageType;

// Who gets a buff: the column Target of its row.
enum BuffTarget { kFriends = 1, kAttacker, kMaster, kRivals, kEverybody, kOtherFriends };

// The results that count as a blow: they wear down a shield, make the target react and add to the
// score. Damage by a buff is not among them; HitProcess and SetCharacterHP treat it as a case of
// its own.
bool IsLanded(Result type) {
    return type == Result::DT_COMMON_DAMAGE || type == Result::DT_CRIT_DAMAGE || type == Result::DT_Break ||
           type == Result::DT_Parry;
}

// What it has to do to take his last life.
double GetLifeAndShield(const CharacterProperty& property) {
    // The flag decides, not the amount: a CurrentShield without HaveShield adds nothing.
    return property.GetCurHP() + (property.HaveShield ? property.CurrentShield : 0);
}

// The draw lies between 0 and 1, so a probability of 1 always succeeds.
bool Draws(float probability) { return GameRandom.Float(0, 1) <= probability; }

// What a stage gives, with what the attacker's passive skills change and add.
std::vector<TriggerBuffsInfo> ListStageBuffs(const SkillStageRow& stage, const Character& attacker) {
    // Changes that name a buff of the stage replace its trigger and probability; the others become
    // buffs themselves. With BUFF_ID "11|12" and changes for 12 and 20, the list is 11 as in the
    // row, 12 as changed, then 20.
    std::vector<TriggerBuffsInfo> more = attacker.GetModifiers().GetSkillStageBuffChange(stage);
    std::vector<TriggerBuffsInfo> buffs;
    const std::vector<std::string> chances = OtherTool::SplitToString(stage.Buff_Prob, "|");
    for (const int32_t id : OtherTool::SplitToInt(stage.BUFF_ID, "|")) {
        // Ids and chances are paired by their place. Each id read adds one buff, so the size of
        // the list is the place of the present id. When Buff_Prob is the shorter list, the later
        // ids get an empty text.
        TriggerBuffsInfo buff(id,
                              buffs.size() < chances.size() ? std::string_view(chances[buffs.size()]) : "");
        // The loop does not stop at the first match, so of several changes for one id the last
        // wins. Should the stage name that id twice, only its first buff is changed, as the
        // changes are then used.
        for (TriggerBuffsInfo& change : more) {
            if (change.Used || change.buffId != id) continue;
            buff.triggerType = change.triggerType;
            buff.m_prob = change.m_prob;
            change.Used = true;
        }
        buffs.push_back(buff);
    }
    // Must come before the filter below, so that the added buffs get their target and are checked
    // against the table as well.
    std::ranges::copy_if(more, std::back_inserter(buffs), std::logical_not(), &TriggerBuffsInfo::Used);
    // Filters and completes in one pass: a buff without a row is dropped, and one that stays
    // learns whom it is for. IsMeant and ProgressBuff rely on that target.
    std::erase_if(buffs, [](TriggerBuffsInfo& buff) {
        const auto* row = DataConfigBuffConfigInfoList::Singleton().GetInfoById(buff.buffId);
        if (row) buff.m_BuffTarget = row->Target;
        return !row;
    });
    return buffs;
}

// Asked for each target of an attack, so a buff reaches only characters that the attack has hit,
// even when it is meant for friends or for a master.
bool IsMeant(const TriggerBuffsInfo& buff, Character& attacker, Character& target) {
    const CharacterData &one = *attacker.GetCharacterData(), &other = *target.GetCharacterData();
    switch (buff.m_BuffTarget) {
        case kFriends: return AIUtility::CheckCamp(one, other, RelationType::Friendly);
        // Here the attacker is the pet, and the buff goes to the target whose pet it is.
        case kMaster: return target.GetPet() == &attacker;
        case kRivals: return AIUtility::CheckCamp(one, other, RelationType::Hostile);
        case kEverybody: return true;
        // The same data object means the attacker himself, who is left out here but not under
        // kFriends.
        case kOtherFriends: return &one != &other && AIUtility::CheckCamp(one, other, RelationType::Friendly);
        default: return false;  // the attacker has got his own before
    }
}

// `character` is the one whose passive skills hear of it, which may be the attacker or the target.
// One without skills is passed over.
void Trigger(Character& character, PassiveSkillTriggerType trigger, const AttackInfo& attack,
             Character& target) {
    if (const Ptr<SkillController> skills = character.GetSkills())
        skills->GetPassiveSkillManager()->TriggerPassiveSkill(trigger, attack.SkillDamageInfo.Get(), &target,
                                                              attack);
}

// Offline one does not see what friends do, unless the player has summoned them.
bool IsNumberShown(Character& attacker) {
    if (IsOnline() || attacker.BelongsToPlayer()) return true;
    const Ptr<CharacterData> player = GameEntry::Character->GetMainPlayerData();
    // Without a main player the relation is asked for the camp Unknown.
    const CampType camp = player ? player->CampType : CampType::Unknown;
    if (AIUtility::GetRelation(camp, attacker.GetCharacterData()->CampType) != RelationType::Friendly)
        return true;
    const auto summoned = attacker.GetCharacterData().As<CharacterSummonerData>();
    return summoned && summoned->m_Owner && summoned->m_Owner->BelongsToPlayer();
}

}  // namespace

// The methods that can be reached by name. The steps between the event and the damage, such as
// HitTarget and Land, are not listed, since they count on the handler having prepared the attack.
const ClassOf<BattleManager, Module> BattleManager::s_Class{
    "BattleManager",
    Function(
        "Singleton", +[] { return GameEntry::Battle; }),
    Method("Init", &BattleManager::Init),
    Method("BattleDamage", &BattleManager::BattleDamage),
    Method("SetCharacterHP", &BattleManager::SetCharacterHP),
    Method("ShowDamageHUD", &BattleManager::ShowDamageHUD),
    Method("ProgressBuff", &BattleManager::ProgressBuff),
    Method("IsCanCreateNewProjectilt", &BattleManager::IsCanCreateNewProjectilt),
};

void BattleManager::Init() {
    const auto handler = On(&BattleManager::OnHandleCharacterAttack, this);
    BGEvent.UnRegistListen(EVENT_FIGHT_CHARACTER_ATTACK, handler);  // once, however often it is called
    BGEvent.RegistListen(EVENT_FIGHT_CHARACTER_ATTACK, handler);
}

void BattleManager::OnHandleCharacterAttack(const AttackInfo& sent) {
    AttackInfo attack = sent;  // what follows may strike again
    const Ref<Character> attacker = attack.Attacker;
    const Shared<BulletData> bullet = attack.AttackBullet ? attack.AttackBullet->GetBulletData() : nullptr;
    // An area throws its next shots once for the whole attack; another bullet does so for each
    // target it has hurt.
    const bool isArea = bullet && bullet->IsArea();
    const auto throwNext = [&] {
        IsCanCreateNewProjectilt(bullet->ProjectileInfo->HIT_PROJECTILE, bullet->EntityId);
    };
    ZoomCamera(attack);
    // Stands before the test of the attacker, so online a bullet throws its next shots even when
    // its shooter is gone. No target is hurt here in that case, so it throws once for the event.
    if (IsOnline()) {
        if (bullet && !isArea) throwNext();
        return;
    }
    if (!attacker) return;

    // Some buffs are drawn once for the whole attack.
    Buffs buffs = attack.SkillStage ? ListStageBuffs(*attack.SkillStage, *attacker) : Buffs();
    // Buffs of trigger type 0 are drawn here, the others in AddBuffs for each target. With a
    // probability of 0.5 and three targets, type 0 is kept for all three or for none, while
    // another type is drawn three times.
    std::erase_if(buffs,
                  [](const TriggerBuffsInfo& buff) { return buff.triggerType == 0 && !Draws(buff.m_prob); });
    if (bullet) {
        // HitCount holds the hits before this one, so the first loses nothing. With ATTACK_BASE 1
        // and ATTACK_BASE_DOWN 0.25 the third hit has a HitCount of 2 and keeps 0.5 of its
        // strength. From the fifth on the factor is 0, and HitTarget then does no damage.
        const float lost = bullet->ProjectileInfo->ATTACK_BASE_DOWN * static_cast<float>(bullet->HitCount);
        attack.HitRadio *= (1 - std::min(1.0f, lost)) * bullet->ProjectileInfo->ATTACK_BASE;
    } else if (attack.HitRadio <= 0) {
        // Without a bullet, a strength that was not set counts as full; left at 0, HitTarget would
        // refuse the blow.
        attack.HitRadio = 1;
    }

    // One sound for the attack, taken from the first target, and played before the loop, in which
    // that target may vanish.
    if (attack.SkillStage && !attack.Targets.empty() && attack.Targets[0])
        SoundExtension::PlayBeHitSound(*attack.Targets[0], *attack.SkillStage);

    bool hasHurt = false;
    for (const Ref<Character>& target : attack.Targets) {
        if (!target) continue;
        // Goes out before buffs and damage. A listener may do away with the target, hence the new
        // test on the next line.
        BGEvent.SendEvent(EVENT_BEHIT_INFO_CHANGE, {target, attack});
        if (target) AddBuffs(buffs, attack, *target);
        if (!target || !HitTarget(attack, *target)) continue;
        hasHurt = true;
        if (bullet && !isArea) throwNext();
    }
    // After the loop, so that an area which has hurt three targets still throws only once.
    if (isArea && hasHurt) throwNext();
    // Counts attacks, not targets, and also those that hurt nobody. It has to wait until the end,
    // as the strength above was reckoned from the count before this hit.
    if (bullet) ++bullet->HitCount;
    // Tells of the first target whether or not he was hurt, as long as he is still there.
    if (!attack.Targets.empty() && attacker && attacker->BelongsToPlayer() && attack.Targets[0])
        BGEvent.SendEvent(EVENT_FIGHT_CHARACTERATTACKFIRST, attack.Targets[0].Get());
}

// Called before the handler puts 1 for a missing strength, so an attack sent with a HitRadio of 0
// does not zoom, though it may do damage afterwards.
void BattleManager::ZoomCamera(const AttackInfo& attack) const {
    if (!attack.Attacker || !attack.Attacker->BelongsToPlayer() || !attack.SkillStage ||
        attack.Targets.empty() || attack.HitRadio <= 0)
        return;
    GameEntry::Camera->CameraFOVChange(attack.SkillStage->CAMERA_ZOOM_NUM,
                                       attack.SkillStage->CAMERA_ZOOM_BACKTIME,
                                       attack.SkillStage->CAMERA_ZOOM_WAITTIME);
}

// ---- buffs ----

void BattleManager::AddBuffs(const Buffs& buffs, const AttackInfo& attack, Character& victim) {
    const Ref<Character> target = &victim;
    // The targets share this object. Without the reset, Land would give the next target the hit
    // state that was left by the one before.
    if (attack.SkillDamageInfo && attack.SkillStage)
        attack.SkillDamageInfo->hitState = CharacterHitState::None;
    for (const TriggerBuffsInfo& buff : buffs) {
        // Type 0 has been drawn by the handler already; a second draw would turn a chance of 0.5
        // into 0.25.
        if (buff.triggerType != 0 && !Draws(buff.m_prob)) continue;
        if (!target || !attack.Attacker) return;
        if (IsMeant(buff, *attack.Attacker, *target))
            target->GetBuffs().AddBuff(buff.buffId, attack.Attacker->GetCharacterData(),
                                       target->GetCharacterData(), attack);
    }
}

// The counterpart of AddBuffs: it gives just the buffs for the attacker, which IsMeant turns down,
// so neither hands out what the other does. All are drawn here, whatever their trigger type, and
// he is both giver and receiver.
void BattleManager::ProgressBuff(const SkillStageRow& stage, Character& striker, const Value& param) {
    const Ref<Character> attacker = &striker;
    for (const TriggerBuffsInfo& buff : ListStageBuffs(stage, striker)) {
        if (buff.m_BuffTarget != kAttacker || !Draws(buff.m_prob)) continue;
        if (!attacker) return;
        attacker->GetBuffs().AddBuff(buff.buffId, attacker->GetCharacterData(), attacker->GetCharacterData(),
                                     param);
    }
}

// ---- damage ----

bool BattleManager::HitTarget(const AttackInfo& attack, Character& victim) {
    using State = CHARACTER_STATE;
    const Ref<Character> target = &victim;
    if (!attack.Attacker || victim.IsInState(State::CS_DIE)) return false;
    if (attack.HitRadio <= 0 || attack.Attacker->IsInState(State::CS_DIE)) {
        victim.JudgeIsDie();  // a shock may have come before the blow
        return false;
    }
    // The standing is taken after the blow but before JudgeIsDie, which keeps apart those whom a
    // side effect has felled and those who fall by this blow.
    const DamageResult result = HitProcess(attack, victim);
    // Whom something that the blow set off has felled has fallen already.
    const bool isStanding = target && target->IsAvailable() && !target->IsInState(State::CS_DIE);
    if (isStanding) target->JudgeIsDie();
    if (attack.Attacker && attack.Attacker->IsAvailable()) attack.Attacker->JudgeIsDie();
    // A target that this very blow has felled still counts, as his standing was noted before he
    // was judged.
    if (isStanding && attack.Attacker && target) attack.Attacker->AddMPHitTarget(*target, 0);
    // The damage is that from before shield and immunity, so a blow that a shield has swallowed
    // whole still lets a bullet throw its next shots.
    return result.resultType != Result::DT_UNHIT_DAMAGE && result.damage > 0;
}

DamageResult BattleManager::HitProcess(const AttackInfo& attack, Character& victim) {
    const Ref<Character> attacker = attack.Attacker, target = &victim;
    const DamageResult result = FindDamage(attack, victim);
    // Has to follow FindDamage, which reads the damage change of the passive skills; dropped
    // earlier, it would be missing from this blow.
    if (const Ptr<SkillController> skills = attacker ? attacker->GetSkills() : nullptr)
        skills->GetPassiveSkillManager()->RemovePassiveSkill(
            PassiveSkillResultType::PSResult_ChangeSkillDamage);
    if (!attacker || !target || !target->IsAvailable()) return result;

    const int32_t kind = attacker->GetModifiers().GetDamageType(attack.SkillStage);
    // A stage without a damage type ends here, but damage by a buff goes on, as it does not depend
    // on the stage.
    if (kind == DamageType::None && result.resultType != Result::DT_BUFF_DAMAGE) return result;
    const bool isImmune = IsImmune(target->GetProperty(), result.resultType, kind);  // as the blow finds him
    auto damage = static_cast<float>(result.damage);
    bool isAbsorbed = false;
    if (IsLanded(result.resultType)) {
        CharacterProperty& property = target->GetProperty();
        if (property.HaveShield) {
            // The shield takes the blow first and only the rest goes to life. With a shield of 30,
            // damage of 20 leaves 10 and takes no life; damage of 50 breaks it and takes 20.
            // Damage of exactly 30 also breaks it and takes none.
            const double shield = property.CurrentShield;
            property.CurrentShield -= damage;
            isAbsorbed = property.CurrentShield > 0;
            damage = isAbsorbed ? 0 : static_cast<float>(damage - shield);
            if (!isAbsorbed) {
                property.HaveShield = false;
                property.CurrentShield = 0;
            }
        }
        // Land gets both amounts: `damage` is what is left for life, while `result` keeps the
        // whole for the reaction and the score.
        Land(attack, *target, result, damage);
    } else if (result.resultType == Result::DT_BUFF_DAMAGE) {
        // Damage by a buff goes past the shield, and brings no reaction and no combo.
        SetCharacterHP(result.resultType, damage, *attacker, *target, attack.SkillStage);
        if (attack.Skill) attacker->m_DamageDone.Add(*attack.Skill, result.damage);
    }
    if (attacker && target && kind != DamageType::Treatment && IsNumberShown(*attacker)) {
        const Result shown = isImmune ? Result::DT_IMMUNE_DAMAGE : result.resultType;
        // An absorbed blow shows its whole amount, one that broke the shield only what went
        // through: 20 for the 50 against 30 above.
        const int32_t number = isAbsorbed ? result.damage : Truncate(damage);
        if (result.resultType != Result::DT_Null_DAMAGE)
            ShowDamageHUD(*target, kind, shown, number, result.buffConfig, isAbsorbed);
    }
    if (attacker) SuckBlood(*attacker, kind, result);
    if (attacker && target) attacker->AddMPHitTarget(*target, result.damage);
    return result;
}

// That of a buff is ready; that of a skill is drawn, and the passive skills of both hear of it.
DamageResult BattleManager::FindDamage(const AttackInfo& attack, Character& victim) {
    const Ref<Character> attacker = attack.Attacker, target = &victim;
    // Comes before the damage is reckoned, so that what these passive skills change is still read
    // below.
    Trigger(*attacker, PassiveSkillTriggerType::PassiveSkillTriggerType_TriggerTarget, attack, victim);
    if (attack.SkillDamageInfo && attack.SkillDamageInfo->buffDamageResult)
        return *attack.SkillDamageInfo->buffDamageResult;
    if (!attacker || !target || !attack.Skill || !attack.SkillStage || !attack.SkillDamageInfo) return {};

    const SkillStageRow& stage = *attack.SkillStage;
    // Passive skills may change the kind of damage; the stage's own column still decides how the
    // strength is reckoned below.
    const int32_t kind = attacker->GetModifiers().GetDamageType(&stage);
    if (kind == DamageType::Treatment) return {};
    const PassiveSkillDamageChange change = attacker->GetModifiers().GetSkillDamageChange();
    // The change multiplies for a bow and adds for the rest. With a HitRadio of 0.8 and a change
    // of 0.5, a bow gets 0.8 * 1.5 = 1.2, the others 1.3.
    float radio = stage.DAMAGE_TYPE == DamageType::Bow ? attack.HitRadio * (change.damageRadio + 1)
                                                       : attack.HitRadio + change.damageRadio;
    // The first link of a chain has index 1 and keeps its strength. With PCTBASE_CHAIN 0.1 the
    // links get 1, 1.1 and 1.2 times as much; a negative value weakens them. Index 0 leaves the
    // strength alone.
    if (stage.DAMAGE_TYPE != DamageType::Bow && attack.LightingHitIndex > 0)
        radio *= stage.PCTBASE_CHAIN * static_cast<float>(attack.LightingHitIndex - 1) + 1;
    const DamageResult result =
        BattleDamage(*attacker, *target, *attack.Skill, stage, radio, *attack.SkillDamageInfo, change.damage,
                     static_cast<int32_t>(attack.Targets.size()));
    if (const Ptr<SkillController> skills = attacker->GetSkills())
        skills->PassiveSkillTriggerEffect(*target, attack, result);
    // Foresees the end before life is taken, so that the target's passive skills can still act.
    // With 40 life and a shield of 10, damage of 50 sets it off and 49 does not.
    if (attacker && target && GetLifeAndShield(target->GetProperty()) <= result.damage &&
        !IsImmune(target->GetProperty(), result.resultType, kind))
        Trigger(*target, PassiveSkillTriggerType::PassiveSkillTriggerType_HitEnd, attack, *target);
    return result;
}

DamageResult BattleManager::BattleDamage(Character& striker, Character& target, const Skill& skill,
                                         const SkillStageRow& stage, float hitRadio,
                                         const SkillDamageInfo& cast, float hitExValue, int32_t hitCount) {
    // A pet strikes with its master's strength.
    const auto* pet = dynamic_cast<CharacterPet*>(&striker);
    // Attributes, modifiers and fight power come from the master, so without one there is nothing
    // to reckon with. Skill and stage stay those of the pet.
    if (pet && !pet->m_Master) return {};
    const Character& attacker = pet ? *pet->m_Master : striker;
    const auto sideOf = [](const Character& character) {
        return DamageFormula::Side{character.GetProperty(), character.GetCharacterData()->FightPower,
                                   character.BelongsToPlayer(),
                                   dynamic_cast<const CharacterPlayer*>(&character) != nullptr};
    };
    DamageFormula::Rules rules = DamageFormula::Rules::Read(LevelState::Get().GetCurrentLevelData());
    // The first blow fixes the bounds of the random factor for as long as this module lives; the
    // other rules are read for each blow.
    if (!m_DamageRandomValue) m_DamageRandomValue = {rules.m_LeastRandom, rules.m_MostRandom};
    std::tie(rules.m_LeastRandom, rules.m_MostRandom) = *m_DamageRandomValue;
    rules.m_LevelPower = LevelState::Get().RecommendPower;
    if (const Ptr<CharacterData> player = GameEntry::Character->GetMainPlayerData())
        rules.m_OwnerPower = static_cast<float>(player->FightPower);
    const DamageFormula::Side one = sideOf(attacker), other = sideOf(target);
    // The values are matched by position, so their order must follow the fields of Blow. The last
    // is the only one taken from the target.
    const DamageFormula::Blow blow{stage,
                                   attacker.GetModifiers(),
                                   skill.GetSkillLevel(),
                                   attacker.GetCharacterData()->DamageModulusType,
                                   hitRadio,
                                   hitExValue,
                                   cast.ChargeCount,
                                   hitCount,
                                   target.GetCharacterData()->VnlnerableRadio};
    return DamageFormula(one, other, blow, rules).Draw(GameRandom);
}

// A blow that lands: it takes life, the target reacts, and the attacker's score grows.
void BattleManager::Land(const AttackInfo& attack, Character& victim, const DamageResult& result,
                         float damage) {
    const Ref<Character> attacker = attack.Attacker, target = &victim;
    // The caller must hand in an attack with attacker, SkillDamageInfo and stage: all three are
    // dereferenced here.
    const SkillDamageInfo& cast = *attack.SkillDamageInfo;
    // Life goes first; what follows therefore finds the target with his new life. The reaction is
    // given the whole damage, with the shield's share.
    SetCharacterHP(result.resultType, damage, *attacker, victim, attack.SkillStage);
    if (target && attacker)
        target->BeHitBackHitFlyHitBroken(*attacker, *attack.SkillStage, cast.hitState, cast.buffDuration,
                                         result.damage);
    if (target) BGEvent.SendEvent(EVENT_FIGHT_CHARACTERATTACK, target.Get());
    if (!attacker) return;
    // Counts for each target that was struck, also when the shield took it all or the target has
    // gone meanwhile.
    attacker->AddComboCount(1);
    ++attacker->HitDamageCount;
    if (target) attacker->AddHitTargetDamageCount(target->GetId());
    if (attack.Skill) attacker->m_DamageDone.Add(*attack.Skill, result.damage);
}

// Buffs are no blows of any kind.
bool BattleManager::IsImmune(const CharacterProperty& property, DamageResultType type, int32_t damageType) {
    // Full immunity comes first, then buffs, whose damage type is not looked at. Kinds that are
    // neither body nor weapon are stopped only by full immunity.
    if (property.IsImmuneAllDamage || property.ImmunityHitDamage()) return true;
    if (type == Result::DT_BUFF_DAMAGE) return property.ImmunityHitDamage_Buff;
    return (damageType == DamageType::Body && property.ImmunityHitDamage_Common) ||
           (IsWeaponDamage(damageType) && property.ImmunityHitDamage_Weapon);
}

void BattleManager::SetCharacterHP(DamageResultType type, float damage, Character& attacker,
                                   Character& target, const SkillStageRow* stage) {
    const bool isBuff = type == Result::DT_BUFF_DAMAGE;
    if (!isBuff && !IsLanded(type)) return;
    CharacterProperty& property = target.GetProperty();
    // Noted before the test of immunity, so it is up to date even when no life is taken.
    target.BeAttackedBeforeHP = Truncate(property.GetCurHP());
    if (IsImmune(property, type, attacker.GetModifiers().GetDamageType(stage))) return;
    // Does not judge death; whoever calls this from outside HitTarget has to see to JudgeIsDie
    // himself.
    property.SetCurHP(property.GetCurHP() - damage);
    if (isBuff) return;
    if (stage) target.BeHitSetArmor(stage->ARMOR_BASE * damage);
    // The weapon in the target's hand wears by the damage he takes. With 10 left, damage of 10
    // leaves 0 and he keeps it; the next blow that takes life makes him lose it.
    const Shared<WeaponData> weapon = property.WeaponData;
    if (!weapon || !weapon->HavePersistence) return;
    weapon->Persistence -= damage;
    if (weapon->Persistence < 0) target.RemoveWeapon(false);
}

void BattleManager::SuckBlood(Character& attacker, int32_t damageType, const DamageResult& result) {
    CharacterProperty& property = attacker.GetProperty();
    // Reckoned from the whole damage, the shield's share included: 0.1 of 50 heals 5. Without the
    // attribute or without damage it comes to 0 and nothing is shown.
    const float heal = static_cast<float>(property.GetBaseBatAttr(AttrType_t::BloodSuck, true)) *
                       static_cast<float>(result.damage);
    if (heal <= 0) return;
    property.SetCurHP(property.GetCurHP() + heal);
    ShowDamageHUD(attacker, damageType, Result::DT_HEAL_DAMAGE, Truncate(heal), result.buffConfig, false);
}

// ---- what is seen of it ----

void BattleManager::ShowDamageHUD(Character& target, int32_t damageType, DamageResultType type,
                                  int32_t damage, const ConfigModel::BuffConfigInfo* buff,
                                  bool isShieldAbsorb) {
    // Draws nothing itself: it packs the text and the flags and sends them on as an event.
    ShowHUDInfo info{&target, HUDType::HT_DAMAGEVALUE, type, TextOfDamage(type, damage, buff)};
    info.IsWeapon = IsWeaponDamage(damageType);
    info.BIsShieldAbsorb = isShieldAbsorb;
    BGEvent.SendEvent(EVENT_FIGHT_SHOW_DAMAGE_VALUE, info);
}

void BattleManager::IsCanCreateNewProjectilt(std::string_view hitProjectile, int32_t bullet) {
    // Each entry is drawn on its own, so "0.5&3001|1&3002" can throw both. An entry without an id
    // is skipped.
    for (const std::vector<std::string>& item : OtherTool::SplitToStringArrayList(hitProjectile, "|", "&")) {
        if (item.size() < 2 || GameRandom.Real() >= StringUtil::ToFloat(item[0])) continue;
        // The event takes one text, the bullet and then the shot to throw: "17|3002" for bullet
        // 17.
        const std::string request = std::to_string(bullet) + "|" + std::to_string(StringUtil::ToInt(item[1]));
        BGEvent.SendEvent(EVENT_CREATENEWPROJECTILE, request);
    }
}

}  // namespace game
