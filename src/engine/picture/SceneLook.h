#pragma once

#include "engine/Object.h"
#include "engine/Texture.h"

namespace game {

// The light and the air of a scene, on its root: sky, sun, hills with towers behind the stage, fog, and the
// colour of the light that falls on everything.
class SceneLook : public Component {
public:
    static const ClassOf<SceneLook, Component> s_Class;
    SceneLook();

    struct Sky {
        static const ClassOf<Sky> s_Class;
        Color m_Top, m_Middle, m_Horizon;
        bool operator==(const Sky&) const = default;
    };
    struct Sun {
        static const ClassOf<Sun> s_Class;
        Vec2 m_At;  // on the sky
        float m_Size = 0;
        Color m_Color, m_Halo;
        bool operator==(const Sun&) const = default;
    };
    enum class Skyline : uint8_t { Towers, Chimneys, Peaks, None };
    struct Hills {
        static const ClassOf<Hills> s_Class;
        Skyline m_Skyline = Skyline::Towers;
        std::vector<Color> m_Colors, m_Feet;  // of the three ranges, the farthest first, and of their feet
        Color m_Windows;
        bool operator==(const Hills&) const = default;
    };
    struct Fog {
        static const ClassOf<Fog> s_Class;
        enum class Mode : uint8_t { Linear, Exponential };
        bool m_On = true;
        Mode m_Mode = Mode::Linear;
        Color m_Color;
        float m_Start = 10, m_End = 34;
    };

    // Light that was worked out beforehand, for renderers that name it by its index.
    struct Lightmap {
        static const ClassOf<Lightmap> s_Class;
        Shared<Texture> m_Color;
        Shared<Texture> m_Direction;  // where most of it comes from; alpha = how much
        Shared<Texture> m_Mask;       // red = how much moving shadows may still darken
    };
    enum class LightmapMode : uint8_t { NonDirectional, Directional };

    Sky m_Sky;
    Sun m_Sun;
    Hills m_Hills;
    Fog m_Fog;
    LightmapMode m_LightmapMode = LightmapMode::NonDirectional;
    std::vector<Lightmap> m_Lightmaps;
    Color m_Light;  // white = daylight
    Color m_Rim;    // of the light around figures
    float m_RimStrength = 1.2f;
    Color m_Shadow{0.16f, 0.13f, 0.34f, 0.55f};  // alpha = how dark
    Vec3 m_Wind;  // how it speeds up what lets itself be moved, in metres a second each second
};

std::span<const EnumName> NamesOf(SceneLook::Skyline);
std::span<const EnumName> NamesOf(SceneLook::Fog::Mode);
std::span<const EnumName> NamesOf(SceneLook::LightmapMode);

}  // namespace game
