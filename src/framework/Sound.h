#pragma once

#include "core/Event.h"
#include "framework/EntityLogic.h"

// What the framework and the game's sound module agree on. The module itself is the game's.

namespace game {

// How a sound is to be played.
struct PlaySoundParams {
    static const ClassOf<PlaySoundParams> s_Class;

    float m_Time = 0;  // where in the clip it starts, in seconds
    bool m_MuteInSoundGroup = false;
    bool m_Loop = false;
    int m_Priority = 0;  // among the sounds of its group, not of the load
    float m_VolumeInSoundGroup = 1;
    float m_FadeInSeconds = 0;
    float m_Pitch = 1;
    float m_PanStereo = 0;
    float m_SpatialBlend = 0;  // 1: it stands in the world
    float m_MaxDistance = 100;
    float m_DopplerLevel = 1;
};

// Where it is heard: it follows the entity, or stands at the position when there is none.
struct PlaySoundPosition {
    Ref<EntityLogic> m_BindingEntity;
    Vec3 m_WorldPosition;
    Value m_UserData;
};

enum class PlaySoundError : uint8_t {
    Unknown,
    SoundGroupNotExist,
    SoundGroupHasNoAgent,
    LoadAssetFailure,
    IgnoredDueToLowPriority,
    SetSoundAssetFailure,
};
std::span<const EnumName> NamesOf(PlaySoundError);

struct PlaySoundSuccess {
    static const ClassOf<PlaySoundSuccess> s_Class;

    int m_SerialId;
    std::string m_AssetName;
    Ref<Live> m_Agent;  // what plays it
    float m_Seconds;    // that the load took
    Value m_UserData;
};
struct PlaySoundFailure {
    static const ClassOf<PlaySoundFailure> s_Class;

    int m_SerialId;
    std::string m_AssetName;
    std::string m_GroupName;
    PlaySoundParams m_Params;
    PlaySoundError m_Error;
    std::string m_Message;
    Value m_UserData;
};
struct PlaySoundUpdate {
    static const ClassOf<PlaySoundUpdate> s_Class;

    int m_SerialId;
    std::string m_AssetName;
    std::string m_GroupName;
    PlaySoundParams m_Params;
    float m_Progress;
    Value m_UserData;
};
struct PlaySoundDependency {
    static const ClassOf<PlaySoundDependency> s_Class;

    int m_SerialId;
    std::string m_AssetName;
    std::string m_GroupName;
    PlaySoundParams m_Params;
    std::string m_Dependency;
    int m_Loaded;
    int m_Total;
    Value m_UserData;
};

inline constexpr Event<PlaySoundSuccess> kPlaySoundSuccess{20};
inline constexpr Event<PlaySoundFailure> kPlaySoundFailure{21};
inline constexpr Event<PlaySoundUpdate> kPlaySoundUpdate{22};
inline constexpr Event<PlaySoundDependency> kPlaySoundDependency{23};

}  // namespace game
