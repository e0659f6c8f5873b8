#include "common/SetTextureMipMap.h"

#include "engine/picture/Renderer.h"

namespace game {

const ClassOf<SetTextureMipMap, Component> SetTextureMipMap::s_Class{
    "SetTextureMipMap", Field("mipMapBias", &SetTextureMipMap::m_mipMapBias)};

void SetTextureMipMap::OnStart() {
    const Ptr<Renderer> renderer = GetObject().Get<Renderer>();
    if (!renderer) return;
    for (const Shared<Material>& material : renderer->GetSharedMaterials()) {
        if (!material) continue;
        for (const Shared<Texture>& texture : material->GetTextures()) {
            texture->m_MipBias = m_mipMapBias;
            texture->m_MipLevel = 0;
        }
    }
}

}  // namespace game
