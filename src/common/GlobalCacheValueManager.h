#pragma once

#include <map>
#include <optional>
#include <string>

#include "core/Value.h"

namespace game {

// Flags and login values of the running game: lost when it ends. Scripts read and write all of them.
struct GlobalCacheValueManager {
    GlobalCacheValueManager() = delete;

    static inline bool m_CanSync = false;  // see IsOnline()

    // Touch.
    static inline bool CanRotateCamera = true;      // a second finger drags the camera
    static inline int32_t JoysticFingerIndex = -1;  // the finger that holds the joystick
    static inline float JoyRun = 0.9f;              // from this deflection on the player runs
    static inline float CanClickTime = 0.2f;

    static inline int32_t MPValue = 100;      // mana for each skill point
    static inline bool IsCloseGuide = false;  // no tutorial
    static inline bool IsAStarCheck = false;  // found paths are marked in the scene

    // The scripts' own.
    static inline float RideCD = 0;
    static inline float UseRideCD = 0;
    static inline bool IsRide = false;
    static inline float CanWalkDistance = 0;
    static inline bool CanAutoControl = false;
    static inline bool IsCreateNewPlayer = false;
    static inline float m_LastConnectTime = 0;
    static inline bool m_OnlyMineSystemChat = false;
    static inline bool m_CanShowPathFindTips = false;
    static inline bool IsShowHPPoolEmptyTips = false;
    static inline float m_UseMedicinePercent = 0;
    static inline bool m_AutoUseMedicine = false;
    static inline bool m_AutoReplaceMedicine = false;
    static inline std::optional<std::string> m_CurEquipMedicine = "";
    static inline int32_t LastSelectIndex = 0;
    static inline int32_t CameraFollowType = 0;
    static inline float m_3DModeCameraDis = 0;
    static inline bool IsCloseLab = false;
    static inline Value m_LastDataLevelSendInfo;

    // The login; without a value until it is set.
    static inline std::optional<std::string> account, ip, token, gameCheck, hash, userId, userName, password;
    static inline uint32_t port = 0, serverRealmID = 0;
    static inline int32_t state = 0;
    static inline bool isGreenHandCheck = false, isUsePortal = false, isTempAccount = false,
                       whiteListFlag = false;

    // What the channels that sell the game hand over, such as "Token_KeyChannelS".
    static std::optional<std::string> GetChannelText(const std::string& name);
    static void SetChannelText(const std::string& name, const std::optional<std::string>& text);

private:
    static std::map<std::string, std::optional<std::string>> m_ChannelTexts;
};

// Online play: the server decides about hits, damage and buffs; the client reports and follows.
inline bool IsOnline() { return GlobalCacheValueManager::m_CanSync; }

extern const ClassInfo kGlobalCacheValueManager;  // for scripts

}  // namespace game
