#include "art/sound/Mix.h"

#include "art/base/Parallel.h"
#include "art/sound/Filter.h"
#include "art/sound/Loudness.h"
#include "art/sound/Room.h"

namespace art {
namespace {

struct Take {
    Samples left, right;  // the right one is empty unless the instrument is played twice
};

Take Record(const ScoreNote& played) {
    Note note = played.note;
    note.strength = std::min(1.6, note.strength);
    Take take{RenderLayers(played.instrument->layers, note), {}};
    if (played.instrument->wide) {
        note.seed += 77;
        take.right = RenderLayers(played.instrument->layers, note);
    }
    return take;
}

// The song's length in samples; in a loop, what reaches over an end comes in at the other.
class Mixer {
public:
    explicit Mixer(const Song& song)
        : m_Song(song),
          m_Length(std::llround((song.Length() + song.tail) * kSampleRate)),
          m_Direct(size_t(m_Length)),
          m_Ducking(size_t(m_Length)),
          m_Room(size_t(m_Length)),
          m_Duck(size_t(m_Length), 1.f) {}

    void Add(const ScoreNote& played, const Take& take) {
        const Instrument& instrument = *played.instrument;
        const double turn = (instrument.side + 1) / 8;
        const double left = instrument.gain * CosineOfTurns(turn) * 1.414;
        const double right = instrument.gain * SineOfTurns(turn) * 1.414;
        Add(instrument, take, played.time, left, right);
        if (instrument.echo > 0) {
            const double beat = m_Song.bar / 4;
            const double level = (left + right) / 2 * instrument.echo;
            Add(instrument, take, played.time + .75 * beat, level * 1.35, level * .65);
            Add(instrument, take, played.time + 1.5 * beat, level * instrument.echo * .65,
                level * instrument.echo * 1.35);
        }
        if (instrument.leads && played.note.strength > .5) Duck(played.time);
    }

    Stereo Finish() {
        for (size_t i = 0; i < m_Direct.Length(); i++) {
            m_Direct.left[i] += m_Ducking.left[i] * m_Duck[i];
            m_Direct.right[i] += m_Ducking.right[i] * m_Duck[i];
        }
        // A loop is run up to, so that room and limiter are in full swing when it begins.
        const size_t runUp =
            m_Song.loops ? std::min(m_Direct.Length(), size_t(2 * m_Song.reverb * kSampleRate)) : 0;
        Stereo mix = RunUp(m_Direct, runUp);
        AddRoom(RunUp(m_Room, runUp), mix, m_Song.reverb, .3);
        for (Samples* side : {&mix.left, &mix.right}) {
            HighPass(*side, 32);
            AddAir(*side);
        }
        mix = Master(mix, runUp);
        if (!m_Song.loops) FadeEnds(mix);
        return mix;
    }

private:
    void Add(const Instrument& instrument, const Take& take, double time, double left, double right) {
        const Samples& a = take.left;
        const Samples& b = take.right.empty() ? a : take.right;
        Stereo& bus = instrument.ducks ? m_Ducking : m_Direct;
        const double room = instrument.room;
        ForRing(time + .01, std::max(a.size(), b.size()), [&](size_t from, size_t at) {
            const double x = from < a.size() ? a[from] * left : 0;
            const double y = from < b.size() ? b[from] * right : 0;
            bus.left[at] += float(x);
            bus.right[at] += float(y);
            m_Room.left[at] += float(x * room);
            m_Room.right[at] += float(y * room);
        });
    }

    // The leading drums push others down for a moment.
    void Duck(double time) {
        constexpr double kDepth = .35;
        constexpr double kLength = .3;
        double fall = kDepth;
        const double decay = PowerOfTwo(-1.44269504 / (.07 * kSampleRate));
        ForRing(time + .008, size_t(kLength * kSampleRate), [&](size_t from, size_t at) {
            const double t = double(from) / kSampleRate;
            m_Duck[at] *= float(1 - fall * std::min(1.0, t / .004) * (1 - t / kLength));
            fall *= decay;
        });
    }

    template <typename Work>
    void ForRing(double time, size_t count, const Work& work) {
        const int64_t start = std::llround(time * kSampleRate);
        for (size_t i = 0; i < count; i++) {
            int64_t at = start + int64_t(i);
            if (at < 0 || at >= m_Length) {
                if (!m_Song.loops) continue;
                at = (at % m_Length + m_Length) % m_Length;
            }
            work(i, size_t(at));
        }
    }

    static Stereo RunUp(const Stereo& sound, size_t length) {
        Stereo longer = sound;
        longer.left.insert(longer.left.begin(), sound.left.end() - ptrdiff_t(length), sound.left.end());
        longer.right.insert(longer.right.begin(), sound.right.end() - ptrdiff_t(length), sound.right.end());
        return longer;
    }

    void AddAir(Samples& samples) const {
        const double gain = FromDecibels(m_Song.air) - 1;
        Filter filter(3500, .5);
        for (float& x : samples) {
            filter.Run(x);
            x = float(x + gain * filter.High());
        }
    }

    Stereo Master(const Stereo& mix, size_t runUp) const {
        const auto song = [&](const Stereo& sound) {
            Stereo rest;
            rest.left.assign(sound.left.begin() + ptrdiff_t(runUp), sound.left.end());
            rest.right.assign(sound.right.begin() + ptrdiff_t(runUp), sound.right.end());
            return rest;
        };
        double gain = FromDecibels(m_Song.loudness - MusicLoudness(song(mix)));
        Stereo result;
        for (int attempt = 0; attempt < 4; attempt++) {
            result = mix;
            SoftClip(result.left, gain, .5);
            SoftClip(result.right, gain, .5);
            Limit(result, FromDecibels(-2.5));
            result = song(result);
            const double missing = m_Song.loudness - MusicLoudness(result);
            if (std::abs(missing) < .1) break;
            gain *= FromDecibels(missing);
        }
        return result;
    }

    static void FadeEnds(Stereo& sound) {
        constexpr size_t kIn = 96;
        constexpr size_t kOut = 19200;
        for (Samples* side : {&sound.left, &sound.right}) {
            for (size_t i = 0; i < kIn; i++) (*side)[i] *= float(i) / kIn;
            for (size_t i = 0; i < kOut; i++) {
                const double rise = double(i) / kOut;
                float& x = (*side)[side->size() - 1 - i];
                x = float(x * rise * rise * (3 - 2 * rise));
            }
        }
    }

    const Song& m_Song;
    const int64_t m_Length;
    Stereo m_Direct, m_Ducking, m_Room;
    Samples m_Duck;
};

}  // namespace

Stereo RenderSong(const Song& song, const Orchestra& orchestra, uint32_t seed) {
    const std::vector<ScoreNote> score = WriteScore(song, orchestra, seed);
    Mixer mixer(song);
    std::vector<Take> takes(256);
    for (size_t first = 0; first < score.size(); first += takes.size()) {
        const size_t count = std::min(takes.size(), score.size() - first);
        ParallelFor(count, [&](size_t i) { takes[i] = Record(score[first + i]); });
        for (size_t i = 0; i < count; i++) mixer.Add(score[first + i], takes[i]);
    }
    return mixer.Finish();
}

}  // namespace art
