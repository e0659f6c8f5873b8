#pragma once

#include "art/figure/Shell.h"

namespace art {

// Merges points along edges, cheapest first, until every further merge would leave the surface by more than
// `error`. Merged points go back onto the solid, so round things stay round with few triangles.
void Reduce(const Field& field, float cell, double error, Shell& shell);

}  // namespace art
