#include "shell/MeshQualityPathSetting.h"

#include <algorithm>

#include "character/look/BodyLook.h"
#include "common/AssetUtility.h"
#include "common/Constant.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "framework/ResourceModule.h"
#include "framework/SettingModule.h"

namespace game {

const ClassOf<MeshQualityPathSetting, Component> MeshQualityPathSetting::s_Class{
    "MeshQualityPathSetting", Field("MaterialsPath", &MeshQualityPathSetting::m_MaterialsPath)};

void MeshQualityPathSetting::OnCreated() {
    m_MeshRenderer = GetObject().Get<Renderer>();
    if (!m_MeshRenderer) return;
    m_DefaultMaterials = m_MeshRenderer->GetSharedMaterials();
    for (auto& slots : m_LoadMaterials) slots.resize(m_MaterialsPath.size());
    // Also while it is hidden.
    BGEvent.RegistEvent(EVENT_SYS_SceneCharacter_Mat_Change,
                        On(&MeshQualityPathSetting::LoadMaterials, this));
    LoadMaterials();
}

void MeshQualityPathSetting::LoadMaterials() {
    const int level = GameEntry::Setting->GetInt(Constant::Setting::QualityLevel);
    m_QualityLevel = static_cast<size_t>(level);
    if (level < 1 || level > 5 || ShowMaterialInQualityLevel()) return;

    ResourceModule& resources = *GameEntry::Resource;
    std::vector<MaterialInfo>& slots = m_LoadMaterials[m_QualityLevel - 1];
    for (size_t i = 0; i < std::min(slots.size(), m_MaterialsPath.size()); ++i) {
        const std::string key =
            m_MaterialsPath[i] + AssetUtility::GetCharacterSceneMatQualityLevelName() + ".mat";
        if (resources.Has(key))
            resources.Load<Material>(
                key, Constant::AssetPriority::Material,
                {On(&MeshQualityPathSetting::OnLoaded, this), On(&MeshQualityPathSetting::OnFailed, this)},
                LoadMaterialInfo{m_QualityLevel, i});
        else if (!m_DefaultMaterials.empty())
            slots[i].material = m_DefaultMaterials[std::min(i, m_DefaultMaterials.size() - 1)];
    }
    ShowMaterialInQualityLevel();
}

bool MeshQualityPathSetting::ShowMaterialInQualityLevel() {
    if (m_QualityLevel < 1 || m_QualityLevel > m_LoadMaterials.size() || !m_MeshRenderer) return false;
    std::vector<Shared<Material>> materials;
    for (const MaterialInfo& slot : m_LoadMaterials[m_QualityLevel - 1]) {
        if (!slot.material) return false;
        materials.push_back(slot.material);
    }
    if (materials.empty()) return false;
    if (const Ptr<BodyLook> fighter = GetObject().GetAbove<BodyLook>())
        fighter->SetOwnMaterials(*m_MeshRenderer, materials);
    else m_MeshRenderer->SetMaterials(materials);
    return true;
}

void MeshQualityPathSetting::OnLoaded(const std::string&, Material& material, float,
                                      const LoadMaterialInfo& info) {
    MaterialInfo& slot = m_LoadMaterials[info.m_Level - 1][info.m_Slot];
    if (slot.material) GameEntry::Resource->Unload(&material);  // asked for twice
    else slot = {&material, true};
    ShowMaterialInQualityLevel();
}

void MeshQualityPathSetting::OnDestroyed() {
    ResourceModule* resources = GameEntry::Resource;
    if (!resources) return;
    for (const auto& slots : m_LoadMaterials)
        for (const MaterialInfo& slot : slots)
            if (slot.IsLoaded) resources->Unload(slot.material);
}

}  // namespace game
