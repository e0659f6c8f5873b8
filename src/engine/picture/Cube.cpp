#include "engine/picture/Cube.h"

namespace game {

const ClassOf<Cube, Renderer> Cube::s_Class{"Cube"};

Ptr<const Mesh> Cube::GetMesh() const {
    if (m_Mesh) return m_Mesh.Get();
    m_Mesh = new Mesh;
    for (const Vec3 out : {Vec3{1, 0, 0}, {-1, 0, 0}, {0, 1, 0}, {0, -1, 0}, {0, 0, 1}, {0, 0, -1}}) {
        const Vec3 up = out.y != 0 ? Vec3{0, 0, 1} : Vec3{0, 1, 0}, right = Cross(out, up);
        const uint32_t first = static_cast<uint32_t>(m_Mesh->m_Vertices.size());
        for (const Vec3 corner : {-right - up, up - right, right + up, right - up}) {
            Mesh::Vertex vertex;
            vertex.m_Position = (out + corner) * 0.5f;
            vertex.m_Normal = out;
            vertex.m_Look[1] = 100;
            m_Mesh->m_Vertices.push_back(vertex);
        }
        for (const uint32_t i : {0, 1, 2, 0, 2, 3}) m_Mesh->m_Indices.push_back(first + i);
    }
    m_Mesh->m_Parts = {{0, 36}};
    m_Mesh->m_Low = {-0.5f, -0.5f, -0.5f};
    m_Mesh->m_High = {0.5f, 0.5f, 0.5f};
    return m_Mesh.Get();
}

}  // namespace game
