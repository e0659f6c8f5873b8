#include "hud/UIHUDManager.h"

#include "common/Geometry.h"
#include "engine/picture/Camera.h"
#include "widget/Root.h"

namespace game {

const ClassOf<UIHUDManager, Component> UIHUDManager::s_Class{
    "UIHUDManager",
    Function("Singleton", &UIHUDManager::Singleton),
    Method("AddHUDInfo", &UIHUDManager::AddHUDInfo),
    Method("GetHudInfo", &UIHUDManager::GetHudInfo),
    Method("RemoveHUDInfo", &UIHUDManager::RemoveHUDInfo),
    Method("SetHUDActive", &UIHUDManager::SetHUDActive),
    Method("SetAllHUDActive", &UIHUDManager::SetAllHUDActive),
    Method("SetHudRootActive", &UIHUDManager::SetHudRootActive),
    Method("SetDamageShow", &UIHUDManager::SetDamageShow),
    Method("SetHUDCameraDepth", &UIHUDManager::SetHUDCameraDepth),
    Method("ResetHUDCameraDepth", &UIHUDManager::ResetHUDCameraDepth),
    Method("WorldToUI", &UIHUDManager::WorldToUI),
    Method("SetDamagePrefab", &UIHUDManager::SetDamagePrefab),
    Method("GetPrefab", &UIHUDManager::GetPrefab),
    Method("SetHPChangePrefab", &UIHUDManager::SetHPChangePrefab),
    Method("GetHPChangePrefab", &UIHUDManager::GetHPChangePrefab),
    Method("SetUITalkHud", &UIHUDManager::SetUITalkHud),
    Method("RemoveUITalkHud", &UIHUDManager::RemoveUITalkHud),
    Method("CalculateMainBattlePanelApla", &UIHUDManager::CalculateMainBattlePanelApla),
    Field("m_DamageRoot", &UIHUDManager::m_DamageRoot),
    Field("OwnerCacheTrans", &UIHUDManager::OwnerCacheTrans),
    Field("OwnerHUDCacheTrans", &UIHUDManager::OwnerHUDCacheTrans),
    Field("m_HUDCamera", &UIHUDManager::m_HUDCamera),
};
Ref<UIHUDManager> UIHUDManager::s_Singleton;

void UIHUDManager::OnCreated() {
    s_Singleton = this;
    const Ptr<Object> camera = GetObject().FindChild("UICamera");
    if (!camera) return;
    m_HUDCamera = &camera->Get<WidgetCamera>()->GetCamera();
    m_HUDCameraDepth = m_HUDCamera->GetDepth();
    m_HUDRoot = camera->FindChild("Anchor/HUD");
    m_DamageRoot = camera->FindChild("Anchor/Damage");
    m_RightAnchor = camera->FindChild("RightAnchor");
}

void UIHUDManager::AddHUDInfo(int64_t character, const Shared<HUDInfo>& info) {
    m_HudInfos.emplace(character, info);
}

Ptr<HUDInfo> UIHUDManager::GetHudInfo(int64_t character) const {
    const auto found = m_HudInfos.find(character);
    return found == m_HudInfos.end() ? nullptr : found->second.Get();
}

void UIHUDManager::RemoveHUDInfo(int64_t character) { m_HudInfos.erase(character); }

void UIHUDManager::AddMonsterHud(Character& /*owner*/) {}
void UIHUDManager::AddPlayerHud(Character& /*owner*/) {}
void UIHUDManager::AddNpcHud(Character& /*owner*/) {}
void UIHUDManager::AddCharacterHUD(Character& /*owner*/, const std::string& /*asset*/,
                                   const Value& /*userData*/) {}

void UIHUDManager::SetHUDActive(int64_t character, bool active) {
    const Ptr<HUDInfo> info = GetHudInfo(character);
    if (info && (info->enable || !active)) info->IsShow = active;
}

void UIHUDManager::SetAllHUDActive(bool active) {
    for (const auto& [character, info] : m_HudInfos) info->IsShow = active;
}

void UIHUDManager::SetHudRootActive(bool active) {
    if (m_HUDRoot) m_HUDRoot->SetActive(active);
}

void UIHUDManager::SetDamageShow(bool isShow) {
    if (m_DamageRoot) m_DamageRoot->SetActive(isShow);
}

void UIHUDManager::SetHUDCameraDepth(int depth) {
    if (m_HUDCamera) m_HUDCamera->SetDepth(depth);
}

void UIHUDManager::ResetHUDCameraDepth() { SetHUDCameraDepth(m_HUDCameraDepth); }

Vec3 UIHUDManager::WorldToUI(Vec3 point) const { return OtherTool::WorldToUI(*m_HUDCamera, point); }

void UIHUDManager::SetDamagePrefab(const std::string& assetName, Object& prefab) {
    m_DamagePrefabs[assetName] = &prefab;
}

Ptr<Object> UIHUDManager::GetPrefab(const std::string& assetName) const {
    const auto found = m_DamagePrefabs.find(assetName);
    return found == m_DamagePrefabs.end() ? nullptr : found->second.Get();
}

Ptr<Object> UIHUDManager::GetHPChangePrefab() const {
    return m_HPChangePrefab && m_DamageRoot ? &m_HPChangePrefab->Copy(*m_DamageRoot) : nullptr;
}

void UIHUDManager::SetUITalkHud(int64_t character, Object& bubble) {
    Ref<Object>& present = m_UITalkHuds[character];
    if (present) present->Destroy();
    present = &bubble;
}

void UIHUDManager::RemoveUITalkHud(int64_t character) { m_UITalkHuds.erase(character); }

bool UIHUDManager::CalculateMainBattlePanelApla() {
    if (!OwnerCacheTrans || !OwnerHUDCacheTrans || !m_RightAnchor) return true;
    const Vec3 place = OwnerHUDCacheTrans->IsActiveSelf() ? OwnerHUDCacheTrans->GetPosition()
                                                          : WorldToUI(OwnerCacheTrans->GetPosition());
    return place.x < m_RightAnchor->GetPosition().x;
}

}  // namespace game
