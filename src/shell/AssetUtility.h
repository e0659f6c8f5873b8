#pragma once

#include <string>
#include <string_view>

namespace game {

// The one place that turns a short name from a table into an asset's key.
namespace AssetUtility {

namespace Effect {
// In the variant that the player's option for effects asks for, when there is one.
std::string GetEffectPrefabPath(std::string_view name);
}  // namespace Effect

namespace Scene {
std::string GetSceneAsset(std::string_view scene);
}

namespace UI {
std::string GetUIMaskRootPath();
std::string GetUIRelationPath();
std::string GetOtherUIPath();
std::string GetHPChangePrefabPath();
}  // namespace UI

namespace Weapon {
std::string GetWeaponEffectAsset(std::string_view name);
}  // namespace Weapon

}  // namespace AssetUtility
}  // namespace game
