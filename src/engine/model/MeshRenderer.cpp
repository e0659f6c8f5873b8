#include "engine/model/MeshRenderer.h"

namespace game {

const ClassOf<MeshRenderer, Renderer> MeshRenderer::s_Class{
    "MeshRenderer",
    Field("Mesh", &MeshRenderer::m_Mesh),
};

const ClassOf<SkinnedRenderer, MeshRenderer> SkinnedRenderer::s_Class{
    "SkinnedRenderer",
    Field("Bones", &SkinnedRenderer::m_Bones),
    Field("UpdatesOffScreen", &SkinnedRenderer::m_UpdatesOffScreen),
};

void SkinnedRenderer::GetBones(std::vector<Matrix>& bones) const {
    bones.clear();
    if (!m_Mesh) return;
    for (size_t i = 0; i < m_Mesh->m_Bones.size(); ++i) {
        const Object* bone = i < m_Bones.size() ? m_Bones[i].Get() : nullptr;
        bones.push_back((bone ? *bone : GetObject()).GetMatrix() * m_Mesh->m_Bones[i].m_Unbind);
    }
}

}  // namespace game
