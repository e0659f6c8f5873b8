/*
 * Builds asset keys by joining a fixed root, a folder, a short name and an ending. Effects and
 * weapons may also have variants, marked by a suffix before the ending; these are used only if the
 * resource module knows the key, otherwise the plain key is returned. The player's settings choose
 * the suffix. The table at the end offers the functions to scripts, grouped as the namespaces are.
 */
#include "common/AssetUtility.h"

#include "common/Constant.h"
#include "common/GameEntry.h"
#include "common/NullTexts.h"
#include "framework/ResourceModule.h"
#include "framework/SettingModule.h"

namespace game {
namespace AssetUtility {
namespace {

// Joins the parts without adding separators, so a folder has to bring its own trailing slash:
// "Scenes/", "Town" and ".scene" give "Assets/Asset/Scenes/Town.scene".
std::string Key(std::string_view folder, std::string_view name, std::string_view ending) {
    return std::string("Assets/Asset/").append(folder).append(name).append(ending);
}
std::string Template(std::string_view folder, std::string_view name) {
    return Key(folder, name, ".template");
}

// Tables are also read where no modules stand, by tools: everything has its plain quality there.
bool IsPresent(const std::string& key) {
    // Without a resource module no variant counts as present, which leads callers to the plain
    // key.
    const ResourceModule* resources = GameEntry::Resource;
    return resources && resources->Has(key);
}
int Get(const Option& option) {
    const SettingModule* settings = GameEntry::Setting;
    // Without a setting module the option's own normal value stands in.
    return settings ? settings->GetInt(option) : static_cast<int>(option.m_Normal);
}

// Tries the variant first: at effect quality 3, "Fire" becomes "Fire_h", and if that key is
// absent, "Fire". At a level without a suffix both keys are the same, so either branch gives the
// plain one.
std::string InQuality(std::string_view folder, const std::string& name) {
    const std::string variant = Template(folder, name + GetEffectQualityLevelName());
    return IsPresent(variant) ? variant : Template(folder, name);
}

}  // namespace

// The suffixes are part of the asset names, since InQuality appends them to look for a variant.
// Changing one here means renaming those assets.
const char* GetEffectQualityLevelName() {
    switch (Get(Constant::Setting::EffectQualityLevel)) {
        case 1: return "_l";
        case 2: return "_m";
        case 3: return "_h";
        default: return "";
    }
}

// Folds five quality levels into three suffixes: 1 and 2 share "_l", 3 has "_m", 4 and 5 share
// "_h". Any other value gives no suffix.
const char* GetCharacterSceneMatQualityLevelName() {
    switch (Get(Constant::Setting::QualityLevel)) {
        case 1:
        case 2: return "_l";
        case 3: return "_m";
        case 4:
        case 5: return "_h";
        default: return "";
    }
}

std::string Character::GetCharacterPath(std::string_view model) {
    return Template("Prefabs/CharacterPrefab/", model);
}
std::string Character::GetCharacterMatPath(std::string_view material) {
    return Key("CharacterResources/", material, ".mat");
}
std::string Character::GetCharacterSkinPath(std::string_view skin) {
    return Template("Prefabs/CharacterFashion/", skin);
}

std::string Effect::GetEffectPrefabPath(std::string_view effect) {
    return InQuality("Prefabs/EffectPrefab/", std::string(effect));
}
// isCritical matters only without a name; a named effect is the same for both kinds of hit. The
// common effects go through the quality choice as well.
std::string Effect::GetBeHitEffectPrefabPath(std::string_view effect, bool isCritical) {
    if (!effect.empty()) return GetEffectPrefabPath(effect);
    return InQuality("Prefabs/EffectPrefab/CommonEffect/",
                     isCritical ? "Effect_Common_Crit" : "Effect_Common_Hit");
}

std::string Scene::GetSceneAsset(std::string_view scene) { return Key("Scenes/", scene, ".scene"); }
std::string Scene::GetSceneUnitAsset(std::string_view unit) { return Template("Prefabs/", unit); }
std::string Scene::GetColourTable(int32_t cameraConfig) {
    // "Lut" is the start of the file name and not a folder: camera config 12 gives
    // "Assets/Asset/Scenes/Lut12.png".
    return Key("Scenes/Lut", std::to_string(cameraConfig), ".png");
}

std::string UI::GetUIMaskRootPath() { return Template("UI/", "UIMask/UIMaskRoot"); }
std::string UI::GetUIRelationPath() { return Template("UI/", "UIRelation/UIRelation"); }
std::string UI::GetOtherUIPath() { return Template("UI/", "OtherUI"); }
std::string UI::GetUIDamagePrefabPath(std::string_view widget) {
    return Template("UI/UIPrefab/UIUnit/DamagePrefab/", widget);
}
std::string UI::GetUITopUnitPrefabPath(std::string_view widget) {
    return Template("UI/UIPrefab/UIUnit/UIFightUnit/", widget);
}
std::string UI::GetHPChangePrefabPath() { return Template("UI/UIPrefab/", "UIUnit/HPChange"); }
std::string UI::GetPlayerHudPath() { return Template("UI/UIPrefab/", "UIHUD/UIPlayerHUDPanel"); }
std::string UI::GetMonsterHudPath() { return Template("UI/UIPrefab/", "UIHUD/UIMonsterHUD"); }
std::string UI::GetNpcHudPath() { return Template("UI/UIPrefab/", "UIHUD/UINpcHUDPanel"); }
std::string UI::GetHeadIcon(std::string_view icon) { return Key("UI/IconNew/", icon, ".png"); }
// Weapon icons lie in the same folder as head icons, so their names must not clash.
std::string UI::GetWeaponIcon(std::string_view icon) { return GetHeadIcon(icon); }
std::string UI::GetDefaultIcon() { return GetHeadIcon("Icon_Empty"); }
std::string UI::GetSmallBagroundIcon(std::string_view picture) {
    return Key("UI/UIBackGroundSmall/", picture, ".png");
}
std::string UI::GetInitFormPath() { return Template("UI/UIPrefab/", "InitForm"); }
// The folder is fixed to "chn"; no language setting is asked.
std::string UI::GetLanguageIcon(std::string_view picture) { return Key("UI/Language/chn/", picture, ".png"); }

std::string Weapon::GetWeaponAsset(std::string_view weapon, bool isMine) {
    constexpr std::string_view kFolder = "Prefabs/WeaponPrefab/";
    // The "_Low" variant is looked for when the weapon is somebody else's, or when the player's
    // own model quality is 0. If there is none, even another's weapon gets the full model. The
    // player's own weapon at quality 1 skips the lookup: "Sword" gives "Sword.template" directly.
    if (!isMine || Get(Constant::Setting::ModelQuality) == 0)
        if (const std::string simple = Key(kFolder, weapon, "_Low.template"); IsPresent(simple))
            return simple;
    return Template(kFolder, weapon);
}
// Bullets are effects and so follow the effect quality, whereas GetWeaponEffectAsset below takes
// the name as it is.
std::string Weapon::GetBullletAsset(std::string_view effect) { return Effect::GetEffectPrefabPath(effect); }
std::string Weapon::GetWeaponEffectAsset(std::string_view effect) {
    return Template("Prefabs/EffectPrefab/", effect);
}

}  // namespace AssetUtility

// #name makes the script's name the C++ one, so renaming a function here also renames it for
// scripts.
#define FUNCTION(group, name) Function(#name, NullIsEmpty<&AssetUtility::group::name>)

// The header declares this array with its size, so adding or removing a group means changing the 7
// there too. A function is visible to scripts only if it is listed: GetColourTable isn't, and
// stays for C++ alone.
const ClassInfo kAssetUtility[] = {
    {"AssetUtility",
     nullptr,
     {Property("EffectQualityLevelName", &AssetUtility::GetEffectQualityLevelName),
      Property("CharacterSceneMatQualityLevelName", &AssetUtility::GetCharacterSceneMatQualityLevelName)}},
    {"AssetUtility.Character",
     nullptr,
     {FUNCTION(Character, GetCharacterPath), FUNCTION(Character, GetCharacterMatPath),
      FUNCTION(Character, GetCharacterSkinPath)}},
    {"AssetUtility.Effect",
     nullptr,
     {FUNCTION(Effect, GetEffectPrefabPath), FUNCTION(Effect, GetBeHitEffectPrefabPath)}},
    {"AssetUtility.Scene", nullptr, {FUNCTION(Scene, GetSceneAsset), FUNCTION(Scene, GetSceneUnitAsset)}},
    {"AssetUtility.Sound", nullptr, {FUNCTION(Sound, GetSoundAsset)}},
    {"AssetUtility.UI",
     nullptr,
     {FUNCTION(UI, GetUIMaskRootPath), FUNCTION(UI, GetUIRelationPath), FUNCTION(UI, GetOtherUIPath),
      FUNCTION(UI, GetUIDamagePrefabPath), FUNCTION(UI, GetUITopUnitPrefabPath),
      FUNCTION(UI, GetHPChangePrefabPath), FUNCTION(UI, GetPlayerHudPath), FUNCTION(UI, GetMonsterHudPath),
      FUNCTION(UI, GetNpcHudPath), FUNCTION(UI, GetHeadIcon), FUNCTION(UI, GetWeaponIcon),
      FUNCTION(UI, GetDefaultIcon), FUNCTION(UI, GetSmallBagroundIcon), FUNCTION(UI, GetInitFormPath),
      FUNCTION(UI, GetLanguageIcon), FUNCTION(UI, SetScreen)}},
    {"AssetUtility.Weapon",
     nullptr,
     {FUNCTION(Weapon, GetWeaponAsset), FUNCTION(Weapon, GetBullletAsset),
      FUNCTION(Weapon, GetWeaponEffectAsset)}},
};

}  // namespace game
