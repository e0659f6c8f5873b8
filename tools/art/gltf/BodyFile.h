#pragma once

#include "art/gltf/Glb.h"
#include "art/motion/Body.h"

namespace art {

// Reads back from a figure's file what the player of clips needs.
Body UnpackBody(const Glb& file);
float MetresPerHead(const Glb& file);
int FindNode(const Glb& file, const std::string& name);  // -1: none

}  // namespace art
