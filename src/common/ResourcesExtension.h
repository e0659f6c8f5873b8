#pragma once

#include "core/Callback.h"

// One callback for a load's success and failure.
namespace game::ResourcesExtension {

// It gets the key, and the asset or nothing.
//     ResourcesExtension::LoadAsset(key, On(&Shop::OnLoaded, this));   // void OnLoaded(std::string, Value)
using LoadDone = Callback<std::string_view, Value>;
void LoadAsset(const std::string& key, const LoadDone& done, int32_t priority = 0,
               const ClassInfo* kind = nullptr);

}  // namespace game::ResourcesExtension

namespace game {
extern const ClassInfo kResourcesExtension;  // for scripts
}  // namespace game
