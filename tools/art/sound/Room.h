#pragma once

#include "art/sound/Samples.h"

namespace art {

// Adds the echo of a room that falls by 60 dB in `seconds`; damping 0 to 1 takes its highs away.
void AddRoom(const Stereo& sent, Stereo& out, double seconds, double damping);

}  // namespace art
