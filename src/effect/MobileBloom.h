#pragma once

#include "engine/picture/ImageStep.h"

namespace game {

// Lets what is bright in a camera's picture glow. Its material has three passes: what is bright enough, the
// blur, and both together, as in Effects/Bloom.mat.
class MobileBloom final : public ImageStep {
public:
    static const ClassOf<MobileBloom, ImageStep> s_Class;

    void SetAttribute(int32_t downSample, int32_t samplerScale, Color colorThreshold, Color bloomColor,
                      float bloomFactor);

private:
    void OnImage(ImageCanvas& canvas) override;

    int32_t m_DownSample = 1;    // how often the blurred picture is halved
    int32_t m_SamplerScale = 1;  // how far it blurs, in its pixels
    Color m_ColorThreshold{0.5f, 0.5f, 0.5f, 1};
    Color m_BloomColor{1, 1, 1, 1};
    float m_BloomFactor = 0.5f;
    Shared<Material> m_Material;  // without one the picture stays as it is
};

}  // namespace game
