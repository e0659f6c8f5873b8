#pragma once

#include "art/sound/Score.h"

namespace art {

// The finished recording of a song. One that loops begins inside its own tail, so that its end runs into
// its beginning.
Stereo RenderSong(const Song& song, const Orchestra& orchestra, uint32_t seed);

}  // namespace art
