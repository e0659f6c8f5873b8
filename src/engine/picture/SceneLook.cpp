#include "engine/picture/SceneLook.h"

#include "engine/picture/Picture.h"

namespace game {

const ClassOf<SceneLook::Sky> SceneLook::Sky::s_Class{
    "Sky",
    Field("Top", &Sky::m_Top),
    Field("Middle", &Sky::m_Middle),
    Field("Horizon", &Sky::m_Horizon),
};

const ClassOf<SceneLook::Sun> SceneLook::Sun::s_Class{
    "Sun",
    Field("At", &Sun::m_At),
    Field("Size", &Sun::m_Size),
    Field("Color", &Sun::m_Color),
    Field("Halo", &Sun::m_Halo),
};

const ClassOf<SceneLook::Hills> SceneLook::Hills::s_Class{
    "Hills",
    Field("Skyline", &Hills::m_Skyline),
    Field("Colors", &Hills::m_Colors),
    Field("Feet", &Hills::m_Feet),
    Field("Windows", &Hills::m_Windows),
};

const ClassOf<SceneLook::Fog> SceneLook::Fog::s_Class{
    "Fog",
    Field("On", &Fog::m_On),
    Field("Mode", &Fog::m_Mode),
    Field("Color", &Fog::m_Color),
    Field("Start", &Fog::m_Start),
    Field("End", &Fog::m_End),
};

const ClassOf<SceneLook::Lightmap> SceneLook::Lightmap::s_Class{
    "Lightmap",
    Field("Color", &Lightmap::m_Color),
    Field("Direction", &Lightmap::m_Direction),
    Field("Mask", &Lightmap::m_Mask),
};

const ClassOf<SceneLook, Component> SceneLook::s_Class{
    "SceneLook",
    Field("Sky", &SceneLook::m_Sky),
    Field("Sun", &SceneLook::m_Sun),
    Field("Hills", &SceneLook::m_Hills),
    Field("Fog", &SceneLook::m_Fog),
    Field("LightmapMode", &SceneLook::m_LightmapMode),
    Field("Lightmaps", &SceneLook::m_Lightmaps),
    Field("Light", &SceneLook::m_Light),
    Field("Rim", &SceneLook::m_Rim),
    Field("RimStrength", &SceneLook::m_RimStrength),
    Field("Shadow", &SceneLook::m_Shadow),
    Field("Wind", &SceneLook::m_Wind),
};

std::span<const EnumName> NamesOf(SceneLook::Skyline) {
    static constexpr EnumName names[] = {{"Towers", 0}, {"Chimneys", 1}, {"Peaks", 2}, {"None", 3}};
    return names;
}

std::span<const EnumName> NamesOf(SceneLook::Fog::Mode) {
    static constexpr EnumName names[] = {{"Linear", 0}, {"Exponential", 1}};
    return names;
}

std::span<const EnumName> NamesOf(SceneLook::LightmapMode) {
    static constexpr EnumName names[] = {{"NonDirectional", 0}, {"Directional", 1}};
    return names;
}

SceneLook::SceneLook() { GetWorld().Get<Picture>().Add(*this); }

}  // namespace game
