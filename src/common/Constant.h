#pragma once

#include <cstdint>
#include <span>

#include "core/Value.h"
#include "engine/Option.h"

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

// The player's options.
namespace Setting {
inline constexpr Option QualityLevel{"Setting.QualityLevel", 3};
inline constexpr Option MusicMuted{"Setting.MusicMuted", 0};
inline constexpr Option MusicVolume{"Setting.MusicVolume", 0.8f};
inline constexpr Option SoundMuted{"Setting.SoundMuted", 0};
inline constexpr Option SoundVolume{"Setting.SoundVolume", 0.8f};
inline constexpr Option UISoundMuted{"Setting.UISoundMuted", 0};
inline constexpr Option UISoundVolume{"Setting.UISoundVolume", 0.8f};
inline constexpr Option FreeJoystic{"Setting.FreeJoystic", 1};
inline constexpr Option SceneEffect{"Setting.SceneEffect", 1};
inline constexpr Option Shadow{"Setting.Shadow", 2};  // who throws a real one: 1 nobody, 2 the player, 3 all
inline constexpr Option CameraEffect{"Setting.CameraEffect", 0};
inline constexpr Option EffectQualityLevel{"Setting.EffectQualityLevel", 2};
inline constexpr Option OutLine{"Setting.OutLine", 2};  // 1 none
inline constexpr Option WeaponOutLine{"Setting.OutLine2", 2};
inline constexpr Option Plant{"Setting.Plant", 1};
inline constexpr Option LowModel{"Setting.LowModel", 0};
inline constexpr Option ModelQuality{"Setting.ModelQuality", 0};
inline constexpr Option AutoTurn{"Setting.AutoTurn", 1};
inline constexpr Option Frame{"Setting.Frame", 1};  // as many pictures as the screen shows, not half of them

inline constexpr const char* Language = "Setting.Language";  // until he has chosen, that of his computer
inline constexpr const char* SoundGroupMuted = "Setting.{0}Muted";
inline constexpr const char* SoundGroupVolume = "Setting.{0}Volume";
inline constexpr const char* RoleCount = "Setting.RoleCount";                // only scripts read it
inline constexpr const char* CloseUpOfBigMove = "Setting.CloseUpOfBigMove";  // the same

float GetNormal(const std::string& key);  // what holds until he has chosen; 0 without such an option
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
