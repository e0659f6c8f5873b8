#include "engine/picture/Camera.h"

#include "engine/picture/Picture.h"

namespace game {

const ClassOf<Camera, Component> Camera::s_Class{
    "Camera",
    Field("Main", &Camera::m_Main),
    Field("ThrowsShadows", &Camera::m_ThrowsShadows),
    Field("Far", &Camera::m_Far),
    Property("Depth", &Camera::GetDepth, &Camera::SetDepth),
    Property("Layers", &Camera::GetLayers, &Camera::SetLayers),
    Property("FieldOfView", &Camera::GetFieldOfView, &Camera::SetFieldOfView),
    Property("Height", &Camera::GetHeight, &Camera::SetHeight),
    Field("Aspect", &Camera::m_Aspect),
    Property("Near", &Camera::GetNear, &Camera::SetNear),
    Property("Target", &Camera::GetTarget, &Camera::SetTarget),
    Method("ShowLayer", &Camera::ShowLayer),
    Method("WorldToViewport", &Camera::WorldToViewport),
    Method("WorldToScreen", &Camera::WorldToScreen),
    Method("ScreenToWorld", &Camera::ScreenToWorld),
    Method("GetScreenRay", &Camera::GetScreenRay),
};

Camera::Camera() { GetWorld().Get<Picture>().Add(*this); }

void Camera::ShowLayer(int layer, bool shown) {
    m_Layers = shown ? m_Layers | layers::Mask(layer) : m_Layers & ~layers::Mask(layer);
}

Vec2 Camera::GetTargetSize() const {
    if (m_Target) return {static_cast<float>(m_Target->m_Width), static_cast<float>(m_Target->m_Height)};
    return GetWorld().Get<Picture>().GetSize();
}

float Camera::GetAspect() const {
    const Vec2 size = GetTargetSize();
    return m_Aspect > 0 ? m_Aspect : size.y > 0 ? size.x / size.y : 1;
}

Matrix Camera::GetView() const {
    return Matrix::Of(GetObject().GetPosition(), GetObject().GetRotation(), {1, 1, 1}).Inverse();
}

Vec2 Camera::GetHalf() const {
    constexpr float kUsual = 16.0f / 9;
    const float aspect = GetAspect();
    float up = m_Height > 0 ? m_Height : std::tan(m_FieldOfView * 0.00872664626f);
    // A narrower window keeps the width of the picture, and shows more above and below.
    if (m_Height <= 0 && !m_Target && m_Aspect <= 0 && aspect < kUsual) up *= kUsual / aspect;
    return {up * aspect, up};
}

Vec3 Camera::WorldToViewport(Vec3 point) const {
    const Vec3 seen = GetView() * point;
    const Vec2 half = GetHalf();
    // What lies in the camera's own plane has no place in the picture; it reads as far outside.
    const float away = m_Height > 0 ? 1 : std::abs(seen.z) > 1e-6f ? seen.z : 1e-6f;
    return {seen.x / (half.x * away) * 0.5f + 0.5f, seen.y / (half.y * away) * 0.5f + 0.5f, seen.z};
}

Vec3 Camera::WorldToScreen(Vec3 point) const {
    const Vec2 size = GetTargetSize();
    return WorldToViewport(point) * Vec3{size.x, size.y, 1};
}

Vec3 Camera::ScreenToWorld(Vec3 point) const {
    const Vec2 size = GetTargetSize(), half = GetHalf();
    const float away = m_Height > 0 ? 1 : point.z;
    const Vec3 seen{(point.x / size.x * 2 - 1) * half.x * away, (point.y / size.y * 2 - 1) * half.y * away,
                    point.z};
    return GetObject().GetPosition() + GetObject().GetRotation() * seen;
}

Vec3 Camera::GetScreenRay(Vec2 pixel) const {
    if (m_Height > 0) return GetObject().GetForward();
    return Normalized(ScreenToWorld({pixel.x, pixel.y, 1}) - GetObject().GetPosition());
}

}  // namespace game
