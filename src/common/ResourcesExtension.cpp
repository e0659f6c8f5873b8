#include "common/ResourcesExtension.h"

#include "common/GameEntry.h"
#include "framework/ResourceModule.h"

namespace game {
namespace ResourcesExtension {
namespace {

// Rides with the load as its data.
class PendingLoad final : public Counted {
public:
    explicit PendingLoad(const LoadDone& done) : m_Done(done) {}

    void OnSuccess(std::string_view key, Live& asset) {
        if (m_Done) m_Done(key, &asset);
        else GameEntry::Resource->Unload(&asset);  // whoever asked for it is gone
    }
    void OnFailure(std::string_view key) { m_Done(key, {}); }

private:
    LoadDone m_Done;
};

void LoadForScript(const std::string& key, const ScriptRef& done) { LoadAsset(key, On(done)); }
void LoadUrgentForScript(const std::string& key, int32_t priority, const ScriptRef& done) {
    LoadAsset(key, On(done), priority);
}

}  // namespace

void LoadAsset(const std::string& key, const LoadDone& done, int32_t priority, const ClassInfo* kind) {
    const Shared<PendingLoad> load = new PendingLoad(done);
    GameEntry::Resource->Load(key, kind, priority,
                              {On(&PendingLoad::OnSuccess, load), On(&PendingLoad::OnFailure, load)}, load);
}

}  // namespace ResourcesExtension

const ClassInfo kResourcesExtension{"ResourcesExtension",
                                    nullptr,
                                    {Function("LoadAsset", &ResourcesExtension::LoadForScript),
                                     Function("LoadAsset", &ResourcesExtension::LoadUrgentForScript)}};

}  // namespace game
