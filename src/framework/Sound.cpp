#include "framework/Sound.h"

namespace game {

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

}  // namespace game
