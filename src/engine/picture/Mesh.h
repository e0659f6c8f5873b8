#pragma once

#include <algorithm>

#include "engine/picture/Material.h"

namespace game {

// The triangles of a model, as they are drawn; clockwise ones are seen from the front.
class Mesh final : public Counted {
public:
    struct Vertex {
        Vec3 m_Position, m_Normal;
        Vec2 m_Uv;
        uint8_t m_Color[4]{255, 255, 255, 255};  // as a screen shows it; how open to the light, 255 = wholly
        uint8_t m_Look[4]{};   // kind (see Surface); outline, 100 = as wide as usual; light at edges; -
        uint8_t m_Bones[4]{};  // indexes into m_Bones
        uint8_t m_Weights[4]{255, 0, 0, 0};  // 255 in all
    };
    enum Surface : uint8_t { Cloth, Skin, Metal, Glow, Hair };  // how a surface throws light back

    struct Part {                           // what one material covers
        uint32_t m_First = 0, m_Count = 0;  // of the indexes
    };
    struct Bone {
        std::string m_Name;
        Matrix m_Unbind;  // from the mesh's space to the bone's
    };

    void Measure() {  // m_Low and m_High
        if (!m_Vertices.empty()) m_Low = m_High = m_Vertices[0].m_Position;
        for (const Vertex& vertex : m_Vertices) {
            const Vec3 p = vertex.m_Position;
            m_Low = {std::min(m_Low.x, p.x), std::min(m_Low.y, p.y), std::min(m_Low.z, p.z)};
            m_High = {std::max(m_High.x, p.x), std::max(m_High.y, p.y), std::max(m_High.z, p.z)};
        }
    }

    uint32_t m_Version = 0;  // grows with each change of what follows
    std::vector<Vertex> m_Vertices;
    std::vector<uint32_t> m_Indices;
    std::vector<Part> m_Parts;
    std::vector<Bone> m_Bones;  // none = the mesh moves as one
    Vec3 m_Low, m_High;         // of all vertices at rest
    bool m_IsLoose = false;     // changes in every frame and stands in the world's space: drawn with its like
    Shared<Mesh> m_Far;         // a coarser one for far away and for shadows, with the same parts and bones
};

}  // namespace game
