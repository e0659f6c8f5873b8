#include "action/appears/Move.h"
#include "action/states/Air.h"
#include "action/states/Ground.h"
#include "action/states/SkillState.h"
#include "ai/AIFSM.h"
#include "buff/PassiveSkillManager.h"
#include "character/CharacterManager.h"
#include "character/kinds/Kinds.h"
#include "character/look/HangingEffects.h"
#include "combat/BattleHelper.h"
#include "combat/SkillController.h"
#include "combat/weapons/ServerWeapon.h"
#include "combat/weapons/Weapon.h"
#include "common/Constant.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/GlobalCacheValueManager.h"
#include "common/StringUtil.h"
#include "config/tables/SmallTables.h"
#include "engine/Input.h"
#include "engine/physics/Physics.h"
#include "hud/controls/FightKeys.h"
#include "scene/CameraComponent.h"
#include "scene/LevelState.h"
#include "scene/UnitQueries.h"

// What the stick, the buttons and the keys do with the player's own fighter. A press only chooses a skill;
// each frame releases it as soon as the blow before it lets it follow.

namespace game {

using CS = CHARACTER_STATE;
using Side = CharacterDirection;

// Each button has the number of its skill; these two have none of their own.
static constexpr int32_t kFist = -1, kWeapon = -2;

// Common blows and weapons go on while their button is held; others begin anew only when they are over.
static bool BeginsAnew(const Skill& skill) {
    return !skill.IsCurSkillCommon() && !SkillController::IsWeaponSkill(skill);
}
static bool IsGoingOn(const Character& owner, const Skill& skill) {
    return owner.GetAI().Get<SkillState>().m_CurSkill.Get() == &skill && BeginsAnew(skill);
}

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
    return BelongsToPlayer() && LevelState::Get().IsGameStart && !LevelState::Get().IsStopInput;
}

void CharacterPlayer::SetNextSkillId(int32_t skill) {
    if (skill != 0) m_Wish = {.m_Skill = skill};
    m_Wish.m_IsQueued = skill != 0;  // its press may still count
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
    if (IsInState(CS::CS_SKILL) && !GetCCManager().IsGround() &&
        !BattleHelper::GetDistanceFromCharacterAndGround(this))
        return;

    const bool isRun = std::hypot(stick.x, stick.y) >= GlobalCacheValueManager::JoyRun;
    const MoveMode mode = isRun ? MoveMode::ForwardRun : MoveMode::Forward;
    const auto move = [this, mode] {
        m_MoveAppear->SetMoveMode(mode);  // first: others are told how he begins
        m_Velocity = m_JoyStickDirection;
        GetAI().SendStateMessage(CS::CS_MOVE, {MoveType::MT_MoveToDir, m_JoyStickDirection, 1.0f});
    };
    if (IsInState(CS::CS_SKILL) && IsCanCombo) {
        GetEffects().StopAllSkillEffect(false);
        move();
    }
    if (GetAI().IsInAnyState(
            {CS::CS_IDLE, CS::CS_STOPMOVE, CS::CS_LAND, CS::CS_DriveVehicle, CS::CS_INTERACTION}))
        move();
    if (!IsInState(CS::CS_MOVE)) return;
    if (GetAI().Get<MoveState>().GetMoveType() != MoveType::MT_MoveToDir) move();
    m_MoveAppear->SetMoveMode(mode);
}

void CharacterPlayer::OnHandleMoveEndCallback() {
    if (!BelongsToPlayer()) return;
    m_IsRockerControl = false;
    m_JoyStickDirection = {};
}

// ---- buttons ----

void CharacterPlayer::OnHandleGameStopInputCallback(bool isStopped) {
    if (BelongsToPlayer() && isStopped) StopPress();
}
// Buttons send these with false as they are let go: then nothing is meant.
void CharacterPlayer::OnHandleJumpCallback(const Value& isPress) {
    if (IsInputAllowed() && (!isPress || isPress.ToBool())) JumpOrJumpAttack();
}
void CharacterPlayer::OnHandleDodgeCallback(const Value& isPress) {
    if (IsInputAllowed() && (!isPress || isPress.ToBool())) Roll();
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
    if (press.IsWeapon) return PressWeapon(press);
    if (!press.isPress) return m_Hands.Release(press.skillId, Now());
    if (press.skillId == kFist) return PressNormal(false);
    PressSkill(press.skillId);
}

