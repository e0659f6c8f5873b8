#pragma once

#include "engine/Object.h"
#include "engine/Texture.h"

namespace game {

// What is done to the finished picture of the camera on the same object, while it is enabled.
class ScreenFilter : public Component {
public:
    static const ClassOf<ScreenFilter, Component> s_Class;

    bool m_Blur = false;
    float m_BlurAmount = 1;
    int m_NumberOfPasses = 1;

    bool m_Bloom = false;
    Color m_BloomColor;
    float m_BloomAmount = 0.5f;
    float m_BloomThreshold = 1;  // how bright a place must be; what glows by itself always blooms

    bool m_Lut = false;  // the colour table
    int m_LutDimension = 16;
    float m_LutAmount = 1;
    Shared<Texture> m_LutTexture;  // slices of the table side by side

    bool m_ImageFiltering = false;  // 0 changes nothing, -1 takes all away, 1 doubles; exposure counts stops
    float m_Contrast = 0, m_Brightness = 0, m_Saturation = 0, m_Exposure = 0, m_Gamma = 0;

    bool m_Vignette = false;
    float m_VignetteValue = 0.2f;
};

}  // namespace game
