#pragma once

#include <optional>

#include "engine/Preferences.h"

namespace game {

// The plain settings, a line each: name of the key, kind, name of its Get and Set, and what it reads as until
// it is set.
#define GAME_SETTINGS(X)                                                         \
    X(CONFIGURE_ROLESERVER_ID, int32_t, RoleServerID, 0)                         \
    X(CONFIGURE_PORT, std::string, Port, "4001")                                 \
    X(CONFIGURE_CHANNEL_WORLD, int32_t, WorldChannel, -1)                        \
    X(CONFIGURE_CHANNEL_UNION, int32_t, UnionChannel, -1)                        \
    X(CONFIGURE_CHANNEL_TEAM, int32_t, TeamChannel, -1)                          \
    X(CONFIGURE_CHANNEL_FRIEND, int32_t, FriendChannel, -1)                      \
    X(CONFIGURE_CHANNEL_SYSTEM, int32_t, SystemChannel, -1)                      \
    X(CONFIGURE_CHANNEL_HORN, int32_t, HornChannel, -1)                          \
    X(CONFIGURE_CHANNEL_BATTLE, int32_t, BattleChannel, -1)                      \
    X(CONFIGURE_CHANNEL_PAOMADENG, int32_t, PaoMaDengChannel, -1)                \
    X(CONFIGURE_SYS_CAMERAMODE, int32_t, CameraMode, 3)                          \
    X(CONFIGURE_SYS_MUSICTRIGGER, bool, MusicTrigger, true)                      \
    X(CONFIGURE_SYS_SOUNDTRIGGER, bool, SoundTrigger, true)                      \
    X(CONFIGURE_SYS_SOUNDVOLUME, float, SoundVolume, 1)                          \
    X(CONFIGURE_SYS_GRAPHQUALITY, int32_t, GraphQuality, 3)                      \
    X(CONFIGURE_SYS_DISPALYPLAYERCOUNT, int32_t, DisplayPlayerCount, 8)          \
    X(CONFIGURE_SYS_POWERSAVINGTRIGGER, bool, PowerSavingTrigger, true)          \
    X(CONFIGURE_SYS_WATERTRIGGER, bool, WaterTrigger, true)                      \
    X(CONFIGURE_SYS_VEGETTATIONTRIGGER, bool, VegettationTrigger, true)          \
    X(CONFIGURE_SYS_REALSHADOWTRIGGER, bool, RealShadowTrigger, true)            \
    X(CONFIGURE_SYS_VEGETTATIONANITRIGGER, bool, VegettationAniTrigger, true)    \
    X(CONFIGURE_SYS_HIDESCENEEFFECTTRIGGER, bool, HideSceneEffectTrigger, false) \
    X(CONFIGURE_SYS_HIDEPETTRIGGER, bool, HidePetTrigger, false)                 \
    X(CONFIGURE_SYS_HIDENPCTRIGGER, bool, HideNPCTrigger, false)                 \
    X(CONFIGURE_SYS_HIDENAMETRIGGER, bool, HideNameTrigger, false)               \
    X(CONFIGURE_VERSION, std::string, ResourcesVersion, "1.0")                   \
    X(CONFIGURE_CONNECT, bool, Connect, true)                                    \
    X(CONFIGURE_BACKGROUND, float, BackgroundVolume, 1)                          \
    X(CONFIGURE_SOUND_TOTAL, float, TotalVolume, 1)                              \
    X(CONFIGURE_AUTO_SUBMIT_ITEM, bool, SubmitItem, false)                       \
    X(CONFIGURE_GLOBAL_QUALITY, int32_t, GlobalQuality, 2)                       \
    X(CONFIGURE_CHANNELB_LOGIN_ACCOUNT, std::string, LoginAccountID, "")         \
    X(CLIENT_SYS_FIRST_BEGIN_DOWNLOAD, int32_t, FistBeginDownLoad, 0)            \
    X(CLIENT_SYS_FIRST_DOWNLOAD_SUCCESS, int32_t, FistDownLoadSuccess, 0)        \
    X(CONFIGURE_SYS_3DCAMERADISTANCE, float, 3DCameraDistance, 0)

// Those whose accessors do something of their own, and those that scripts read from the preferences.
#define GAME_OTHER_KEYS(X)            \
    X(CONFIGURE_IP)                   \
    X(CONFIGURE_ACCOUNT)              \
    X(CONFIGURE_PSW)                  \
    X(CONFIG_IS_RECEIVE_STRANGER_MSG) \
    X(CONFIGURE_GREENHAND_OPEN)       \
    X(CONFIG_HAD_MOVE_ABS)            \
    X(CONFIGURE_ACTIVITY_PUSH)        \
    X(CONFIGURE_EFFECTVOLUME)         \
    X(CONFIGURE_WORLD_AUTO_PLAY)      \
    X(CONFIGURE_TEAM_AUTO_PLAY)       \
    X(CONFIGURE_SOCIATY_AUTO_PLAY)    \
    X(CONFIGURE_CHANNEL_LOGIN_SUCCESS)

// What the player's machine keeps from run to run, mostly for the scripts. The game's options lie under the
// keys of Constant::Setting instead.
class GlobalValueManager {
public:
    GlobalValueManager() = delete;

