#pragma once

#include <filesystem>
#include <vector>

#include "art/motion/Clip.h"

namespace art {

// Reads .clips texts in their order. A later text replaces poses and clips of the same name, except those
// marked pose! or clip!: so a fighter brings its own guard, and all shared clips start from it.
std::vector<Clip> ReadClips(const std::vector<std::filesystem::path>& paths);

}  // namespace art