// The fist: it also takes what lies there, and strikes differently in the air.
void CharacterPlayer::PressNormal(bool isKey) {
    m_Hands.Press(kFist, Now());
    if (!WentKeyDown(Key::K) && MayPickUp(isKey)) GetAI().SendStateMessage(CS::CS_PICKUP);
    else if (IsInTheAir()) StrikeInTheAir(isKey);
}

bool CharacterPlayer::IsInTheAir() const {
    return GetAI().IsInAnyState({CS::CS_JUMPUP, CS::CS_FALLDOWN}) && !GetCCManager().IsGround();
}

void CharacterPlayer::StrikeInTheAir(bool mayQueue) {
    const bool isLow = static_cast<bool>(GetWorld().Get<Physics>().Cast(
        GetPosition(), {0, -1, 0}, GetProperty().FalldownAttackHigh, layers::Mask(layers::Ground)));
    HandSkill(isLow ? JumpAttackSkillId : FalldownAttackSkillId, mayQueue);
}

// A dummy looks for nobody.
static bool MayFight(const Character& foe) {
    const Ptr<AIFSMState> mind = foe.GetAIFSM() ? foe.GetAIFSM()->GetCurrentAIState() : nullptr;
    return !mind || !mind->GetCharacterStageAIInfo()->SWITCH_TARGET.empty();
}

// What he holds he exchanges only when no foe is near, and nothing to break before him.
bool CharacterPlayer::MayPickUp(bool isKey) {
    constexpr float kNear = 2.5f, kAhead = 1.5f, kWide = 2;
    const bool isFree = GetAI().IsInAnyState({CS::CS_IDLE, CS::CS_MOVE, CS::CS_STOPMOVE}) ||
                        (isKey && IsInState(CS::CS_INTERACTION));
    if (!isFree || !IsCanSceneUnitPickUp()) return false;
    if (!GetWeapon()) return true;
    if (!UnitQuery{*this}.InRect(kWide, kAhead).empty()) return false;
    return std::ranges::none_of(GameEntry::Character->GetRivalCampCharacterInAlert(
                                    *this, {true, kNear, kNear, Constant::AreaType::Circle}),
                                [](const Ref<Character>& foe) { return MayFight(*foe); });
}

void CharacterPlayer::PressWeapon(const SkillInfo& press) {
    if (!press.isPress) return m_Hands.Release(kWeapon, Now());
    if (!IsOfUsedWeapon(press.skillId)) return;
    const bool isNew = !m_Hands.HasFinger(kWeapon);  // who holds it tells so in each frame
    if (isNew) m_Hands.Press(kWeapon, Now());
    HandSkill(press.skillId, isNew);
}

void CharacterPlayer::PressSkill(int32_t id) {
    const Ptr<Skill> skill = GetSkills()->GetSkill(id);
    if (!skill) return;
    const bool isEarly =
        skill->IsMPEnough() && (skill->IsInCD() ? skill->GetSkillCDTime() <= Hands::kTapLasts
                                                : !IsInVehicle && !GetSkills()->IsStateFor(*skill));
    if (!isEarly && !GetSkills()->CheckSkillCastState(id)) return;
    if (isEarly) {  // if a roll has kept it back already, it waits anew
        m_Hands.Ignore(id);
        ForgetChosen();
    }
    m_Hands.Press(id, Now());
    MakeRoomForTap();
    if (isEarly) return Remember(id, GetNextSkillId() != 0);
    const Ptr<Skill> current = GetSkills()->GetCurrentSkill();
    if (current == skill) {
        if (IsGoingOn(*this, *skill) && GetNextSkillId() == 0) Remember(id, false);
    } else if (current && !MayReplace(*current, *skill)) {
        Remember(id, true);
    } else if (InitToNewSkill(*skill)) {
        ForgetWish();  // it would replace this one
    }
    if (m_IsDoNormalSkillGuid) m_Hands.Ignore(kFist);
}

