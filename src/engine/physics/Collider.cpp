#include "engine/physics/Collider.h"

#include "engine/World.h"
#include "engine/model/Model.h"
#include "engine/physics/Physics.h"

namespace game {

const ClassOf<Collider, Component> Collider::s_Class{
    "Collider",
    Property("Trigger", &Collider::IsTrigger, &Collider::SetTrigger),
};

const ClassOf<BoxCollider, Collider> BoxCollider::s_Class{
    "BoxCollider",
    Property("Size", &BoxCollider::GetOwnSize, &BoxCollider::SetSize),
    Property("Centre", &BoxCollider::GetCentre, &BoxCollider::SetCentre),
};

const ClassOf<MeshCollider, Collider> MeshCollider::s_Class{
    "MeshCollider",
    Property("Model", &MeshCollider::GetModel, &MeshCollider::SetModel),
};

const ClassOf<RigidBody, Component> RigidBody::s_Class{"RigidBody"};

void Collider::OnEnabled() { GetWorld().Get<Physics>().Add(*this); }
void Collider::OnDisabled() { m_Physics->Remove(*this); }

void Collider::Changed() {
    if (m_Physics) m_Physics->Place(*this);
}

void Collider::SetTrigger(bool trigger) {
    if (trigger == m_Trigger) return;
    if (m_Physics) m_Physics->Remove(*this);
    m_Trigger = trigger;
    if (IsRunning()) GetWorld().Get<Physics>().Add(*this);
}

void BoxCollider::SetSize(Vec3 size) {
    m_Size = size;
    Changed();
}

void BoxCollider::SetCentre(Vec3 centre) {
    m_Centre = centre;
    Changed();
}

Bounds BoxCollider::Place(const Matrix& matrix) {
    const Vec3 half = GetSize() * 0.5f;
    m_Block = {matrix * m_Centre, {matrix.x * half.x, matrix.y * half.y, matrix.z * half.z}};
    if (!IsTrigger()) m_Triangles = m_Block.GetTriangles();
    return m_Block.GetBounds();
}

void BoxCollider::Gather(Surroundings& into) const {
    for (const Triangle& triangle : m_Triangles) into.Add(triangle);
}

bool BoxCollider::Hit(const Ray& ray, float& distance, Vec3& normal) const {
    bool hit = false;
    for (const Triangle& triangle : m_Triangles) {
        if (!game::Hit(ray, triangle, distance)) continue;
        normal = triangle.m_Normal;
        hit = true;
    }
    return hit;
}

MeshCollider::MeshCollider() = default;
MeshCollider::~MeshCollider() = default;

void MeshCollider::SetModel(const Shared<Model>& model) {
    m_Model = model;
    auto corners = std::make_shared<Corners>();
    std::vector<Matrix> places;
    for (const Model::Node& node : model ? model->GetNodes() : std::vector<Model::Node>()) {
        places.push_back(node.m_Parent < 0 ? Matrix()
                                           : places[static_cast<size_t>(node.m_Parent)] *
                                                 Matrix::Of(node.m_Position, node.m_Rotation, node.m_Scale));
        if (!node.m_Mesh) continue;
        for (const uint32_t index : node.m_Mesh->m_Indices)
            corners->push_back(places.back() * node.m_Mesh->m_Vertices[index].m_Position);
    }
    SetTriangles(std::move(corners));
}

void MeshCollider::SetTriangles(std::shared_ptr<const Corners> corners) {
    m_Corners = std::move(corners);
    Changed();
}

Bounds MeshCollider::Place(const Matrix& matrix) {
    std::vector<Triangle> triangles;
    std::vector<Bounds> bounds;
    Bounds all;
    const size_t count = m_Corners ? m_Corners->size() / 3 : 0;
    const bool mirrored = matrix.Determinant() < 0;
    triangles.reserve(count);
    bounds.reserve(count);
    for (size_t i = 0; i < count; ++i) {
        const Vec3* corner = &(*m_Corners)[i * 3];
        const Vec3 a = matrix * corner[0], b = matrix * corner[1], c = matrix * corner[2];
        const Triangle triangle = mirrored ? Triangle(a, c, b) : Triangle(a, b, c);
        if (!triangle.IsSound()) continue;
        triangles.push_back(triangle);
        bounds.push_back(triangle.GetBounds());
        all.Add(bounds.back());
    }
    m_Tree.Build(bounds);
    m_Triangles.clear();
    for (const uint32_t index : m_Tree.Order()) m_Triangles.push_back(triangles[index]);
    return all;
}

void MeshCollider::Gather(Surroundings& into) const {
    m_Tree.Find(into.GetRegion(), [&](uint32_t i) { into.Add(m_Triangles[i]); });
}

bool MeshCollider::Hit(const Ray& ray, float& distance, Vec3& normal) const {
    const Triangle* nearest = nullptr;
    m_Tree.Find(ray, distance, [&](uint32_t i) {
        if (game::Hit(ray, m_Triangles[i], distance)) nearest = &m_Triangles[i];
    });
    if (nearest) normal = nearest->m_Normal;
    return nearest;
}

template <class Shape>
bool MeshCollider::AnyTouches(const Shape& shape, const Bounds& bounds) const {
    bool touches = false;
    m_Tree.Find(bounds, [&](uint32_t i) { touches = touches || Overlap(shape, m_Triangles[i]); });
    return touches;
}

bool MeshCollider::Touches(const Collider& other) const {
    bool touches = false;
    m_Tree.Find(other.m_Bounds, [&](uint32_t i) { touches = touches || other.Touches(m_Triangles[i]); });
    return touches;
}

}  // namespace game
