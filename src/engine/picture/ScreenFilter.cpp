#include "engine/picture/ScreenFilter.h"

namespace game {

const ClassOf<ScreenFilter, Component> ScreenFilter::s_Class{
    "ScreenFilter",
    Field("Blur", &ScreenFilter::m_Blur),
    Field("BlurAmount", &ScreenFilter::m_BlurAmount),
    Field("NumberOfPasses", &ScreenFilter::m_NumberOfPasses),
    Field("Bloom", &ScreenFilter::m_Bloom),
    Field("BloomColor", &ScreenFilter::m_BloomColor),
    Field("BloomAmount", &ScreenFilter::m_BloomAmount),
    Field("BloomThreshold", &ScreenFilter::m_BloomThreshold),
    Field("LUT", &ScreenFilter::m_Lut),
    Field("LutDimension", &ScreenFilter::m_LutDimension),
    Field("LutAmount", &ScreenFilter::m_LutAmount),
    Field("LutTexture", &ScreenFilter::m_LutTexture),
    Field("ImageFiltering", &ScreenFilter::m_ImageFiltering),
    Field("Contrast", &ScreenFilter::m_Contrast),
    Field("Brightness", &ScreenFilter::m_Brightness),
    Field("Saturation", &ScreenFilter::m_Saturation),
    Field("Exposure", &ScreenFilter::m_Exposure),
    Field("Gamma", &ScreenFilter::m_Gamma),
    Field("Vignette", &ScreenFilter::m_Vignette),
    Field("VignetteValue", &ScreenFilter::m_VignetteValue),
};

}  // namespace game
