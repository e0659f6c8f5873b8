#include "common/Constant.h"

#include <algorithm>

#include "common/GlobalConst.h"
#include "engine/Layers.h"

namespace game::Constant {
namespace {

// What scripts call a layer, for its name and, with "Id" behind it, its number.
struct LayerName {
    const char* m_Constant;
    const char* m_IdConstant;
    const char* m_Layer;
};
constexpr LayerName kLayers[] = {
    {"DefaultLayerName", "DefaultLayerId", "Default"},
    {"UILayerName", "UILayerId", "UI"},
    {"Camera0", "Camera0Id", "Camera_0"},
    {"Camera1", "Camera1Id", "Camera_1"},
    {"Camera2", "Camera2Id", "Camera_2"},
    {"Camera3", "Camera3Id", "Camera_3"},
    {"Camera4", "Camera4Id", "Camera_4"},
    {"Camera5", "Camera5Id", "Camera_5"},
    {"Camera6", "Camera6Id", "Camera_6"},
    {"Camera7", "Camera7Id", "Camera_7"},
    {"IgnoreAirWallLayerName", "IgnoreAirWallLayerId", "IgnoreAirWall"},
    {"PlayerLayerName", "PlayerLayerId", "Player"},
    {"MonsterLayerName", "MonsterLayerId", "Monster"},
    {"Monster2LayerName", "Monster2LayerId", "Monster2"},
    {"NoShadowMonsterName", "NoShadowMonsterLayerId", "NoShadowMonster"},
    {"NpcLayerName", "NpcLayerId", "Npc"},
    {"NodeLockAllLayerName", "NodeLockAllLayerId", "NodeLockAll"},
    {"NodeLockPlayerLayerName", "NodeLockPlayerLayerId", "NodeLockPlayer"},
    {"NodeLockPlayerLayerName2", "NodeLockPlayerLayerId2", "NodeLockPlayer2"},
    {"NodeLockMonsterLayerName", "NodeLockMonsterLayerId", "NodeLockMonster"},
    {"SceneUnit", "SceneUnitId", "SceneUnit"},
    {"Trigger", "TriggerId", "Trigger"},
    {"Bullet", "BulletId", "Bullet"},
    {"Wall", "WallId", "Wall"},
    {"Ground", "GroundId", "Ground"},
    {"CameraEffect", "CameraEffectId", "CameraEffect"},
};

struct OptionName {
    const char* m_Name;
    Option m_Option;
};
#define OPTION(name) \
    { #name, Setting::name }
constexpr OptionName kOptions[] = {
    OPTION(QualityLevel), OPTION(MusicMuted),    OPTION(MusicVolume),   OPTION(SoundMuted),
    OPTION(SoundVolume),  OPTION(UISoundMuted),  OPTION(UISoundVolume), OPTION(FreeJoystic),
    OPTION(SceneEffect),  OPTION(Shadow),        OPTION(CameraEffect),  OPTION(EffectQualityLevel),
    OPTION(OutLine),      OPTION(WeaponOutLine), OPTION(Plant),         OPTION(LowModel),
    OPTION(ModelQuality), OPTION(AutoTurn),      OPTION(Frame),
};
#undef OPTION

}  // namespace

std::string ResourceSource::DownLoadUrl() const {
    if (GlobalConst::ResourceHost.empty()) return "";
    const std::string port = m_Port > 0 ? ":" + std::to_string(m_Port) : "";
    return std::string(m_Scheme) + "://" + GlobalConst::ResourceHost + port + m_Path;
}

std::vector<NamedConstant> ForScripts() {
#define CONSTANT(group, name) {"Constant." #group "." #name, group::name}
    std::vector<NamedConstant> all{
        CONSTANT(AssetPriority, SceneAsset),
        CONSTANT(AssetPriority, ConfigAsset),
        CONSTANT(AssetPriority, UIFormAsset),
        CONSTANT(AssetPriority, RolePlayerAsset),
        CONSTANT(AssetPriority, TextureAsset),
        CONSTANT(AssetPriority, SoundAsset),
        CONSTANT(AssetPriority, HUDAsset),
        CONSTANT(AssetPriority, SceneUnit),
        CONSTANT(AssetPriority, Weapon),
        CONSTANT(AssetPriority, Material),
        CONSTANT(ProcedureData, NextProcedureId),
        CONSTANT(ProcedureData, NextLevelId),
        CONSTANT(ProcedureData, NextMapId),
        CONSTANT(Setting, Language),
        CONSTANT(Setting, SoundGroupMuted),
        CONSTANT(Setting, SoundGroupVolume),
        CONSTANT(Setting, RoleCount),
        CONSTANT(Setting, CloseUpOfBigMove),
        {"Constant.InnerResourceSourceUrl.DownLoadUrl", InnerResourceSourceUrl.DownLoadUrl()},
        {"Constant.ExtraResourceSourceUrl.DownLoadUrl", ExtraResourceSourceUrl.DownLoadUrl()},
    };
#undef CONSTANT
    for (const OptionName& option : kOptions)
        all.push_back({std::string("Constant.Setting.") + option.m_Name, option.m_Option.m_Key});
    for (const LayerName& layer : kLayers) {
        const std::string group = "Constant.Leyer.";
        all.push_back({group + layer.m_Constant, layer.m_Layer});
        all.push_back({group + layer.m_IdConstant, layers::Find(layer.m_Layer)});
    }
    return all;
}

float Setting::GetNormal(const std::string& key) {
    const auto* option =
        std::ranges::find(kOptions, key, [](const OptionName& one) { return one.m_Option.m_Key; });
    return option == std::end(kOptions) ? 0 : option->m_Option.m_Normal;
}

uint32_t GetLayerBits(const std::vector<int32_t>& list) {
    uint32_t bits = 0;
    for (const int32_t layer : list) bits |= layers::Mask(layer);
    return bits;
}

}  // namespace game::Constant
