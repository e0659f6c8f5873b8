#pragma once

#include <string>

#include "base/Files.h"
#include "engine/device/Facts.h"

namespace game {

// Which resource server the game is built for.
enum class ConfigResPath : int32_t { Local, Intranet, Extranet, Formal, Jianxiu, Tishen, OutSea };

// Values of the build, and those that tables or developers tune.
struct GlobalConst {
    GlobalConst() = delete;

    static constexpr const char* GameName = "Sorvendal";
    static std::string GetDataPath() { return DataFolder(); }
    static std::string GetPersistentPath() { return PersistentFolder(); }
    static std::string GetStreamAssetPath() { return PackagedFolder(); }
    static std::string UDID() { return GetDeviceId(); }

    static inline ConfigResPath ResPath = ConfigResPath::Intranet;
    // The installation names the resource server's host, or a developer its whole address. With neither there
    // are no updates.
    static inline std::string ResourceHost, ResourceAddress;
    static inline bool IsRelease = false;
    static inline bool IsUseLocalConfig = false;
    static inline std::string PackVersion = "1.0";
    static constexpr const char* PLATFORM_ANDROID = "android";
    static constexpr const char* PLATFORM_IOS = "ios";
    static constexpr int32_t RESOURCES_OPERATE_ADD = 0;
    static constexpr int32_t RESOURCES_OPERATE_DEC = 1;
    static constexpr int32_t FRONT_GUIDE_LEVEL_ID = 20004;

    // Falling, for characters and bullets. The system constants replace these when the tables load.
    static inline int32_t Gravity = 23;
    static inline int32_t Gravity_Fly = 23;   // of somebody who is knocked up
    static inline int32_t Gravity_Down = 23;  // of somebody who is knocked down

    // The battle link.
    static inline std::string SessionKey;
    static inline float SyncFrequencySpan = 0.09f;  // seconds between two reports of the player's movement
    static inline float SyncNetCorrectionPos = 1;
    static inline bool EnableDebugReceive = false;  // log each packet
    static inline bool EnableDebugSend = false;
    static inline bool IsDebugTranslate = false;
    static inline bool EnableTcpStat = false;
};

}  // namespace game
