/*
 * Shows and hides a fighter at different depths: its renderers, its model object, or the whole
 * entity together with its bar and AI. CanShowEffect remembers the last choice for the renderers,
 * so that parts which arrive later can be hidden too. Going out of sight first settles what
 * running routines had left to do, and reviving begins with hidden renderers before the state
 * machine is told. The rest handles layers, a brief weapon light and the change between the two
 * kinds of shadow.
 */
#include "action/State.h"
#include "buff/BuffManager.h"
#include "character/Character.h"
#include "character/CharacterManager.h"
#include "character/kinds/Kinds.h"
#include "character/look/BodyLook.h"
#include "character/look/HangingEffects.h"
#include "combat/SkillController.h"
#include "combat/weapons/ServerWeapon.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/GlobalCacheValueManager.h"
#include "common/OtherTool.h"
#include "effect/EffectManager.h"
#include "engine/picture/Renderer.h"
#include "hud/UIHUDManager.h"
#include "scene/CameraComponent.h"
#include "scene/LevelState.h"
#include "schema/ConfigModel/CharacterInfoInfo.h"
#include "schema/ConfigModel/LevelConfigInfo.h"

// This fighter's body: whether it is seen, its light and shadow.

namespace game {
namespace {

bool HasPetOfPlayers(const Character& character) {
    return character.GetCharacterData()->m_IsRobot || dynamic_cast<const CharacterPlayer*>(&character) ||
           dynamic_cast<const CharacterPlayerNet*>(&character);
}

}  // namespace

// ---- whether it is seen ----

BodyLook& Character::GetLook() const { return *m_Look; }

void Character::SetMeshState(bool isShow) {
    // StopBlinking() stands first so that it also runs when hiding; behind isShow it would be
    // skipped then.
    if (GetLook().StopBlinking() && isShow) SetHudActive(true);  // which blinking had taken away
    for (Renderer* renderer : GetObject().GetAllBelow<Renderer>()) renderer->SetEnabled(isShow);
    m_CharacterData->CanShowEffect = isShow;
    if (HasPetOfPlayers(*this)) SetMyPetModelState(isShow);
}

void Character::HideNewParts() {
    // The renderers are not remembered one by one, so the whole hiding is done again and finds the
    // new ones.
    if (m_CharacterData && !m_CharacterData->CanShowEffect) SetMeshState(false);
}

void Character::OnAttached(EntityLogic& child, Object& place, const Value& userData) {
    Entity::OnAttached(child, place, userData);
    if (m_Look) m_Look->OnWeapon(child);
}

void Character::OnDetached(EntityLogic& child, const Value& userData) {
    Entity::OnDetached(child, userData);
    if (m_Look) m_Look->OnWeapon(child);
}

// Out of sight its routines end, so what they had still to do is done now.
void Character::InternalSetVisible(bool visible) {
    bool leaves = false;
    if (!visible) {
        EndPause();
        SetRoundSoundSerialID(0);
        m_Pickups.clear();  // what he still stands in comes back by itself
        // The answer is kept until the base class has switched visibility, because HideCharacter
        // may end this character's show and so has to come last.
        leaves = GetLook().Settle();
        // While the routine runs it has not yet put out its light, and once stopped it never
        // would.
        const Ptr<Object> light = m_Light.IsRunning() ? GetWeaponLight() : nullptr;
        if (light) light->SetActive(false);
        if (m_SkillBack.IsRunning()) SkillBackSpeed = m_BeHitTime = 0;
    } else {
        GetCCManager().ForgetWay();  // his state went on, but nobody moved him
    }
    Entity::InternalSetVisible(visible);
    if (leaves) GameEntry::Character->HideCharacter(m_CharacterData->CharacterID);
}

void Character::SetModelState(bool isShow) {
    if (m_CharacterModel) m_CharacterModel->SetActive(isShow);
    // The static shadow needs all three: a shown model, no realtime shadow and no vehicle. With
    // isShow true and a realtime shadow it stays off.
    if (m_StaticShadow) m_StaticShadow->SetActive(isShow && !m_HasRealtimeShadow && !IsInVehicle);
    if (HasPetOfPlayers(*this)) SetMyPetModelState(isShow);
}

void Character::SetHudActive(bool isActive) {
    if (const Ptr<UIHUDManager> hud = UIHUDManager::Singleton())
        hud->SetHUDActive(m_CharacterData->CharacterID, isActive);
}

void Character::HideSelf(bool isHide) {
    GetProperty().IsInvincible_Hide = isHide;
    GetAI().IsStopAI = isHide;
    // One that is shown again while dead gets no bar.
    SetHudActive(!isHide && !IsInState(CHARACTER_STATE::CS_DIE));
    SetVisible(!isHide);
    if (HasPetOfPlayers(*this)) SetMyPetModelState(!isHide);
    BGEvent.SendEvent(EVENT_FIGHT_CHARACTER_HIDE, isHide);
    if (!isHide) return;
    BGEvent.SendEvent(EVENT_UI_CLEAR_CHARACTER_TOP_UIUNIT, m_CharacterData->EntityId);
    GetEffects().RemoveSkillWarnEffect();
}

void Character::ReLive(bool maxHP) {
    SetMeshState(false);  // until it is born
    if (maxHP) GetProperty().SetCurHP(GetProperty().GetMaxHP());
    if (IsMainPlayer()) GameEntry::Camera->SetLookTarget(&GetObject());
    // The bar follows the visibility of the entity, not the renderers that were just switched off.
    SetHudActive(IsVisible());
    GetAI().SendStateMessage(CHARACTER_STATE::CS_BORN);
    // Entering the state may have hidden this character, and then nothing below may touch it.
    if (!IsAvailable()) return;
    ShowModelEffects();  // death has taken them away
    const ConfigModel::LevelConfigInfo* level = LevelState::Get().GetCurrentLevelData();
    if (!level) return;
    if (IsMainPlayer() && level->Role_Ring == 1) GameEntry::Effect->ShowRoleRingEffect(*this);
    // Offline the buffs are added here, with himself as both characters of the call. A ReviveBuff
    // of "12|0|7" adds 12 and 7 and skips 0.
    if (!IsOnline())
        for (const int32_t buff : OtherTool::SplitToInt(level->ReviveBuff, "|"))
            if (buff > 0) GetBuffs().AddBuff(buff, m_CharacterData.Get(), m_CharacterData.Get());
    if (!IsMainPlayer() || level->Is_Boom != 1 || !m_SkillController) return;
    for (const int32_t id : OtherTool::SplitToInt(GetRow().REVIVE_SKILL, "|"))
        if (const Ptr<Skill> skill = m_SkillController->GetSkill(id)) m_SkillController->ReleaseSkill(skill);
}

// It may strike with another weapon now.
void Character::OnStateEntered() {
    if (m_Look) m_Look->ShowOwnWeapon();
}

// ---- layers, light, shadow ----

void Character::SetLayerRecursively(int32_t layer) {
    // The whole tree goes first and the weapon points are set back afterwards; the other way round
    // they would be overwritten. An empty slot gives no point and is passed over.
    GetObject().SetTreeLayer(layer);
    for (const auto& [slot, weapon] : m_CharacterData->MainWeaponInfo)
        if (const Ptr<Object> point = weapon ? GetHitPoint(weapon->GetCurrentWeaponPoint()) : nullptr)
            point->SetTreeLayer(layers::Default);  // a main weapon is always seen
}

Ptr<Object> Character::GetWeaponLight() const {
    return ServerWeapon ? ServerWeapon->GetWeaponLight() : nullptr;
}

void Character::ShowWeaponLight() {
    const Ptr<Object> light = GetWeaponLight();
    if (!light) return;
    // An earlier countdown would put out the new light too soon: with a second call after 0.06 s
    // it would go dark 0.04 s later instead of after its full 0.1 s.
    m_Light.Stop();
    light->SetActive(true);
    m_Light = StartRoutine(HideWeaponLight(light));
}

// The Ref is taken by value, since the routine outlives the call, and is tested after the wait
// because the light may be gone by then.
Routine Character::HideWeaponLight(Ref<Object> light) {
    co_await Seconds(0.1f);
    if (light) light->SetActive(false);
}

void Character::ShowRealtimeShadow(bool isShow) {
    // Stored even when there is no static shadow, because SetModelState reads it whenever the
    // model is switched.
    m_HasRealtimeShadow = isShow;
    if (m_StaticShadow) m_StaticShadow->SetActive(!IsInVehicle && !isShow);
}

}  // namespace game
