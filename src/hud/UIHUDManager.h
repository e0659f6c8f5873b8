#pragma once

#include <map>

#include "engine/Routine.h"
#include "hud/HUDInfo.h"
#include "hud/ShowHUDInfo.h"

namespace game {

class Camera;
class UIHUDBase;

// What stands over the fight: names and bars of fighters, damage numbers, bubbles. Fighters ask for theirs
// when they are shown, and never touch a widget themselves.
//     if (Ptr<UIHUDManager> hud = UIHUDManager::Singleton()) hud->AddMonsterHud(*this);
class UIHUDManager final : public Component {
public:
    static const ClassOf<UIHUDManager, Component> s_Class;
    static Ptr<UIHUDManager> Singleton() { return s_Singleton.Get(); }

    // Each character has a record, whether something is seen of it or not. The first one of an id stays.
    void AddHUDInfo(int64_t character, const Shared<HUDInfo>& info);
    Ptr<HUDInfo> GetHudInfo(int64_t character) const;
    void RemoveHUDInfo(int64_t character);  // and what stands over it

    void AddMonsterHud(Character& owner);
    void AddPlayerHud(Character& owner);
    void AddNpcHud(Character& owner);
    void AddCharacterHUD(Character& owner, const std::string& asset, const Value& userData = {});

    void SetHUDActive(int64_t character, bool active);  // showing needs the record's `enable`
    void SetAllHUDActive(bool active);
    void SetHudRootActive(bool active);  // all at once; the records stay as they are
    void SetDamageShow(bool isShow);
    void SetHUDCameraDepth(int depth);
    void ResetHUDCameraDepth();
    Vec3 WorldToUI(Vec3 point) const;

    // Templates that are loaded before a fight, by their keys.
    void SetDamagePrefab(const std::string& assetName, Object& prefab);
    Ptr<Object> GetPrefab(const std::string& assetName) const;
    void SetHPChangePrefab(Object& prefab) { m_HPChangePrefab = &prefab; }
    Ptr<Object> GetHPChangePrefab() const;  // a fresh copy

    void SetUITalkHud(int64_t character, Object& bubble);  // in place of the one before
    void RemoveUITalkHud(int64_t character);

    bool CalculateMainBattlePanelApla();  // whether the player stands left of the buttons

    Ref<Object> m_DamageRoot;                         // holds numbers, bubbles and other loose things
    Ref<Object> OwnerCacheTrans, OwnerHUDCacheTrans;  // the player, and what stands over him
    Ref<Camera> m_HUDCamera;

private:
    void OnCreated() override;
    static Ref<UIHUDManager> s_Singleton;

    std::map<std::string, Ref<Object>> m_DamagePrefabs;
    std::map<int64_t, Shared<HUDInfo>> m_HudInfos;
    std::map<int64_t, Ref<Object>> m_UITalkHuds;
    Ref<Object> m_HPChangePrefab;
    Ref<Object> m_HUDRoot, m_RightAnchor;
    int m_HUDCameraDepth = 0;
};

}  // namespace game
