#include "action/appears/Move.h"
#include "action/states/Ground.h"
#include "action/states/SkillState.h"
#include "buff/PassiveSkillManager.h"
#include "character/kinds/Kinds.h"
#include "combat/BattleHelper.h"
#include "combat/SkillController.h"
#include "combat/weapons/ServerWeapon.h"
#include "combat/weapons/Weapon.h"
#include "common/Constant.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/Geometry.h"
#include "common/GlobalCacheValueManager.h"
#include "common/StringUtil.h"
#include "config/tables/SmallTables.h"
#include "engine/Input.h"
#include "engine/physics/Physics.h"
#include "scene/CameraComponent.h"
#include "scene/LevelState.h"

// What the stick, the buttons and the keys do with the player's own fighter. A press only chooses a skill;
// each frame releases it as soon as the blow before it lets it follow.

namespace game {

using CS = CHARACTER_STATE;
using Side = CharacterDirection;

static constexpr double kHold = 0.2;  // seconds that a press counts, however short it is

void CharacterPlayer::HearInput() {
    Hear(EVENT_FIGHT_GAME_STOPINPUT, &CharacterPlayer::OnHandleGameStopInputCallback);
    Hear(EVENT_FIGHT_UIINPUT_MOVE_DIRECTION, &CharacterPlayer::OnHandleMoveDirectionCallback);
    Hear(EVENT_FIGHT_UIINPUT_MOVE_END, &CharacterPlayer::OnHandleMoveEndCallback);
    Hear(EVENT_FIGHT_UIINPUT_ATTACK_NORMAL, &CharacterPlayer::OnHandleAttackCallback);
    Hear(EVENT_RESET_NORMAL_SKILL, &CharacterPlayer::OnHandleResetNormalSkillCallback);
    Hear(EVENT_FIGHT_UIINPUT_PLAYERJUMP, &CharacterPlayer::OnHandleJumpCallback);
    Hear(EVENT_FIGHT_UIINPUT_PLAYERDODGE, &CharacterPlayer::OnHandleDodgeCallback);
    Hear(EVENT_FIGHT_UIINPUT_REMOVEWEAPON, &CharacterPlayer::OnHandleRemoveWeaponCallback);
}

bool CharacterPlayer::IsInputAllowed() const {
    return IsOwner() && LevelState::Get().IsGameStart && !LevelState::Get().IsStopInput;
}

void CharacterPlayer::SetNextSkillId(int32_t skill) {
    m_NextSkillId = skill;
    BGEvent.SendEvent(EVENT_FIGHT_CHARACTER_NEXTSKILLCHANGE, skill);
}

// ---- the stick ----

void CharacterPlayer::OnHandleMoveDirectionCallback(Vec2 stick) {
    if (!IsInputAllowed()) return;
    SetHandleInAutoState(true, GetWorld().GetClock().m_RealTime);
    if (stick == Vec2{}) return;
    m_IsRockerControl = true;
    m_JoyStickDirection = m_Velocity = OtherTool::GetFrezzeModeDirection(stick.x, stick.y);
    SetNextSkillId(0);
    if (IsInState(CS::CS_SKILL) && !BattleHelper::GetDistanceFromCharacterAndGround(this)) return;

    const auto move = [this] {
        GetAI().SendStateMessage(CS::CS_MOVE, {MoveType::MT_MoveToDir, m_JoyStickDirection, 1.0f});
    };
    if (IsInState(CS::CS_SKILL) && IsCanCombo) {
        StopAllSkillEffect(false);
        move();
    }
    if (GetAI().IsInAnyState(
            {CS::CS_IDLE, CS::CS_STOPMOVE, CS::CS_LAND, CS::CS_DriveVehicle, CS::CS_INTERACTION}))
        move();
    if (!IsInState(CS::CS_MOVE)) return;
    if (GetAI().Get<MoveState>().GetMoveType() != MoveType::MT_MoveToDir) move();
    const bool isRun = std::hypot(stick.x, stick.y) >= GlobalCacheValueManager::JoyRun;
    m_MoveAppear->SetMoveMode(isRun ? MoveMode::ForwardRun : MoveMode::Forward);
}

void CharacterPlayer::OnHandleMoveEndCallback() {
    if (!IsOwner()) return;
    m_IsRockerControl = false;
    m_JoyStickDirection = {};
}

// ---- buttons ----

void CharacterPlayer::OnHandleGameStopInputCallback(bool isStopped) {
    if (IsOwner() && isStopped) StopPress();
}
// Comes with the press, and again as the button is let go. After a jump that is no wish to be remembered.
void CharacterPlayer::OnHandleJumpCallback() {
    if (IsInputAllowed() && (!std::exchange(m_HasJumped, false) || CanJump())) JumpOrJumpAttack();
}
void CharacterPlayer::OnHandleDodgeCallback() {
    if (IsInputAllowed()) Roll();
}
void CharacterPlayer::OnHandleRemoveWeaponCallback() {
    if (IsInputAllowed()) RemoveWeapon(false);
}

void CharacterPlayer::OnHandleAttackCallback(const SkillInfo& press) {
    if (!IsInputAllowed() || !GetSkills()) return;
    if (press.skillType == SkillBtnType::PetSkill) {  // others are the pet's own
        const auto* skill = press.petSkillData.Find<const PetSkillData>();
        if (!skill || skill->skillType != 1) return;
    }
    SetHandleInAutoState(true, GetWorld().GetClock().m_RealTime);
    if (press.skillId == -1) return PressNormal(press.isPress, false);
    if (press.IsWeapon) return PressWeapon(press);
    if (press.isPress) PressSkill(press);
    else LetGo();
}

void CharacterPlayer::BeginPress() {
    m_PressTime = GetWorld().GetClock().m_GameTime;
    m_HasStarted = m_IsLettingGo = false;
}

// The fist: it also takes what lies there, and strikes differently in the air.
void CharacterPlayer::PressNormal(bool isPress, bool mayQueue) {
    if (!isPress) return LetGo();
    BeginPress();
    if (GetAI().IsInAnyState({CS::CS_IDLE, CS::CS_MOVE, CS::CS_STOPMOVE}) && IsCanSceneUnitPickUp()) {
        GetAI().SendStateMessage(CS::CS_PICKUP);
    } else if (GetAI().IsInAnyState({CS::CS_JUMPUP, CS::CS_FALLDOWN}) && !GetCCManager().IsGround()) {
        const bool isLow = static_cast<bool>(GetWorld().Get<Physics>().Cast(
            GetPosition(), {0, -1, 0}, GetProperty().FalldownAttackHigh, layers::Mask(layers::Ground)));
        HandSkill({.isPress = true, .skillId = isLow ? JumpAttackSkillId : FalldownAttackSkillId}, mayQueue);
    }
    m_NormalInputInfo.isPress = m_InputInfo.isPress = true;
}

void CharacterPlayer::PressWeapon(const SkillInfo& press) {
    const Ptr<ServerWeaponData> weapon = m_CharacterData->GetUsedWeapon();
    if (!weapon || weapon->GetSkillId() != press.skillId) return;
    m_WeaponInputInfo.skillId = press.skillId;
    m_WeaponInputInfo.isPress = press.isPress;
    HandSkill({.isPress = true, .skillId = press.skillId}, false);
    m_InputInfo.isPress = false;
}

void CharacterPlayer::PressSkill(const SkillInfo& press) {
    BeginPress();
    const Ptr<Skill> skill = GetSkills()->GetSkill(press.skillId);
    if (skill && skill->IsInCD() && skill->GetSkillCDTime() <= kHold) return Remember(press);
    if (!GetSkills()->CheckSkillCastState(press.skillId)) return;
    const Ptr<Skill> current = GetSkills()->GetCurrentSkill();
    if (current) m_InputInfo.skillId = current->GetSkillID();
    if (current && current == skill) {
        m_InputInfo.isPress = true;
    } else {
        if (!skill || !skill->m_SkillConfigInfo) return;
        if (!current || MayReplace(*current, *skill)) {
            InitToNewSkill(press, *skill);
        } else {
            SetNextSkillId(press.skillId);
            Remember(press);  // the stick empties the queue
        }
    }
    if (m_IsDoNormalSkillGuid) m_NormalInputInfo.isPress = false;
}

// A short tap holds until it has started something, or its moment is over.
void CharacterPlayer::LetGo() {
    m_IsLettingGo = !m_HasStarted && GetWorld().GetClock().m_GameTime - m_PressTime < kHold;
    if (!m_IsLettingGo) m_NormalInputInfo.isPress = m_InputInfo.isPress = false;
}

void CharacterPlayer::StopPress() {
    m_NormalInputInfo.isPress = m_InputInfo.isPress = m_WeaponInputInfo.isPress = m_IsLettingGo = false;
    m_Remembered.reset();
    m_JumpUntil = m_RollUntil = 0;
    BGEvent.SendEvent(EVENT_GREENHAND_START_GREENHAND, true);
}

void CharacterPlayer::Remember(const SkillInfo& press) {
    m_Remembered = press;
    m_RememberedUntil = GetWorld().GetClock().m_GameTime + kHold;
}

// Once: each try counts down a skill's first wait, and may tell the player what is missing.
void CharacterPlayer::HandInRemembered() {
    if (!m_Remembered) return;
    if (GetWorld().GetClock().m_GameTime > m_RememberedUntil) return m_Remembered.reset();
    const Ptr<Skill> skill = GetSkills()->GetSkill(m_Remembered->skillId);
    if (!skill || skill->IsInCD()) return;
    const SkillInfo press = *std::exchange(m_Remembered, {});
    if (m_NextSkillId != press.skillId) HandSkill(press, false);
}

// ---- choosing a skill ----

bool CharacterPlayer::MayReplace(const Skill& current, const Skill& next) const {
    if (!current.m_SkillConfigInfo || !current.IsSkillCommonActive() || IsCanCombo) return true;
    const int32_t difference = next.GetSkillWeight() - current.GetSkillWeight();
    return difference > 0 || (difference == 0 && !current.IsCurSkillCommon() && current.m_CanSwitch);
}

void CharacterPlayer::HandSkill(const SkillInfo& press, bool mayQueue) {
    if (!GetSkills()->CheckSkillCastState(press.skillId)) return;
    const Ptr<Skill> current = GetSkills()->GetCurrentSkill();
    if (current && m_InputInfo.skillId == press.skillId) {
        m_InputInfo.isPress = press.isPress;
        return;
    }
    const Ptr<Skill> skill = GetSkills()->GetSkill(press.skillId);
    if (!skill || !skill->m_SkillConfigInfo) return;
    if (!current || MayReplace(*current, *skill)) InitToNewSkill(press, *skill);
    else if (mayQueue) SetNextSkillId(press.skillId);
}

bool CharacterPlayer::InitToNewSkill(const SkillInfo& press, Skill& skill) {
    if (skill.IsCanCastSkill() != SkillCanNotCastReason::SCNCR_CAST) return false;
    if (const Ptr<Skill> current = GetSkills()->GetCurrentSkill()) current->StopSkill();
    GetSkills()->SetCurrentSkill(&skill);
    IsCanCombo = true;
    m_InputInfo = press;
    return true;
}

// ---- each frame ----

void CharacterPlayer::UpdateHandleAttack() {
    if (GetWorld().GetClock().m_RealTime - m_HandleInAutoTime > 1) SetHandleInAutoState(false, 0);
    if (!GetSkills() || IsInState(CS::CS_DIE)) return;
    const double now = GetWorld().GetClock().m_GameTime;
    if (now < m_JumpUntil && CanJump()) JumpOrJumpAttack();
    if (now < m_RollUntil && CanDodge()) Roll();
    if (IsCanCombo) {
        HandInRemembered();
        SelectHeld();
        if (m_NextSkillId != 0) HandSkill({.isPress = true, .skillId = m_NextSkillId}, false);
        ReleaseSelected();
    }
    if (m_IsLettingGo && now - m_PressTime >= kHold)
        m_NormalInputInfo.isPress = m_InputInfo.isPress = m_IsLettingGo = false;
}

bool CharacterPlayer::IsReadyState() const {
    return GetAI().IsInAnyState({CS::CS_IDLE, CS::CS_STOPMOVE, CS::CS_MOVE, CS::CS_LAND, CS::CS_INTERACTION});
}

void CharacterPlayer::SelectHeld() {
    const Ptr<Skill> held = m_InputInfo.isPress ? GetSkills()->GetSkill(m_InputInfo.skillId) : nullptr;
    if (m_NormalInputInfo.isPress) {
        if (IsReadyState()) HandSkill(m_NormalInputInfo, false);
    } else if (held && held->m_SkillConfigInfo && held->m_SkillConfigInfo->Skill_Update == 1) {
        if (held->IsInCD() || held->IsInPreCD() || !held->IsPointEnough() || !held->IsMPEnough())
            m_InputInfo.isPress = false;  // enough of it
        else if (IsReadyState()) HandSkill(m_InputInfo, false);
    }
    if (m_NormalInputInfo.isPress || !m_WeaponInputInfo.isPress) return;
    if (const Ptr<ServerWeaponData> weapon = m_CharacterData->GetUsedWeapon())
        m_WeaponInputInfo.skillId = weapon->GetSkillId();
    if (IsReadyState()) HandSkill(m_WeaponInputInfo, false);
}

void CharacterPlayer::ReleaseSelected() {
    const Shared<Skill> skill = static_cast<Skill*>(GetSkills()->GetCurrentSkill());
    if (!IsPressSkill() || !skill || !MayRelease(*skill)) return;
    if (m_NextSkillId == skill->GetSkillID()) SetNextSkillId(0);
    if (!GetSkills()->CheckSkillCastState(skill->GetSkillID())) return;
    GetSkills()->ReleaseSkill(skill.Get());
    m_Remembered.reset();
    m_HasStarted = true;
    if (m_IsDoNormalSkillGuid || m_IsLettingGo)  // the tap has done its work
        m_InputInfo.isPress = m_NormalInputInfo.isPress = m_IsLettingGo = false;
}

bool CharacterPlayer::MayRelease(Skill& skill) {
    const int32_t type = skill.m_SkillConfigInfo->Skill_Type, id = skill.GetSkillID();
    const bool isGun = type == Constant::SkillType::PickedUpWeapon;
    if (!m_WeaponInputInfo.isPress && (type == Constant::SkillType::MainWeapon || id == m_WeaponInputInfo.skillId))
        return false;
    if (!PlaceWeapons(skill)) return false;
    if (!m_NormalInputInfo.isPress && (isGun || id == m_NormalInputInfo.skillId)) return false;
    const bool isRunning = GetAI().Get<SkillState>().m_CurSkill.Get() == &skill;
    if (isRunning && !skill.IsCurSkillCommon() && !SkillController::IsWeaponSkill(skill)) return false;
    return !isGun || (GetWeapon() && GetWeapon()->IsAvailable());
}

// The weapon that is about to fire comes into the hand, the other one goes to its place. False: it is empty.
bool CharacterPlayer::PlaceWeapons(Skill& skill) {
    for (const int32_t slot : {1, 2}) {
        const Ptr<ServerWeaponData> weapon = m_CharacterData->GetHaveWeaponDataFitByPos(slot);
        if (!weapon) continue;
        if (weapon->GetSkillId() != skill.GetSkillID()) {
            weapon->SetCurrentWeaponPoint(weapon->m_Point);
            continue;
        }
        if (GetProperty().GetCurAmmu() < skill.GetSkillBulletCost()) return false;
        if (SkillController::IsWeaponSkill(skill)) weapon->SetCurrentWeaponPoint(weapon->m_FirePoint);
    }
    return true;
}

// ---- jump and roll ----

void CharacterPlayer::JumpOrJumpAttack() {
    m_HasJumped = CanJump();
    m_JumpUntil = m_HasJumped ? 0 : GetWorld().GetClock().m_GameTime + kHold;
    if (!m_HasJumped) return;
    SetNextSkillId(0);
    GetCCManager().CharacterGravitySpeed = m_Velocity.y = GetProperty().JumpPower;
    const bool isRun = IsInState(CS::CS_MOVE) && m_MoveAppear->GetMoveMode() == MoveMode::ForwardRun;
    GetAI().SendStateMessage(CS::CS_JUMPUP, {GetCharacterDirection(), isRun});
}

void CharacterPlayer::Roll() {
    m_RollUntil = CanDodge() ? 0 : GetWorld().GetClock().m_GameTime + kHold;
    SetNextSkillId(0);
    Dodge(m_IsRockerControl ? m_JoyStickDirection : GetObject().GetForward());
}

// ---- keys ----

void CharacterPlayer::OnUseShortcutKey(Key key, size_t index) {
    const Input& input = GetWorld().GetInput();
    const bool isDown = input.WentDown(key);
    if ((!isDown && !input.WentUp(key)) || index >= m_CharacterData->Skills.size()) return;
    const SkillInfo press{.isPress = isDown, .skillId = m_CharacterData->Skills[index].nSkillID};
    if (press.skillId == 0) return;
    if (isDown) PressSkill(press);
    else LetGo();
}

void CharacterPlayer::UpdateKeys() {
    const Input& input = GetWorld().GetInput();
    const Vec2 stick{input.GetAxis("Horizontal"), input.GetAxis("Vertical")};
    constexpr Key kWays[] = {Key::W, Key::A, Key::S, Key::D, Key::Up, Key::Left, Key::Down, Key::Right};
    const bool isLetGo = std::ranges::any_of(kWays, [&](Key key) { return input.WentUp(key); });
    if (stick != Vec2{}) OnHandleMoveDirectionCallback(stick);
    else if (isLetGo) OnHandleMoveEndCallback();
    if (LevelState::Get().IsMainCity() || !GetSkills()) return;

    if (input.WentDown(Key::J)) PressNormal(true, true);
    if (input.WentUp(Key::J)) LetGo();
    if (input.WentDown(Key::K)) JumpOrJumpAttack();
    if (input.WentUp(Key::L)) Roll();
    OnUseShortcutKey(Key::N, 5);
    OnUseShortcutKey(Key::M, 6);
    if (input.WentUp(Key::Q)) BGEvent.SendEvent(EVENT_FIGHT_CHARACTER_CLICKCHANGEWEAPON);
    const Ptr<ServerWeaponData> weapon = m_CharacterData->GetUsedWeapon();
    if (weapon && (input.WentDown(Key::H) || input.WentUp(Key::H)))
        BGEvent.SendEvent(
            EVENT_FIGHT_UIINPUT_ATTACK_NORMAL,
            {.isPress = input.WentDown(Key::H), .skillId = weapon->GetSkillId(), .IsWeapon = true});
}

// ---- mana from blows ----

void CharacterPlayer::AddMPHitTarget(Character& target, int32_t damage) {
    if (GlobalCacheValueManager::m_CanSync) return;
    int32_t ofHits = 0, ofKill = 0;
    if (const auto* monster = dynamic_cast<CharacterMonster*>(&target)) {
        const Ptr<CharacterMonsterData> data = monster->GetMonsterData();
        if (!data || !data->MonsterInfo) return;
        ofHits = data->MonsterInfo->Hit_GetMP;
        ofKill = data->MonsterInfo->Kill_GetMP;
    } else if (dynamic_cast<CharacterPlayer*>(&target) && !target.IsOwner()) {
        const auto* row =
            DataConfigSystemConstantInfoList::Singleton().GetInfoById("Fight_SkillPower_Value_Get_Hurt");
        if (!row) return;
        ofHits = StringUtil::ToInt(row->VALUE1);
        ofKill = StringUtil::ToInt(row->VALUE2);
    }
    const double life = target.GetProperty().GetMaxHP();
    if (damage > 0 && life > 0) GetProperty().AddCurMP(std::min(damage / life, 1.0) * ofHits);
    else if (damage <= 0 && target.IsInState(CS::CS_DIE)) GetProperty().AddCurMP(ofKill);
}

}  // namespace game
