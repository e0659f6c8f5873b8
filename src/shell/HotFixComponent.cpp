#include "shell/HotFixComponent.h"

#include "base/Digest.h"
#include "base/Files.h"
#include "common/GameEntry.h"
#include "framework/CodePatch.h"
#include "framework/ResourceModule.h"

namespace game {

const ClassOf<HotFixComponent, Module> HotFixComponent::s_Class{"HotFixComponent"};

void HotFixComponent::LoadPatch(const OnLoadHotFixPatchSuccess& onSuccess,
                                const OnLoadHotFixPatchFailure& onFailure) {
    constexpr const char* kFile = "Config/game_code_windows.patch.bytes";  // every desktop's
    const std::filesystem::path folder = GameEntry::Resource->GetReadWritePath();
    if (folder.empty() || !std::filesystem::exists(folder / kFile)) return onSuccess();
    try {
        const std::string patch = ReadFile(folder / kFile), digest = Sha256(patch);
        if (!patch.empty() && digest != m_Loaded) LoadCodePatch(patch, GameEntry::Resource->GetPublicKey());
        m_Loaded = digest;
    } catch (const std::exception& error) {
        return onFailure(1, error.what());
    }
    onSuccess();
}

}  // namespace game
