#pragma once

#include <string>

namespace game {

// Compiles both stages; throws with the compiler's words when one is damaged.
unsigned MakeProgram(const std::string& vertex, const std::string& fragment);

}  // namespace game
