#pragma once

#include <vector>

#include "engine/picture/Mesh.h"

namespace game {

// Draws meshes that change in every frame, many with one call: Add() them, then Draw().
class LooseMeshes {
public:
    LooseMeshes();
    void Add(const Mesh& mesh);
    void Draw();

private:
    std::vector<Mesh::Vertex> m_Vertices;
    std::vector<uint32_t> m_Indices;
    unsigned m_Array = 0, m_Buffers[2] = {};
};

}  // namespace game
