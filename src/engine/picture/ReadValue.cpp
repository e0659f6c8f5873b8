#include "engine/picture/ReadValue.h"

#include <yaml-cpp/yaml.h>

#include <stdexcept>

#include "base/Text.h"

namespace game {

std::string Place(const YAML::Node& node) { return "line " + std::to_string(node.Mark().line + 1) + ": "; }

ShaderValue ReadValue(const YAML::Node& node, Assets& assets) {
    ShaderValue value;
    const auto number = [](const YAML::Node& item) {
        const std::optional<double> read = item.IsScalar() ? TextToNumber(item.Scalar()) : std::nullopt;
        if (!read) throw std::runtime_error(Place(item) + "expected a number");
        return static_cast<float>(*read);
    };
    if (node.IsSequence() && node.size() <= 4) {
        value.m_Kind = ShaderValue::Kind::Color;
        float* parts[] = {&value.m_Color.r, &value.m_Color.g, &value.m_Color.b, &value.m_Color.a};
        for (size_t i = 0; i < node.size(); ++i) *parts[i] = number(node[i]);
        return value;
    }
    if (!node.IsScalar()) throw std::runtime_error(Place(node) + "expected a number, a colour or a texture");
    const std::string& text = node.Scalar();
    if (const std::optional<Color> color = TextToColor(text)) {
        value.m_Kind = ShaderValue::Kind::Color;
        value.m_Color = *color;
    } else if (text == "white" || text.ends_with(".png")) {
        value.m_Kind = ShaderValue::Kind::Texture;
        if (text != "white") value.m_Texture = assets.Load<Texture>(text);
        if (text != "white" && !value.m_Texture)
            throw std::runtime_error(Place(node) + "there is no texture '" + text + "'");
    } else {
        value.m_Color.r = number(node);
    }
    return value;
}

}  // namespace game
