#pragma once

#include "base/Event.h"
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

// What the developer windows ask of the running level.
enum class CommandType : uint8_t {
    UnKnow,
    QuickLevel,
    KillAllMonster,
    FullBullet,
    ExecuteScript,
    ProtocolTest
};
struct TarnDebuggerSettingChangeEventArgs {
    CommandType m_Command = CommandType::UnKnow;
    std::string m_Param;
};

inline constexpr Event<SceneLoaded> kSceneLoaded{1};
inline constexpr Event<SceneLoadFailed> kSceneLoadFailed{2};
inline constexpr Event<SceneLoadProgress> kSceneLoadProgress{3};
inline constexpr Event<SceneLoadDependency> kSceneLoadDependency{4};  // raised once packages know them
inline constexpr Event<SceneUnloaded> kSceneUnloaded{5};

inline constexpr Event<EntityLogic*> kEntityShown{10};  // right after its OnShow
inline constexpr Event<TarnDebuggerSettingChangeEventArgs> kDeveloperCommand{11};

}  // namespace game
