#include "engine/picture/Shader.h"

#include <yaml-cpp/yaml.h>

#include <algorithm>
#include <cctype>
#include <sstream>
#include <stdexcept>

#include "engine/picture/ReadValue.h"

namespace game {
namespace {

std::span<const EnumName> NamesOf(Shader::Blend) {
    static constexpr EnumName names[] = {{"none", 0}, {"alpha", 1}, {"add", 2}, {"premultiplied", 3}};
    return names;
}

std::span<const EnumName> NamesOf(Shader::Cull) {
    static constexpr EnumName names[] = {{"back", 0}, {"front", 1}, {"none", 2}};
    return names;
}

template <class T>
T ReadName(const YAML::Node& node, const char* what) {
    if (!node) return T{};
    for (const EnumName& name : NamesOf(T{}))
        if (node.Scalar() == name.m_Name) return static_cast<T>(name.m_Value);
    throw std::runtime_error(Place(node) + std::string(what) + " '" + node.Scalar() + "' is unknown");
}

}  // namespace

const ClassOf<Shader, Asset> Shader::s_Class{
    "Shader",
    Property("ShaderName", &Shader::GetShaderName),
};

Shared<Shader> Shader::Make(const std::string& name, const std::string& code) {
    const Shared<Shader> shader = new Shader;
    shader->m_Name = shader->m_ShaderName = name;
    shader->m_Passes.push_back({"", code});
    return shader;
}

int Shader::FindProperty(std::string_view name) const {
    for (size_t i = 0; i < m_Properties.size(); ++i)
        if (m_Properties[i].m_Name == name) return static_cast<int>(i);
    return -1;
}

// Lines such as `#include "Shader/Code/Light.glsl"` bring in other files; #line keeps messages right.
std::string Shader::ReadCode(const std::string& file, const Content& content, int depth) {
    if (depth > 8) throw std::runtime_error(file + " includes itself");
    const std::string number = std::to_string(m_Files.size());
    m_Files.push_back(file);
    std::string code = "#line 1 " + number + "\n";
    std::istringstream lines(content.Read(file));
    int count = 0;
    for (std::string line; std::getline(lines, line);) {
        ++count;
        constexpr std::string_view kInclude = "#include \"";
        if (!line.starts_with(kInclude)) {
            code += line + "\n";
            continue;
        }
        const std::string other = line.substr(kInclude.size(), line.rfind('"') - kInclude.size());
        if (!content.Has(other))
            throw std::runtime_error("line " + std::to_string(count) + " of " + file + ": there is no " +
                                     other);
        code +=
            ReadCode(other, content, depth + 1) + "#line " + std::to_string(count + 1) + " " + number + "\n";
    }
    return code;
}

void Shader::Read(const std::string& bytes, Assets& assets) {
    const YAML::Node root = YAML::Load(bytes);
    if (!root.IsMap() || !root["name"] || !root["passes"] || root["passes"].size() == 0)
        throw std::runtime_error("expected name and passes");
    m_ShaderName = root["name"].as<std::string>();
    for (const auto& entry : root["properties"]) {
        const std::string& name = entry.first.Scalar();
        const bool isName = !name.empty() && std::all_of(name.begin(), name.end(), [](unsigned char letter) {
            return std::isalnum(letter) || letter == '_';
        });
        if (!isName)
            throw std::runtime_error(Place(entry.first) + "'" + name + "' is no name for a property");
        m_Properties.push_back({name, ReadValue(entry.second, assets)});
    }
    for (const YAML::Node& node : root["passes"]) {
        if (!node.IsMap() || !node["code"]) throw std::runtime_error(Place(node) + "a pass needs code");
        Pass pass;
        if (node["name"]) pass.m_Name = node["name"].Scalar();
        if (node["define"] && !node["define"].IsSequence())
            throw std::runtime_error(Place(node["define"]) + "expected a list");
        for (const YAML::Node& word : node["define"]) pass.m_Code += "#define " + word.Scalar() + "\n";
        const YAML::Node code = node["code"];
        if (code.Scalar().ends_with(".glsl")) {
            pass.m_Code += ReadCode(code.Scalar(), assets.GetContent(), 0);
        } else {  // written out below "code: |"
            pass.m_Code += "#line " + std::to_string(code.Mark().line + 2) + " " +
                           std::to_string(m_Files.size()) + "\n" + code.Scalar();
            m_Files.push_back(GetName());
        }
        pass.m_Blend = ReadName<Blend>(node["blend"], "blend");
        pass.m_Cull = ReadName<Cull>(node["cull"], "cull");
        pass.m_WritesDepth = node["depth"] ? node["depth"].as<bool>() : pass.m_Blend == Blend::None;
        pass.m_WritesColor = !node["color"] || node["color"].as<bool>();
        m_Passes.push_back(std::move(pass));
    }
}

}  // namespace game
