#include "art/sound/Song.h"

#include <algorithm>
#include <sstream>

namespace art {
namespace {

constexpr int kBeats = 4;  // to a bar

std::vector<std::string> List(const std::string& text) {
    std::vector<std::string> items;
    std::istringstream in(text);
    for (std::string item; std::getline(in, item, ',');) items.push_back(item);
    return items;
}

std::vector<std::vector<Chord>> ReadChords(const Line& line) {
    std::vector<std::vector<Chord>> bars(1);
    const std::vector<std::string> words = SplitWords(line.text);
    for (size_t i = 1; i < words.size(); i++) {
        if (words[i] == "|") bars.emplace_back();
        else bars.back().emplace_back(line, words[i]);
    }
    if (std::ranges::any_of(bars, [](const auto& bar) { return bar.empty(); }))
        throw TextError(line, "a bar without a chord");
    return bars;
}

Passage::Kind ReadKind(const Line& line, const std::string& word) {
    if (word == "mel") return Passage::Kind::Melody;
    if (word == "arp") return Passage::Kind::Arpeggio;
    if (word == "bass") return Passage::Kind::Bass;
    if (word == "pad") return Passage::Kind::Pad;
    if (word == "hit") return Passage::Kind::Beat;
    throw TextError(line, "'" + word + "' is none of mel, arp, bass, pad, hit");
}

void ReadBars(const Line& line, const std::string& text, Passage& passage) {
    if (text.empty()) return;
    const size_t dash = text.find('-');
    passage.firstBar = int(ParseNumber(line, text.substr(0, dash))) - 1;
    passage.endBar =
        dash == std::string::npos ? passage.firstBar + 1 : int(ParseNumber(line, text.substr(dash + 1)));
    if (passage.firstBar < 0 || passage.endBar <= passage.firstBar)
        throw TextError(line, "bars=" + text + " has no bar");
}

// Takes the notes apart; each bar of a melody must be full.
std::vector<std::string> ReadWords(const Passage& passage, const std::string& text) {
    std::vector<std::string> words;
    if (passage.kind == Passage::Kind::Beat) {
        for (const char c : text) {
            if (c == ' ' || c == '|') continue;
            if (std::string_view(".oxX").find(c) == std::string_view::npos)
                throw TextError(passage.line, std::string("a beat is one of . o x X, not ") + c);
            words.emplace_back(1, c);
        }
        return words;
    }
    const bool melody = passage.kind == Passage::Kind::Melody;
    size_t bar = 1;
    for (const std::string& word : SplitWords(text + (melody ? " |" : ""))) {
        if (word != "|") {
            words.push_back(word);
        } else if (melody && words.size() != bar++ * size_t(passage.steps)) {
            throw TextError(passage.line, "bar " + std::to_string(bar - 1) + " does not have " +
                                              std::to_string(passage.steps) + " steps");
        }
    }
    return words;
}

Passage ReadPassage(const Line& line) {
    const size_t colon = line.text.find(" :");
    if (colon == std::string::npos) throw TextError(line, "the notes begin after ' :'");
    Statement head({line.text.substr(0, colon), line.where});
    Passage passage;
    passage.line = line;
    passage.kind = ReadKind(line, head.Word(0, ""));
    passage.instrument = head.Word(1, "an instrument");
    const bool beat = passage.kind == Passage::Kind::Beat;
    passage.steps = int(head.Option("step", beat ? 16.f : 8.f));
    if (passage.steps < 1 || passage.steps > 64) throw TextError(line, "step must be 1 to 64");
    ReadBars(line, head.Option("bars", std::string()), passage);
    passage.loudness = head.Option("v", 0.f);
    passage.growth = head.Option("cres", 0.f);
    passage.octaves = int(head.Option("oct", 0.f));
    passage.lowest = ParseNote(line, head.Option("lo", std::string("c3")));
    head.Finish();
    passage.words = ReadWords(passage, line.text.substr(colon + 2));
    return passage;
}

Part ReadPart(const Line& line, const std::vector<Part>& before) {
    Statement head(line);
    Part part;
    part.name = head.Word(1, "a name");
    part.loudness = head.Option("v", 0.f);
    const std::string from = head.Option("from", std::string());
    const std::vector<std::string> dropped = List(head.Option("drop", std::string()));
    head.Finish();
    if (from.empty()) return part;
    const auto other = std::ranges::find(before, from, &Part::name);
    if (other == before.end()) throw TextError(line, "no part " + from + " above this one");
    part.chords = other->chords;
    for (const Passage& passage : other->passages)
        if (std::ranges::find(dropped, passage.instrument) == dropped.end()) part.passages.push_back(passage);
    return part;
}

void CheckBars(const Part& part) {
    for (const Passage& passage : part.passages) {
        const int bars = int(part.chords.size());
        const int end = passage.endBar ? passage.endBar : bars;
        if (end > bars)
            throw TextError(passage.line, "part " + part.name + " has " + std::to_string(bars) + " bars");
        const size_t steps = size_t(end - passage.firstBar) * size_t(passage.steps);
        if (passage.kind == Passage::Kind::Melody && passage.words.size() != steps)
            throw TextError(passage.line, std::to_string(passage.words.size()) + " steps, not " +
                                              std::to_string(steps) + " as in part " + part.name);
    }
}

}  // namespace

Song::Song(const std::vector<Line>& lines) {
    Statement head(lines[0]);
    name = head.Word(1, "a name");
    const double pace = head.Option("bpm", 120.f);
    if (pace < 20 || pace > 400) throw TextError(lines[0], "bpm must be 20 to 400");
    bar = 60 / pace * kBeats;
    loops = head.Option("loop", 0.f) > 0;
    loudness = head.Option("lufs", -16.f);
    reverb = head.Option("t60", 1.8f);
    air = head.Option("air", 0.f);
    tail = loops ? 0 : head.Option("tail", 1.5f);
    const std::vector<std::string> order = List(head.Option("order", std::string()));
    head.Option("vars", 1.f);
    head.Finish();

    std::vector<Part> written;
    for (size_t i = 1; i < lines.size(); i++) {
        const std::string word = SplitWords(lines[i].text)[0];
        if (word == "part") written.push_back(ReadPart(lines[i], written));
        else if (written.empty()) throw TextError(lines[i], "a song begins with a part");
        else if (word == "chords") written.back().chords = ReadChords(lines[i]);
        else written.back().passages.push_back(ReadPassage(lines[i]));
    }
    for (const std::string& next : order) {
        const auto part = std::ranges::find(written, next, &Part::name);
        if (part == written.end()) throw TextError(lines[0], "no part " + next);
        if (part->chords.empty()) throw TextError(lines[0], "part " + next + " has no chords");
        CheckBars(*part);
        parts.push_back(*part);
    }
    if (parts.empty()) throw TextError(lines[0], "order= names no parts");
}

double Song::Length() const {
    size_t bars = 0;
    for (const Part& part : parts) bars += part.chords.size();
    return double(bars) * bar;
}

}  // namespace art
