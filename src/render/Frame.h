#pragma once

#include "engine/picture/Camera.h"
#include "engine/picture/Light.h"
#include "engine/picture/SceneLook.h"
#include "render/Matrix4.h"

namespace game {

// What all shaders know of the present camera and scene; laid out as in their `Frame` block.
struct Frame {
    Matrix4 m_View, m_Projection;
    Matrix4 m_Shadow = Nowhere();  // until a projector sets it
    float m_Eye[4], m_Screen[4], m_Fog[4], m_FogRange[4], m_Rim[4], m_Light[4], m_ShadowColor[4];

    static Matrix4 Nowhere();
    void Aim(const Camera& camera, int width, int height, float seconds);
    void SetLook(const SceneLook& look);
    void AddLight(const Light& light);
    void SetShadow(const Frame& projector);
    void SetFlat();  // for models among widgets: neither fog nor shadows, and daylight
};

Matrix4 GetViewOf(const Camera& camera);  // -z ahead, as the graphics card has it
Matrix4 GetProjectionOf(const Camera& camera);

}  // namespace game
