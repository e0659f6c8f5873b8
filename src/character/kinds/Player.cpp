/*
 * Runs a player's fighter from set-up and showing to hiding, whether it is the local user's own or
 * another's; BelongsToPlayer parts the two. Each frame OnUpdate recovers power, lets the state
 * machine and then auto-battle act, and after that handles presses, reports and keys. State
 * changes pass through ChangeState, which tells the server those that began here, while
 * ChangeStateNet carries out what the server orders. Both use m_NetPackage, so that an idle the
 * server asked for is not told back to it. Movement samples gather in m_SyncMove, and only the
 * newest goes out.
 */
#include "action/appears/Idle.h"
#include "action/appears/Move.h"
#include "action/states/Control.h"
#include "action/states/Ground.h"
#include "action/states/Hits.h"
#include "ai/AIFSM.h"
#include "character/kinds/Kinds.h"
#include "combat/SkillController.h"
#include "combat/WeaponComponent.h"
#include "combat/weapons/Weapon.h"
#include "common/AssetUtility.h"
#include "common/Constant.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/GlobalCacheValueManager.h"
#include "common/GlobalConst.h"
#include "common/OtherTool.h"
#include "core/PlainMembers.h"
#include "effect/EffectManager.h"
#include "engine/picture/Picture.h"
#include "hud/UIHUDManager.h"
#include "net/GameRealTimeComponent.h"
#include "scene/CameraComponent.h"
#include "scene/LevelState.h"
#include "schema/ConfigModel/CharacterInfoInfo.h"
#include "schema/ConfigModel/LevelConfigInfo.h"

