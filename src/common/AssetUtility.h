#pragma once

#include "core/Class.h"

#include <string>
#include <string_view>

namespace game {

// The one place that turns a short name from a table into an asset's key. What comes in several qualities has
// the one that the player's options ask for, when there is such a variant.
namespace AssetUtility {

const char* GetEffectQualityLevelName();             // "_l", "_m", "_h" or nothing
const char* GetCharacterSceneMatQualityLevelName();  // the same

namespace Character {
std::string GetCharacterPath(std::string_view model);
std::string GetCharacterMatPath(std::string_view material);
std::string GetCharacterSkinPath(std::string_view skin);
}  // namespace Character

namespace Effect {
std::string GetEffectPrefabPath(std::string_view effect);
std::string GetBeHitEffectPrefabPath(std::string_view effect, bool isCritical);  // no name: the common one
}  // namespace Effect

namespace Scene {
std::string GetSceneAsset(std::string_view scene);
std::string GetSceneUnitAsset(std::string_view unit);
std::string GetColourTable(int32_t cameraConfig);  // a picture
}  // namespace Scene

namespace Sound {
std::string GetSoundAsset(std::string_view sound);
}

namespace UI {
std::string GetUIMaskRootPath();
std::string GetUIRelationPath();
std::string GetOtherUIPath();
std::string GetUIDamagePrefabPath(std::string_view widget);
std::string GetUITopUnitPrefabPath(std::string_view widget);
std::string GetHPChangePrefabPath();
std::string GetPlayerHudPath();
std::string GetMonsterHudPath();
std::string GetNpcHudPath();
std::string GetHeadIcon(std::string_view icon);
std::string GetWeaponIcon(std::string_view icon);
std::string GetDefaultIcon();
std::string GetSmallBagroundIcon(std::string_view picture);
std::string GetInitFormPath();
std::string GetLanguageIcon(std::string_view picture);
inline void SetScreen() {}  // scripts still call it
}  // namespace UI

namespace Weapon {
std::string GetWeaponAsset(std::string_view weapon, bool isMine);  // others' weapons are always simple
std::string GetBullletAsset(std::string_view effect);
std::string GetWeaponEffectAsset(std::string_view effect);  // in its plain quality
}  // namespace Weapon

}  // namespace AssetUtility
extern const ClassInfo kAssetUtility[7];  // for scripts

}  // namespace game
