#pragma once

#include <map>

#include "engine/picture/Shader.h"

namespace game {

// A shader with its values (".mat"). Values that the present shader does not know are kept for the next one.
class Material final : public Asset {
public:
    static const ClassOf<Material, Asset> s_Class;

    Material() = default;
    explicit Material(const std::string& name) { m_Name = name; }
    Shared<Material> Clone() const;

    Ptr<Shader> GetShader() const { return m_Shader.Get(); }
    void SetShader(Ptr<Shader> shader);  // none changes nothing

    // A property that the shader lacks reads 0 and takes no notice of writes.
    bool HasProperty(const std::string& name) const { return m_Shader && m_Shader->FindProperty(name) >= 0; }
    float GetNumber(const std::string& name) const { return Get(name).m_Color.r; }
    void SetNumber(const std::string& name, float number) { Set(name, {number, 0, 0, 0}); }
    Color GetColor(const std::string& name) const { return Get(name).m_Color; }  // vectors too
    void SetColor(const std::string& name, Color color) { Set(name, color); }
    Ptr<Texture> GetTexture(const std::string& name) const { return Get(name).m_Texture.Get(); }
    void SetTexture(const std::string& name, Ptr<Texture> texture);
    Vec2 GetTextureOffset(const std::string& name) const { return Get(name).m_Offset; }
    void SetTextureOffset(const std::string& name, Vec2 offset);
    std::vector<Shared<Texture>> GetTextures() const;  // all that are set

    const std::vector<ShaderValue>& GetValues() const { return m_Values; }  // in the order of the shader's

private:
    void Read(const std::string& bytes, Assets& assets) override;
    const ShaderValue& Get(const std::string& name) const;
    void Set(const std::string& name, Color color);
    template <class F>
    void Change(const std::string& name, const F& change);

    Shared<Shader> m_Shader;
    std::map<std::string, ShaderValue> m_Set;
    std::vector<ShaderValue> m_Values;
};

}  // namespace game
