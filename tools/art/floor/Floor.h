#pragma once

#include <array>

#include "art/interface/Picture.h"
#include "art/text/Lines.h"

namespace art {

// A floor of laid stones or planks that repeats every eight metres.
struct Floor {
    std::string name;
    std::string style;              // stones, tiles, seal, cobble, bricks, planks
    std::array<vec3, 3> colours{};  // of the pieces
    vec3 joints{};
};

std::vector<Floor> ReadFloors(const std::filesystem::path& path);
Picture Draw(const Floor& floor, int size);

}  // namespace art
