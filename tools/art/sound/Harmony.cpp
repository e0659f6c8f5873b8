#include "art/sound/Harmony.h"

#include <algorithm>

#include "art/sound/Functions.h"

namespace art {
namespace {

struct ChordKind {
    std::string_view name;
    std::vector<int> intervals;
};
const ChordKind kChords[] = {
    {"", {0, 4, 7}},          {"m", {0, 3, 7}},          {"7", {0, 4, 7, 10}}, {"m7", {0, 3, 7, 10}},
    {"maj7", {0, 4, 7, 11}},  {"sus4", {0, 5, 7}},       {"sus2", {0, 2, 7}},  {"5", {0, 7}},
    {"add9", {0, 4, 7, 14}},  {"m9", {0, 3, 7, 10, 14}}, {"6", {0, 4, 7, 9}},  {"dim", {0, 3, 6}},
    {"7sus4", {0, 5, 7, 10}}, {"m6", {0, 3, 7, 9}},      {"in", {0, 1, 5}},
};

// The letter with its signs, within the octave.
bool TakeName(std::string_view& text, char first, int& note) {
    constexpr int kNames[] = {9, 11, 0, 2, 4, 5, 7};  // a to g
    if (text.empty() || text[0] < first || text[0] > first + 6) return false;
    note = kNames[text[0] - first];
    text.remove_prefix(1);
    for (; !text.empty() && (text[0] == '#' || text[0] == 'b'); text.remove_prefix(1))
        note += text[0] == '#' ? 1 : -1;
    return true;
}

}  // namespace

double FrequencyOf(double note) { return 440 * PowerOfTwo((note - 69) / 12); }

int TakeNote(const Line& line, std::string_view& text) {
    const std::string whole(text);
    int note = 0;
    if (!TakeName(text, 'a', note) || text.empty() || text[0] < '0' || text[0] > '9')
        throw TextError(line, "'" + whole + "' is no note");
    note += 12 * (text[0] - '0' + 1);
    text.remove_prefix(1);
    return note;
}

int ParseNote(const Line& line, std::string_view text) {
    const std::string whole(text);
    const int note = TakeNote(line, text);
    if (!text.empty()) throw TextError(line, "'" + whole + "' is no note");
    return note;
}

Chord::Chord(const Line& line, std::string_view text) {
    const std::string whole(text);
    const bool named = TakeName(text, 'A', root);
    const ChordKind* kind = std::ranges::find(kChords, text, &ChordKind::name);
    if (!named || kind == std::end(kChords)) throw TextError(line, "'" + whole + "' is no chord");
    root = (root + 12) % 12;
    intervals = kind->intervals;
}

int Chord::BassNote(int index, int lowest) const {
    const int count = int(intervals.size());
    const int low = lowest + (root - lowest % 12 + 12) % 12;
    return low + intervals[index % count] + 12 * (index / count);
}

int Chord::Step(int index, int lowest) const {
    std::vector<int> inOctave;
    for (const int interval : intervals) inOctave.push_back((root + interval - lowest % 12 + 12) % 12);
    std::ranges::sort(inOctave);
    inOctave.erase(std::ranges::unique(inOctave).begin(), inOctave.end());
    const int count = int(inOctave.size());
    return lowest + inOctave[index % count] + 12 * (index / count);
}

std::vector<int> Chord::Spread(int lowest) const {
    std::vector<int> notes;
    for (const int interval : intervals) notes.push_back(lowest + (root + interval - lowest % 12 + 12) % 12);
    std::ranges::sort(notes);
    for (size_t i = 1; i < notes.size(); i++)
        if (notes[i] - notes[i - 1] == 1) notes[i - 1] += 12;  // neighbours would rub
    return notes;
}

}  // namespace art
