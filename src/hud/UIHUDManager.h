#pragma once

#include <map>

#include "base/Random.h"
#include "engine/Object.h"
#include "hud/DamageNumbers.h"
#include "hud/HUDInfo.h"

namespace game {

class Camera;
class CharacterHud;
class ObjectPool;
class PooledObject;
enum class LoadStatus : uint8_t;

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

    // Each character gets one; the first time, its layout has to be loaded.
    void AddMonsterHud(Character& owner);
    void AddPlayerHud(Character& owner);
    void AddNpcHud(Character& owner);
    void AddCharacterHUD(Character& owner, const std::string& asset, const Value& userData = {});

    bool ShowsName(const Character& owner) const;
    void SetHUDActive(int64_t character, bool active);  // showing needs the record's `enable`
    void SetAllHUDActive(bool active);
    void SetHudRootActive(bool active);   // all at once; the records stay as they are
    void SetInCloseUp(bool isInCloseUp);  // then nothing is seen of it, either
    void SetDamageShow(bool isShow);
    void SetHUDCameraDepth(int depth);
    void ResetHUDCameraDepth();

    bool HasCameras() const;
    bool IsInPicture(Vec3 point) const;
    Vec3 WorldToUI(Vec3 point) const;

    // Templates that are loaded before a fight, by their keys.
    void SetDamagePrefab(const std::string& assetName, Object& prefab);
    Ptr<Object> GetPrefab(const std::string& assetName) const;
    void SetHPChangePrefab(Object& prefab) { m_HPChangePrefab = &prefab; }
    Ptr<Object> GetHPChangePrefab() const;  // a fresh copy
    Ptr<Object> AddTopUnit(
        const std::string& name);  // a copy among the loose things; none without a template

    void SetUITalkHud(int64_t character, Object& bubble);  // in place of the one before
    void RemoveUITalkHud(int64_t character,
                         Ptr<Object> bubble = nullptr);  // unless another has taken its place

    bool IsOwner(const Character& character) const;     // whether he is the player's
    Ptr<Object> GetDamageValue(DamagePrefabType kind);  // a number without text; none without a template

    bool CalculateMainBattlePanelApla();  // whether the player stands left of the buttons

    Ref<Object> m_DamageRoot;                         // holds numbers, bubbles and other loose things
    Ref<Object> OwnerCacheTrans, OwnerHUDCacheTrans;  // the player, and what stands over him
    Ref<Camera> m_HUDCamera;

private:
    struct Entry {
        Shared<HUDInfo> m_Info;
        Ref<CharacterHud> m_Hud;
    };
    struct Request {
        Ref<Character> m_Owner;
        Value m_UserData;
    };

    void OnCreated() override;
    void OnStart() override;
    void OnHudLoaded(const std::string& asset, const Value& layout, float seconds, const Request& request);
    void MakeHud(Character& owner, const PooledObject& layout, const Value& userData);
    void OnHandleShowDamageValue(const Value& payload);
    void OnHandleStateChange(const Value& isShown);
    Entry* Find(int64_t character);
    static Ref<UIHUDManager> s_Singleton;

    std::map<int64_t, Entry> m_Huds;
    std::map<int64_t, Ref<Object>> m_Talks;
    Ref<ObjectPool> m_Layouts;
    std::map<std::string, Ref<Object>> m_DamagePrefabs;
    Ref<Object> m_HPChangePrefab;
    Ref<Object> m_HUDRoot, m_RightAnchor;
    int m_HUDCameraDepth = 0;
    bool m_IsRootActive = true, m_IsInCloseUp = false;
    Random m_Random;  // of its own, so that no fight depends on what is shown
};

}  // namespace game
