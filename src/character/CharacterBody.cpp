#include "action/State.h"
#include "base/Log.h"
#include "buff/BuffManager.h"
#include "character/Character.h"
#include "character/CharacterManager.h"
#include "character/kinds/Kinds.h"
#include "combat/SkillController.h"
#include "combat/weapons/ServerWeapon.h"
#include "common/AssetUtility.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/GlobalCacheValueManager.h"
#include "common/OtherTool.h"
#include "common/ResourcesExtension.h"
#include "effect/EffectManager.h"
#include "engine/picture/Renderer.h"
#include "hud/UIHUDManager.h"
#include "scene/CameraComponent.h"
#include "scene/LevelState.h"
#include "scene/SceneDataManager.h"
#include "schema/ConfigModel/CharacterInfoInfo.h"

// This fighter's body: its materials and their flashes, whether it is seen, its light and shadow.

namespace game {
namespace {

constexpr Color kWhite{1, 1, 1, 1}, kBlack{0, 0, 0, 1};

// The colours between which it pulses while nothing makes it flinch.
constexpr Color kPulseLight[] = {{1, 0.855f, 0, 1}, {1, 0.42f, 0, 1}};
constexpr Color kPulseOutline[] = {{1, 0.322f, 0, 1}, {1, 0.788f, 0, 1}};

void Blend(Material& material, const std::string& name, Color to, bool isLerp) {
    if (!material.HasProperty(name)) return;
    const Color from = material.GetColor(name);
    const float part = isLerp ? 0.1f : 1.0f;
    material.SetColor(name,
                      {Lerp(from.r, to.r, part), Lerp(from.g, to.g, part), Lerp(from.b, to.b, part), from.a});
}

bool HasPetOfPlayers(const Character& character) {
    return character.GetCharacterData()->m_IsRobot || dynamic_cast<const CharacterPlayer*>(&character) ||
           dynamic_cast<const CharacterPlayerNet*>(&character);
}

}  // namespace

// ---- materials: each character has its own, so that a flash touches nobody else ----

void Character::InitBodyRender() {
    if (!m_OtherMaterial.empty()) return;  // its own are known, and covered now
    if (m_BodyMeshRenderers.empty() && m_CharacterModel)
        for (const Object* part : m_CharacterModel->GetChildren())
            if (const Ptr<Renderer> renderer = part->Get<Renderer>()) m_BodyMeshRenderers.push_back(renderer);
    m_BodyMaterials.clear();
    for (const Ref<Renderer>& renderer : m_BodyMeshRenderers)
        m_BodyMaterials.push_back(renderer ? renderer->GetMaterials() : std::vector<Shared<Material>>());
}

void Character::RefreshMat() {
    const std::string other = m_OtherMaterial;
    const Shared<Material> covering = m_CoveringMaterial;
    ReSetCharacterMaterials();
    m_BodyMeshRenderers.clear();
    InitBodyRender();
    if (covering) SetCharacterMaterials(other, covering.Get());
}

void Character::SetMaterial(Color hitColor, float rim, bool changesOutline, Color lineColor, bool isLerp) {
    for (const Ref<Renderer>& renderer : m_BodyMeshRenderers) {
        if (!renderer) continue;
        for (const Shared<Material>& material : renderer->GetMaterials()) {
            if (!material) continue;
            material->SetNumber("_HitRim", rim);
            Blend(*material, "_HitRimColor", hitColor, isLerp);
            if (changesOutline) Blend(*material, "_OutLineColor", lineColor, isLerp);
        }
    }
}

void Character::StartSetCharacterMaterial(HitMaterialsType type, float seconds) {
    m_Flash.Stop();
    if (!m_BodyMeshRenderers.empty()) m_Flash = StartRoutine(FlashMaterial(type, seconds));
}

Routine Character::FlashMaterial(HitMaterialsType type, float seconds) {
    switch (type) {
        case HitMaterialsType::HIT:
        case HitMaterialsType::BLOCK: SetMaterial(kWhite, 1, false, {}, false); break;
        case HitMaterialsType::Invincible: SetMaterial({1, 0.718f, 0, 1}, 1, false, {}, false); break;
        case HitMaterialsType::ImmunityHardStraight:
            SetMaterial({1, 0.098f, 0.016f, 1}, 1, false, {}, false);
            break;
        default: SetMaterial(kWhite, 0, false, {}, false); break;
    }
    co_await Seconds(seconds);
    SetMaterial(kWhite, 0, false, {}, false);
}

void Character::StartSetImmuneStraightMaterial(float seconds) {
    m_Pulse.Stop();
    m_IsPulsing = true;
    m_Pulse = StartRoutine(PulseImmuneStraight(seconds));
}

Routine Character::PulseImmuneStraight(float seconds) {
    constexpr float kLater = 0.35f;
    for (;; seconds = kLater) {
        m_IsUpColor = true;
        co_await Seconds(seconds);
        m_IsUpColor = false;
        co_await Seconds(seconds);
    }
}

void Character::Pulse() {
    const size_t phase = m_IsUpColor ? 0 : 1;
    if (m_IsPulsing) SetMaterial(kPulseLight[phase], 1, true, kPulseOutline[phase], true);
}

void Character::StopImmuneStraightMaterialCoroutine() {
    SetMaterial(kWhite, 0, true, kBlack, false);
    m_Pulse.Stop();
    m_IsPulsing = false;
}

void Character::StopRim() {
    m_Flash.Stop();
    SetMaterial(kWhite, 0, false, {}, false);
    GameEntry::Effect->HideBeHitEffect(*this);
}

void Character::SetCharacterMaterials(const std::string& name, Ptr<Material> material) {
    if (!material) return;
    for (const Ref<Renderer>& renderer : m_BodyMeshRenderers)
        if (renderer)
            renderer->SetMaterials(std::vector<Shared<Material>>(renderer->GetMaterialCount(),
                                                                 static_cast<Material*>(material)));
    m_OtherMaterial = name;
    m_CoveringMaterial = static_cast<Material*>(material);
}

void Character::ReSetCharacterMaterials() {
    m_WantedMaterial.clear();
    m_CoveringMaterial = nullptr;
    if (std::exchange(m_OtherMaterial, "").empty()) return;
    for (size_t i = 0; i < m_BodyMeshRenderers.size() && i < m_BodyMaterials.size(); ++i)
        if (m_BodyMeshRenderers[i]) m_BodyMeshRenderers[i]->SetMaterials(m_BodyMaterials[i]);
}

void Character::ChangeCharacterMat(const std::string& name) {
    if (name.empty()) return;
    const bool isKey = name.starts_with("Assets/");
    const std::string key = isKey ? name : AssetUtility::Character::GetCharacterMatPath(name);
    if (key == m_OtherMaterial || key == m_WantedMaterial) return;
    m_WantedMaterial = key;
    ResourcesExtension::LoadAsset(key, On(&Character::OnMaterialLoaded, this), 0, &Material::s_Class);
}

void Character::OnMaterialLoaded(std::string_view key, const Value& asset) {
    auto* material = asset.Find<Material>();
    if (key != m_WantedMaterial) return;  // something else is wanted by now
    if (!material) return LogError("there is no material " + std::string(key));
    ReSetCharacterMaterials();
    SetCharacterMaterials(std::string(key), material);
}

// ---- whether it is seen ----

void Character::SetMeshState(bool isShow) {
    m_Twinkle.Stop();
    for (Renderer* renderer : GetObject().GetAllBelow<Renderer>()) renderer->SetEnabled(isShow);
    m_CharacterData->CanShowEffect = isShow;
    if (HasPetOfPlayers(*this)) SetMyPetModelState(isShow);
}

void Character::SetModelState(bool isShow) {
    if (m_CharacterModel) m_CharacterModel->SetActive(isShow);
    if (m_StaticShadow && !isShow) m_StaticShadow->SetActive(false);
    if (m_StaticShadow && isShow && !GameEntry::Camera->m_bShowOtherPlayerShadow && !IsOwner())
        m_StaticShadow->SetActive(true);
    if (HasPetOfPlayers(*this)) SetMyPetModelState(isShow);
}

void Character::SetHudActive(bool isActive) {
    if (const Ptr<UIHUDManager> hud = UIHUDManager::Singleton())
        hud->SetHUDActive(m_CharacterData->CharacterID, isActive);
}

void Character::HideSelf(bool isHide) {
    GetProperty().IsInvincible_Hide = isHide;
    GetAI().IsStopAI = isHide;
    SetHudActive(!isHide);
    SetVisible(!isHide);
    if (HasPetOfPlayers(*this)) SetMyPetModelState(!isHide);
    BGEvent.SendEvent(EVENT_FIGHT_CHARACTER_HIDE, isHide);
    if (!isHide) return;
    BGEvent.SendEvent(EVENT_UI_CLEAR_CHARACTER_TOP_UIUNIT, m_CharacterData->EntityId);
    RemoveSkillWarnEffect();
}

void Character::HideCharacter(float delay) {
    if (!GetObject().IsActive()) return SetMeshState(false);
    m_Twinkle.Stop();
    m_Twinkle = StartRoutine(Twinkle(delay, false));
}

void Character::DestroyCharacter(float delay) {
    if (GetObject().IsActive()) StartRoutine(Twinkle(delay, true));
    else GameEntry::Character->HideCharacter(m_CharacterData->CharacterID);
}

// Blinks for about a second, faster and faster.
Routine Character::Twinkle(float delay, bool isDestroy) {
    SetHudActive(false);
    co_await Seconds(0.5f + std::max(delay, 0.0f));
    std::vector<Ref<Renderer>> parts;
    for (Renderer* renderer : GetObject().GetAllBelow<Renderer>()) parts.push_back(renderer);
    const auto show = [&parts](bool isShow) {
        for (const Ref<Renderer>& part : parts)
            if (part) part->SetEnabled(isShow);
    };
    for (float time = 0; time < 0.5f; time += GetWorld().GetClock().m_FrameTime * 0.5f) {
        const double frequency = 15 + 5 * Clamp(1 - std::cos(time * 1.5707963f), 0, 1);
        show(std::sin(frequency * GetWorld().GetClock().m_GameTime) > 0);
        co_await NextFrame();
    }
    show(false);
    if (isDestroy) GameEntry::Character->HideCharacter(m_CharacterData->CharacterID);
    else SetMeshState(false);
}

void Character::ReLive(bool maxHP) {
    SetMeshState(false);  // until it is born
    if (maxHP) GetProperty().SetCurHP(GetProperty().GetMaxHP());
    if (IsMainPlayer()) GameEntry::Camera->SetLookTarget(&GetObject());
    SetHudActive(true);
    GetAI().SendStateMessage(CHARACTER_STATE::CS_BORN);
    const ConfigModel::LevelConfigInfo* level = LevelState::Get().GetCurrentLevelData();
    if (!level || !IsAvailable()) return;
    if (IsMainPlayer() && level->Role_Ring == 1) GameEntry::Effect->ShowRoleRingEffect(*this);
    if (!GlobalCacheValueManager::m_CanSync)
        for (const int32_t buff : OtherTool::SplitToInt(level->ReviveBuff, "|"))
            if (buff > 0) GetBuffs().AddBuff(buff, m_CharacterData.Get(), m_CharacterData.Get());
    if (!IsMainPlayer() || level->Is_Boom != 1 || !m_SkillController) return;
    for (const int32_t id : OtherTool::SplitToInt(GetRow().REVIVE_SKILL, "|"))
        if (const Ptr<Skill> skill = m_SkillController->GetSkill(id)) m_SkillController->ReleaseSkill(skill);
}

// ---- layers, light, shadow ----

void Character::SetLayerRecursively(int32_t layer) {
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
    m_Light.Stop();
    light->SetActive(true);
    m_Light = StartRoutine(HideWeaponLight(light));
}

Routine Character::HideWeaponLight(Ref<Object> light) {
    co_await Seconds(0.1f);
    if (light) light->SetActive(false);
}

void Character::ShowRealtimeShadow(bool isShow) {
    if (m_StaticShadow) m_StaticShadow->SetActive(!IsInVehicle && !isShow);
}

}  // namespace game
