#include "render/MeshCache.h"

#include <GLES3/gl3.h>

#include <cstddef>

#include "render/Program.h"

namespace game {

void MeshCache::Free(const Copy& copy) {
    glDeleteVertexArrays(1, &copy.m_Array);
    glDeleteBuffers(2, copy.m_Buffers);
}

void MeshCache::Describe() {
    DescribeInput(0, 3, GL_FLOAT, sizeof(Mesh::Vertex), offsetof(Mesh::Vertex, m_Position));
    DescribeInput(1, 3, GL_FLOAT, sizeof(Mesh::Vertex), offsetof(Mesh::Vertex, m_Normal));
    DescribeInput(2, 2, GL_FLOAT, sizeof(Mesh::Vertex), offsetof(Mesh::Vertex, m_Uv));
    DescribeInput(3, 4, GL_UNSIGNED_BYTE, sizeof(Mesh::Vertex), offsetof(Mesh::Vertex, m_Color));
    DescribeInput(4, 4, GL_UNSIGNED_BYTE, sizeof(Mesh::Vertex), offsetof(Mesh::Vertex, m_Look));
    DescribeInput(6, 4, GL_UNSIGNED_BYTE, sizeof(Mesh::Vertex), offsetof(Mesh::Vertex, m_Weights));
    glEnableVertexAttribArray(5);
    glVertexAttribIPointer(5, 4, GL_UNSIGNED_BYTE, sizeof(Mesh::Vertex),
                           reinterpret_cast<const void*>(offsetof(Mesh::Vertex, m_Bones)));
}

void MeshCache::Bind(const Mesh& mesh) {
    Copy& copy = m_Copies[mesh.GetHandle().m_Id];
    const bool isKnown = copy.m_Array && copy.m_Owner == mesh.GetHandle();
    if (isKnown && copy.m_Version == mesh.m_Version) return glBindVertexArray(copy.m_Array);
    if (!isKnown) {
        Free(copy);
        copy = {};
        copy.m_Owner = mesh.GetHandle();
        glGenVertexArrays(1, &copy.m_Array);
        glGenBuffers(2, copy.m_Buffers);
    }
    copy.m_Version = mesh.m_Version;
    glBindVertexArray(copy.m_Array);
    const GLenum use = mesh.m_Version ? GL_STREAM_DRAW : GL_STATIC_DRAW;
    glBindBuffer(GL_ARRAY_BUFFER, copy.m_Buffers[0]);
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(mesh.m_Vertices.size() * sizeof(Mesh::Vertex)),
                 mesh.m_Vertices.data(), use);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, copy.m_Buffers[1]);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(mesh.m_Indices.size() * sizeof(uint32_t)),
                 mesh.m_Indices.data(), use);
    if (isKnown) return;
    Describe();
}

void MeshCache::Sweep() {
    std::erase_if(m_Copies, [](const auto& entry) {
        if (entry.second.m_Owner.IsAlive()) return false;
        Free(entry.second);
        return true;
    });
}

}  // namespace game
