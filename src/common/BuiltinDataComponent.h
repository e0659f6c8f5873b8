#pragma once

#include <map>

#include "common/GlobalConst.h"
#include "framework/Module.h"

namespace game {

// What this build is, and what it loads when it starts.
class BuiltinDataComponent final : public Module {
public:
    static const ClassOf<BuiltinDataComponent, Module> s_Class;

    BuiltinDataComponent();

    std::string MainVersion, ChildVersion;  // compiled in
    std::string Platform = "1", Code;
    std::string GetVersionFormat();  // "1.0.27.1.3", for the player; the third is that of the resources

    // The resource server: its kind, and below which folder of it this build's resources lie.
    ConfigResPath ResourceType = GlobalConst::ResPath;
    std::string ResourceVersion = "1.0";
    int32_t GetResourceAddressType() const { return static_cast<int32_t>(ResourceType); }
    bool HasServer() const { return !RealyResourceVersion().empty(); }
    std::string RealyResourceVersion() const;  // the folder's address; empty when there is no server

    // The assets that belong to a start path, such as "Assets/Asset/Lua/"; the first list for a path stays.
    void SetStartAssetInfos(const std::string& startPath, const std::vector<std::string>& assets) {
        m_StartAssetInfos.try_emplace(startPath, assets);
    }
    void AddStartAsset(const std::string& startPath, const std::string& asset) {
        m_StartAssetInfos[startPath].push_back(asset);
    }
    std::vector<std::string> GetAllAsset(const std::string& startPath) const;  // none for an unknown path
    bool Has(const std::string& startPath) const { return m_StartAssetInfos.contains(startPath); }
    void ClearStartAssetInfo() { m_StartAssetInfos.clear(); }

private:
    std::map<std::string, std::vector<std::string>> m_StartAssetInfos;
    std::string m_StageVersion;
};

}  // namespace game
