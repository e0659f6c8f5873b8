#include "engine/physics/CharacterController.h"

#include "engine/World.h"
#include "engine/physics/Physics.h"

namespace game {

const ClassOf<CharacterController, Collider> CharacterController::s_Class{
    "CharacterController",
    Property("Radius", &CharacterController::GetRadius, &CharacterController::SetRadius),
    Property("Height", &CharacterController::GetHeight, &CharacterController::SetHeight),
    Property("Grounded", &CharacterController::IsGrounded),
    Method("Move", &CharacterController::Move),
};

void CharacterController::Move(Vec3 way) {
    if (IsRunning()) {
        const Vec3 moved = GetWorld().Get<Physics>().Move(*this, way);
        if (moved != Vec3{}) GetObject().Translate(moved);
    } else {
        m_Grounded = false;
        GetObject().Translate(way);
    }
}

void CharacterController::SetRadius(float radius) {
    m_Radius = radius;
    Changed();
}

void CharacterController::SetHeight(float height) {
    m_Height = height;
    Changed();
}

void CharacterController::SetIgnored(Collider& other, bool ignored) {
    if (ignored == IsIgnored(other)) return;
    std::erase_if(m_Ignored, [&](const Ref<Collider>& one) { return !one || one == &other; });
    if (ignored) m_Ignored.push_back(&other);
}

bool CharacterController::IsIgnored(const Collider& other) const {
    return std::any_of(m_Ignored.begin(), m_Ignored.end(),
                       [&](const Ref<Collider>& one) { return one.Get() == &other; });
}

Bounds CharacterController::Place(const Matrix& matrix) {
    const float height = m_Height * Length(matrix.y);
    m_Capsule.m_Radius = m_Radius * std::max(Length(matrix.x), Length(matrix.z));
    m_Capsule.m_HalfLine = std::max(height / 2 - m_Capsule.m_Radius, 0.0f);
    m_Capsule.m_Centre = matrix.at + Vec3{0, m_Capsule.m_HalfLine + m_Capsule.m_Radius, 0};
    return m_Capsule.GetBounds();
}

bool CharacterController::Hit(const Ray& ray, float& distance, Vec3& normal) const {
    if (!game::Hit(ray, m_Capsule, distance)) return false;
    const Vec3 out = ray.At(distance) - m_Capsule.m_Centre;
    const float onLine = Clamp(out.y, -m_Capsule.m_HalfLine, m_Capsule.m_HalfLine);
    normal = Normalized(out - Vec3{0, onLine, 0});
    return true;
}

}  // namespace game
