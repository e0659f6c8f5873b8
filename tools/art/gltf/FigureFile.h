#pragma once

#include "art/figure/Modeller.h"
#include "art/gltf/Glb.h"

namespace art {

// A figure as glTF, in metres. What games need beyond the standard stands in the extras; see docs/content.md.
Glb PackFigure(const Figure& figure, const Model& model);

}  // namespace art
