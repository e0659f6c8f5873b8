#pragma once

#include <string>

#include "engine/picture/Shader.h"

namespace YAML {
class Node;
}

namespace game {

// A number, a list of up to 4 numbers, "#rrggbb", or a texture's file; "white" is a texture without a file.
ShaderValue ReadValue(const YAML::Node& node, Assets& assets);
std::string Place(const YAML::Node& node);  // "line 3: "

}  // namespace game
