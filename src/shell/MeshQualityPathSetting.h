#pragma once

#include <array>

#include "engine/picture/Renderer.h"

namespace game {

// Gives a mesh the materials of the quality that the player has chosen, when that quality has all of them:
//     - MeshQualityPathSetting: {MaterialsPath: [Assets/Asset/CharacterResources/Stone]}   # Stone_l.mat ...
class MeshQualityPathSetting final : public Component {
public:
    static const ClassOf<MeshQualityPathSetting, Component> s_Class;

private:
    struct MaterialInfo {
        Shared<Material> material{};
        bool IsLoaded = false;  // and to be unloaded, unlike the mesh's own
    };
    struct LoadMaterialInfo {
        size_t m_Level, m_Slot;
    };

    void OnCreated() override;
    void OnDestroyed() override;

    void LoadMaterials();
    bool ShowMaterialInQualityLevel();
    void OnLoaded(const std::string& key, Material& material, float seconds, const LoadMaterialInfo& info);
    void OnFailed() {}  // the mesh keeps what it wears

    std::vector<std::string> m_MaterialsPath;  // without quality and ending, one for each slot
    Ref<Renderer> m_MeshRenderer;
    std::vector<Shared<Material>> m_DefaultMaterials;
    std::array<std::vector<MaterialInfo>, 5> m_LoadMaterials;  // by quality, from 1
    size_t m_QualityLevel = 0;
};

}  // namespace game
