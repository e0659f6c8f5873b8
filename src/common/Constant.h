#pragma once

#include <cstdint>
#include <span>

#include "core/Value.h"

// Names and numbers that tables, scripts and code agree on.
namespace game::Constant {

// Assets that are waited for come first.
namespace AssetPriority {
enum : int32_t {
    SceneAsset = 0,
    SoundAsset = 30,
    HUDAsset = 35,
    UIFormAsset = 50,
    TextureAsset = 50,
    SceneUnit = 80,
    Weapon = 85,
    RolePlayerAsset = 90,
    Material = 95,
    ConfigAsset = 100,
};
}

namespace CheckVersion {
inline constexpr const char* ConfigVersionFileName = "ConfigVersion.xml";
inline constexpr const char* ResourceVersionFileName = "ResourceVersion.txt";
}  // namespace CheckVersion

// What one procedure leaves for the next.
namespace ProcedureData {
inline constexpr const char* NextProcedureId = "NextProcedureId";  // a text: the script's table
inline constexpr const char* NextLevelId = "NextLevelId";
inline constexpr const char* NextMapId = "NextMapId";
}  // namespace ProcedureData

// What the numbers of these columns mean.
namespace SkillType {  // Skill_Type
enum : int32_t {
    Common = 1,
    Triggered = 2,  // by passive skills
    Active = 3,
    Finisher = 4,
    MainWeapon = 5,
    PickedUpWeapon = 6,
    Item = 7,
    Vehicle = 8,
    Pet = 10,
};
}
namespace DamageType {  // DAMAGE_TYPE
enum : int32_t {
    None = 0,
    Body = 1,
    MachineGun = 2,
    Treatment = 3,
    Artillery = 4,
    Jet = 5,
    Bow = 6,
    Sniper = 7,
};
}
namespace AreaType {  // AREA_DETECTION_TYPE
enum : int32_t { Sector = 1, Rectangle = 2, Circle = 3 };
}
namespace SceneType {  // LEVEL_TYPE
enum : int32_t { MainCity = 10201, Tower = 10911 };
}

// The player's options. Each reader gives its default.
namespace Setting {
inline constexpr const char* Language = "Setting.Language";
inline constexpr const char* QualityLevel = "Setting.QualityLevel";
inline constexpr const char* SoundGroupMuted = "Setting.{0}Muted";
inline constexpr const char* SoundGroupVolume = "Setting.{0}Volume";
inline constexpr const char* MusicMuted = "Setting.MusicMuted";
inline constexpr const char* MusicVolume = "Setting.MusicVolume";
inline constexpr const char* SoundMuted = "Setting.SoundMuted";
inline constexpr const char* SoundVolume = "Setting.SoundVolume";
inline constexpr const char* UISoundMuted = "Setting.UISoundMuted";
inline constexpr const char* UISoundVolume = "Setting.UISoundVolume";
inline constexpr const char* FreeJoystic = "Setting.FreeJoystic";
inline constexpr const char* SceneEffect = "Setting.SceneEffect";
inline constexpr const char* Shadow = "Setting.Shadow";
inline constexpr const char* CameraEffect = "Setting.CameraEffect";
inline constexpr const char* EffectQualityLevel = "Setting.EffectQualityLevel";
inline constexpr const char* OutLine = "Setting.OutLine";
inline constexpr const char* Plant = "Setting.Plant";
inline constexpr const char* RoleCount = "Setting.RoleCount";  // only scripts read it
inline constexpr const char* LowModel = "Setting.LowModel";
inline constexpr const char* ModelQuality = "Setting.ModelQuality";
inline constexpr const char* WeaponOutLine = "Setting.OutLine2";
inline constexpr const char* CloseUpOfBigMove = "Setting.CloseUpOfBigMove";  // the same
inline constexpr const char* AutoTurn = "Setting.AutoTurn";
}  // namespace Setting

// A resource server. Its host is named by the installation.
struct ResourceSource {
    std::string DownLoadUrl() const;  // "http://host:8008/devops"; empty without a host

    const char* m_Scheme;
    int32_t m_Port;  // 0: the scheme's own
    const char* m_Path;
};
inline constexpr ResourceSource InnerResourceSourceUrl{"http", 8008, "/devops/game"};
inline constexpr ResourceSource ExtraResourceSourceUrl{"http", 8008, "/devops"};
inline constexpr ResourceSource FormalResourceSourceUrl{"https", 0, "/resource"};
inline constexpr ResourceSource JianXiuResourceSourceUrl{"http", 80, "/svn/svnresouce/game"};
inline constexpr ResourceSource TiShenResourceSourceUrl{"http", 8008, "/devops"};
inline constexpr ResourceSource OutSeaResourceSourceUrl{"http", 8008, "/devops"};

// Under the names that scripts use, such as "Constant.Setting.Language"; layers too.
struct NamedConstant {
    std::string m_Name;
    Value m_Value;
};
std::vector<NamedConstant> ForScripts();

// Bit (layer & 31) of each.
uint32_t GetLayerBits(const std::vector<int32_t>& layers);

}  // namespace game::Constant
