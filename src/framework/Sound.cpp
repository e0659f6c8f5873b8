/*
 * Describes the sound parameters and the four sound events by field name, and gives the error
 * codes their names. The structs only carry data; the tables here tie each outward name to a
 * member, and several of these names differ from the member's own.
 */
#include "framework/Sound.h"

namespace game {

// Holds all members of the struct; one that is added there needs its line here to be found by
// name.
const ClassOf<PlaySoundParams> PlaySoundParams::s_Class{
    "PlaySoundParams",
    Field("Time", &PlaySoundParams::m_Time),
    Field("MuteInSoundGroup", &PlaySoundParams::m_MuteInSoundGroup),
    Field("Loop", &PlaySoundParams::m_Loop),
    Field("Priority", &PlaySoundParams::m_Priority),
    Field("VolumeInSoundGroup", &PlaySoundParams::m_VolumeInSoundGroup),
    Field("FadeInSeconds", &PlaySoundParams::m_FadeInSeconds),
    Field("Pitch", &PlaySoundParams::m_Pitch),
    Field("PanStereo", &PlaySoundParams::m_PanStereo),
    Field("SpatialBlend", &PlaySoundParams::m_SpatialBlend),
    Field("MaxDistance", &PlaySoundParams::m_MaxDistance),
    Field("DopplerLevel", &PlaySoundParams::m_DopplerLevel),
};

// The parameter has no name because only its type matters: it selects this overload. The array is
// static, so the span stays valid after the return. The numbers must follow the order of the enum,
// from Unknown at 0 to SetSoundAssetFailure at 5.
std::span<const EnumName> NamesOf(PlaySoundError) {
    static constexpr EnumName names[] = {
        {"Unknown", 0},          {"SoundGroupNotExist", 1},      {"SoundGroupHasNoAgent", 2},
        {"LoadAssetFailure", 3}, {"IgnoredDueToLowPriority", 4}, {"SetSoundAssetFailure", 5}};
    return names;
}

// Duration is the time the load took, not the length of the clip. Unlike the other three events,
// this one has neither group name nor parameters.
const ClassOf<PlaySoundSuccess> PlaySoundSuccess::s_Class{
    "PlaySoundSuccess",
    Field("SerialId", &PlaySoundSuccess::m_SerialId),
    Field("SoundAssetName", &PlaySoundSuccess::m_AssetName),
    Field("SoundAgent", &PlaySoundSuccess::m_Agent),
    Field("Duration", &PlaySoundSuccess::m_Seconds),
    Field("UserData", &PlaySoundSuccess::m_UserData),
};
// Gives the reason twice, as a code to branch on and as a text.
const ClassOf<PlaySoundFailure> PlaySoundFailure::s_Class{
    "PlaySoundFailure",
    Field("SerialId", &PlaySoundFailure::m_SerialId),
    Field("SoundAssetName", &PlaySoundFailure::m_AssetName),
    Field("SoundGroupName", &PlaySoundFailure::m_GroupName),
    Field("PlaySoundParams", &PlaySoundFailure::m_Params),
    Field("ErrorCode", &PlaySoundFailure::m_Error),
    Field("ErrorMessage", &PlaySoundFailure::m_Message),
    Field("UserData", &PlaySoundFailure::m_UserData),
};
const ClassOf<PlaySoundUpdate> PlaySoundUpdate::s_Class{
    "PlaySoundUpdate",
    Field("SerialId", &PlaySoundUpdate::m_SerialId),
    Field("SoundAssetName", &PlaySoundUpdate::m_AssetName),
    Field("SoundGroupName", &PlaySoundUpdate::m_GroupName),
    Field("PlaySoundParams", &PlaySoundUpdate::m_Params),
    Field("Progress", &PlaySoundUpdate::m_Progress),
    Field("UserData", &PlaySoundUpdate::m_UserData),
};
// LoadedCount and TotalCount are whole numbers, where PlaySoundUpdate has one float for its
// progress.
const ClassOf<PlaySoundDependency> PlaySoundDependency::s_Class{
    "PlaySoundDependency",
    Field("SerialId", &PlaySoundDependency::m_SerialId),
    Field("SoundAssetName", &PlaySoundDependency::m_AssetName),
    Field("SoundGroupName", &PlaySoundDependency::m_GroupName),
    Field("PlaySoundParams", &PlaySoundDependency::m_Params),
    Field("DependencyAssetName", &PlaySoundDependency::m_Dependency),
    Field("LoadedCount", &PlaySoundDependency::m_Loaded),
    Field("TotalCount", &PlaySoundDependency::m_Total),
    Field("UserData", &PlaySoundDependency::m_UserData),
};

}  // namespace game
