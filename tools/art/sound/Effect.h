#pragma once

#include <vector>

#include "art/sound/Samples.h"
#include "art/text/Lines.h"

namespace art {

constexpr int kVariants = 3;  // of each effect, so that it does not sound the same twice

// "sound NAME lufs=-17 vary=.06 rev=.1", followed by its layers.
Samples RenderEffect(const std::vector<Line>& lines, int variant);

}  // namespace art
