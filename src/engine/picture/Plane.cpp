#include "engine/picture/Plane.h"

namespace game {

const ClassOf<Plane, Renderer> Plane::s_Class{
    "Plane",
    Property("Size", &Plane::GetSize, &Plane::SetSize),
    Property("Tile", &Plane::GetTile, &Plane::SetTile),
};

void Plane::SetSize(Vec2 size) {
    m_Size = size;
    m_Mesh = nullptr;
}

void Plane::SetTile(float length) {
    m_Tile = length > 0 ? length : 0;
    m_Mesh = nullptr;
}

Ptr<const Mesh> Plane::GetMesh() const {
    if (m_Mesh) return m_Mesh.Get();
    m_Mesh = new Mesh;
    const float x = m_Size.x / 2, z = m_Size.y / 2;
    for (const Vec3 corner : {Vec3{-x, 0, -z}, Vec3{-x, 0, z}, Vec3{x, 0, z}, Vec3{x, 0, -z}}) {
        Mesh::Vertex vertex;
        vertex.m_Position = corner;
        vertex.m_Normal = {0, 1, 0};
        vertex.m_Uv = m_Tile > 0 ? Vec2{corner.x, -corner.z} * (1 / m_Tile)
                                 : Vec2{corner.x < 0 ? 0.0f : 1.0f, corner.z > 0 ? 0.0f : 1.0f};
        m_Mesh->m_Vertices.push_back(vertex);
    }
    m_Mesh->m_Indices = {0, 1, 2, 0, 2, 3};
    m_Mesh->m_Parts = {{0, 6}};
    m_Mesh->m_Low = {-x, 0, -z};
    m_Mesh->m_High = {x, 0, z};
    return m_Mesh.Get();
}

}  // namespace game
