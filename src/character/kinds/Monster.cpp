/*
 * Runs a monster from its first state to its hiding, and adds the summoned kind, which may follow
 * an owner and may die of age. OnShow gives it its head bar and weapons and starts listening for
 * the line events; OnUpdate then drives states, armour, skills and AI, in that order. A networked
 * monster takes its first state, direction and HP changes from packages, and its AI and armour are
 * not run here. The lines to its target share m_LineTarget and two effect ids: DrawLines fills
 * them and ClearLines reads them, so a new drawing is preceded by a clearing.
 */
#include "action/appears/Idle.h"
#include "action/appears/Move.h"
#include "action/states/Acts.h"
#include "ai/AIFSM.h"
#include "character/CharacterManager.h"
#include "character/kinds/Kinds.h"
#include "character/look/HangingEffects.h"
#include "combat/SkillController.h"
#include "combat/WeaponComponent.h"
#include "common/AssetUtility.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/Geometry.h"
#include "common/OtherTool.h"
#include "common/StringUtil.h"
#include "config/tables/SceneTables.h"
#include "effect/EffectManager.h"
#include "hud/UIHUDManager.h"
#include "scene/CameraComponent.h"
#include "scene/LevelState.h"
#include "schema/ConfigModel/CharacterInfoInfo.h"

