#include "engine/picture/Material.h"

#include <yaml-cpp/yaml.h>

#include <algorithm>
#include <stdexcept>

#include "base/Log.h"
#include "engine/picture/ReadValue.h"

namespace game {

const ClassOf<Material, Asset> Material::s_Class{
    "Material",
    Property("Shader", &Material::GetShader, &Material::SetShader),
    Method("HasProperty", &Material::HasProperty),
    Method("GetNumber", &Material::GetNumber),
    Method("SetNumber", &Material::SetNumber),
    Method("GetColor", &Material::GetColor),
    Method("SetColor", &Material::SetColor),
    Method("GetTexture", &Material::GetTexture),
    Method("SetTexture", &Material::SetTexture),
    Method("GetTextureOffset", &Material::GetTextureOffset),
    Method("SetTextureOffset", &Material::SetTextureOffset),
    Method("GetTextures", &Material::GetTextures),
    Method("Clone", &Material::Clone),
};

Shared<Material> Material::Clone() const {
    Shared<Material> copy = new Material(GetName());
    copy->m_Class = &s_Class;
    copy->m_Shader = m_Shader;
    copy->m_Set = m_Set;
    copy->m_Values = m_Values;
    return copy;
}

void Material::SetShader(Ptr<Shader> shader) {
    if (!shader || shader == m_Shader) return;
    m_Shader = Shared<Shader>(shader);
    m_Values.clear();
    for (const auto& [name, standard] : shader->GetProperties()) {
        const auto set = m_Set.find(name);
        const bool fits = set != m_Set.end() && set->second.m_Kind == standard.m_Kind;
        m_Values.push_back(fits ? set->second : standard);
    }
}

const ShaderValue& Material::Get(const std::string& name) const {
    static const ShaderValue none;
    const int index = m_Shader ? m_Shader->FindProperty(name) : -1;
    return index < 0 ? none : m_Values[static_cast<size_t>(index)];
}

template <class F>
void Material::Change(const std::string& name, const F& change) {
    const int index = m_Shader ? m_Shader->FindProperty(name) : -1;
    if (index < 0) return;
    ShaderValue& value = m_Values[static_cast<size_t>(index)];
    change(value);
    m_Set[name] = value;
}

void Material::Set(const std::string& name, Color color) {
    Change(name, [&](ShaderValue& value) { value.m_Color = color; });
}

void Material::SetTexture(const std::string& name, Ptr<Texture> texture) {
    Change(name, [&](ShaderValue& value) { value.m_Texture = Shared<Texture>(texture); });
}

void Material::SetTextureOffset(const std::string& name, Vec2 offset) {
    Change(name, [&](ShaderValue& value) { value.m_Offset = offset; });
}

std::vector<Shared<Texture>> Material::GetTextures() const {
    std::vector<Shared<Texture>> textures;
    for (const ShaderValue& value : m_Values)
        if (value.m_Texture) textures.push_back(value.m_Texture);
    return textures;
}

void Material::Read(const std::string& bytes, Assets& assets) {
    const YAML::Node root = YAML::Load(bytes);
    if (!root.IsMap() || !root["shader"]) throw std::runtime_error("expected a shader and its values");
    const Shared<Shader> shader = assets.Load<Shader>(root["shader"].as<std::string>());
    if (!shader) throw std::runtime_error(Place(root["shader"]) + "there is no such shader");
    SetShader(shader.Get());
    for (const auto& entry : root) {  // _Name: value, or {texture: Stone.png, tiling: [2, 2], offset: [0, 0]}
        const std::string& name = entry.first.Scalar();
        if (name == "shader") continue;
        try {
            const int index = shader->FindProperty(name);
            if (index < 0) throw std::runtime_error(Place(entry.first) + "the shader has no " + name);
            const YAML::Node& node = entry.second;
            ShaderValue value = ReadValue(node.IsMap() ? node["texture"] : node, assets);
            if (node.IsMap() && node["tiling"]) {
                const Color tiling = ReadValue(node["tiling"], assets).m_Color;
                value.m_Tiling = {tiling.r, tiling.g};
            }
            if (node.IsMap() && node["offset"]) {
                const Color offset = ReadValue(node["offset"], assets).m_Color;
                value.m_Offset = {offset.r, offset.g};
            }
            if (value.m_Kind != m_Values[static_cast<size_t>(index)].m_Kind)
                throw std::runtime_error(Place(node) + name + " is of another kind");
            m_Values[static_cast<size_t>(index)] = m_Set[name] = value;
        } catch (const std::exception& error) {
            LogError(GetName() + ": " + error.what());
        }
    }
}

}  // namespace game