// On which button a skill lies now, of whatever kind it is.
int32_t CharacterPlayer::FindButton(int32_t skill) const {
    if (m_Hands.IsHeld(skill)) return skill;
    if (IsOfUsedWeapon(skill)) return kWeapon;
    const bool isFists = skill == m_FistSkill || skill == JumpAttackSkillId || skill == FalldownAttackSkillId;
    return isFists ? kFist : skill;
}

// What he takes up or loses meanwhile does not take the chosen one from its button.
int32_t CharacterPlayer::ButtonOf(const Skill& skill) const {
    return skill.GetSkillID() == m_ChosenSkill ? m_ChosenButton : FindButton(skill.GetSkillID());
}

bool CharacterPlayer::IsPressing(const Skill& skill) const {
    return GetSkills()->GetCurrentSkill() == &skill && m_Hands.IsHeld(ButtonOf(skill));
}

bool CharacterPlayer::IsPressSkill() const {
    return m_Hands.IsHeld(m_ChosenButton) || m_Hands.IsHeld(kWeapon);
}

void CharacterPlayer::StopPress() {
    m_Hands = {};
    ForgetWish();
    m_JumpUntil = m_RollUntil = 0;
    m_IsStopped = true;
    BGEvent.SendEvent(EVENT_GREENHAND_START_GREENHAND, true);
}

void CharacterPlayer::Remember(int32_t skill, bool isQueued) {
    if (isQueued) SetNextSkillId(skill);
    m_Wish = {skill, isQueued, Now() + Hands::kTapLasts};
}

void CharacterPlayer::ForgetWish() {
    if (m_Wish.m_IsQueued) SetNextSkillId(0);
    m_Wish = {};
}

// One that is not queued is handed in once: each try counts down a skill's first wait, and may tell the
// player what is missing.
void CharacterPlayer::HandInWish() {
    const Wish wish = m_Wish;
    const Shared<Skill> skill = wish.m_Skill != 0 ? GetSkills()->GetSkill(wish.m_Skill) : nullptr;
    const bool isOver = !wish.m_IsQueued && !m_Hands.HasFinger(wish.m_Skill) && Now() > wish.m_Until;
    if (!skill || isOver || !MayStillCome(*skill)) return ForgetWish();
    if (skill->IsInCD() || IsGoingOn(*this, *skill) || !GetSkills()->IsStateFor(*skill)) return;
    if (!wish.m_IsQueued) ForgetWish();
    HandInLate(*skill);
}

// Else he would have to exchange his weapon, leave his vehicle, rest or gather strength first, and long have
// forgotten it by then.
bool CharacterPlayer::MayStillCome(const Skill& skill) const {
    if (skill.GetSkillCDTime() > Hands::kTapLasts) return false;
    if (IsInVehicle && skill.GetType() != Constant::SkillType::Vehicle) return false;
    return skill.IsMPEnough() && (!skill.IsOfMainWeapon() || IsOfUsedWeapon(skill.GetSkillID()));
}

// Whose button has been let go since is taken for a tap.
void CharacterPlayer::HandInLate(Skill& skill) {
    HandSkill(skill.GetSkillID(), false);
    const int32_t button = ButtonOf(skill);
    if (GetSkills()->GetCurrentSkill() != &skill) {
        if (button == kWeapon && IsReadyState()) ForgetWish();  // it has nothing left to fire
    } else if (!m_Hands.IsHeld(button)) {
        m_Hands.Press(button, Now());
        m_Hands.Release(button, Now());
    }
}

// ---- choosing a skill ----

