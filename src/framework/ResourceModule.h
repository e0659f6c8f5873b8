#pragma once

#include <deque>
#include <unordered_map>
#include <unordered_set>

#include "core/Callback.h"
#include "framework/Module.h"
#include "framework/PackageUpdate.h"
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
    // With packages, each file that the asset needs: its name, its number from 1, their count.
    Callback<std::string_view, std::string_view, int32_t, int32_t, Value> m_Dependency{};
};

enum class ResourceMode : uint8_t {
    Unset,
    Packages,
    Folders,  // the developer's: assets as they lie on the disk, and no updates
};

// Loads assets by keys such as "Assets/Asset/UI/Mask.template". The answers come when the modules run next,
// never inside the call, in the order of the requests. The second half brings the packages up to date.
class ResourceModule final : public Module {
public:
    static const ClassOf<ResourceModule, Module> s_Class;

    bool Has(const std::string& key) const;

    // Each load that succeeds is one use of the asset; Unload gives it back. Since the order stays, the
    // priority changes nothing.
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

    // In a window, a frame spends about this long on loading and does not wait for other threads; the rest
    // has its turn in order. 0: no limit, so that a run without a window does not depend on the machine's
    // speed.
    void SetTimeBudget(float seconds) { m_TimeBudget = seconds; }
    float GetTimeBudget() const { return m_TimeBudget; }
    bool HasToWait(const std::string& name);  // with a load of this file of the content

    void Preload(const std::string& name);  // a file of the content, so that it is at hand when it is needed

    // Begins in the mode of the world's content. Initialize(Packages) opens what is installed now; loaded
    // assets stay as they are.
    ResourceMode GetMode() const { return m_Mode; }
    void ResetMode() { m_Mode = ResourceMode::Unset; }
    void Initialize(ResourceMode mode);

    void SetPlaces(const PackagePlaces& places) { m_Places = places; }  // known already with packages
    std::string GetReadOnlyPath() const { return m_Places.m_ReadOnly; }
    std::string GetReadWritePath() const { return m_Places.m_ReadWrite; }
    const std::string& GetPublicKey() const { return m_Places.m_PublicKey; }  // whom to believe

    // An update, in this order. All of it works on during the following frames; failed files are tried again,
    // with a kResourceUpdateFailed for each time.
    void SetUpdateAddress(const std::string& folder) { m_UpdateAddress = folder; }  // a server's or a path
    const std::string& GetUpdateAddress() const { return m_UpdateAddress; }
    bool IsVersionListOld(int32_t version) { return GetUpdate().IsListOld(version); }
    void UpdateVersionList(const VersionListInfo& info, const VersionListCallbacks& callbacks) {
        GetUpdate().FetchList(m_UpdateAddress, info, callbacks);
    }
    // (packages that are no longer wanted, packages to fetch, their length, their length as they travel)
    void CheckResources(const CheckCallback& done) { GetUpdate().Check(done); }
    // (group, whether all of it is there now). Without a group all are updated. The new version is used as
    // soon as it is complete.
    void UpdateResources(const UpdateCallback& done) { UpdateResources("", done); }
    void UpdateResources(const std::string& group, const UpdateCallback& done) {
        GetUpdate().Update(m_UpdateAddress, group, done);
    }

    static std::string NameInContent(const std::string& key);  // empty for what is no key

private:
    friend class Framework;

    struct Request {
        std::string m_Key;
        const ClassInfo* m_Kind;
        LoadCallbacks m_Callbacks;
        Value m_Data;
        double m_StartTime;
    };
    struct Use {
        Value m_Asset;  // keeps it
        int m_Count = 0;
    };

    void OnCreated() override;
    void ReadNames();
    PackageUpdate& GetUpdate();
    void OnInstalled() { Initialize(m_Mode); }
    void Complete();
    void Answer(const Request& request);
    Value Read(const std::string& name, const ClassInfo* kind, LoadStatus& status);
    const ClassInfo* FindKind(std::string_view name) const;
    void LoadForScript(const std::string& key, int priority, const ScriptRef& success,
                       const ScriptRef& failure);

    ResourceMode m_Mode = ResourceMode::Unset;
    PackagePlaces m_Places;
    std::string m_UpdateAddress;
    std::unique_ptr<PackageUpdate> m_Update;

    std::unordered_set<std::string> m_Names;  // of all files in the content
    std::deque<Request> m_Requests;
    std::unordered_map<const Live*, Use> m_Uses;
    float m_TimeBudget = 0;
    bool m_ReleaseAssets = false;
};

}  // namespace game
