#pragma once

#include <string>

namespace game {

// There is no graphics card: pixels cost. Shaders have SOFTWARE defined then.
bool IsSoftware();

// Compiles both stages; throws with the compiler's words when one is damaged.
unsigned MakeProgram(const std::string& vertex, const std::string& fragment);

// Tells the bound array where the bound buffer holds an input of the shaders. Whole numbers come as
// parts of their greatest.
void DescribeInput(unsigned place, int count, unsigned type, size_t vertexSize, size_t offset);

}  // namespace game
