#pragma once

#include <unordered_map>
#include <unordered_set>

#include "base/Callback.h"
#include "framework/Module.h"
#include "framework/TextAsset.h"

namespace game {

enum class LoadStatus : uint8_t { Success, Missing, WrongKind, Damaged };
std::span<const EnumName> NamesOf(LoadStatus);
std::string NameOf(LoadStatus status);

// What a load calls, each with the key first and the caller's data last. The asset is an Object to copy from,
// or a Texture, a TextAsset ...: write the class that is expected.
//     void OnSkinLoaded(const std::string& key, Object& skin, float seconds, const ChangeSkinData& data);
//     void OnSkinFailed(const std::string& key, LoadStatus status, const std::string& message);
struct LoadCallbacks {
    Callback<std::string_view, Value, float, Value> m_Success{};
    Callback<std::string_view, LoadStatus, std::string_view, Value> m_Failure{};
    Callback<std::string_view, float, Value> m_Progress{};  // from 0 to 1
};

// Loads assets by keys such as "Assets/Asset/UI/Mask.template". The answers come when the modules run next,
// never inside the call, in the order of the requests.
class ResourceModule final : public Module {
public:
    static const ClassOf<ResourceModule, Module> s_Class;

    bool Has(const std::string& key) const;

    // Each load that succeeds is one use of the asset; Unload gives it back.
    //     resources.Load<Texture>(key, 50, {On(&Icon::OnLoaded, this)});
    template <class T>
    void Load(const std::string& key, int priority, const LoadCallbacks& callbacks, const Value& data = {}) {
        Load(key, &T::s_Class, priority, callbacks, data);
    }
    void Load(const std::string& key, int priority, const LoadCallbacks& callbacks, const Value& data = {}) {
        Load(key, nullptr, priority, callbacks, data);
    }
    void Load(const std::string& key, const ClassInfo* kind, int priority, const LoadCallbacks& callbacks,
              const Value& data);
    void Unload(Live* asset);
    void ReleaseUnused();  // frees the memory of what nobody uses, in the next frame

    // In a window, a frame spends about this long on loading and the most urgent comes first. 0: no limit, so
    // that a run without a window does not depend on the machine's speed.
    void SetTimeBudget(float seconds) { m_TimeBudget = seconds; }

    static std::string NameInContent(const std::string& key);  // empty for what is no key

private:
    friend class Framework;

    struct Request {
        std::string m_Key;
        const ClassInfo* m_Kind;
        int m_Priority;
        LoadCallbacks m_Callbacks;
        Value m_Data;
        double m_StartTime;
    };
    struct Use {
        Value m_Asset;  // keeps it
        int m_Count = 0;
    };

    void OnCreated() override;
    void Complete();
    Request TakeNext(size_t count);
    void Answer(const Request& request);
    Value Read(const std::string& name, const ClassInfo* kind, LoadStatus& status);
    const ClassInfo* FindKind(std::string_view name) const;
    void LoadForScript(const std::string& key, int priority, const ScriptRef& success,
                       const ScriptRef& failure);

    std::unordered_set<std::string> m_Names;  // of all files in the content
    std::vector<Request> m_Requests;
    std::unordered_map<const Live*, Use> m_Uses;
    float m_TimeBudget = 0;
    bool m_ReleaseAssets = false;
};

}  // namespace game
