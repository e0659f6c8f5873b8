/*
 * Hands out copies of template objects, placed directly under the world's root, and looks up
 * shaders by key. The mask's template has to be given through SetMaskRoot before a copy is asked
 * for, while the title panel's is loaded at the first request and kept.
 */
#include "ui/UIPrefabLoader.h"

#include <stdexcept>

#include "common/GameEntry.h"
#include "engine/World.h"
#include "ui/UIPanelComponent.h"

namespace game {

const ClassOf<UIPrefabLoader> UIPrefabLoader::s_Class{
    "UIPrefabLoader",
    Function("Singleton", &UIPrefabLoader::Singleton),
    Method("SetMaskRoot", &UIPrefabLoader::SetMaskRoot),
    Method("GetInstantiateMaskRoot", &UIPrefabLoader::GetInstantiateMaskRoot),
    Method("GetInstantiateTitlePanel", &UIPrefabLoader::GetInstantiateTitlePanel),
    Field("m_TitlePanle", &UIPrefabLoader::m_TitlePanle),
    Method("GetShader", &UIPrefabLoader::GetShader),
};

UIPrefabLoader& UIPrefabLoader::Singleton() {
    static UIPrefabLoader loader;
    return loader;
}

static Ptr<Object> MakeCopy(Object& layout, const char* name) {
    Object& copy = layout.Copy(layout.GetWorld().GetRoot());
    copy.SetName(name);
    return &copy;
}

void UIPrefabLoader::SetMaskRoot(Ptr<Object> mask) {
    if (!mask) throw std::invalid_argument("maskRoot is invalid!");
    m_MaskRoot = mask;
}

Ptr<Object> UIPrefabLoader::GetInstantiateMaskRoot() {
    if (!m_MaskRoot) throw std::logic_error("maskRoot is invalid!");
    return MakeCopy(*m_MaskRoot, "MaskRoot(Create)");
}

Ptr<Object> UIPrefabLoader::GetInstantiateTitlePanel() {
    // When loading gives none, the member stays empty, so this call returns null and the next one
    // tries again.
    if (!m_TitlePanle) m_TitlePanle = GameEntry::UI->GetWorld().LoadTemplate("UI/Base/TitlePanel.template");
    return m_TitlePanle ? MakeCopy(*m_TitlePanle, "TitlePanle(Create)") : nullptr;
}

Ptr<Asset> UIPrefabLoader::GetShader(const std::string& assetName) const {
    const auto found = m_Shaders.find(assetName);
    return found == m_Shaders.end() ? nullptr : found->second.Get();
}

std::vector<Shared<Asset>> UIPrefabLoader::GetShaders(std::string_view folder) const {
    std::vector<Shared<Asset>> shaders;
    // A plain prefix test: "UI/Ab" also takes "UI/Abc/x", so end the folder with a slash to stay
    // within it. The map is sorted, hence the result is in key order.
    for (const auto& [name, shader] : m_Shaders)
        if (shader && name.starts_with(folder)) shaders.emplace_back(shader.Get());
    return shaders;
}

}  // namespace game
