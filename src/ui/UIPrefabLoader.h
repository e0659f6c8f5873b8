#pragma once

#include <map>

#include "engine/Asset.h"
#include "engine/Object.h"

namespace game {

// Keeps what forms are made of, and the shaders that are loaded when the game starts, by their keys.
class UIPrefabLoader final : public Live {
public:
    static const ClassOf<UIPrefabLoader> s_Class;
    static UIPrefabLoader& Singleton();

    void SetMaskRoot(Ptr<Object> mask);  // throws for none
    Ptr<Object> GetInstantiateMaskRoot();
    Ptr<Object> GetInstantiateTitlePanel();  // none when there is no such layout

    void SetShader(const std::string& assetName, Asset& shader) { m_Shaders[assetName] = &shader; }
    Ptr<Asset> GetShader(const std::string& assetName) const;
    std::vector<Shared<Asset>> GetShaders(std::string_view folder) const;  // all below it

private:
    UIPrefabLoader() : Live(&s_Class) {}

    Ref<Object> m_MaskRoot, m_TitlePanle;
    std::map<std::string, Ref<Asset>> m_Shaders;
};

}  // namespace game
