#pragma once

#include "engine/Object.h"

namespace game {

// What stands over fighters' heads. A stand-in until it is built: it keeps the templates that it is given.
class UIHUDManager final : public Component {
public:
    static const ClassOf<UIHUDManager, Component> s_Class;
    static Ptr<UIHUDManager> Singleton() { return s_Singleton.Get(); }

    void SetDamagePrefab(const std::string& assetName, Object& prefab) {
        m_DamagePrefabs[assetName] = &prefab;
    }
    void SetHPChangePrefab(Object& prefab) { m_HPChangePrefab = &prefab; }
    void SetHudRootActive(bool active) { GetObject().SetActive(active); }

private:
    void OnCreated() override { s_Singleton = this; }
    static Ref<UIHUDManager> s_Singleton;

    std::map<std::string, Ref<Object>> m_DamagePrefabs;
    Ref<Object> m_HPChangePrefab;
};

}  // namespace game
