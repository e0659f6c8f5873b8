#pragma once

#include "engine/model/GltfFile.h"
#include "engine/motion/Clip.h"

namespace game {

// Takes the clips out of a glTF file.
class ClipReader {
public:
    explicit ClipReader(const GltfFile& file) : m_File(file) {}
    void Read(ClipSet& set);

private:
    Clip ReadClip(const tinygltf::Animation& source, const ClipSet& set) const;
    bool ReadHanging(const GltfFile::Node& node, ClipSet& set) const;
    bool Travels(const GltfFile::Node& node) const;

    const GltfFile& m_File;
    std::vector<const GltfFile::Node*> m_Nodes;  // those that the clips move
};

}  // namespace game
