#pragma once

#include <vector>

#include "art/sound/Instrument.h"
#include "art/sound/Song.h"

namespace art {

struct ScoreNote {
    const Instrument* instrument;
    double time;  // seconds from the song's beginning; the first may come a little before it
    Note note;
};

// All notes of a song, played as people play: a little loose in time and strength, the same each time.
std::vector<ScoreNote> WriteScore(const Song& song, const Orchestra& orchestra, uint32_t seed);

}  // namespace art
