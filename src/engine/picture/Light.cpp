#include "engine/picture/Light.h"

#include "engine/picture/Picture.h"

namespace game {

const ClassOf<Light, Component> Light::s_Class{
    "Light",
    Field("Kind", &Light::m_Kind),
    Field("Range", &Light::m_Range),
    Field("Intensity", &Light::m_Intensity),
    Field("Angle", &Light::m_Angle),
    Field("Halo", &Light::m_Halo),
    Field("Color", &Light::m_Color),
};

std::span<const EnumName> NamesOf(Light::Kind) {
    static constexpr EnumName names[] = {{"Directional", 0}, {"Point", 1}, {"Spot", 2}};
    return names;
}

Light::Light() { GetWorld().Get<Picture>().Add(*this); }

}  // namespace game
