#pragma once

#include <map>
#include <string>

#include "art/sound/Layer.h"

namespace art {

// Layers that sound together.
Samples RenderLayers(const std::vector<Layer>& layers, const Note& note);

// "inst NAME ...", followed by its layers; `like=` begins with what another instrument has.
struct Instrument {
    std::vector<Layer> layers;
    double gain = 1;
    double side = 0;      // -1 left to 1 right
    double room = .2;     // share that goes into the reverb
    double echo = 0;      // level of the repeats
    double loose = .004;  // seconds by which its notes miss the beat
    bool wide = false;    // played twice, left and right
    bool ducks = false;   // gives way to the leading drums ...
    bool leads = false;   // ... which are these
};
using Orchestra = std::map<std::string, Instrument>;

Instrument ReadInstrument(const std::vector<Line>& lines, const Orchestra& others);

}  // namespace art