// It has just been chosen, and begins in the next frame.
bool CharacterPlayer::IsAboutToBegin(const Skill& skill) const {
    return IsPressing(skill) && IsReadyState() && GetSkills()->CheckSkillCastState(skill.GetSkillID());
}

bool CharacterPlayer::MayReplace(const Skill& current, const Skill& next) const {
    if (BeginsAnew(current) && IsAboutToBegin(current)) return false;
    if (!current.m_SkillConfigInfo || !current.IsSkillCommonActive() || IsCanCombo) return true;
    const int32_t difference = next.GetSkillWeight() - current.GetSkillWeight();
    return difference > 0 || (difference == 0 && !current.IsCurSkillCommon() && current.m_CanSwitch);
}

void CharacterPlayer::HandSkill(int32_t id, bool mayQueue) {
    if (!GetSkills()->CheckSkillCastState(id)) return;
    const Ptr<Skill> current = GetSkills()->GetCurrentSkill(), skill = GetSkills()->GetSkill(id);
    if (current == skill) return;
    if (!current || MayReplace(*current, *skill)) InitToNewSkill(*skill);
    else if (mayQueue) SetNextSkillId(id);
}

bool CharacterPlayer::InitToNewSkill(Skill& skill) {
    if (skill.IsCanCastSkill() != SkillCanNotCastReason::SCNCR_CAST) return false;
    const Shared<Skill> keep = &skill;  // a script that hears of a chain's end may exchange all of them
    if (const Ptr<Skill> current = GetSkills()->GetCurrentSkill()) current->StopSkill();
    GetSkills()->SetCurrentSkill(&skill);
    m_ChosenSkill = skill.GetSkillID();
    m_ChosenButton = FindButton(m_ChosenSkill);
    IsCanCombo = true;
    return true;
}

// ---- each frame ----

// Neither jump nor roll breaks off a weapon's blow or the picking up, and both last longer than a tap.
bool CharacterPlayer::IsHandBusy() const {
    const Ptr<Skill> blow = GetAI().Get<SkillState>().m_CurSkill.Get();
    return IsInState(CS::CS_PICKUP) || (blow && SkillController::IsWeaponSkill(*blow));
}

// Taps wait until then. The newest counts alone, and auto-battle begins no other blow before it.
void CharacterPlayer::MakeRoomForTap() {
    if (!IsHandBusy()) return;
    m_JumpUntil = m_RollUntil = 0;
    SetHandleInAutoState(true, GetWorld().GetClock().m_RealTime);
}

void CharacterPlayer::UpdateHandleAttack() {
    UpdataHandleInAutoTime();
    if (!GetSkills() || IsInState(CS::CS_DIE)) return m_Hands.Update(Now());  // taps grow old for him, too
    if (IsHandBusy())
        for (double* until : {&m_JumpUntil, &m_RollUntil, &m_Wish.m_Until})
            if (Now() < *until) *until = Now() + Hands::kTapLasts;
    if (Now() < m_JumpUntil && CanJump()) JumpOrJumpAttack();
    if (Now() < m_RollUntil && CanDodge()) Roll();
    const bool isNewFist = m_Hands.IsWaiting(kFist) && m_Hands.IsRecent(Now());
    if (isNewFist && IsInTheAir()) StrikeInTheAir(false);  // pressed with the jump
    if (IsCanCombo) {
        HandInWish();
        SelectHeld();
        ReleaseSelected();
    }
    ForgetChosen();
    m_Hands.Update(Now());
}

// Something has come before what was chosen, and its button is up by now.
void CharacterPlayer::ForgetChosen() {
    const Ptr<Skill> chosen = GetSkills()->GetCurrentSkill();
    if (!chosen || chosen->GetSkillID() != m_ChosenSkill) return;  // no press has chosen it
    if (!IsPressing(*chosen) && !GetAI().IsInAnyState({CS::CS_SKILL, CS::CS_DASH}))
        GetSkills()->SetCurrentSkill(nullptr);
}

bool CharacterPlayer::IsOfUsedWeapon(int32_t skill) const {
    const Ptr<ServerWeaponData> weapon = m_CharacterData->GetUsedWeapon();
    return weapon && weapon->GetSkillId() == skill;
}

