#pragma once

#include <vector>

#include "engine/picture/Light.h"
#include "render/Frame.h"

namespace game {

// The pools of light that lamps throw on the ground, and the halos around them.
class Lamps {
public:
    Lamps();
    void Draw(const std::vector<Light*>& lights, const Frame& frame);

private:
    struct Vertex {
        Vec3 m_Position;
        Vec2 m_Uv;
        Color m_Color;
    };
    void AddDisc(Vec3 centre, Vec3 right, Vec3 up, Color color, float strength);

    std::vector<Vertex> m_Vertices;
    unsigned m_Program, m_Array = 0, m_Buffer = 0;
};

}  // namespace game