namespace game {

using CS = CHARACTER_STATE;

// The strings are the names under which the members are registered. They are written by hand, so
// renaming a member in C++ leaves its registered name as it was.
const ClassOf<CharacterMonster, Character> CharacterMonster::s_Class{
    "CharacterMonster",
    Property("MonsterData", &CharacterMonster::GetMonsterData),
    Method("OnHandleNetConnetLineEffect", &CharacterMonster::OnHandleNetConnetLineEffect),
    Field("m_TargetEffectLineID", &CharacterMonster::m_TargetEffectLineID),
    Field("m_OwenerEffectLineID", &CharacterMonster::m_OwenerEffectLineID),
};

static std::string EffectPath(std::string_view name) {
    return AssetUtility::Effect::GetEffectPrefabPath(name);
}

// Gives null when the data is of another kind, so a caller has to test the result, as OnShow does.
Ptr<CharacterMonsterData> CharacterMonster::GetMonsterData() const {
    return dynamic_cast<CharacterMonsterData*>(m_CharacterData.Get());
}

// The base fills in the data first, since the row and the package are read from it. Without a
// package the monster is wholly local and nothing more is done. One that the package already calls
// dead gets the death state and loses its mesh, so no body is seen standing; its direction is
// still taken from the package.
void CharacterMonster::InitData() {
    Character::InitData();
    const ConfigModel::CharacterInfoInfo& row = GetRow();
    m_IdleAppear = MakeAppear<IdleAppear>(AppearState::Idle, AppearState::IdleMain);
    m_MoveAppear = MakeAppear<MonsterMoveAppear>(row.MOVE_ANIMATION, row.RUN_ANIMATION, row.IS_BACKMOVE == 1);
    m_BornAppear = MakeAppear<MonsterBornAppear>();
    if (!m_CharacterData->m_NetPackage) return;
    if (static_cast<CS>(m_CharacterData->m_NetPackage->nStateId) == CS::CS_DIE) {
        GetAI().SendStateMessage(CS::CS_DIE);
        SetMeshState(false);
    }
    ResetToNetCharacterDirection(*m_CharacterData->m_NetPackage);
}

// The first state is sent before the base sets up the AI, so the AI starts on a monster that
// already has one.
void CharacterMonster::InitAIFSM() {
    SetCharacterFirstState();
    Character::InitAIFSM();
}

void CharacterMonster::SetCharacterFirstState() {
    // A package counts only for a networked character. The optional is copied, so what is read
    // below stays the same whatever the state message does to the character's data.
    if (const std::optional<BGGSFSMBaseData> told = m_CharacterData->m_NetPackage; told && IsNetCharacter()) {
        GetAI().SendStateMessage(CS::CS_IDLE);  // a blow that came before his body is no state
        // A skill goes through PushSkillNet, which takes the package as a cast; the other states
        // go through ChangeStateNet.
        return static_cast<CS>(told->nStateId) == CS::CS_SKILL ? PushSkillNet(*told) : ChangeStateNet(*told);
    }
    const Vec3 here = GetPosition();
    // Ground higher than the monster means it would start inside the floor, so it just stands. At
    // the ground's height or above it, it falls: with ground at 2, a y of 1.9 idles, while 2 and 5
    // both fall.
    if (OtherTool::GetPointOnGround_Y(here.x, here.z) > here.y) return GetAI().SendStateMessage(CS::CS_IDLE);
    GetAI().SendStateMessage(CS::CS_FALLDOWN, {GetCharacterDirection(), false});
}

// The flat one goes only where the projector draws him.
void CharacterMonster::OnRealtimeShadow(double level) {
    // Both conditions must hold: level 2 gives no realtime shadow, and level 3 gives one only
    // while the camera's flag is set.
    ShowRealtimeShadow(level > 2 && GameEntry::Camera->m_bShowOtherPlayerShadow);
}

// A robot gets the head bar of a player. Another monster gets one only if its row has BloodHead at
// 1, and the rest have none. The listeners are added last, when the HUD and weapons are in place.
void CharacterMonster::OnShow(const Value& userData) {
    Character::OnShow(userData);
    UseFaceType = LevelState::Get().GetCustomFaceTypeByLabel(m_CharacterData->Label);
    if (const Ptr<UIHUDManager> hud = UIHUDManager::Singleton()) {
        const Ptr<CharacterMonsterData> data = GetMonsterData();
        if (m_CharacterData->m_IsRobot) {
            hud->AddPlayerHud(*this);
        } else if (data && data->MonsterInfo && data->MonsterInfo->BloodHead == 1) {
            hud->AddMonsterHud(*this);
            SetHudActive(false);  // until it is hit
        }
    }
    AddBagWeapon();
    // A position of 0 means that no weapon is in use, and then none is put in its hands.
    if (const Ptr<WeaponInfos> infos = m_CharacterData->GetWeaponInfos();
        infos && infos->CurrentUsingPos != 0)
        GameEntry::Weapon->AddWeapon(m_CharacterData.Get());
    m_WeaponLight = GetObject().Find("Weapon_Light");
    if (m_WeaponLight) m_WeaponLight->SetActive(false);
    Hear(EVENT_FIGHT_SHOW_EFFECT_LINE, &CharacterMonster::OnHandleShowEffectLine);
    Hear(EVENT_FIGHT_SHOW_TARGET_EFFECT_LINE, &CharacterMonster::OnHandleIsShowLine);
    Hear(EVENT_PLAYER_CONNET_TARGET, &CharacterMonster::OnHandleNetConnetLineEffect);
}

// It carries its first weapon as one that is picked up.
void CharacterMonster::AddBagWeapon() {
    const Ptr<WeaponInfos> infos = m_CharacterData->GetWeaponInfos();
    // The bag weapon is the one under key 1. A monster without weapon data or without that key is
    // left as it is, and so is one whose weapon has no row in the unit list.
    if (!infos || infos->MainWeaponInfos.find(1) == infos->MainWeaponInfos.end()) return;
    const auto* unit = DataConfigSceneUnitInfoList::Singleton().GetInfoById(
        infos->MainWeaponInfos.find(1)->second->WeaponId);
    // The durability comes from the row, so the weapon starts with the full value of the table.
    if (unit) GameEntry::Weapon->AddPickUpWeapon(m_CharacterData->CharacterID, *unit, unit->Durability);
}

void CharacterMonster::OnUpdate(float seconds, float unscaledSeconds) {
    Character::OnUpdate(seconds, unscaledSeconds);
    if (!IsAvailable()) return;
    GetAI().Update();
    // Asked again because the state update may have ended the monster; what follows needs one that
    // still exists. The same question comes before the AI for the same reason.
    if (!IsAvailable()) return;
    UpdateArmor(seconds);
    if (GetSkills() && BelongsToPlayer()) GetSkills()->UpdateSkillInfo(seconds);
    if (IsAvailable() && GetAIFSM() && IsCanUpdateAIFSM()) GetAIFSM()->Update(seconds);
}

// The AI rests if any one of these holds. A networked monster is left out because its states come
// in packages, and an AI here would contend with them.
bool CharacterMonster::IsCanUpdateAIFSM() {
    const LevelState& scene = LevelState::Get();
    return !IsNetCharacter() && !scene.IsStopMonsterAI && !scene.IsStopAI_InCamera && !scene.IsStopAllAI &&
           !scene.IsMainCity() && !scene.PauseGame;
}

// ---- armour: it mends when nothing hits, and comes back some time after it broke ----

void CharacterMonster::UpdateArmor(float seconds) {
    // An unbroken shield waits until more than 3 seconds have passed since the last hit, then
    // gains ArmorRecover at most once a second. Hit at 10.0, it gets nothing at 13.0 and its first
    // share just after; the next comes no sooner than a second later.
    constexpr double kCalm = 3, kEvery = 1;  // seconds
    CharacterProperty& property = GetProperty();
    if (IsNetCharacter() || !property.HaveArmor || IsInState(CHARACTER_STATE::CS_DIE)) return;
    const double now = GetWorld().GetClock().m_GameTime;
    if (!property.IsArmorBreaking) {
        if (now - LastBeHitTime <= kCalm || now - property.LastArmorRecoverTime < kEvery) return;
        property.LastArmorRecoverTime = static_cast<float>(now);
        return property.SetCurShield(property.GetBaseBatAttr(AttrType_t::CurrentShield, true) +
                                     property.ArmorRecover);
    }
    // A rest time of 0 means that broken armour stays broken. It also keeps the division below
    // from dividing by zero.
    if (property.ArmorRestNeedTime == 0) return;
    const double whole = property.GetBaseBatAttr(AttrType_t::MaxShield, true);
    property.ArmorRestTime += seconds;
    // The share of the rest that has passed, held at 1 so that a long frame can't overfill the
    // shield. With 5 seconds needed, 2 passed and a maximum of 200, the part is 0.4 and the shield
    // in recovery is set to 80.
    const double part = std::min(property.ArmorRestTime / property.ArmorRestNeedTime, 1.0f);
    // Only a finished rest resets the shield, and this comes before the last recovery value is
    // set, which is then the whole maximum.
    if (part >= 1) SetShieldReset(whole);
    property.SetShieldInRecover(whole * part);
}

// ---- blows and states ----

void CharacterMonster::BeHitBackHitFlyHitBroken(Character& attacker, const SkillStageRow& stage,
                                                CharacterHitState hitState, float buffDuration,
                                                int32_t damage) {
    Character::BeHitBackHitFlyHitBroken(attacker, stage, hitState, buffDuration, damage);
    // The head bar was hidden in OnShow, and a blow brings it out. The check inside ShowLife
    // matters here, as the base call may have killed the monster.
    ShowLife();
}

// Death hides it for good.
void CharacterMonster::ShowLife() {
    if (IsAvailable() && !IsInState(CS::CS_DIE)) SetHudActive(true);
}

void CharacterMonster::PushDamageValueNet(bool isAttacker, Ptr<Character> attacker,
                                          const BGGSFSMBaseData& damage) {
    Character::PushDamageValueNet(isAttacker, attacker, damage);
    if (!IsAvailable()) return;
    ShowLife();
    // The value is added with its sign, so a loss has to come as a negative number: 100 HP and -30
    // leave 70. Only a networked monster's HP is changed in this place.
    if (IsNetCharacter()) GetProperty().SetCurHP(GetProperty().GetCurHP() + damage.nRealDamageValue);
}

// The lines go before the event is sent, so whoever hears of the death finds the monster already
// without them.
void CharacterMonster::OnStateEntered() {
    Character::OnStateEntered();
    if (IsInState(CS::CS_DIE)) ClearLines();
    BGEvent.SendEvent(EVENT_FIGHT_CHARACTER_STATE_CHANGE, this);
}

// ---- lines to whom it is after ----

void CharacterMonster::SetMyCurrentTarget(Ptr<Character> target) {
    // The same target again changes nothing; otherwise the effects would be taken down and started
    // anew on each repeated call.
    if (target == GetMyCurrentTarget()) return;
    Character::SetMyCurrentTarget(target);
    SetEffectLine();
}

void CharacterMonster::SetEffectLine() {
    // Lines are for the monster whose Label was last announced, and only while they are switched
    // on. Both values come by events, and switching on does not draw by itself: the label event, a
    // new target or becoming visible does.
    if (!m_ShowsLine || m_LineLabel != m_CharacterData->Label) return;
    ClearLines();
    // Forgotten only after ClearLines, which needs the old target to find the line. If there is no
    // new target, or its row has BE_ATTACK other than 0, the monster stays without lines.
    m_LineTarget = nullptr;
    if (const Ptr<Character> target = GetMyCurrentTarget(); target && target->GetRow().BE_ATTACK == 0)
        DrawLines(*target);
}

void CharacterMonster::DrawLines(Character& target) {
    const std::string end = EffectPath("CommonEffect/Effect_Comon_TargetLine02");
    const auto mark = [&end](Character& one) {
        return GameEntry::Effect->ShowCommonFollowEffect(
            end, one, -1, one.GetHitPoint(HitPoint::Point_Bottom), 0, true, true);
    };
    // The two end marks are kept by id so that ClearLines can hide them. The line between them
    // gives no id here and is found again by its target, hence m_LineTarget below.
    m_TargetEffectLineID = mark(target);
    m_OwenerEffectLineID = mark(*this);
    constexpr auto kFoot = static_cast<int32_t>(HitPoint::Point_Bottom);
    GameEntry::Effect->ShowConnetTargetLineEffect(EffectPath("CommonEffect/Effect_Comon_TargetLine01"), *this,
                                                  target, kFoot, kFoot);
    m_LineTarget = &target;
}

// Nobody is joined to who is out of sight.
void CharacterMonster::InternalSetVisible(bool visible) {
    // The base changes the visibility first. On becoming visible the lines are made anew from the
    // current target, so a change of target made while hidden is taken in.
    Character::InternalSetVisible(visible);
    if (visible) SetEffectLine();
    else if (m_LineTarget) ClearLines();
}

void CharacterMonster::OnHide(bool isShutdown, const Value& userData) {
    // Done before the base hides the character, while its effects and target can still be reached.
    // On shutdown the lines are left alone.
    if (!isShutdown && m_CharacterData) ClearLines();
    Character::OnHide(isShutdown, userData);
}

void CharacterMonster::ClearLines() {
    GameEntry::Effect->HideEffect(m_TargetEffectLineID);
    GameEntry::Effect->HideEffect(m_OwenerEffectLineID);
    if (m_LineTarget) GetEffects().ClearConnetTargetLineEffect(m_LineTarget->GetId(), true);
}

void CharacterMonster::OnHandleShowEffectLine(std::string_view label) {
    m_LineLabel = StringUtil::ToInt(label);
    SetEffectLine();
}

void CharacterMonster::OnHandleIsShowLine(bool isShow) {
    m_ShowsLine = isShow;
    if (!isShow) ClearLines();
}

// "monster|target", as character ids; a target of 0 takes the lines away.
void CharacterMonster::OnHandleNetConnetLineEffect(std::string_view ids) {
    const std::vector<int32_t> pair = OtherTool::SplitToInt(ids, "|");
    // The event reaches each listening monster, so one with another id ignores it, as it does a
    // text with fewer than two numbers. For "12|34" only monster 12 draws a line, to character 34.
    if (pair.size() < 2 || pair[0] != m_CharacterData->CharacterID) return;
    ClearLines();
    // Besides its own, this removes the connecting lines to whichever targets are still held.
    // Lines drawn below do not ask for the label or the switch that SetEffectLine checks.
    if (pair[1] == 0) return GetEffects().ClearAllConnetTargetLineEffect();
    if (const Ptr<Character> target = GameEntry::Character->GetCharacterByCharacterID(pair[1]))
        DrawLines(*target);
}

// ---- summoned ones ----

const ClassOf<CharacterSummoner, CharacterMonster> CharacterSummoner::s_Class{"CharacterSummoner"};

// The cast is to a reference, so data of another kind throws std::bad_cast instead of giving null.
CharacterSummonerData& CharacterSummoner::GetSummonerData() const {
    return dynamic_cast<CharacterSummonerData&>(*m_CharacterData);
}

// The base has to show the monster before effect, animation and attachment use its body. The
// owner's state is looked at after listening begins, so a death is caught whether it came before
// or comes later.
void CharacterSummoner::OnShow(const Value& userData) {
    CharacterMonster::OnShow(userData);
    ShowBornEffect();
    ShowBornAnimation();
    if (const Ptr<Character> master = GetSummonerData().m_Owner.Get(); master && IsSummonedBind())
        GameEntry::Entity->Attach(GetId(), master->GetId(), master->GetHitPoint(HitPoint::Point_Bottom));
    Hear(EVENT_FIGHT_CHARACTER_DIE, &CharacterSummoner::OnHandleCharacterDie);
    if (const Ptr<Character> master = GetSummonerData().m_Owner.Get();
        master && master->IsInState(CS::CS_DIE))
        OnHandleCharacterDie(master->GetCharacterData());  // while it was on its way
}

void CharacterSummoner::ShowBornEffect() {
    const std::string& effect = GetSummonerData().BornEffect;
    const Ptr<Object> foot = GetHitPoint(HitPoint::Point_Bottom);
    if (!effect.empty() && foot)
        GameEntry::Effect->ShowCommonEffect(EffectPath(effect), 2, foot->GetPosition(), foot->GetEuler(),
                                            {1, 1, 1});
}

// "clip", or "clip|1": nothing hurts it meanwhile.
void CharacterSummoner::ShowBornAnimation() {
    // "7|1" plays clip 7 and makes the summoned one invincible meanwhile; "7" plays it without
    // that. An empty text or a clip of 0 means no birth animation, and then the AI is never
    // stopped.
    const std::vector<int32_t> clip = OtherTool::SplitToInt(GetSummonerData().BornAnim, "|");
    if (clip.empty() || clip[0] == 0) return;
    m_IsBeingBorn = GetAI().IsStopAI = true;
    GetAI().SendStateMessage(CS::CS_PLAYANIMATION,
                             {clip[0], StateCallback(On(&CharacterSummoner::OnPlayOver, this))});
    GetProperty().IsInvincible_PlayAnim = clip.size() > 1 && clip[1] == 1;
}

// Reached by the callback of the clip or from OnUpdate if the state was replaced. It must undo all
// three flags, or the AI would stay stopped or the invincibility would last.
void CharacterSummoner::OnPlayOver() {
    m_IsBeingBorn = GetAI().IsStopAI = GetProperty().IsInvincible_PlayAnim = false;
}

void CharacterSummoner::OnUpdate(float seconds, float unscaledSeconds) {
    CharacterMonster::OnUpdate(seconds, unscaledSeconds);
    if (!IsAvailable()) return;
    if (m_IsBeingBorn && !IsInState(CS::CS_PLAYANIMATION)) OnPlayOver();  // another clip has taken its place
    const CharacterSummonerData& data = GetSummonerData();
    // Age grows in unscaled time, but only in frames where scaled time moves. At half speed a
    // lifetime of 10 still lasts 10 unscaled seconds, while a pause adds nothing.
    if (seconds > 0) m_Duration += unscaledSeconds;
    // A DestoryTime of 0 or less means that age never ends it.
    if (data.DestoryTime > 0 && m_Duration >= data.DestoryTime) GetAI().SendStateMessage(CS::CS_DIE);
    // A bound one takes its owner's direction each frame. Availability is asked again, since the
    // death message above may have changed it.
    if (IsAvailable() && IsSummonedBind() && data.m_Owner)
        SetToDir(VectorOf(data.m_Owner->GetCharacterDirection()));
}

void CharacterSummoner::OnAttachTo(EntityLogic& parent, Object& place, const Value& userData) {
    CharacterMonster::OnAttachTo(parent, place, userData);
    m_ParentEntityId = parent.GetId();
    // Position and rotation are zeroed relative to the parent, so it sits exactly on the
    // attachment place. The parent's id is kept for OnHandleCharacterDie.
    GetObject().SetLocalPose({}, {}, {1, 1, 1});
}

void CharacterSummoner::OnHandleCharacterDie(Ptr<CharacterData> data) {
    const CharacterSummonerData& own = GetSummonerData();
    // When the one it hangs on dies, it is hidden at once, without a death state. An id of 0 means
    // it was never attached and must not match data whose own id is 0.
    if (data->EntityId == m_ParentEntityId && m_ParentEntityId != 0)
        return GameEntry::Character->HideCharacter(own.CharacterID);
    // Otherwise it dies with its owner only if SummonedDeathBind is 1. The owner is recognised by
    // being the same data object, not by an equal id.
    if (own.SummonedDeathBind == 1 && own.m_Owner && own.m_Owner->GetCharacterData() == data)
        GetAI().SendStateMessage(CS::CS_DIE);
}

// It is detached before the base hides it, so it does not go while still hanging on its master.
void CharacterSummoner::OnHide(bool isShutdown, const Value& userData) {
    if (IsSummonedBind()) GameEntry::Entity->Detach(GetId());
    CharacterMonster::OnHide(isShutdown, userData);
}

}  // namespace game
