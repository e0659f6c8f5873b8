#pragma once

#include <map>

#include "engine/picture/Mesh.h"

namespace game {

// The copies of meshes on the graphics card.
class MeshCache {
public:
    void Bind(const Mesh& mesh);
    void Sweep();  // lets go of those whose mesh is gone

    static void Describe();  // to the bound array, how the bound buffer holds vertices

private:
    struct Copy {
        unsigned m_Array = 0, m_Buffers[2] = {};
        Handle m_Owner;
        uint32_t m_Version = 0;
    };
    static void Free(const Copy& copy);

    std::map<uint32_t, Copy> m_Copies;  // by the id of their handle
};

}  // namespace game