namespace game {

using CS = CHARACTER_STATE;

const ClassOf<CharacterPlayer, Character> CharacterPlayer::s_Class{
    "CharacterPlayer",
    Property("NextSkillId", &CharacterPlayer::GetNextSkillId, &CharacterPlayer::SetNextSkillId),
    Method("IsInAutoFight", &CharacterPlayer::IsInAutoFight),
    Method("SetHandleInAutoState", &CharacterPlayer::SetHandleInAutoState),
    Method("UpdataHandleInAutoTime", &CharacterPlayer::UpdataHandleInAutoTime),
    Method("OnWeaponChange", &CharacterPlayer::OnWeaponChange),
    Method("IsPressSkill", &CharacterPlayer::IsPressSkill),
    Method("SyncUseSkill", &CharacterPlayer::SyncUseSkill),
};

void CharacterPlayer::InitData() {
    Character::InitData();
    const ConfigModel::CharacterInfoInfo& row = GetRow();
    m_IdleAppear = MakeAppear<PlayerIdleAppear>();
    m_MoveAppear = MakeAppear<PlayerMoveAppear>(row.MOVE_ANIMATION, row.RUN_ANIMATION, row.IS_BACKMOVE == 1);
    m_IdleSpecialAppear = MakeAppear<IdleSpecialAppear>();
    // A package that is there already gives him his direction before he is shown.
    if (m_CharacterData->m_NetPackage) ResetToNetCharacterDirection(*m_CharacterData->m_NetPackage);
}

void CharacterPlayer::OnShow(const Value& userData) {
    Character::OnShow(userData);
    const CharacterData& data = *m_CharacterData;
    if (BelongsToPlayer()) {
        // Zero means that he has no fist skill; OnWeaponChange stops at that value.
        m_FistSkill = data.Skills.empty() ? 0 : data.Skills[0].nSkillID;
        GameEntry::Camera->SetLookTarget(&GetObject());
        GetWorld().Get<Picture>().SetHero(&GetObject());
        m_NeedNetSync = true;
        // Holds the time of the last report, not a frequency. Starting it now makes the first
        // movement report wait a full span.
        m_CurSyncFrequency = GetWorld().GetClock().m_RealTime;
    }
    // Only offline does he put himself into idle here.
    if (!IsOnline()) GetAI().SendStateMessage(CS::CS_IDLE);
    if (const Ptr<UIHUDManager> hud = UIHUDManager::Singleton()) hud->AddPlayerHud(*this);
    if (data.GetWeaponInfos()) GameEntry::Weapon->AddWeapon(m_CharacterData.Get());
    if (data.ObjectWeaponId > 0)
        GameEntry::Weapon->AddPickUpServerWeapon(data.ObjectWeaponId, *m_CharacterData);
    if (BelongsToPlayer()) {
        AddLevelBuff();
        const auto* level = LevelState::Get().GetCurrentLevelData();
        if (level && level->Role_Ring == 1) GameEntry::Effect->ShowRoleRingEffect(*this);
    }
    // Other players' fighters register too, so the handlers for stick, attack, jump and roll must
    // test for themselves whether he belongs to the player.
    HearInput();
}

void CharacterPlayer::OnHide(bool isShutdown, const Value& userData) {
    // The exchange leaves 0 behind, so the same effect is not hidden a second time by a later
    // change of target.
    if (!isShutdown) GameEntry::Effect->HideEffect(std::exchange(m_TargetEffectID, 0));
    Character::OnHide(isShutdown, userData);
}

// Works only in a tower level. BUFF_ID is a list parted by "|": type 1 adds its first entry for
// everyone, type 2 reads it as occupation and buff. With type 2 and "3|501", occupation 3 gets
// buff 501 and others get nothing. A list too short for its type adds nothing.
void CharacterPlayer::AddLevelBuff() {
    if (!LevelState::Get().IsTower()) return;
    const auto* level = LevelState::Get().GetCurrentLevelData();
    const std::vector<int32_t> ids = OtherTool::SplitToInt(level->BUFF_ID, "|");
    const auto add = [&](int32_t buff) {
        GetBuffs().AddBuff(buff, m_CharacterData.Get(), m_CharacterData.Get());
    };
    if (level->BUFF_TYPE == 1 && !ids.empty()) add(ids[0]);
    if (level->BUFF_TYPE == 2 && ids.size() > 1 && ids[0] == GetRow().OCCUPATION) add(ids[1]);
}

void CharacterPlayer::OnUpdate(float seconds, float unscaledSeconds) {
    Character::OnUpdate(seconds, unscaledSeconds);
    if (!IsAvailable()) return;
    const LevelState& scene = LevelState::Get();
    const bool canAct = scene.IsGameStart && !scene.IsStopInput;
    // Online he recovers nothing here; offline it also waits while the level is paused or input is
    // stopped.
    if (canAct && !scene.PauseGame && !IsOnline()) UpdatePower(seconds);
    if (scene.PauseGame) HoldCoolDowns(seconds);
    // What runs from here on may make him unavailable, hence the question is asked again after
    // each step before more of him is touched.
    GetAI().Update();
    if (IsAvailable() && GetAIFSM() && IsCanUpdateAIFSM()) GetAIFSM()->Update(seconds);
    if (!IsAvailable()) return;
    // Repeated in every frame in which he may not act, so no press or stick direction outlives the
    // stop. StopPress also sets m_IsStopped, by which UpdateKeys counts keys still held as pressed
    // once he may act again.
    if (!canAct) {
        OnHandleMoveEndCallback();
        return StopPress();
    }
    UpdateHandleAttack();
    if (!IsAvailable() || !BelongsToPlayer()) return;
    if (GetSkills() && !scene.PauseGame) GetSkills()->UpdateSkillInfo(seconds);
    if (!IsAvailable()) return;
    UpdateReports();
    UpdateKeys();
}

// A level's pause takes no time from what he waits for.
void CharacterPlayer::HoldCoolDowns(float seconds) {
    // This is a point in time, so moving it along with the pause keeps the span since the roll
    // unchanged: a roll at 10 s and a pause of 3 s give 13 s. Zero is left alone, as it marks that
    // there is no roll to count from.
    if (GetProperty().previousDodgeTime != 0) GetProperty().previousDodgeTime += seconds;
    if (!GetSkills()) return;
    for (const auto& [id, skill] : GetSkills()->GetAllSkills())
        if (skill->IsInCD()) skill->ChangeSkillCurCD(seconds);
}

// Ammunition and mana come back in steps.
void CharacterPlayer::UpdatePower(float seconds) {
    CharacterProperty& property = GetProperty();
    // Comes due at most once a call and drops what is left over. With an interval of 1 s and
    // frames of 0.4 s it fires on the third frame, at 1.2 s, and the count starts again from 0,
    // not 0.2.
    const auto isDue = [seconds](float& time, float every) {
        time += seconds;
        if (time < every) return false;
        time = 0;
        return true;
    };
    if (isDue(m_LastPowerRecoverTime, property.AmmuRecoverInternal))
        property.SetCurAmmu(property.GetCurAmmu() + property.GetBaseBatAttr(AttrType_t::AmmuRec, true));
    if (isDue(m_LastMPRecoverTime, property.MPRecoverInternal)) property.AddCurMP(property.MPRec);
}

// ---- who steers: the player, or his fighter by itself ----

bool CharacterPlayer::IsCanUpdateAIFSM() {
    const LevelState& scene = LevelState::Get();
    if (m_HandleInAuto || scene.IsStopPlayerAI || scene.IsStopAllAI || scene.PauseGame || scene.IsMainCity())
        return false;
    // His own fighter needs auto-battle switched on and its button shown; any other follows the
    // auto control in its data and stops with IsStopAI_InCamera.
    return BelongsToPlayer() ? scene.AutoFight && scene.ShowAutoFightButton
                             : !scene.IsStopAI_InCamera && m_CharacterData->GetAutoControl();
}

// Stick and attack input pass true with the present time, and IsCanUpdateAIFSM then holds
// auto-battle back. Without AutoFight the call changes nothing, so a flag set before stays as it
// was.
void CharacterPlayer::SetHandleInAutoState(bool isHandled, double realTime) {
    if (!LevelState::Get().AutoFight) return;
    m_HandleInAuto = isHandled;
    m_HandleInAutoTime = realTime;
}

void CharacterPlayer::SetMyCurrentTarget(Ptr<Character> target) {
    // Without this, choosing the same target again would hide its mark and start it anew.
    if (target == GetMyCurrentTarget()) return;
    Character::SetMyCurrentTarget(target);
    if (!BelongsToPlayer()) return;
    // The old mark has to go before its number is overwritten, or nothing could hide it any more.
    // A target whose BE_ATTACK is not 0 gets no new one.
    GameEntry::Effect->HideEffect(std::exchange(m_TargetEffectID, 0));
    if (target && target->GetRow().BE_ATTACK == 0)
        m_TargetEffectID = GameEntry::Effect->ShowCommonFollowEffect(
            AssetUtility::Effect::GetEffectPrefabPath("CommonEffect/Effect_Comon_Target01"), *target, -1,
            target->GetHitPoint(HitPoint::Point_Bottom), 0, true, true);
}

void CharacterPlayer::OnWeaponChange(Ptr<game::Weapon> weapon) {
    if (BelongsToPlayer()) {
        BGEvent.SendEvent(EVENT_FIGHT_CHARACTER_WEAPONCHANGE, weapon);
        if (weapon)
            GameEntry::Effect->ShowCommonFollowEffect(
                AssetUtility::Weapon::GetWeaponEffectAsset("CommonEffect/Effect_ChangeWeapon"), *this, 2);
    }
    const Ptr<WeaponData> data = weapon && weapon->IsAvailable() ? weapon->GetWeaponData() : nullptr;
    const std::vector<SkillData>& own = m_CharacterData->Skills;
    // An available weapon lends its skill as the fist; without one the fist falls back to the
    // first skill of his own, or to 0 if he has none.
    m_FistSkill = data ? data->GetWeaponSkillId() : own.empty() ? 0 : own[0].nSkillID;
    if (!GetSkills() || m_FistSkill == 0) return;
    const Ptr<Skill> skill = GetSkills()->GetSkill(m_FistSkill);
    // The first entry of the auto-release list follows the fist, so it does not keep the skill of
    // the weapon he had before.
    if (skill && !GetSkills()->m_AIAutoReleaseSkills.empty())
        GetSkills()->m_AIAutoReleaseSkills[0] = static_cast<Skill*>(skill);
}

// ---- what the server is told ----

bool CharacterPlayer::CanSync() const { return BelongsToPlayer() && m_NeedNetSync && IsOnline(); }

void CharacterPlayer::UpdateReports() {
    // The time is renewed only when a sample is really sent. After a long stand the span is
    // therefore over already, and the first new sample goes out at the next check.
    if (CanSync() && GetWorld().GetClock().m_RealTime - m_CurSyncFrequency > GlobalConst::SyncFrequencySpan)
        SyncCharacterInfo();
}

// The newest sample stands for those before it. While a blow moves him, the server knows better where he is,
// and a roll has told its end.
void CharacterPlayer::SyncCharacterInfo() {
    if (GetAI().IsInAnyState({CS::CS_BE_HIT, CS::CS_DIE, CS::CS_KNOCKFLY, CS::CS_KNOCKDOWN, CS::CS_Dodge}))
        return m_SyncMove.clear();
    if (m_SyncMove.empty()) return;
    // Must be a copy: clearing the list ends the life of its last element.
    const SyncMoveInfo newest = m_SyncMove.back();
    m_SyncMove.clear();
    m_CurSyncFrequency = GetWorld().GetClock().m_RealTime;
    GameEntry::GameRealTimeComp->OnValueChange(this, GetAI().GetCharacterState(), newest);
}

void CharacterPlayer::ChangeState(CS state, const Value& param) {
    Character::ChangeState(state, param);
    // Comes before the question of syncing, so presses are dropped offline as well.
    if (state == CS::CS_DIE) StopPress();
    if (!CanSync()) return;
    m_SyncMove.clear();  // of the state before
    switch (state) {     // the server knows these first
        // A skill is reported by SyncUseSkill instead, with its stage, whenever his appear changes
        // during it.
        case CS::CS_SKILL:
        case CS::CS_BE_HIT:
        case CS::CS_DIE:
        case CS::CS_DIZZY:
        case CS::CS_FROZEN:
        case CS::CS_SLEEP:
        case CS::CS_CHARM:
        case CS::CS_GRASP:
        case CS::CS_KNOCKFLY:
        case CS::CS_KNOCKDOWN:
        case CS::CS_STANDUP: return;
        case CS::CS_IDLE: {
            std::optional<BGGSFSMBaseData>& told = m_CharacterData->m_NetPackage;
            // ChangeStateNet has stored this package, so the idle is the server's own and is not
            // sent back. Resetting it uses it up: the next idle that begins here is reported.
            if (told && static_cast<CS>(told->nStateId) == CS::CS_IDLE) return told.reset();
            if (GetAI().GetPreviousState().As<StandUpState>()) return;
            break;
        }
        default: break;
    }
    GameEntry::GameRealTimeComp->OnStateChange(this, state, param);
}

void CharacterPlayer::OnStateEntered() {
    Character::OnStateEntered();
    BGEvent.SendEvent(EVENT_FIGHT_CHARACTER_STATE_CHANGE, this);
}

void CharacterPlayer::AppearChanged() {
    if (IsInState(CS::CS_SKILL) && CanSync()) SyncUseSkill();
}

void CharacterPlayer::SyncUseSkill() {
    const Ptr<Skill> skill = GetSkills() ? GetSkills()->GetCurrentSkill() : nullptr;
    if (!skill) return;
    // A combo's child names the skill it follows; for any other skill 0 is sent.
    const Ptr<Skill> before =
        GetSkills()->IsComboChildSkill(skill->GetSkillID()) ? skill->Combo_Skill.Get() : nullptr;
    GameEntry::GameRealTimeComp->OnUseSkill(this, skill, skill->GetLastSkillStage(),
                                            before ? before->GetSkillID() : 0);
}

// ---- what the server says ----

void CharacterPlayer::ChangeStateNet(const BGGSFSMBaseData& state) {
    // Stored before any state changes, because ChangeState looks at it to tell an ordered idle
    // from one of his own.
    m_CharacterData->m_NetPackage = state;
    // Only x and z are taken from the server; the height stays his present one.
    m_NetPos = {state.fPosX, GetPosition().y, state.fPosZ};
    const auto kind = static_cast<CS>(state.nStateId);
    CharacterAI& ai = GetAI();
    // The dead obey nothing but a rebirth, though the package and the position above have been
    // stored by then.
    if (IsInState(CS::CS_DIE) && kind != CS::CS_BORN) return;
    switch (kind) {
        case CS::CS_IDLE:
            // He is placed first, so that idle begins where the server has him.
            ResetToNetTransform(state, false);
            ReturnToIdle(ai);
            return m_SyncMove.clear();
        case CS::CS_DIE:
            ResetToNetTransform(state, true);
            ai.ChangeTo<DieState>();
            TellDeath();
            return;
        case CS::CS_BORN: ResetToNetTransform(state, false); return ReLive(false);
        case CS::CS_DIZZY: return ai.ChangeTo<DizzyState>();
        case CS::CS_FROZEN: return ai.ChangeTo<FrozenState>();
        case CS::CS_SLEEP: return ai.ChangeTo<SleepState>();
        case CS::CS_CHARM: return ai.ChangeTo<CharmState>();
        case CS::CS_GRASP: ai.ChangeTo<GraspState>(); return ChangeValueNet(state, CS::CS_Null);
        case CS::CS_KNOCKFLYDOWN: return FallAfterServer();
        case CS::CS_STANDUP: return ai.ChangeTo<StandUpState>();
        default: return;
    }
}

void CharacterPlayer::PushDamageValueNet(bool isAttacker, Ptr<Character> attacker,
                                         const BGGSFSMBaseData& damage) {
    const Ptr<Character> target = GetMyCurrentTarget();
    // A living target is kept when someone else strikes him. If there is none or it is dead, the
    // attacker takes its place, and a null attacker clears it.
    if (!target || target->IsInState(CS::CS_DIE)) SetMyCurrentTarget(attacker);
    if (attacker) attacker->SetFightState(true);
    Character::PushDamageValueNet(isAttacker, attacker, damage);
}

}  // namespace game
