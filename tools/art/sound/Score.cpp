#include "art/sound/Score.h"

#include "art/sound/Functions.h"

namespace art {
namespace {

// Writes the notes of one passage.
class Player {
public:
    Player(const Song& song, const Part& part, const Passage& passage, const Instrument& instrument,
           double start, Random& random, std::vector<ScoreNote>& score)
        : m_Song(song),
          m_Part(part),
          m_Passage(passage),
          m_Instrument(instrument),
          m_Start(start),
          m_EndBar(passage.endBar ? passage.endBar : int(part.chords.size())),
          m_Random(random),
          m_Score(score) {}

    void Play() {
        if (m_Passage.kind == Passage::Kind::Pad) return PlayPad();
        if (m_Passage.words.empty()) return;
        const int steps = m_Passage.steps * (m_EndBar - m_Passage.firstBar);
        for (int i = 0; i < steps; i++) {
            const std::string& word = Word(i);
            if (word == "." || word == "-") continue;
            int held = 1;
            while (i + held < steps && Word(i + held) == "-") held++;
            if (m_Passage.kind == Passage::Kind::Beat) PlayBeat(word[0], i);
            else PlayNote(word, i, held);
        }
    }

private:
    const std::string& Word(int step) const { return m_Passage.words[size_t(step) % m_Passage.words.size()]; }
    double StepTime() const { return m_Song.bar / m_Passage.steps; }
    double TimeOf(int step) const { return m_Passage.firstBar * m_Song.bar + step * StepTime(); }

    void PlayBeat(char strength, int step) {
        const double loudness = strength == 'X' ? 2 : strength == 'x' ? -2 : -7;
        ScoreNote& beat = Add(TimeOf(step), StepTime(), loudness);
        beat.note.shift = 1 + .012 * (double(beat.note.seed % 1000) / 500 - 1);
    }

    void PlayPad() {
        for (int bar = m_Passage.firstBar; bar < m_EndBar; bar++) {
            const std::vector<Chord>& chords = m_Part.chords[size_t(bar)];
            const double length = m_Song.bar / double(chords.size());
            for (size_t i = 0; i < chords.size(); i++)
                for (const int note : chords[i].Spread(m_Passage.lowest))
                    Add(bar * m_Song.bar + double(i) * length, length * .98, -3).note.pitch =
                        FrequencyOf(note);
        }
    }

    // Marks after the note: ! loud, ? soft, ~ slides in from the note before, * tremolo.
    void PlayNote(std::string_view word, int step, int held) {
        const int note = Read(word, TimeOf(step));
        double loudness = step % m_Passage.steps == 0 ? .8 : 0;
        bool slides = false;
        bool trembles = false;
        for (const char mark : word) {
            if (mark == '!') loudness += 3;
            else if (mark == '?') loudness -= 5;
            else if (mark == '~') slides = true;
            else if (mark == '*') trembles = true;
            else throw TextError(m_Passage.line, std::string("unknown mark ") + mark);
        }
        const double pitch = FrequencyOf(note);
        if (trembles) {
            PlayTremolo(TimeOf(step), held * StepTime(), loudness, pitch);
        } else {
            Note& played = Add(TimeOf(step), held * StepTime(), loudness).note;
            played.pitch = pitch;
            const double ratio = m_Before / pitch;
            if (slides && ratio > .45 && ratio < 2.2) played.slideFrom = ratio;
        }
        m_Before = pitch;
    }

    void PlayTremolo(double time, double length, double loudness, double pitch) {
        const double stroke = m_Song.bar / 32;
        const int count = int(length / stroke + .5);
        for (int i = 0; i < count; i++) {
            const double change = 5.0 * i / count - 5 - (i % 2 ? 1.5 : 0);
            Add(time + i * stroke, stroke, loudness + change).note.pitch = pitch;
        }
    }

    int Read(std::string_view& word, double time) const {
        if (m_Passage.kind == Passage::Kind::Melody)
            return TakeNote(m_Passage.line, word) + 12 * m_Passage.octaves;
        if (word[0] < '0' || word[0] > '9')
            throw TextError(m_Passage.line, "'" + std::string(word) + "' is no number of a chord's note");
        const int index = word[0] - '0';
        word.remove_prefix(1);
        const double bars = time / m_Song.bar + 1e-6;
        const std::vector<Chord>& chords = m_Part.chords[size_t(bars)];
        const Chord& chord = chords[size_t((bars - int(bars)) * double(chords.size()))];
        return m_Passage.kind == Passage::Kind::Bass ? chord.BassNote(index, m_Passage.lowest)
                                                     : chord.Step(index, m_Passage.lowest);
    }

    ScoreNote& Add(double time, double length, double loudness) {
        const double done = (time / m_Song.bar - m_Passage.firstBar) / (m_EndBar - m_Passage.firstBar);
        loudness += m_Passage.loudness + m_Part.loudness + m_Passage.growth * std::clamp(done, 0.0, 1.0);
        loudness += .8 * m_Random.Swing();
        time += m_Start + m_Instrument.loose * m_Random.Swing();
        Note note;
        note.length = length;
        note.strength = FromDecibels(loudness);
        note.seed = m_Random.Next();
        return m_Score.emplace_back(ScoreNote{&m_Instrument, time, note});
    }

    const Song& m_Song;
    const Part& m_Part;
    const Passage& m_Passage;
    const Instrument& m_Instrument;
    const double m_Start;
    const int m_EndBar;
    Random& m_Random;
    std::vector<ScoreNote>& m_Score;
    double m_Before = 0;  // pitch of the note before
};

}  // namespace

std::vector<ScoreNote> WriteScore(const Song& song, const Orchestra& orchestra, uint32_t seed) {
    std::vector<ScoreNote> score;
    Random random(seed);
    double start = 0;
    for (const Part& part : song.parts) {
        for (const Passage& passage : part.passages) {
            const auto instrument = orchestra.find(passage.instrument);
            if (instrument == orchestra.end())
                throw TextError(passage.line, "no instrument " + passage.instrument);
            Player(song, part, passage, instrument->second, start, random, score).Play();
        }
        start += double(part.chords.size()) * song.bar;
    }
    return score;
}

}  // namespace art
