#pragma once

#include <filesystem>
#include <vector>

#include "art/figure/Figure.h"

namespace art {

// Reads .fig texts in their order: the blocks of one serve all that follow.
std::vector<Figure> ReadFigures(const std::vector<std::filesystem::path>& paths);

}  // namespace art
