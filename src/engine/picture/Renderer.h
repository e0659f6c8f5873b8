#pragma once

#include "engine/Object.h"
#include "engine/picture/Mesh.h"

namespace game {

// The base of what shows a mesh at its object's place. It is seen while it runs, by cameras that show its
// layer.
class Renderer : public Component {
public:
    static const ClassOf<Renderer, Component> s_Class;

    // One material for each part of the mesh; when there are fewer, the last one covers the rest.
    const std::vector<Shared<Material>>& GetSharedMaterials() const { return m_Materials; }
    void SetMaterials(const std::vector<Shared<Material>>& materials);
    void SetMaterial(size_t slot, Ptr<Material> material);
    size_t GetMaterialCount() const { return m_Materials.size(); }

    // This renderer's own copy, made when first asked for: to write to it alone.
    Ptr<Material> GetMaterial(size_t slot);
    std::vector<Shared<Material>> GetMaterials();  // own copies of all

    virtual Ptr<const Mesh> GetMesh() const { return nullptr; }
    // Where the mesh's bones stand in the world, each times its m_Unbind. One matrix without bones.
    virtual void GetBones(std::vector<Matrix>& bones) const;

    int m_LightmapIndex = -1;                 // of the scene's lightmaps; below 0 = none
    Color m_LightmapScaleOffset{1, 1, 0, 0};  // which part of it: width, height, left, bottom

    Ref<Renderer> m_DrawnBy;  // one whose mesh holds this one's, too: it is seen in its place while it runs

protected:
    Renderer();

private:
    std::vector<Shared<Material>> m_Materials;
    std::vector<bool> m_Own;
};

}  // namespace game
