#include "engine/motion/Clip.h"

#include "engine/motion/ClipReader.h"

namespace game {

const ClassOf<ClipSet, Asset> ClipSet::s_Class{"ClipSet"};

int ClipSet::Find(std::string_view clip) const {
    for (size_t i = 0; i < m_Clips.size(); ++i)
        if (m_Clips[i].m_Name == clip) return static_cast<int>(i);
    return -1;
}

void ClipSet::Read(const std::string& bytes, Assets&) {
    if (!bytes.starts_with("glTF")) return ReadText(bytes);
    const GltfFile file(bytes);
    ClipReader(file).Read(*this);
}

}  // namespace game