// Whether it is the chosen one now.
bool CharacterPlayer::SelectWeapon() {
    const Ptr<ServerWeaponData> weapon = m_CharacterData->GetUsedWeapon();
    if (!weapon) return false;
    HandSkill(weapon->GetSkillId(), false);
    const Ptr<Skill> current = GetSkills()->GetCurrentSkill();
    return current && current->GetSkillID() == weapon->GetSkillId();
}

void CharacterPlayer::SelectHeld() {
    // A press of the weapon comes between the blows of a fist that is held.
    if (m_Hands.IsWaiting(kWeapon) && SelectWeapon()) return;
    if (m_Hands.IsHeld(kFist)) {
        if (IsReadyState()) HandSkill(m_FistSkill, false);
        return;
    }
    // One that waits has been pressed anew.
    const bool isStillHeld = m_Hands.IsHeld(m_ChosenButton) && m_Wish.m_Skill != m_ChosenButton;
    const Ptr<Skill> held = isStillHeld ? GetSkills()->GetSkill(m_ChosenButton) : nullptr;
    if (held && held->m_SkillConfigInfo->Skill_Update == 1) {
        if (held->IsInCD() || held->IsInPreCD() || !held->IsPointEnough() || !held->IsMPEnough())
            m_Hands.Ignore(m_ChosenButton);  // enough of it
        else if (IsReadyState()) HandSkill(m_ChosenButton, false);
    }
    if (m_Hands.IsHeld(kWeapon) && IsReadyState()) SelectWeapon();
}

void CharacterPlayer::ReleaseSelected() {
    const Shared<Skill> skill = static_cast<Skill*>(GetSkills()->GetCurrentSkill());
    if (!skill || !IsPressing(*skill) || !MayRelease(*skill)) return;
    if (m_Wish.m_Skill == skill->GetSkillID()) ForgetWish();
    if (!GetSkills()->CheckSkillCastState(skill->GetSkillID())) return;
    const int32_t button = ButtonOf(*skill);  // the cast may cost him the weapon
    GetSkills()->ReleaseSkill(skill.Get());
    m_Hands.Answer(button);
    if (skill->StrikesAtOnce()) m_Hands.Ignore(button);  // one stroke a press
    if (!m_IsDoNormalSkillGuid) return;
    m_Hands.Ignore(kFist);
    m_Hands.Ignore(skill->GetSkillID());
}

bool CharacterPlayer::MayRelease(Skill& skill) {
    if (!PlaceWeapons(skill) || IsGoingOn(*this, skill)) return false;
    const bool isPlaying = GetAI().Get<SkillState>().m_CurSkill.Get() == &skill;
    if (isPlaying && !skill.GetSkillAppear(skill.GetSkillStage())) return false;  // its last blow has begun
    return !skill.IsOfPickedUpWeapon() || (GetWeapon() && GetWeapon()->IsAvailable());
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
        if (!GetSkills()->GetBulletIsCanFire(&skill)) return false;
        if (SkillController::IsWeaponSkill(skill)) weapon->SetCurrentWeaponPoint(weapon->m_FirePoint);
    }
    return true;
}

// ---- jump and roll ----

void CharacterPlayer::JumpOrJumpAttack() {
    const Ptr<Skill> chosen = GetSkills() ? GetSkills()->GetCurrentSkill() : nullptr;
    const bool isFree = CanJump() && !(chosen && IsAboutToBegin(*chosen));
    MakeRoomForTap();
    m_JumpUntil = isFree ? 0 : Now() + Hands::kTapLasts;
    if (m_JumpUntil != 0) return;
    SetNextSkillId(0);
    m_Velocity.y = GetProperty().JumpPower;
    const bool isRun = IsInState(CS::CS_MOVE) && m_MoveAppear->GetMoveMode() == MoveMode::ForwardRun;
    StartJump(*this, {GetCharacterDirection(), isRun});
}

