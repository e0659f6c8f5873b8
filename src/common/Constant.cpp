#include "common/Constant.h"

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
        CONSTANT(Setting, QualityLevel),
        CONSTANT(Setting, SoundGroupMuted),
        CONSTANT(Setting, SoundGroupVolume),
        CONSTANT(Setting, MusicMuted),
        CONSTANT(Setting, MusicVolume),
        CONSTANT(Setting, SoundMuted),
        CONSTANT(Setting, SoundVolume),
        CONSTANT(Setting, UISoundMuted),
        CONSTANT(Setting, UISoundVolume),
        CONSTANT(Setting, FreeJoystic),
        CONSTANT(Setting, SceneEffect),
        CONSTANT(Setting, Shadow),
        CONSTANT(Setting, CameraEffect),
        CONSTANT(Setting, EffectQualityLevel),
        CONSTANT(Setting, OutLine),
        CONSTANT(Setting, Plant),
        CONSTANT(Setting, RoleCount),
        CONSTANT(Setting, LowModel),
        CONSTANT(Setting, ModelQuality),
        CONSTANT(Setting, WeaponOutLine),
        CONSTANT(Setting, CloseUpOfBigMove),
        CONSTANT(Setting, AutoTurn),
        {"Constant.InnerResourceSourceUrl.DownLoadUrl", InnerResourceSourceUrl.DownLoadUrl()},
        {"Constant.ExtraResourceSourceUrl.DownLoadUrl", ExtraResourceSourceUrl.DownLoadUrl()},
    };
#undef CONSTANT
    for (const LayerName& layer : kLayers) {
        const std::string group = "Constant.Leyer.";
        all.push_back({group + layer.m_Constant, layer.m_Layer});
        all.push_back({group + layer.m_IdConstant, layers::Find(layer.m_Layer)});
    }
    return all;
}

uint32_t GetLayerBits(const std::vector<int32_t>& list) {
    uint32_t bits = 0;
    for (const int32_t layer : list) bits |= layers::Mask(layer);
    return bits;
}

}  // namespace game::Constant
