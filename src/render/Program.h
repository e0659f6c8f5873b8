#pragma once

#include <string>

namespace game {

// There is no graphics card: pixels cost. Shaders have SOFTWARE defined then.
bool IsSoftware();

// Compiles both stages; throws with the compiler's words when one is damaged.
unsigned MakeProgram(const std::string& vertex, const std::string& fragment);

}  // namespace game
