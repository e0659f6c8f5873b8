#pragma once

#include <string>
#include <vector>

#include "art/sound/Harmony.h"

namespace art {

// What one instrument plays in a part: "mel flute v=2 : e5! - - b5! - - a5 g5 | ..."
struct Passage {
    enum class Kind { Melody, Arpeggio, Bass, Pad, Beat };

    Line line;
    Kind kind;
    std::string instrument;
    int steps;                       // to a bar
    int firstBar = 0;                // from 0
    int endBar = 0;                  // 0: to the part's end
    double loudness;                 // dB
    double growth;                   // dB over the whole passage
    int octaves;                     // up or down from what is written
    int lowest;                      // of the notes taken from chords
    std::vector<std::string> words;  // one a step; they begin again until the end
};

struct Part {
    std::string name;
    double loudness = 0;                     // dB
    std::vector<std::vector<Chord>> chords;  // by bar
    std::vector<Passage> passages;
};

// "song NAME bpm=150 loop=1 order=A,A,B", then its parts:
//     part A
//      chords Em | C D
//      mel flute : ...
//     part B from=A drop=flute v=1
struct Song {
    std::string name;
    double bar;  // seconds
    bool loops;
    double loudness;          // LUFS
    double reverb;            // seconds
    double air;               // dB in the highs
    double tail;              // seconds after the last bar
    std::vector<Part> parts;  // as played, repeats written out

    explicit Song(const std::vector<Line>& lines);
    double Length() const;  // without the tail
};

}  // namespace art
