/*
 * Keeps a record for each character with a head display, makes the displays from pooled layouts,
 * and places loose things such as damage numbers and speech bubbles. A record must be added before
 * its display: AddCharacterHUD takes the layout from the pool or has it loaded, and both ways end
 * in MakeHud. Records and bubbles are listed by CharacterID. Templates for loose things are handed
 * in beforehand, and copies of them go below m_DamageRoot. The HUD camera found in OnCreated turns
 * world places into places on the HUD.
 */
#include "hud/UIHUDManager.h"

#include "character/Character.h"
#include "common/AssetObject.h"
#include "common/AssetUtility.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/Geometry.h"
#include "common/ObjectTools.h"
#include "engine/picture/Picture.h"
#include "framework/ResourceModule.h"
#include "hud/CharacterHud.h"
#include "hud/Parts.h"
#include "hud/UIPlayerHUDPanel.h"
#include "widget/Label.h"
#include "widget/Root.h"

namespace game {

const ClassOf<UIHUDManager, Component> UIHUDManager::s_Class{
    "UIHUDManager",
    Function("Singleton", &UIHUDManager::Singleton),
    Method("AddHUDInfo", &UIHUDManager::AddHUDInfo),
    Method("GetHudInfo", &UIHUDManager::GetHudInfo),
    Method("RemoveHUDInfo", &UIHUDManager::RemoveHUDInfo),
    Method("AddMonsterHud", &UIHUDManager::AddMonsterHud),
    Method("AddPlayerHud", &UIHUDManager::AddPlayerHud),
    Method("AddNpcHud", &UIHUDManager::AddNpcHud),
    Method("AddCharacterHUD", &UIHUDManager::AddCharacterHUD),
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
    Method("IsOwner", &UIHUDManager::IsOwner),
    Method("GetDamageValue", &UIHUDManager::GetDamageValue),
    Method("CalculateMainBattlePanelApla", &UIHUDManager::CalculateMainBattlePanelApla),
    Field("m_DamageRoot", &UIHUDManager::m_DamageRoot),
    Field("OwnerCacheTrans", &UIHUDManager::OwnerCacheTrans),
    Field("OwnerHUDCacheTrans", &UIHUDManager::OwnerHUDCacheTrans),
    Field("m_HUDCamera", &UIHUDManager::m_HUDCamera),
};
Ref<UIHUDManager> UIHUDManager::s_Singleton;

void UIHUDManager::OnCreated() {
    // From here on Singleton can hand out this manager; the HUD's other parts reach it that way.
    s_Singleton = this;
    Hear(EVENT_FIGHT_SHOW_DAMAGE_VALUE, &UIHUDManager::OnHandleShowDamageValue);
    Hear(EVENT_UI_HUD_STATE_CHANGE, &UIHUDManager::OnHandleStateChange);
    const Ptr<Object> camera = GetObject().FindChild("UICamera");
    // Without this camera the roots found below stay empty, which is why later methods ask for
    // them before use.
    if (!camera) return;
    m_HUDCamera = &camera->Get<WidgetCamera>()->GetCamera();
    // Read before anyone can change it through SetHUDCameraDepth, so that ResetHUDCameraDepth can
    // go back to it.
    m_HUDCameraDepth = m_HUDCamera->GetDepth();
    m_HUDRoot = camera->FindChild("Anchor/HUD");
    m_DamageRoot = camera->FindChild("Anchor/Damage");
    m_RightAnchor = camera->FindChild("RightAnchor");
}

void UIHUDManager::OnStart() {
    constexpr const char* kPool = "UIHud Asset Pool";
    // A pool that still bears this name is removed before a new one is made under it. m_Layouts is
    // set only here, so displays can be added only after OnStart.
    GameEntry::ObjectPool->Destroy(kPool);
    m_Layouts = &GameEntry::ObjectPool->Create(kPool, {60, 64, 60, 0});
}

// ---- records ----

UIHUDManager::Entry* UIHUDManager::Find(int64_t character) {
    const auto found = m_Huds.find(character);
    return found == m_Huds.end() ? nullptr : &found->second;
}

void UIHUDManager::AddHUDInfo(int64_t character, const Shared<HUDInfo>& info) {
    // The first record stays: adding another for the same character changes nothing. Empty ones
    // are refused, so the methods below use m_Info without asking.
    if (info) m_Huds.try_emplace(character, Entry{info, {}});
}

Ptr<HUDInfo> UIHUDManager::GetHudInfo(int64_t character) const {
    const auto found = m_Huds.find(character);
    return found == m_Huds.end() ? nullptr : found->second.m_Info.Get();
}

void UIHUDManager::RemoveHUDInfo(int64_t character) {
    const Entry* entry = Find(character);
    if (!entry) return;
    // Copied out because erase destroys the entry. The record is gone before its widget is, so
    // nobody can find a display that is being destroyed.
    const Ref<CharacterHud> hud = entry->m_Hud;
    m_Huds.erase(character);
    if (hud) hud->GetObject().Destroy();
}

void UIHUDManager::SetHUDActive(int64_t character, bool active) {
    const Entry* entry = Find(character);
    // A record that is not enabled can be hidden but not shown.
    if (!entry || (active && !entry->m_Info->enable)) return;
    // Noted even when no widget exists yet, as its layout may still be loading.
    entry->m_Info->IsShow = active;
    const Ref<CharacterHud> hud = entry->m_Hud;
    if (!hud) return;
    hud->GetObject().SetActive(active);
    if (active) hud->OnActive();
}

// Goes through all records without asking enable, and shown displays get PlayFade where
// SetHUDActive calls OnActive.
void UIHUDManager::SetAllHUDActive(bool active) {
    for (const auto& [character, entry] : m_Huds) {
        entry.m_Info->IsShow = active;
        if (!entry.m_Hud) continue;
        entry.m_Hud->GetObject().SetActive(active);
        if (active) entry.m_Hud->PlayFade();
    }
}

// Only players and persons have one.
bool UIHUDManager::ShowsName(const Character& owner) const {
    const auto found = m_Huds.find(owner.GetCharacterData()->CharacterID);
    return found != m_Huds.end() && found->second.m_Hud && found->second.m_Hud->GetObject().IsActive() &&
           found->second.m_Hud->GetObject().Get<UIPlayerHUDPanel>();
}

// ---- over a character ----

void UIHUDManager::AddMonsterHud(Character& owner) {
    AddCharacterHUD(owner, AssetUtility::UI::GetMonsterHudPath());
}
void UIHUDManager::AddPlayerHud(Character& owner) {
    AddCharacterHUD(owner, AssetUtility::UI::GetPlayerHudPath());
}
void UIHUDManager::AddNpcHud(Character& owner) { AddPlayerHud(owner); }

void UIHUDManager::AddCharacterHUD(Character& owner, const std::string& asset, const Value& userData) {
    const Entry* entry = Find(owner.GetCharacterData()->CharacterID);
    // Needs a record, and does nothing for a character who already has a display.
    if (!entry || entry->m_Hud) return;
    if (const Ptr<PooledObject> layout = m_Layouts->Spawn(asset)) return MakeHud(owner, *layout, userData);
    constexpr int kPriority = 35;
    // On a miss the display is made later, in OnHudLoaded. Two calls during one load both ask for
    // the layout; the second to arrive finds a display and makes none.
    GameEntry::Resource->Load(asset, kPriority, {On(&UIHUDManager::OnHudLoaded, this)},
                              Request{&owner, userData});
}

// Whoever is gone by now needs none.
void UIHUDManager::OnHudLoaded(const std::string& asset, const Value& layout, float /*seconds*/,
                               const Request& request) {
    const Ptr<Character> owner = request.m_Owner.Get();
    // The layout is not in the pool yet, so it goes straight back to the resource module.
    if (!owner || !owner->IsAvailable()) return GameEntry::Resource->Unload(layout.ToObject());
    const Ptr<PooledObject> kept = AssetObject::Keep(*m_Layouts, asset, layout);
    // The record is looked up again because it may have been removed, or have got its display,
    // during the load. In both cases the layout goes back to the pool, ready for the next Spawn.
    const Entry* entry = Find(owner->GetCharacterData()->CharacterID);
    if (entry && !entry->m_Hud) MakeHud(*owner, *kept, request.m_UserData);
    else m_Layouts->Unspawn(kept);
}

// What was spawned for it stays out, so that layouts stay for the whole run.
void UIHUDManager::MakeHud(Character& owner, const PooledObject& layout, const Value& userData) {
    // Used without a test: both callers have just found this record.
    Entry& entry = *Find(owner.GetCharacterData()->CharacterID);
    Object& widget = dynamic_cast<Object&>(*layout.GetTarget()).Copy(*m_HUDRoot);
    // The copy now stands below the root, and its own pose is cleared so that it begins at the
    // root's origin in full size.
    widget.SetLocalPose({}, {}, {1, 1, 1});
    entry.m_Hud = widget.Get<CharacterHud>();
    // Owner and m_Hud are filled in before Init, so the record is complete when the display reads
    // it.
    entry.m_Info->Owner = &owner;
    entry.m_Hud->Init(owner, *entry.m_Info, userData);
}

// ---- the picture ----

void UIHUDManager::SetHudRootActive(bool active) {
    m_IsRootActive = active;
    // Two switches decide together, and each is remembered by itself. A root switched off during a
    // close-up stays off when the close-up ends; one left on comes back.
    if (m_HUDRoot) m_HUDRoot->SetActive(m_IsRootActive && !m_IsInCloseUp);
}

void UIHUDManager::SetInCloseUp(bool isInCloseUp) {
    m_IsInCloseUp = isInCloseUp;
    SetHudRootActive(m_IsRootActive);
}

void UIHUDManager::SetDamageShow(bool isShow) {
    if (m_DamageRoot) m_DamageRoot->SetActive(isShow);
}

void UIHUDManager::SetHUDCameraDepth(int depth) {
    if (m_HUDCamera) m_HUDCamera->SetDepth(depth);
}

void UIHUDManager::ResetHUDCameraDepth() { SetHUDCameraDepth(m_HUDCameraDepth); }

void UIHUDManager::OnHandleStateChange(const Value& isShown) {
    // The camera is switched, not the objects, so the displays keep their own state. A payload
    // that is no boolean changes nothing.
    if (m_HUDCamera && IsBool(isShown)) m_HUDCamera->SetEnabled(isShown.ToBool());
}

// Must hold before IsInPicture and WorldToUI are called, which use the main camera and the HUD
// camera without asking.
bool UIHUDManager::HasCameras() const { return m_HUDCamera && GetWorld().Get<Picture>().GetMainCamera(); }

bool UIHUDManager::IsInPicture(Vec3 point) const {
    const Vec3 place = GetWorld().Get<Picture>().GetMainCamera()->WorldToViewport(point);
    // A point behind the camera can still have x and y between 0 and 1, so the depth is tested
    // too.
    return place.z >= 0 && place.x >= 0 && place.x <= 1 && place.y >= 0 && place.y <= 1;
}

Vec3 UIHUDManager::WorldToUI(Vec3 point) const { return OtherTool::WorldToUI(*m_HUDCamera, point); }

// Tells whether the owner stands left of the right anchor. His display gives the place while it is
// switched on, otherwise his body is converted to the HUD. If a part is missing the answer is
// true.
bool UIHUDManager::CalculateMainBattlePanelApla() {
    if (!OwnerCacheTrans || !OwnerHUDCacheTrans || !m_RightAnchor) return true;
    const Vec3 place = OwnerHUDCacheTrans->IsActiveSelf() ? OwnerHUDCacheTrans->GetPosition()
                                                          : WorldToUI(OwnerCacheTrans->GetPosition());
    return place.x < m_RightAnchor->GetPosition().x;
}

// ---- loose things ----

void UIHUDManager::SetDamagePrefab(const std::string& assetName, Object& prefab) {
    // A template given again under the same name replaces the earlier one.
    m_DamagePrefabs[assetName] = &prefab;
}

Ptr<Object> UIHUDManager::GetPrefab(const std::string& assetName) const {
    const auto found = m_DamagePrefabs.find(assetName);
    return found == m_DamagePrefabs.end() ? nullptr : found->second.Get();
}

Ptr<Object> UIHUDManager::GetHPChangePrefab() const {
    // Each call makes a new copy below the damage root, not the template itself.
    return m_HPChangePrefab && m_DamageRoot ? &m_HPChangePrefab->Copy(*m_DamageRoot) : nullptr;
}

Ptr<Object> UIHUDManager::AddTopUnit(const std::string& name) {
    if (!m_DamageRoot) return nullptr;
    // Templates are found by their whole path, so SetDamagePrefab must have been given the path
    // that this name leads to.
    return OtherTool::InstantSceneObject(GetPrefab(AssetUtility::UI::GetUITopUnitPrefabPath(name)),
                                         *m_DamageRoot, "");
}

void UIHUDManager::SetUITalkHud(int64_t character, Object& bubble) {
    std::erase_if(m_Talks, [](const auto& talk) { return !talk.second; });  // of those who are gone
    // The new bubble is listed before the old one is destroyed. A character thus has one bubble at
    // a time, and its entry already names the new one.
    const Ref<Object> last = std::exchange(m_Talks[character], &bubble);
    if (last) last->Destroy();
}

void UIHUDManager::RemoveUITalkHud(int64_t character, Ptr<Object> bubble) {
    const auto talk = m_Talks.find(character);
    // With a bubble given, the entry goes only if it still names that one; with none given, it
    // goes in any case.
    if (talk != m_Talks.end() && (!bubble || talk->second == bubble)) m_Talks.erase(talk);
}

bool UIHUDManager::IsOwner(const Character& character) const { return character.BelongsToPlayer(); }

Ptr<Object> UIHUDManager::GetDamageValue(DamagePrefabType kind) {
    // The value serves as a place in the list of names, so the kinds must count from 0 without
    // gaps. A negative one becomes a huge index and fails the same test.
    const auto index = static_cast<size_t>(kind);  // scripts may ask for any
    if (index >= NamesOf(kind).size()) return nullptr;
    const std::string name = NamesOf(kind)[index].m_Name;
    const Ptr<Object> layout = GetPrefab(AssetUtility::UI::GetUIDamagePrefabPath(name));
    if (!layout || !m_DamageRoot) return nullptr;
    const Ptr<Object> number = OtherTool::InstantSceneObject(layout, *m_DamageRoot, "");
    number->DestroyAfter(5);  // seconds; its layout lets it fade long before
    return number;
}

void UIHUDManager::OnHandleShowDamageValue(const Value& payload) {
    const auto* info = payload.Find<const ShowHUDInfo>();
    // Without an owner or cameras there is no place to show the number, and the request is
    // dropped. The same happens below if the fighter has no body point.
    if (!info || !info->Owner || !HasCameras()) return;
    const Ptr<Object> body = info->Owner->GetHitPoint(HitPoint::Point_Body);
    const Ptr<Object> number =
        body ? GetDamageValue(ChooseDamagePrefab(*info, IsOwner(*info->Owner))) : nullptr;
    if (!number) return;
    if (const Ptr<Label> label = number->GetBelow<Label>(false)) label->SetText(info->Content);
    // The world place comes first, since the shift below is added to the local position that
    // results from it.
    number->SetPosition(WorldToUI(body->GetPosition()));
    const float toLeft = m_Random.Float(-60, -20), toRight = m_Random.Float(20, 60);
    const float beside = m_Random.Int(0, 2) ? toRight : toLeft;
    // The number stands 20 to 60 units to one side of the body and 50 to 90 above it, so that
    // quick blows do not all print on one spot. With -35 and 70 it moves left by 35 and up by 70.
    number->SetLocalPosition(number->GetLocalPosition() + Vec3{beside, m_Random.Float(50, 90), 0});
}

}  // namespace game
