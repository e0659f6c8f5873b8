#pragma once

#include "engine/Layers.h"
#include "engine/Object.h"
#include "engine/Texture.h"

namespace game {

// Shows the layers of its mask, over the pictures of cameras with less depth, which leave those layers to it
// while it runs. It looks along its object's forward; mirrored parents mirror its pose, not the picture.
class Camera : public Component {
public:
    static const ClassOf<Camera, Component> s_Class;
    Camera();
    static constexpr uint32_t kMainLayers = ~(layers::Mask(layers::Interface) | layers::kCameras);

    bool IsMain() const { return m_Main; }
    bool ThrowsShadows() const { return m_ThrowsShadows; }  // what it sees darkens the ground, no picture
    int GetDepth() const { return m_Depth; }
    void SetDepth(int depth) { m_Depth = depth; }
    uint32_t GetLayers() const { return m_Layers; }  // a bit for each
    void SetLayers(uint32_t layers) { m_Layers = layers; }
    void ShowLayer(int layer, bool shown);

    float GetFieldOfView() const { return m_FieldOfView; }  // degrees, from bottom to top
    void SetFieldOfView(float degrees) { m_FieldOfView = Clamp(degrees, 1, 179); }
    float GetHeight() const { return m_Height; }  // half of what is seen, without perspective; 0 = with it
    void SetHeight(float height) { m_Height = height > 0 ? height : 0; }
    float GetAspect() const;  // width / height
    float GetNear() const { return m_Near; }
    void SetNear(float distance) { m_Near = distance > 0.001f ? distance : 0.001f; }
    float GetFar() const { return m_Far; }
    Ptr<Texture> GetTarget() const { return m_Target.Get(); }  // none = the window
    void SetTarget(Ptr<Texture> target) { m_Target = Shared<Texture>(target); }

    // x and y from 0 to 1 or in pixels, from the bottom left; z = how far in front, below 0 = behind.
    Vec3 WorldToViewport(Vec3 point) const;
    Vec3 WorldToScreen(Vec3 point) const;
    Vec3 ScreenToWorld(Vec3 point) const;
    Vec3 GetScreenRay(Vec2 pixel) const;  // its direction; it starts at ScreenToWorld({x, y, GetNear()})

    Matrix GetView() const;  // from the world to the camera's space: x right, y up, z ahead
    Vec2 GetHalf() const;    // from the middle to the right and upper edge: at distance 1, or at any

private:
    Vec2 GetTargetSize() const;

    bool m_Main = false, m_ThrowsShadows = false;
    int m_Depth = 0;
    uint32_t m_Layers = kMainLayers;
    float m_FieldOfView = 32, m_Height = 0;
    float m_Aspect = 0;  // 0 = that of its target
    float m_Near = 0.3f, m_Far = 120;
    Shared<Texture> m_Target;
};

}  // namespace game
