#pragma once

#include <vector>

#include "art/motion/Player.h"

namespace art {

// Lets hair, ears and cloth swing after the body, frame by frame at 60 a second. In loops they end as they
// began.
void Swing(const Body& body, const Clip& clip, std::vector<Frame>& frames);

}  // namespace art
