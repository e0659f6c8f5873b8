#include "shell/BuiltinDataComponent.h"

#include "base/Files.h"
#include "shell/Constant.h"
#include "shell/StringUtil.h"

namespace game {

const ClassOf<BuiltinDataComponent, Module> BuiltinDataComponent::s_Class{
    "BuiltinDataComponent",
    Field("MainVersion", &BuiltinDataComponent::MainVersion),
    Field("ChildVersion", &BuiltinDataComponent::ChildVersion),
    Field("Platform", &BuiltinDataComponent::Platform),
    Field("Code", &BuiltinDataComponent::Code),
    Method("GetVersionFormat", &BuiltinDataComponent::GetVersionFormat),
    Method("GetAllAsset", &BuiltinDataComponent::GetAllAsset),
};

std::string BuiltinDataComponent::GetVersionFormat() {
    const std::filesystem::path file = PersistentFolder() / Constant::CheckVersion::ResourceVersionFileName;
    if (!std::filesystem::exists(file)) {
        m_StageVersion = "0";
    } else {
        const std::string version = StringUtil::Split(ReadFile(file), "|").front();
        if (!version.empty()) m_StageVersion = version;
    }
    return MainVersion + "." + ChildVersion + "." + m_StageVersion + "." + Platform + "." + Code;
}

std::vector<std::string> BuiltinDataComponent::GetAllAsset(const std::string& startPath) const {
    const auto found = m_StartAssetInfos.find(startPath);
    return found == m_StartAssetInfos.end() ? std::vector<std::string>() : found->second;
}

}  // namespace game