    // Where the values lie, and the game server's address and the password as long as none is set. Without
    // it, all read as never set.
    static void Open(Preferences& preferences, const std::string& defaultIp,
                     const std::string& defaultPassword = {});

#define GAME_SETTING(key, kind, name, initial)                       \
    static constexpr const char* key = #key;                         \
    static kind Get##name() { return GetValue<kind>(key, initial); } \
    static void Set##name(const kind& value) { SetValue(key, value); }
    GAME_SETTINGS(GAME_SETTING)
#undef GAME_SETTING
#define GAME_KEY(key) static constexpr const char* key = #key;
    GAME_OTHER_KEYS(GAME_KEY)
#undef GAME_KEY

    static std::string GetIP() { return GetValue<std::string>(CONFIGURE_IP, s_DefaultIp); }
    static void SetIP(const std::string& address) { SetValue(CONFIGURE_IP, address); }
    static std::string GetAccount();
    static void SetAccount(const std::string& account) { SetValue(CONFIGURE_ACCOUNT, account); }
    // In the protected store. One that an older version left in the preferences moves there.
    static std::string GetPSW();
    static void SetPSW(const std::string& password);
    static bool GetGreenHandOpen() { return GetValue<bool>(CONFIGURE_GREENHAND_OPEN, true); }
    static std::optional<std::string> GetActivityPush();
    static void SetActivityPush(std::optional<std::string> push);  // nothing: as if it was never set

    // 2 until it is set; then 0 when messages of strangers are received and 1 when they are not.
    static int32_t GetIsReceiveStrangerMsg() { return GetValue<int32_t>(CONFIG_IS_RECEIVE_STRANGER_MSG, 2); }
    static void SetIsReceiveStrangerMsg(bool receive) {
        SetValue<int32_t>(CONFIG_IS_RECEIVE_STRANGER_MSG, receive ? 0 : 1);
    }

    // Whether the packaged config files have been copied to the folder that updates write to.
    static bool GetHadMoveABs() { return GetValue<int32_t>(CONFIG_HAD_MOVE_ABS, 0) > 0; }
    static void SetHadMoveABs(bool moved) { SetValue(CONFIG_HAD_MOVE_ABS, moved); }

    // Only for this run.
    static constexpr float DefaultBackgroundVolume = 1, DefaultEffectVolume = 1, DefaultTotalVolume = 1;
    static inline bool IsStartGreenHand = false;
    static inline std::string S_ClientVersion = "2.5.0.0";  // the last number is that of the resources
    static void SetClientVersion(const std::string& version) { S_ClientVersion = version; }
    static std::string GetClientVersion(int32_t /*serverVersion*/) { return S_ClientVersion; }
    static uint32_t GetVersionRes();

    // Any other key; T is int32_t, float, bool or std::string. Of other types nothing is kept.
    template <class T>
    static T GetValue(const char* key, const T& fallback) {
        if constexpr (!kIsKept<T>) throw std::bad_cast();
        const Preferences* preferences = s_Preferences;
        if (!preferences) return fallback;
        if constexpr (std::is_same_v<T, bool>) return preferences->GetInt(key, fallback) == 1;
        else if constexpr (std::is_same_v<T, int32_t>) return preferences->GetInt(key, fallback);
        else if constexpr (std::is_same_v<T, float>) return preferences->GetFloat(key, fallback);
        else if constexpr (kIsKept<T>) return preferences->GetText(key, fallback);
    }
    template <class T>
    static void SetValue(const char* key, const T& value) {
        if constexpr (std::is_same_v<T, std::string>) s_Preferences->SetText(key, value);
        else if constexpr (std::is_same_v<T, float>) s_Preferences->SetFloat(key, value);
        else if constexpr (kIsKept<T>) s_Preferences->SetInt(key, value);
    }

private:
    template <class T>
    static constexpr bool kIsKept = std::is_same_v<T, int32_t> || std::is_same_v<T, float> ||
                                    std::is_same_v<T, bool> || std::is_same_v<T, std::string>;

    static inline Ref<Preferences> s_Preferences;
    static inline std::string s_DefaultIp, s_DefaultPassword;
};

extern const ClassInfo kGlobalValueManager;  // for scripts

}  // namespace game
