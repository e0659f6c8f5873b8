#include "engine/picture/Renderer.h"

#include "engine/picture/Picture.h"

namespace game {

const ClassOf<Renderer, Component> Renderer::s_Class{
    "Renderer",
    Property("Materials", &Renderer::GetSharedMaterials, &Renderer::SetMaterials),
    Field("LightmapIndex", &Renderer::m_LightmapIndex),
    Field("LightmapScaleOffset", &Renderer::m_LightmapScaleOffset),
    Method("GetMaterial", &Renderer::GetMaterial),
    Method("GetMaterials", &Renderer::GetMaterials),
    Method("SetMaterial", &Renderer::SetMaterial),
};

Renderer::Renderer() { GetWorld().Get<Picture>().Add(*this); }

void Renderer::SetMaterials(const std::vector<Shared<Material>>& materials) {
    m_Materials = materials;
    m_Own.assign(materials.size(), false);
}

void Renderer::SetMaterial(size_t slot, Ptr<Material> material) {
    if (slot >= m_Materials.size()) return;
    m_Materials[slot] = Shared<Material>(material);
    m_Own[slot] = false;
}

Ptr<Material> Renderer::GetMaterial(size_t slot) {
    if (slot >= m_Materials.size() || !m_Materials[slot]) return nullptr;
    if (!m_Own[slot]) m_Materials[slot] = m_Materials[slot]->Clone();
    m_Own[slot] = true;
    return m_Materials[slot].Get();
}

std::vector<Shared<Material>> Renderer::GetMaterials() {
    for (size_t i = 0; i < m_Materials.size(); ++i) GetMaterial(i);
    return m_Materials;
}

void Renderer::GetBones(std::vector<Matrix>& bones) const { bones.assign(1, GetObject().GetMatrix()); }

}  // namespace game
