#include "render/Frame.h"

#include <algorithm>

namespace game {
namespace {

// Colours stand in texts as a screen shows them; shaders add up amounts of light.
void Put(float* to, Color color, float last) {
    to[0] = color.r * color.r;
    to[1] = color.g * color.g;
    to[2] = color.b * color.b;
    to[3] = last;
}

}  // namespace

Matrix4 GetViewOf(const Camera& camera) {
    Matrix4 view(camera.GetView());
    for (const int i : {2, 6, 10, 14}) view.m[i] = -view.m[i];
    return view;
}

Matrix4 GetProjectionOf(const Camera& camera) {
    const Vec2 half = camera.GetHalf();
    const float low = camera.GetNear(), high = std::max(camera.GetFar(), low + 0.01f), range = high - low;
    Matrix4 projection;
    float* m = projection.m;
    m[0] = 1 / half.x;
    m[5] = 1 / half.y;
    if (camera.GetHeight() > 0) {
        m[10] = -2 / range;
        m[14] = -(high + low) / range;
    } else {
        m[10] = -(high + low) / range;
        m[11] = -1;
        m[14] = -2 * high * low / range;
        m[15] = 0;
    }
    return projection;
}

Matrix4 Frame::Nowhere() {  // every place lies at -1 -1, outside of any picture
    Matrix4 matrix;
    matrix.m[0] = matrix.m[5] = 0;
    matrix.m[12] = matrix.m[13] = -1;
    return matrix;
}

void Frame::Aim(const Camera& camera, int width, int height, float seconds) {
    m_View = GetViewOf(camera);
    m_Projection = GetProjectionOf(camera);
    const Vec3 eye = camera.GetObject().GetPosition();
    const float pixels = static_cast<float>(height) / 720;
    const float values[2][4] = {{eye.x, eye.y, eye.z, seconds},
                                {static_cast<float>(width), static_cast<float>(height), pixels, 0}};
    std::copy_n(values[0], 4, m_Eye);
    std::copy_n(values[1], 4, m_Screen);
}

void Frame::AddLight(const Light& light) {
    const Color color = light.m_Color;
    const float amounts[] = {color.r * color.r, color.g * color.g, color.b * color.b};
    for (int i = 0; i < 3; ++i) m_Light[i] += amounts[i] * std::max(light.m_Intensity, 0.0f);
}

void Frame::SetShadow(const Frame& projector) {
    Matrix4 toPicture;  // from -1..1 to 0..1
    for (const int i : {0, 5, 10, 12, 13, 14}) toPicture.m[i] = 0.5f;
    m_Shadow = toPicture * projector.m_Projection * projector.m_View;
}

void Frame::SetFlat() {
    m_Shadow = Nowhere();
    m_Fog[3] = 0;
    std::fill_n(m_Light, 3, 1.0f);
}

void Frame::SetLook(const SceneLook& look) {
    const SceneLook::Fog& fog = look.m_Fog;
    Put(m_Fog, fog.m_Color, !fog.m_On ? 0.0f : fog.m_Mode == SceneLook::Fog::Mode::Linear ? 1.0f : 2.0f);
    m_FogRange[0] = fog.m_Start;
    m_FogRange[1] = std::max(fog.m_End, fog.m_Start + 0.01f);
    m_FogRange[2] = m_FogRange[3] = 0;
    Put(m_Rim, look.m_Rim, look.m_RimStrength);
    Put(m_Light, look.m_Light, 1);
    const Color shadow = look.m_Shadow;
    const float shadows[] = {shadow.r, shadow.g, shadow.b, shadow.a};
    std::copy_n(shadows, 4, m_ShadowColor);
}

}  // namespace game
