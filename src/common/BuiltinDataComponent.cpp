/*
 * Puts together the version shown to the player and the address from which resources are fetched,
 * and answers which assets belong to a start path. The version combines compiled-in parts with a
 * number read from a file in the read-write folder, so the resource module has to exist before
 * GetVersionFormat is called. The address comes from a fixed override or, failing that, from the
 * server that ResourceType selects.
 */
#include "common/BuiltinDataComponent.h"

#include "base/Files.h"
#include "common/Constant.h"
#include "common/FileUtils.h"
#include "common/GameEntry.h"
#include "common/StringUtil.h"
#include "core/PlainMembers.h"
#include "framework/ResourceModule.h"

namespace game {
namespace {

// Any kind without a case of its own falls back to the inner source.
const Constant::ResourceSource& SourceOf(ConfigResPath server) {
    switch (server) {
        case ConfigResPath::Extranet: return Constant::ExtraResourceSourceUrl;
        case ConfigResPath::Formal: return Constant::FormalResourceSourceUrl;
        case ConfigResPath::Jianxiu: return Constant::JianXiuResourceSourceUrl;
        case ConfigResPath::Tishen: return Constant::TiShenResourceSourceUrl;
        case ConfigResPath::OutSea: return Constant::OutSeaResourceSourceUrl;
        default: return Constant::InnerResourceSourceUrl;
    }
}

// Lets scripts tell an unknown path, which gives no value, from a known one with an empty list.
// The C++ method returns an empty list for both.
std::optional<std::vector<std::string>> GetAllAssetForScript(const BuiltinDataComponent& self,
                                                             const std::string& startPath) {
    return self.Has(startPath) ? std::optional(self.GetAllAsset(startPath)) : std::nullopt;
}

}  // namespace

const ClassOf<BuiltinDataComponent, Module> BuiltinDataComponent::s_Class{
    "BuiltinDataComponent",
    Field("MainVersion", &BuiltinDataComponent::MainVersion),
    Field("ChildVersion", &BuiltinDataComponent::ChildVersion),
    Field("Platform", &BuiltinDataComponent::Platform),
    Field("Code", &BuiltinDataComponent::Code),
    Field("ResourceVersion", &BuiltinDataComponent::ResourceVersion),
    Field("ResourceType", &BuiltinDataComponent::ResourceType),
    Property("RealyResourceVersion", &BuiltinDataComponent::RealyResourceVersion),
    Method("GetResourceAddressType", &BuiltinDataComponent::GetResourceAddressType),
    Method("GetVersionFormat", &BuiltinDataComponent::GetVersionFormat),
    Method("HasServer", &BuiltinDataComponent::HasServer),
    Method("SetStartAssetInfos", &BuiltinDataComponent::SetStartAssetInfos),
    Method("ClearStartAssetInfo", &BuiltinDataComponent::ClearStartAssetInfo),
    Method("GetAllAsset", &GetAllAssetForScript),
};

BuiltinDataComponent::BuiltinDataComponent() : MainVersion(MAIN_VERSION), ChildVersion(CHILD_VERSION) {}

std::string BuiltinDataComponent::GetVersionFormat() {
    const std::filesystem::path folder = GameEntry::Resource->GetReadWritePath();
    const std::filesystem::path file = folder / Constant::CheckVersion::ResourceVersionFileName;
    // An empty folder is ruled out first, because the bare file name would then be looked up in
    // the working directory.
    if (folder.empty() || !std::filesystem::exists(file)) {
        m_StageVersion = "0";
    } else {
        // Only the piece before the first "|" counts: a file holding "27|abc" puts 27 in the third
        // place of the version.
        const std::string version = StringUtil::Split(FileUtils::BinToUtf8(ReadFile(file)), "|").front();
        if (!version.empty()) m_StageVersion = std::to_string(StringUtil::ToInt(version));
    }
    return MainVersion + "." + ChildVersion + "." + m_StageVersion + "." + Platform + "." + Code;
}

std::string BuiltinDataComponent::RealyResourceVersion() const {
    const std::string& address = GlobalConst::ResourceAddress;
    // A fixed address wins over the server and gets no version folder, only losing its trailing
    // slashes: "host/res//" becomes "host/res". If it is nothing but slashes, npos + 1 wraps to 0
    // and the result is empty.
    if (!address.empty()) return address.substr(0, address.find_last_not_of('/') + 1);
    const std::string server = SourceOf(ResourceType).DownLoadUrl();
    // An empty server must give an empty result and not "/1.0", since HasServer tests just that.
    return server.empty() ? "" : server + "/" + ResourceVersion;
}

// Returns a copy, so the caller's list outlives ClearStartAssetInfo.
std::vector<std::string> BuiltinDataComponent::GetAllAsset(const std::string& startPath) const {
    const auto found = m_StartAssetInfos.find(startPath);
    return found == m_StartAssetInfos.end() ? std::vector<std::string>() : found->second;
}

}  // namespace game
