/*
 * Works out what a blow does to the one it strikes: sparks, reaction, slide, air mass, armour,
 * weapon loss and death, and also when he may dodge. BeHitBackHitFlyHitBroken leads: it counts the
 * blow and shows it, and for a fighter that is not online it lets ChooseReaction decide and sends
 * the result to the state machine as a message. A slide begun there is carried on by
 * UpdateHorizontalMove from frame to frame. Hits in flight raise the air mass, which
 * RecoverAirHitMass lowers again after a reset. Messages can end the fighter, so IsAvailable is
 * asked again after them.
 */
#include "action/Appear.h"
#include "buff/BuffManager.h"
#include "buff/PassiveSkillManager.h"
#include "character/Character.h"
#include "character/look/BodyLook.h"
#include "character/look/HangingEffects.h"
#include "combat/BattleManager.h"
#include "combat/SkillController.h"
#include "combat/WeaponComponent.h"
#include "combat/weapons/Weapon.h"
#include "common/AssetUtility.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/GlobalCacheValueManager.h"
#include "common/OtherTool.h"
#include "effect/CombatEffects.h"
#include "effect/EffectManager.h"
#include "effect/sound/SoundExtension.h"
#include "engine/physics/Physics.h"
#include "scene/CameraComponent.h"
#include "scene/LevelState.h"
#include "schema/ConfigModel/CharacterInfoInfo.h"
#include "schema/ConfigModel/SceneUnitInfo.h"

// What blows do to this fighter.

