#include "shell/AssetUtility.h"

#include "framework/ResourceModule.h"
#include "framework/SettingModule.h"
#include "shell/Constant.h"
#include "shell/GameEntry.h"

namespace game {
namespace {

std::string EffectKey(std::string_view name, const char* variant) {
    return "Assets/Asset/Prefabs/EffectPrefab/" + std::string(name) + variant + ".template";
}

const char* EffectVariant(const SettingModule& settings) {
    switch (settings.GetInt(Constant::Setting::EffectQualityLevel, 2)) {
        case 1: return "_l";
        case 2: return "_m";
        case 3: return "_h";
        default: return "";
    }
}

}  // namespace

std::string AssetUtility::Effect::GetEffectPrefabPath(std::string_view name) {
    SettingModule* settings = GameEntry::Setting;
    ResourceModule* resources = GameEntry::Resource;
    if (settings && resources)
        if (const std::string key = EffectKey(name, EffectVariant(*settings)); resources->Has(key))
            return key;
    return EffectKey(name, "");
}

std::string AssetUtility::Scene::GetSceneAsset(std::string_view scene) {
    return "Assets/Asset/Scenes/" + std::string(scene) + ".scene";
}

std::string AssetUtility::UI::GetUIMaskRootPath() { return "Assets/Asset/UI/UIMask/UIMaskRoot.template"; }
std::string AssetUtility::UI::GetUIRelationPath() { return "Assets/Asset/UI/UIRelation/UIRelation.template"; }
std::string AssetUtility::UI::GetOtherUIPath() { return "Assets/Asset/UI/OtherUI.template"; }
std::string AssetUtility::UI::GetHPChangePrefabPath() {
    return "Assets/Asset/UI/UIPrefab/UIUnit/HPChange.template";
}

std::string AssetUtility::Weapon::GetWeaponEffectAsset(std::string_view name) { return EffectKey(name, ""); }

}  // namespace game
