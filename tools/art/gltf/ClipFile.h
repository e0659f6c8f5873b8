#pragma once

#include <vector>

#include "art/gltf/Glb.h"
#include "art/motion/Clip.h"

namespace art {

// Bakes clips for the figure in `file` and puts them there as animations, in place of those it had.
void PackClips(const std::vector<Clip>& clips, Glb& file);

}  // namespace art
