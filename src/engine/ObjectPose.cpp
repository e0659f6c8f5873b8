#include "engine/Object.h"

#include "engine/World.h"

namespace game {
namespace {

// How a turn looks in a mirror: scales below 0 swap the sides of what hangs below them.
Quat Mirrored(Quat q, Vec3 scale) {
    const float x = scale.x < 0 ? -1.0f : 1.0f, y = scale.y < 0 ? -1.0f : 1.0f,
                z = scale.z < 0 ? -1.0f : 1.0f;
    return {q.x * y * z, q.y * x * z, q.z * x * y, q.w};
}

}  // namespace

void Object::ForgetMatrix() {
    m_MatrixHolds = false;
    if (std::exchange(m_TellsMoves, false)) m_World.m_Moved.push_back(this);  // once, until physics looked
    for (Object* child : m_Children) child->Moved();
}

void Object::UpdateMatrix() const {
    m_Matrix = Matrix::Of(m_Position, m_Rotation, m_Scale);
    if (m_Parent) m_Matrix = m_Parent->GetMatrix() * m_Matrix;
    m_MatrixHolds = true;
}

Quat Object::GetRotation() const {
    Quat rotation = m_Rotation;
    for (const Object* above = m_Parent; above; above = above->m_Parent)
        rotation = above->m_Rotation * Mirrored(rotation, above->m_Scale);
    return rotation;
}

void Object::SetRotation(Quat rotation) {
    if (m_Parent)
        rotation = Mirrored(m_Parent->GetRotation().Inverse() * rotation, m_Parent->GetWorldScale());
    SetLocalRotation(rotation);
}

void Object::SetLocalRotation(Quat rotation) {
    m_Rotation = rotation;
    m_EulerHolds = false;
    Moved();
}

void Object::SetLocalEuler(Vec3 degrees) {
    SetLocalRotation(FromEuler(degrees));
    m_Euler = degrees;
    m_EulerHolds = true;
}

// Below parents that do not turn, the world's angles are the local ones, as they were written.
Vec3 Object::GetEuler() const {
    for (const Object* above = m_Parent; above; above = above->m_Parent)
        if (above->m_Rotation != Quat{} || above->m_Scale.x < 0 || above->m_Scale.y < 0 ||
            above->m_Scale.z < 0)
            return ToEuler(GetRotation());
    return GetLocalEuler();
}

void Object::SetEuler(Vec3 degrees) {
    SetRotation(FromEuler(degrees));
    m_Euler = degrees;
    m_EulerHolds = GetRotation() == m_Rotation;
}

void Object::SetForward(Vec3 forward) {
    if (Length(forward) > 0) SetRotation(LookAlong(forward));
}

}  // namespace game
