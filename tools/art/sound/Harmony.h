#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "art/text/Lines.h"

namespace art {

// Notes are counted in semitones; 69 is the a of 440 Hz.
double FrequencyOf(double note);

// "c#5~": gives the note and takes it off the text, so that its marks remain.
int TakeNote(const Line& line, std::string_view& text);
int ParseNote(const Line& line, std::string_view text);

// "Gm7", "Asus4", "Bbadd9"
struct Chord {
    int root = 0;                // 0 to 11
    std::vector<int> intervals;  // above the root, the root included

    Chord(const Line& line, std::string_view text);

    int BassNote(int index, int lowest) const;  // the root from `lowest` up, then the chord's notes over it
    int Step(int index, int lowest) const;      // the notes of the chord from `lowest` up, in all octaves
    std::vector<int> Spread(int lowest) const;  // each note once, within an octave or a little more
};

}  // namespace art
