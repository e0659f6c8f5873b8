#pragma once

#include "core/Event.h"
#include "engine/Object.h"

// The events of the framework's own modules, for EventModule.

namespace game {

class EntityLogic;

struct SceneLoaded {
    std::string m_Key;
    Ref<Object> m_Scene;
    float m_Seconds;  // that the load took
    Value m_Data;     // the caller's
};
struct SceneLoadFailed {
    std::string m_Key;
    std::string m_Message;
    Value m_Data;
};
struct SceneLoadProgress {
    std::string m_Key;
    float m_Progress;  // 0 to 1
    Value m_Data;
};
struct SceneLoadDependency {
    std::string m_Key;
    std::string m_Dependency;
    int m_Loaded;
    int m_Total;
    Value m_Data;
};
struct SceneUnloaded {
    std::string m_Key;
    Value m_Data;
};

// What the events of downloads tell. All listeners hear of all downloads and know their own by the data's
// type:
//     if (const auto* data = download.m_Data.Find<const CheckData>()) ...
struct Download {
    std::string m_Path;
    std::string m_Address;
    int64_t m_Length = 0;     // bytes that have come so far
    std::string m_Message{};  // why it failed
    Value m_Data{};           // the caller's
};

struct WebAnswer {
    int32_t m_Request = 0;
    std::string m_Address;
    std::string m_Bytes{};
    std::string m_Message{};  // why it failed
    Value m_Data{};           // the caller's
};

// One package of the resources on its way.
struct ResourceUpdate {
    std::string m_Name;
    int64_t m_Length = 0;     // bytes that have come so far
    int64_t m_ZipLength = 0;  // all that travel
    int32_t m_RetryCount = 0;
    int32_t m_TotalRetryCount = 0;  // after so many retries a failure is the last
    std::string m_Message{};        // why it failed
};

struct EntityShowFailed {
    int m_Id;
    std::string m_Message;
    Value m_Data;  // the caller's
};

// What the developer windows ask of the running level.
enum class CommandType : uint8_t {
    UnKnow,
    QuickLevel,
    KillAllMonster,
    FullBullet,
    ExecuteScript,
    ProtocolTest
};
std::span<const EnumName> NamesOf(CommandType);
struct TarnDebuggerSettingChangeEventArgs {
    static const ClassOf<TarnDebuggerSettingChangeEventArgs> s_Class;

    CommandType m_Command = CommandType::UnKnow;
    std::string m_Param;
};

inline constexpr Event<SceneLoaded> kSceneLoaded{1};
inline constexpr Event<SceneLoadFailed> kSceneLoadFailed{2};
inline constexpr Event<SceneLoadProgress> kSceneLoadProgress{3};
inline constexpr Event<SceneLoadDependency> kSceneLoadDependency{
    4};  // with packages, for each file the scene needs
inline constexpr Event<SceneUnloaded> kSceneUnloaded{5};

inline constexpr Event<Download> kDownloadStarted{30};
inline constexpr Event<Download> kDownloadChanged{31};
inline constexpr Event<Download> kDownloadSucceeded{32};
inline constexpr Event<Download> kDownloadFailed{33};
inline constexpr Event<ResourceUpdate> kResourceUpdateStarted{34};
inline constexpr Event<ResourceUpdate> kResourceUpdateChanged{35};
inline constexpr Event<ResourceUpdate> kResourceUpdateSucceeded{36};
inline constexpr Event<ResourceUpdate> kResourceUpdateFailed{37};
inline constexpr Event<WebAnswer> kWebRequestSucceeded{38};
inline constexpr Event<WebAnswer> kWebRequestFailed{39};

inline constexpr Event<EntityLogic*> kEntityShown{10};  // right after its OnShow
inline constexpr Event<TarnDebuggerSettingChangeEventArgs> kDeveloperCommand{11};
inline constexpr Event<EntityShowFailed> kEntityShowFailed{12};  // it is gone

}  // namespace game
