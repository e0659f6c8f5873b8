#pragma once

#include "engine/model/GltfFile.h"
#include "engine/picture/Mesh.h"

namespace game {

// Makes one mesh of a node's primitives. How their surfaces look stands in each vertex, so the whole figure
// is drawn at once; only weapons are a part of their own, since the game treats them apart.
class MeshReader {
public:
    explicit MeshReader(const GltfFile& file) : m_File(file) {}

    Shared<Mesh> Read(const tinygltf::Node& node);                     // with the coarser one for far away
    const std::vector<bool>& GetWeapons() const { return m_Weapons; }  // whether a part is one

private:
    Shared<Mesh> ReadMesh(const tinygltf::Node& node);
    void ReadBones(const tinygltf::Skin& skin, Mesh& mesh) const;
    void ReadPrimitive(const tinygltf::Primitive& primitive, Mesh& mesh,
                       std::vector<uint32_t>& indexes) const;
    const tinygltf::Material& MaterialOf(const tinygltf::Primitive& primitive) const;

    const GltfFile& m_File;
    std::vector<bool> m_Weapons;
};

}  // namespace game
