#pragma once

#include "engine/Texture.h"

namespace game {

// What a shader reads by name: a number, a colour or vector, or a texture with the part of it that is used.
struct ShaderValue {
    enum class Kind : uint8_t { Number, Color, Texture };
    Kind m_Kind = Kind::Number;
    Color m_Color{0, 0, 0, 0};  // a number is its r
    Shared<Texture> m_Texture;  // none = white
    Vec2 m_Offset, m_Tiling{1, 1};
};

// How surfaces are drawn (".shader"). The view compiles the code; docs/content.md tells what it may use.
class Shader final : public Asset {
public:
    static const ClassOf<Shader, Asset> s_Class;

    enum class Blend : uint8_t {
        None,
        Alpha,
        Add,
        Premultiplied
    };  // the last: colours come times their alpha
    enum class Cull : uint8_t { Back, Front, None };
    struct Pass {
        std::string m_Name;
        std::string m_Code;  // of both stages: VERTEX or FRAGMENT is defined
        Blend m_Blend = Blend::None;
        Cull m_Cull = Cull::Back;
        bool m_WritesDepth = true;
        bool m_WritesColor = true;
    };
    struct Input {
        std::string m_Name;
        ShaderValue m_Default;
    };

    static Shared<Shader> Make(const std::string& name, const std::string& code);  // one pass, no properties

    // "Custom/MatcapAdditive"; GetName() is the file.
    const std::string& GetShaderName() const { return m_ShaderName; }
    const std::vector<Input>& GetProperties() const { return m_Properties; }
    const std::vector<Pass>& GetPasses() const { return m_Passes; }
    const std::vector<std::string>& GetFiles() const { return m_Files; }  // by their numbers in #line
    int FindProperty(std::string_view name) const;                        // -1 when there is none

private:
    void Read(const std::string& bytes, Assets& assets) override;
    std::string ReadCode(const std::string& file, const Content& content, int depth);

    std::string m_ShaderName;
    std::vector<Input> m_Properties;
    std::vector<Pass> m_Passes;
    std::vector<std::string> m_Files;
};

}  // namespace game
