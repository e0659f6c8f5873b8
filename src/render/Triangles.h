#pragma once

#include <array>
#include <string>
#include <vector>

#include "base/Maths.h"
#include "render/Frame.h"

namespace game {

// Triangles in colours of their own, all in one buffer, and the program that draws them.
class Triangles {
public:
    struct Vertex {
        Vec3 m_Position;
        Vec2 m_Uv;  // -1 to 1 across a disc; 0 = none
        Color m_Color;
    };

    Triangles(const std::string& vertex, const std::string& fragment);

    void AddQuad(const std::array<Vertex, 4>& corners);
    void AddDisc(Vec3 centre, Vec3 right, Vec3 up, Color color);  // the square around it
    void Send(unsigned use);                                      // to the graphics card

    unsigned Begin(const Frame& frame) const;  // gives the program, for further values

    std::vector<Vertex> m_Vertices;

private:
    unsigned m_Program, m_Array = 0, m_Buffer = 0;
};

}  // namespace game
