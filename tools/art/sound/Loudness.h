#pragma once

#include "art/sound/Samples.h"

namespace art {

// Loudness of music as broadcasters measure it (BS.1770), in LUFS.
double MusicLoudness(const Stereo& sound);

// How loud a short effect seems: the same weighting over its loudest 200 ms.
double EffectLoudness(const Samples& sound);

// Bends peaks above `knee` softly toward twice that height or 1.
void SoftClip(Samples& samples, double gain, double knee);

// Keeps both sides below `ceiling`, turning them down a moment before a peak.
void Limit(Stereo& sound, double ceiling);

}  // namespace art