void CharacterPlayer::Roll() {
    MakeRoomForTap();
    m_RollUntil = CanDodge() ? 0 : Now() + Hands::kTapLasts;
    SetNextSkillId(0);
    Dodge(m_IsRockerControl ? m_JoyStickDirection : GetObject().GetForward());
}

// ---- keys ----

void CharacterPlayer::OnUseShortcutKey(Key key, size_t index) {
    if (index >= m_CharacterData->Skills.size()) return;
    const int32_t skill = m_CharacterData->Skills[index].nSkillID;
    if (skill == 0) return;
    if (WentAttackKeyDown(key)) PressSkill(skill);
    if (GetWorld().GetInput().WentUp(key)) m_Hands.Release(skill, Now());
}

bool CharacterPlayer::WentKeyDown(Key key) const {
    return GetWorld().GetInput().WentDown(key) && FightKeys::Reaches(GetWorld(), key);
}

// It takes over from auto-battle.
bool CharacterPlayer::WentAttackKeyDown(Key key) {
    const bool isDown = WentKeyDown(key);
    if (isDown) SetHandleInAutoState(true, GetWorld().GetClock().m_RealTime);
    return isDown;
}

void CharacterPlayer::UpdateKeys() {
    const Input& input = GetWorld().GetInput();
    const Vec2 stick{input.GetAxis("Horizontal"), input.GetAxis("Vertical")};
    if (stick != Vec2{} && FightKeys::DoesStick(GetWorld())) {
        m_IsSteeredByKeys = true;
        OnHandleMoveDirectionCallback(stick);
    } else if (std::exchange(m_IsSteeredByKeys, false)) {
        OnHandleMoveEndCallback();
    }
    if (LevelState::Get().IsMainCity() || !GetSkills()) return;

    // What is held as a scene, a fall or a pause ends counts as pressed then.
    const bool isReached = FightKeys::Reaches(GetWorld(), Key::J);
    const bool isBack = std::exchange(m_IsStopped, !isReached) && isReached;
    const auto isPressed = [&](Key key) { return WentAttackKeyDown(key) || (isBack && input.IsHeld(key)); };
    if (isPressed(Key::J)) PressNormal(true);
    if (input.WentUp(Key::J)) m_Hands.Release(kFist, Now());
    if (WentKeyDown(Key::K)) JumpOrJumpAttack();
    if (WentKeyDown(Key::L)) Roll();
    OnUseShortcutKey(Key::N, 5);
    OnUseShortcutKey(Key::M, 6);
    if (input.WentUp(Key::Q) && FightKeys::Reaches(GetWorld(), Key::Q))
        BGEvent.SendEvent(EVENT_FIGHT_CHARACTER_CLICKCHANGEWEAPON);
    if (input.WentUp(Key::H)) m_Hands.Release(kWeapon, Now());  // it may be gone by now
    const Ptr<ServerWeaponData> weapon = m_CharacterData->GetUsedWeapon();
    if (!weapon) return;
    const SkillInfo fire{.isPress = true, .skillId = weapon->GetSkillId(), .IsWeapon = true};
    if (isPressed(Key::H)) BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_ATTACK_NORMAL, fire);
    if (input.WentUp(Key::H))
        BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_ATTACK_NORMAL, {.skillId = fire.skillId, .IsWeapon = true});
}

// ---- mana from blows ----

void CharacterPlayer::AddMPHitTarget(Character& target, int32_t damage) {
    if (IsOnline()) return;
    int32_t ofHits = 0, ofKill = 0;
    if (const auto* monster = dynamic_cast<CharacterMonster*>(&target)) {
        const Ptr<CharacterMonsterData> data = monster->GetMonsterData();
        if (!data || !data->MonsterInfo) return;
        ofHits = data->MonsterInfo->Hit_GetMP;
        ofKill = data->MonsterInfo->Kill_GetMP;
    } else if (dynamic_cast<CharacterPlayer*>(&target) && !target.BelongsToPlayer()) {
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
