/*
 * Adds a glow to a picture in four steps: shrink it, keep what is bright, blur that along both
 * axes, and lay it over the full source. Two small textures take turns as input and output, since
 * a draw cannot read the picture it writes. The settings are read anew for each image, so
 * SetAttribute counts from the next one.
 */
#include "effect/MobileBloom.h"

namespace game {

const ClassOf<MobileBloom, ImageStep> MobileBloom::s_Class{
    "MobileBloom",
    Field("downSample", &MobileBloom::m_DownSample),
    Field("samplerScale", &MobileBloom::m_SamplerScale),
    Field("colorThreshold", &MobileBloom::m_ColorThreshold),
    Field("bloomColor", &MobileBloom::m_BloomColor),
    Field("bloomFactor", &MobileBloom::m_BloomFactor),
    Field("material", &MobileBloom::m_Material),
    Method("SetAttribute", &MobileBloom::SetAttribute),
};

void MobileBloom::SetAttribute(int32_t downSample, int32_t samplerScale, Color colorThreshold,
                               Color bloomColor, float bloomFactor) {
    m_DownSample = downSample;
    m_SamplerScale = samplerScale;
    m_ColorThreshold = colorThreshold;
    m_BloomColor = bloomColor;
    m_BloomFactor = bloomFactor;
}

void MobileBloom::OnImage(ImageCanvas& canvas) {
    if (!m_Material) return;
    const Texture& source = canvas.GetSource();
    // Each step halves both sides: 2 turns 1920 x 1080 into 480 x 270. The lower bound matters, as
    // a shift by a negative number is undefined.
    const int halvings = static_cast<int>(Clamp(static_cast<float>(m_DownSample), 0, 12));
    const int width = source.m_Width >> halvings, height = source.m_Height >> halvings;
    Texture &first = canvas.Take(width, height), &second = canvas.Take(width, height);
    const float step = static_cast<float>(m_SamplerScale);

    canvas.Draw(source, first);
    m_Material->SetColor("_colorThreshold", m_ColorThreshold);
    canvas.Draw(first, second, m_Material.Get(), 0);
    // The blur runs along one axis and then the other, and ends in the second texture, which is
    // why that one becomes _BlurTex.
    m_Material->SetColor("_offsets", {0, step, 0, 0});
    canvas.Draw(second, first, m_Material.Get(), 1);
    m_Material->SetColor("_offsets", {step, 0, 0, 0});
    canvas.Draw(first, second, m_Material.Get(), 1);
    m_Material->SetTexture("_BlurTex", &second);
    m_Material->SetColor("_bloomColor", m_BloomColor);
    m_Material->SetNumber("_bloomFactor", m_BloomFactor);
    canvas.Draw(source, canvas.GetDestination(), m_Material.Get(), 2);
    m_Material->SetTexture("_BlurTex", nullptr);  // others get this image later
}

}  // namespace game
