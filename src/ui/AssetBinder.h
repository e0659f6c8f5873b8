#pragma once

#include <algorithm>

#include "common/AssetObject.h"
#include "common/Constant.h"
#include "common/GameEntry.h"
#include "framework/ResourceModule.h"

namespace game {

// Shows assets on widgets of one class by their keys, such as "Assets/Asset/UI/IconNew/Hero.png". An asset is
// loaded when it is first wanted, and stays as long as a widget shows it and a little longer. What comes
// late, for a widget that is gone or shall show something else by now, is not shown; a failed load changes
// nothing.
template <class View>
class AssetBinder : public Module {
public:
    void SetImage(View& widget, const std::string& key, bool nativeSize) {
        FindOrAdd(widget).m_Wanted = key;
        if (const Ptr<PooledObject> loaded = m_Pool->Spawn(key)) return Bind(widget, *loaded, nativeSize);
        GameEntry::Resource->Load(key, Constant::AssetPriority::TextureAsset,
                                  {On(&AssetBinder::OnLoaded, this)}, Request{&widget, key, nativeSize});
    }
    void SetImageOnly(View& widget, const std::string& key) { SetImage(widget, key, false); }

    // What still loads for it is shown all the same.
    void SetTargetImageEmpty(View& widget) {
        if (const auto binding = Find(widget); binding != m_Bindings.end()) GiveBack(*binding);
        Show(widget, nullptr, false);
    }

    float GetAutoClearInterval() const { return m_AutoClearInterval; }
    void SetAutoClearInterval(float seconds) { m_AutoClearInterval = seconds; }

protected:
    explicit AssetBinder(const char* pool) : m_PoolName(pool) {}

private:
    struct Binding {
        Ref<View> m_Widget;
        std::string m_Wanted;            // the key that was asked for last
        Shared<PooledObject> m_Shown{};  // of which it holds one spawn
    };
    struct Request {
        Ref<View> m_Widget;
        std::string m_Key;
        bool m_NativeSize;
    };

    virtual void Show(View& widget, Live* asset, bool nativeSize) = 0;  // none empties it

    void OnStart() override { m_Pool = &GameEntry::ObjectPool->Create(m_PoolName, {10, 64, 5, 0}); }

    // Widgets do not tell when they go, so their assets are given back now and then.
    void OnUpdate() override {
        m_SinceClearing += GetWorld().GetClock().m_UnscaledFrameTime;
        if (m_SinceClearing <= m_AutoClearInterval) return;
        m_SinceClearing = 0;
        std::erase_if(m_Bindings, [this](Binding& binding) {
            if (binding.m_Widget) return false;
            GiveBack(binding);
            return true;
        });
    }

    auto Find(View& widget) {
        return std::ranges::find_if(
            m_Bindings, [&](const Binding& binding) { return binding.m_Widget.Get() == &widget; });
    }
    Binding& FindOrAdd(View& widget) {
        const auto found = Find(widget);
        return found == m_Bindings.end() ? m_Bindings.emplace_back(Binding{&widget, {}}) : *found;
    }
    void GiveBack(Binding& binding) {
        if (const Shared<PooledObject> shown = std::exchange(binding.m_Shown, {}))
            m_Pool->Unspawn(shown.Get());
    }

    void Bind(View& widget, PooledObject& entry, bool nativeSize) {
        Binding& binding = FindOrAdd(widget);
        GiveBack(binding);  // the new one is spawned already, so the same asset stays
        binding.m_Shown = &entry;
        Show(widget, entry.GetTarget(), nativeSize);
    }

    void OnLoaded(const std::string& key, const Value& asset, float, const Request& request) {
        const Ptr<PooledObject> entry = AssetObject::Keep(*m_Pool, key, asset);
        View* widget = request.m_Widget;
        const auto binding = widget ? Find(*widget) : m_Bindings.end();
        if (binding != m_Bindings.end() && binding->m_Wanted == request.m_Key)
            Bind(*widget, *entry, request.m_NativeSize);
        else m_Pool->Unspawn(entry);
    }

    const char* m_PoolName;
    Ref<ObjectPool> m_Pool;
    float m_AutoClearInterval = 60, m_SinceClearing = 0;  // seconds
    std::vector<Binding> m_Bindings;
};

}  // namespace game
