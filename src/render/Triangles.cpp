#include "render/Triangles.h"

#include <GLES3/gl3.h>

#include <cstddef>

#include "render/Program.h"

namespace game {

Triangles::Triangles(const std::string& vertex, const std::string& fragment)
    : m_Program(MakeProgram(vertex, fragment)) {
    glGenVertexArrays(1, &m_Array);
    glGenBuffers(1, &m_Buffer);
    glBindVertexArray(m_Array);
    glBindBuffer(GL_ARRAY_BUFFER, m_Buffer);
    DescribeInput(0, 3, GL_FLOAT, sizeof(Vertex), offsetof(Vertex, m_Position));
    DescribeInput(1, 2, GL_FLOAT, sizeof(Vertex), offsetof(Vertex, m_Uv));
    DescribeInput(2, 4, GL_FLOAT, sizeof(Vertex), offsetof(Vertex, m_Color));
}

void Triangles::AddQuad(const std::array<Vertex, 4>& corners) {
    for (const size_t i : {0, 1, 2, 0, 2, 3}) m_Vertices.push_back(corners[i]);
}

void Triangles::AddDisc(Vec3 centre, Vec3 right, Vec3 up, Color color) {
    const auto corner = [&](float x, float y) { return Vertex{centre + right * x + up * y, {x, y}, color}; };
    AddQuad({corner(-1, -1), corner(1, -1), corner(1, 1), corner(-1, 1)});
}

void Triangles::Send(unsigned use) {
    glBindBuffer(GL_ARRAY_BUFFER, m_Buffer);
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(m_Vertices.size() * sizeof(Vertex)),
                 m_Vertices.data(), use);
}

unsigned Triangles::Begin(const Frame& frame) const {
    glUseProgram(m_Program);
    glBindVertexArray(m_Array);
    glUniformMatrix4fv(glGetUniformLocation(m_Program, "view"), 1, GL_FALSE, frame.m_View.m);
    glUniformMatrix4fv(glGetUniformLocation(m_Program, "projection"), 1, GL_FALSE, frame.m_Projection.m);
    return m_Program;
}

}  // namespace game