namespace game {
namespace {

using CS = CHARACTER_STATE;
using HitState = CharacterHitState;
using Side = CharacterDirection;

constexpr float kFlashSeconds = 0.15f;
constexpr float kArmorEffectSeconds = 3;
constexpr int32_t kWallSound = 123;
constexpr float kBounceFrom = 3, kBounceSpeed = 1.2f;  // a slide this fast comes back off a wall

}  // namespace

void Character::BeHitBackHitFlyHitBroken(Character& attacker, const SkillStageRow& stage, HitState hitState,
                                         float /*buffDuration*/, int32_t damage) {
    SetFightState(true);
    ++BeHitCount;
    ++AllBeHitCount;
    LastBeHitTime = GetWorld().GetClock().m_GameTime;
    if (m_CurAppear) m_CurAppear->m_IsBeHit = true;
    const Ptr<Character> target = GetMyCurrentTarget();
    // A fighter keeps a living target; he turns to the attacker only if he has none or it is dead.
    if (!target || target->IsInState(CS::CS_DIE)) SetMyCurrentTarget(&attacker);
    GetBuffs().RemoveBeHitBuff();
    ShowBlow(attacker, stage);
    // An online fighter gets the counters and effects above, but no reaction, slide or reflected
    // damage from here.
    if (IsOnline() || !IsAvailable()) return;

    // Points away from the attacker: with the attacker at 2 and the victim at 5 it is 3, a push to
    // the right. Only the sign matters for the slide, which normalizes it.
    float way = GetPosition().x - attacker.GetPosition().x;
    const bool looksLeft = attacker.GetCharacterDirection() == Side::Left;
    // With both at the same x there is no side to push to, so the attacker's facing decides, as it
    // does for HIT_DIRECTION 1.
    if (way == 0 || stage.HIT_DIRECTION == 1) way = looksLeft ? -1.0f : 1.0f;
    // The opposite of the attacker's facing, which draws a victim in front of him closer.
    if (stage.HIT_DIRECTION == 2) way = looksLeft ? 1.0f : -1.0f;
    const Vec3 direction{way, 0, 0};
    // These three leave the choice to the levels of both sides. Other states, such as frozen or
    // dizzy, come in already decided and are kept.
    if (hitState == HitState::None || hitState == HitState::HIT_Fly || hitState == HitState::HIT_Back)
        hitState = ChooseReaction(attacker, stage, direction, hitState);
    BeHitRemoveWeapon(hitState);
    if (!IsAvailable()) return;

    // In a vehicle the blow has no state of its own, but the weapon was judged above by the
    // reaction he would have had.
    const HitState applied = IsInVehicle ? HitState::None : hitState;
    // The state is held while the messages run, so that m_CurHitState takes this blow into
    // account, and is dropped again below. None is ignored by both calls.
    SetBeHitState(applied, true);
    if (applied == HitState::HIT_Back) {
        GetAI().SendStateMessage(CS::CS_BE_HIT, {applied, direction, &stage});
        if (!IsAvailable()) return;
        GetLook().StartSetCharacterMaterial(HitMaterialsType::HIT, kFlashSeconds);
    } else if (applied == HitState::HIT_Fly) {
        // Comes before the message, while a fighter struck on the ground is not yet in the air;
        // the hit that launches him therefore does not count towards his air mass.
        SetAirHitDamage(damage);
        GetAI().SendStateMessage(CS::CS_KNOCKFLY, {applied, direction, &stage, &attacker});
        if (!IsAvailable()) return;
        GetLook().StartSetCharacterMaterial(HitMaterialsType::HIT, kFlashSeconds);
    }
    if (!IsAvailable()) return;
    // Acts on the lowest state held, which may be an older freeze and not this blow. If nothing
    // holds him, the flash of an unmoved fighter is shown.
    EnterBeHitState();
    // SLOW_TIME 3 halts both fighters and 1 the victim alone. The attacker may be gone by now, so
    // he is asked first.
    if (stage.SLOW_TIME == 3 && attacker.IsAvailable())
        attacker.PauseFram(stage.SLOW_TIME_DURATION, stage.SLOW_TIME_RETURN);
    if (stage.SLOW_TIME == 1 || stage.SLOW_TIME == 3)
        PauseFram(stage.SLOW_TIME_DURATION, stage.SLOW_TIME_RETURN);
    SetBeHitState(applied, false);

    // A share of the damage dealt: 200 damage with ReflectDamage 0.1 sends 20 back, with this
    // fighter as its source.
    const double reflected = damage * GetProperty().GetBaseBatAttr(AttrType_t::ReflectDamage, true);
    if (reflected <= 0 || !attacker.IsAvailable()) return;
    BattleManager& battle = *GameEntry::Battle;
    battle.SetCharacterHP(DamageResultType::DT_COMMON_DAMAGE, static_cast<float>(reflected), *this, attacker,
                          &stage);
    battle.ShowDamageHUD(attacker, 0, DamageResultType::DT_COMMON_DAMAGE, Truncate(reflected), nullptr,
                         false);
}

// The sparks of a blow, as the striker's passive skills have made them.
static void ShowSparks(Character& on, const Character& striker, const SkillStageRow& stage, Side direction) {
    EffectManager& effects = *GameEntry::Effect;
    const SkillStageEffect change = striker.GetModifiers().GetSkillStageEffectChange(stage);
    // A path set by the striker's passive skills wins over the stage's own.
    const std::string name =
        change.m_BeHitEffectPath.empty() ? std::string(stage.HIT_EFFECT) : change.m_BeHitEffectPath;
    const bool isOnVictim = stage.HIT_EFFECT_TARGET == 0;  // without a name there are none
    // HIT_MAX_NUM limits how many hit effects may be running when this stage adds one: with 5, a
    // sixth is not started.
    if (effects.m_beHitEffectCount >= stage.HIT_MAX_NUM || (isOnVictim && name.empty())) return;
    const Shared<BeHitEffectData> data = new BeHitEffectData;
    data->SkillStageInfo = &stage;
    data->Duration = 1.5f;
    data->Owner = &on;
    data->HitPoint = stage.HIT_EFFECT_POINT;
    data->BeHitDirection = direction;
    effects.ShowBeHitEffect(AssetUtility::Effect::GetBeHitEffectPrefabPath(name, false), data);
}

void Character::ShowHitEffect(const SkillStageRow& stage, Side direction) {
    // The fighter is both the place and the striker, so his own passive skills can change the
    // sparks.
    ShowSparks(*this, *this, stage, direction);
}

// Sparks on armour and body, and a shake: online too.
void Character::ShowBlow(Character& attacker, const SkillStageRow& stage) {
    EffectManager& effects = *GameEntry::Effect;
    const CharacterProperty& property = GetProperty();
    // Broken armour neither sparks nor reports the hit. The event goes out even if the row names
    // no effect.
    if (property.HaveArmor && !property.IsArmorBreaking) {
        if (!GetRow().ARMOR_EFFECT.empty())
            effects.ShowArmorEffect(AssetUtility::Effect::GetEffectPrefabPath(GetRow().ARMOR_EFFECT), *this,
                                    kArmorEffectSeconds, GetHitPoint(HitPoint::Point_Center));
        BGEvent.SendEvent(EVENT_FIGHT_CHARACTER_ARMORBEHIT, this);
    }
    if (stage.HIT_EFFECT_TARGET == 0) ShowSparks(*this, attacker, stage, attacker.GetCharacterDirection());
    // In a level that hides other shocks, only blows from the player's side shake the camera.
    if (stage.CAMERA_ANIMATION_TYPE > 4 &&
        (!LevelState::Get().HideOtherCameraShock() || attacker.BelongsToPlayer()))
        BGEvent.SendEvent(EVENT_FIGHT_CAMERA_SHAKE,
                          static_cast<CameraAnimationType>(stage.CAMERA_ANIMATION_TYPE));
}

// A blow wins against a lower level. Who strikes himself has that of his own stage, and what it holds out.
HitState Character::ChooseReaction(const Character& attacker, const SkillStageRow& stage, Vec3 direction,
                                   HitState otherwise) {
    const CharacterProperty& property = GetProperty();
    const Ptr<Skill> casting = m_SkillController ? m_SkillController->GetCurrentSkill() : nullptr;
    // While a skill is cast, the levels and BREAK_OFF flags of its current stage stand in for
    // those of the character's row; without a stage the row counts.
    const SkillStageRow* own = casting ? casting->GetCurrSkillStageData() : nullptr;
    // The first check counts in either case; a stage can lift what the row grants, but not this.
    const bool flies = !property.ImmunityAirBorne() &&
                       (own ? own->BREAK_OFF_HIKEUP != 1 : !property.ImmunityAirBorne_Config);
    const bool flinches =
        !property.ImmunityHit() && (own ? own->BREAK_OFF_HIT != 1 : !property.ImmunityHit_Config);
    // In the air he flies on or nothing happens; there is no flinch and no slide. Levels must
    // differ: 2 against HIT_LEVEL 3 flies, 3 against 3 does not.
    if (IsInAir()) {
        const int32_t level = own ? own->SKILL_HIT_LEVEL : property.HitLevelInAir;
        return flies && level < stage.HIT_LEVEL ? HitState::HIT_Fly : HitState::None;
    }
    const int32_t airborne = attacker.GetModifiers().GetHitAirborne(stage);
    // The attacker's modifiers may have changed this value. With other values the state that came
    // in is returned, and no slide begins either.
    if (airborne != 1 && airborne != 2) return otherwise;
    const bool isSlid = own ? own->SKILL_REPEL_LEVEL < stage.REPEL_LEVEL && own->BREAK_OFF_REPEL == 0
                            : property.HitRepelLevelInGround < stage.REPEL_LEVEL &&
                                  !property.ImmunityRepel_Config && !property.ImmunityRepel_Buff;
    // Choosing also starts the slide, so this must be called once for a blow and not as a mere
    // question.
    if (isSlid && !property.ImmunityHit()) EnterHorizontalMove(stage, direction);  // whatever else he does
    const int32_t level = own ? own->SKILL_HIT_LEVEL : property.HitLevelInGround;
    // With airborne 2 flight is tried first; someone who cannot be lifted may still flinch on the
    // next line.
    if (level < stage.HIT_LEVEL && airborne == 2 && flies) return HitState::HIT_Fly;
    if (level < stage.HIT_LEVEL && flinches) return HitState::HIT_Back;
    return HitState::None;
}

// ---- sliding back ----

void Character::EnterHorizontalMove(const SkillStageRow& stage, Vec3 direction) {
    const float mass = GetProperty().GetMass();
    // Also keeps the division below from meeting a mass of 0.
    if (IsOnline() || mass <= 0) return;
    m_BeHitTime = stage.HIT_STATE_TIME;
    // Heavier fighters slide more slowly. Power 10 on mass 2 gives speed 5; over 0.5 seconds that
    // is a slowdown of 10 per second, so speed and time run out together.
    m_HorizontalSpeed = stage.HIT_DISTANCE_POWER / mass;
    if (m_HorizontalSpeed > 0 && m_BeHitTime > 0)
        m_HorizontalDecelerationSpeed = m_HorizontalSpeed / m_BeHitTime;
    m_HorizontalDir = Normalized(direction);
}

void Character::UpdateHorizontalMove() {
    // During a hit pause the slide slows down by the same factor as the animation, so both stay in
    // step.
    const float seconds = GetWorld().GetClock().m_FrameTime * (IsPauseFram() ? PauseFrameAniPercent : 1);
    if (IsOnline()) {
        // The one move made here for an online fighter is the push of the player's own skill.
        if (SkillBackSpeed != 0 && BelongsToPlayer() && IsInState(CS::CS_SKILL))
            GetCCManager().Move(Vec3{SkillBackSpeed, 0, 0} * seconds);
        return;
    }
    if (m_HorizontalSpeed <= 0 || m_BeHitTime <= 0) return ExitHorizontalMove();
    m_BeHitTime -= seconds;
    m_HorizontalSpeed -= seconds * m_HorizontalDecelerationSpeed;
    // The order of the checks matters: SlideAlong is not called once the speed is used up. It may
    // turn the direction and reset the speed, since it gets both by reference. A bounce does not
    // end the slide: at speed 1.2 and a slowdown of 10 it lasts up to 0.12 seconds more.
    if (m_HorizontalSpeed <= 0 ||
        SlideAlong(m_HorizontalDir, m_HorizontalSpeed, seconds, true) == Slide::Stopped || m_BeHitTime <= 0)
        ExitHorizontalMove();
}

void Character::ExitHorizontalMove() { m_BeHitTime = m_HorizontalSpeed = m_HorizontalDecelerationSpeed = 0; }

Character::Slide Character::SlideAlong(Vec3& direction, float& speed, float seconds, bool bounces) {
    Physics& physics = GetWorld().Get<Physics>();
    // Looks slightly beyond the body, so that a wall he already touches is found.
    const float radius = GetCCManager().GetRadius(), reach = radius + 0.1f;
    Slide result = Slide::Free;
    float step = seconds * speed;
    if (physics.Cast(GetPosition(), direction, reach, layers::kWalls)) {
        // Slow slides, and callers that allow no bounce, end at the wall without a move.
        if (!bounces || speed <= kBounceFrom) {
            speed = 0;
            return Slide::Stopped;
        }
        GameEntry::Effect->ShowCommonEffect(
            AssetUtility::Effect::GetEffectPrefabPath("CommonEffect/Effect_Common_Hit_Wall"), 2,
            GetPosition() + direction * reach, {0, -90 * direction.x, 0}, {1, 1, 1});
        SoundExtension::PlaySound(*GameEntry::Sound, kWallSound, this);
        // Turned only after the effect is placed, since that needs the direction towards the wall.
        direction = -direction;
        speed = kBounceSpeed;
        // He looks against his motion, so he still faces the wall while he comes off it.
        SetCharacterDirection(direction.x > 0 ? Side::Left : Side::Right);
        ForceSetToDir(GetCharacterDirection());
        // The step was worked out with the old speed, so it is taken anew.
        step = seconds * speed;
        result = Slide::Bounced;
    } else if (const RayHit wall = physics.Cast(GetPosition(), direction, radius + step, layers::kWalls)) {
        // Shortens the step so that he ends at the wall and not inside it: radius 0.5, step 0.4
        // and a wall at 0.7 leave a step of 0.2.
        step = std::max(wall.m_Distance - radius, 0.0f);
    }
    GetCCManager().Move(direction * step);
    return result;
}

// ---- hits in the air: each makes it heavier, until it is protected ----

void Character::SetAirHitDamage(int32_t damage) {
    // A hit that sends him flying stops the recovery of mass, even one from the ground, until
    // ResetAirHitDamage allows it again.
    m_CanRecoverAirMass = false;
    m_RecoverAirMassTime = 0;
    CharacterProperty& property = GetProperty();
    if (!property.IsAirHitLimit || !IsInAir()) return;
    ++m_AirBeHitCount;
    m_AirBeHitDamage += damage;
    const double most = property.Mass_InAir_Max;
    // At the limit the mass rises no further; the row's buffs are added instead, and they come
    // again with each further hit in this state.
    if (property.GetBaseBatAttr(AttrType_t::AirHitMass, true) >= most) {
        for (const int32_t buff : OtherTool::SplitToInt(GetRow().AirHitBuff, "|"))
            GetBuffs().AddBuff(buff, m_CharacterData.Get(), m_CharacterData.Get());
        return;
    }
    // Starts from the mass left over before this series of hits. Count and damage are totals, so
    // adding to the present mass would count earlier hits twice.
    double mass = m_RecoverAirMass;
    if (const int32_t more = m_AirBeHitCount - property.AirHitCountInitial;
        more > 0 && property.AirHitCountRaise > 0)
        mass += property.AirHitCountRaise_Mass * static_cast<float>(more / property.AirHitCountRaise);
    // The whole division above counts full steps: with 3 free hits, a raise of 2 and 0.1 mass, the
    // eighth hit is 5 over, which makes 2 steps and adds 0.2. Damage below is not stepped: 500 of
    // 1000 life with 0.2 free leaves 0.3 to be counted.
    const double life = property.GetMaxHP();
    const double share = life > 0 ? m_AirBeHitDamage / life - property.AirHitDamageInitial : 0;
    if (share > 0 && property.AirHitDamageRaise > 0)
        mass += share / property.AirHitDamageRaise * property.AirHitDamageRaise_Mass;
    property.SetMass_InAir(static_cast<float>(std::min(mass, most)));
}

void Character::ResetAirHitDamage(bool isDie) {
    m_AirBeHitCount = m_AirBeHitDamage = 0;
    // The living lose their mass little by little through RecoverAirHitMass; the dead lose it at
    // once on the next line.
    m_CanRecoverAirMass = !isDie;
    if (isDie) GetProperty().SetMass_InAir(0);
    // Read after the mass may have been cleared. This is what the next series of hits starts from.
    m_RecoverAirMass = static_cast<float>(GetProperty().GetBaseBatAttr(AttrType_t::AirHitMass, true));
}

void Character::RecoverAirHitMass(float seconds) {
    constexpr float kStep = 0.1f;
    CharacterProperty& property = GetProperty();
    // Whom ice has caught in flight does not stand up.
    if (m_AirBeHitCount > 0 && IsInState(CS::CS_IDLE) && !IsInAir()) ResetAirHitDamage(false);
    if (IsOnline() || !m_CanRecoverAirMass || property.Mass_InAir_Recover == 0) return;
    const auto mass = static_cast<float>(property.GetBaseBatAttr(AttrType_t::AirHitMass, true));
    if (mass <= 0) {
        m_RecoverAirMass = 0;
        return;
    }
    // Mass falls in steps of at least 0.1 seconds. A long frame still makes one step, and the time
    // left over is dropped.
    if ((m_RecoverAirMassTime += seconds) < kStep) return;
    m_RecoverAirMassTime = 0;
    // A share of the maximum, not of the present mass: maximum 5 with recovery 0.02 takes off 0.1
    // a step, down to 0.
    m_RecoverAirMass = std::max(0.0f, mass - property.Mass_InAir_Max * property.Mass_InAir_Recover);
    property.SetMass_InAir(m_RecoverAirMass);
}

// ---- control: what holds the fighter; the lowest of them counts ----

void Character::SetBeHitState(HitState state, bool isAdd) {
    if (state == HitState::None) return;
    // The same state may be held several times, once for each source, and a removal takes away one
    // copy. Two freezes thus need two removals before he is free.
    if (isAdd) m_HitStates.push_back(state);
    else if (const auto found = std::ranges::find(m_HitStates, state); found != m_HitStates.end())
        m_HitStates.erase(found);
    // The order of the CharacterHitState values is their rank, so moving one changes which state
    // wins.
    m_CurHitState = m_HitStates.empty() ? HitState::None : std::ranges::min(m_HitStates);
}

bool Character::IsHeld() const {
    // Flinching and flying do not count as being held, so they alone do not forbid a dodge.
    return m_CurHitState != HitState::None && m_CurHitState != HitState::HIT_Fly &&
           m_CurHitState != HitState::HIT_Back;
}

void Character::EnterBeHitState() {
    switch (m_CurHitState) {
        case HitState::None:  // the blow did nothing to it
            return GetLook().StartSetCharacterMaterial(HitMaterialsType::ImmunityHardStraight, kFlashSeconds);
        case HitState::HIT_FROZEN: return GetAI().SendStateMessage(CS::CS_FROZEN);
        case HitState::HIT_GRASP: return GetAI().SendStateMessage(CS::CS_GRASP);
        case HitState::HIT_DIZZY: return GetAI().SendStateMessage(CS::CS_DIZZY);
        case HitState::HIT_SLEEP: return GetAI().SendStateMessage(CS::CS_SLEEP);
        case HitState::HIT_CHARM: return GetAI().SendStateMessage(CS::CS_CHARM);
        case HitState::HIT_Fly:
        // Their messages need the direction and the stage, so BeHitBackHitFlyHitBroken has sent
        // them already.
        case HitState::HIT_Back: return;
    }
}

void Character::BeHitSetArmor(float damage) {
    CharacterProperty& property = GetProperty();
    // Once broken, the armour takes no more damage until MendArmor clears the flag.
    if (!property.HaveArmor || property.IsArmorBreaking) return;
    const double left = property.GetBaseBatAttr(AttrType_t::CurrentShield, true) - damage;
    property.SetCurShield(left);
    // The effect and the event belong to the blow that brings the shield to 0 or below.
    if (left > 0) return;
    if (!GetRow().ARMOR_BROKEN.empty())
        GameEntry::Effect->ShowCommonFollowEffect(
            AssetUtility::Effect::GetEffectPrefabPath(GetRow().ARMOR_BROKEN), *this, kArmorEffectSeconds,
            GetHitPoint(HitPoint::Point_Center));
    BGEvent.SendEvent(EVENT_FIGHT_CHARACTER_ARMORBROKEN, this);
}

void Character::MendArmor(double value) {
    GetProperty().ArmorRestTime = 0;
    // From here on BeHitSetArmor and ShowBlow treat the armour as whole again.
    GetProperty().IsArmorBreaking = false;
    GetProperty().SetCurShield(value);
    if (!GetRow().ARMOR_RECOVER.empty())
        GameEntry::Effect->ShowCommonFollowEffect(
            AssetUtility::Effect::GetEffectPrefabPath(GetRow().ARMOR_RECOVER), *this, kArmorEffectSeconds,
            GetHitPoint(HitPoint::Point_Center));
    BGEvent.SendEvent(EVENT_FIGHT_CHARACTER_ARMORECOVER, this);
}

// ---- weapons, death, dodging ----

void Character::BeHitRemoveWeapon(HitState state) {
    // A blow without a reaction leaves both the running skill effects and the weapon alone.
    if (state == HitState::None) return;
    GetEffects().StopAllSkillEffect(false);
    const Ptr<WeaponData> data = m_Weapon && m_Weapon->IsAvailable() ? m_Weapon->GetWeaponData() : nullptr;
    const ConfigModel::SceneUnitInfo* row = data ? data->SceneUnitInfo : nullptr;
    if (!row) return;
    // Flight and flinch each have their own flag in the weapon's row; in other states he keeps the
    // weapon, though his skill effects were stopped above.
    if ((state == HitState::HIT_Fly && row->HIT_AIR_DROP == 1) ||
        (state == HitState::HIT_Back && row->HIT_DROP == 1))
        RemoveWeapon(true);
}

void Character::RemoveWeapon(bool beHit) {
    GameEntry::Weapon->RemoveWeapon(m_CharacterData->CharacterID, beHit);
}

bool Character::JudgeIsDie() {
    if (GetProperty().GetCurHP() <= 0) GetAI().SendStateMessage(CS::CS_DIE);
    // The state is asked after the message, so death is reported only if the state machine has
    // really entered it.
    if (!IsInState(CS::CS_DIE)) return false;
    TellDeath();
    return true;
}

// Once: blows set off others, and levels count.
void Character::TellDeath() {
    // The check of the state comes first: a call before he is dead must not use up the one report.
    if (IsInState(CS::CS_DIE) && !std::exchange(m_IsDeathTold, true))
        BGEvent.SendEvent(EVENT_FIGHT_CHARACTER_DIE, m_CharacterData.Get());
}

bool Character::CanDodge() {
    const CharacterProperty& property = GetProperty();
    const double now = GetWorld().GetClock().m_GameTime;
    // A time of 0 means that he has not dodged yet; without this, the cooldown would block him in
    // the first seconds of the game.
    const bool hasDodged = property.previousDodgeTime > 0;
    if (IsHeld() || GetCCManager().IsHanging() || !GetCCManager().IsGround() ||
        (hasDodged && now - property.previousDodgeTime < property.DodgeCD))
        return false;
    if (!IsInState(CS::CS_SKILL)) return IsReadyState();
    const Ptr<Skill> skill = m_SkillController ? m_SkillController->GetCurrentSkill() : nullptr;
    // In the middle of a skill he may dodge when a combo may follow or when the skill is a common
    // one.
    return IsCanCombo || (skill && skill->IsCurSkillCommon());
}

void Character::Dodge(Vec3 direction) {
    if (!CanDodge()) return;
    // The cooldown runs from the start of the dodge: at game time 10 with DodgeCD 2, the next one
    // is possible from 12 on.
    GetProperty().previousDodgeTime = static_cast<float>(GetWorld().GetClock().m_GameTime);
    if (direction.x != 0) {  // first, since the report of the state tells where he looks
        SetCharacterDirection(direction.x > 0 ? Side::Right : Side::Left);
        ForceSetToDir(GetCharacterDirection());
    }
    GetAI().SendStateMessage(CS::CS_Dodge, {direction});
    GetEffects().StopAllSkillEffect(false);
    TriggerPassiveSkill(PassiveSkillTriggerType::PassiveSkillTriggerType_Dodge, this);
}

bool Character::IsFightState() const {
    constexpr double kFightSeconds = 8;  // since the last blow, in real time
    // The flag stays set after the time is over, so ask this method and not the flag.
    return m_IsFightState && GetWorld().GetClock().m_RealTime - m_FightStateMarkTime <= kFightSeconds;
}

void Character::SetFightState(bool isFighting) {
    m_IsFightState = isFighting;
    // Each blow starts the time anew; false ends the fight at once.
    if (isFighting) m_FightStateMarkTime = GetWorld().GetClock().m_RealTime;
}

}  // namespace game
