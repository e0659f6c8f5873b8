#pragma once

#include "engine/Object.h"

namespace game {

// Shines while its object is active. Lamps have a halo and throw a pool of light on the ground, which lies at
// their parent's foot: points below themselves, spots where they look. Directional ones brighten all of the
// scene.
class Light : public Component {
public:
    static const ClassOf<Light, Component> s_Class;
    Light();

    enum class Kind : uint8_t { Directional, Point, Spot };
    Kind m_Kind = Kind::Point;
    float m_Range = 2;
    float m_Intensity = 0.5f;
    float m_Angle = 40;    // how wide a spot opens
    float m_Halo = 0.45f;  // of the intensity; 0 = none
    Color m_Color{1, 0.6f, 0.31f, 1};
};

std::span<const EnumName> NamesOf(Light::Kind);

}  // namespace game
