#pragma once

#include <string>
#include <vector>

#include "art/interface/SpriteText.h"

namespace art {

// All sprites in one picture, and a line for each that tells where it lies.
struct Atlas {
    std::string png;
    std::string index;
};
Atlas MakeAtlas(const std::vector<SpriteText>& sprites);

}  // namespace art
