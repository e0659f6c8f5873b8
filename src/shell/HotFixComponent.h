#pragma once

#include "core/Callback.h"
#include "framework/Module.h"

namespace game {

// Loads the code patch that an update may have brought.
class HotFixComponent final : public Module {
public:
    static const ClassOf<HotFixComponent, Module> s_Class;

    using OnLoadHotFixPatchSuccess = Callback<>;
    using OnLoadHotFixPatchFailure = Callback<int32_t, std::string>;  // 1, and what is wrong with the patch

    void Init() {}
    // Answers inside the call. No patch, or an empty file, is a success.
    void LoadPatch(const OnLoadHotFixPatchSuccess& onSuccess, const OnLoadHotFixPatchFailure& onFailure);

private:
    std::string m_Loaded;  // the digest of the patch that runs
};

}  // namespace game
