#include "render/LooseMeshes.h"

#include <GLES3/gl3.h>

#include "render/MeshCache.h"

namespace game {

LooseMeshes::LooseMeshes() {
    glGenVertexArrays(1, &m_Array);
    glGenBuffers(2, m_Buffers);
    glBindVertexArray(m_Array);
    glBindBuffer(GL_ARRAY_BUFFER, m_Buffers[0]);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, m_Buffers[1]);
    MeshCache::Describe();
}

void LooseMeshes::Add(const Mesh& mesh) {
    const uint32_t first = static_cast<uint32_t>(m_Vertices.size());
    m_Vertices.insert(m_Vertices.end(), mesh.m_Vertices.begin(), mesh.m_Vertices.end());
    for (const uint32_t index : mesh.m_Indices) m_Indices.push_back(first + index);
}

void LooseMeshes::Draw() {
    glBindVertexArray(m_Array);
    glBindBuffer(GL_ARRAY_BUFFER, m_Buffers[0]);
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(m_Vertices.size() * sizeof(Mesh::Vertex)),
                 m_Vertices.data(), GL_STREAM_DRAW);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(m_Indices.size() * sizeof(uint32_t)),
                 m_Indices.data(), GL_STREAM_DRAW);
    glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(m_Indices.size()), GL_UNSIGNED_INT, nullptr);
    m_Vertices.clear();
    m_Indices.clear();
}

}  // namespace game
