#include "art/sound/Filter.h"
#include "art/sound/Source.h"

namespace art {
namespace {

class Noise : public Source {
public:
    explicit Noise(Statement& statement) {
        const std::string kind = statement.Option("w", std::string());
        m_Brown = kind == "brown";
        if (!m_Brown && !kind.empty()) throw TextError(statement.Source(), "unknown noise " + kind);
    }

    void Fill(Samples& out, const Request& request) const override {
        double slow = 0;
        for (float& x : out) {
            const double white = request.random.Swing();
            slow = .98 * slow + .2 * white;
            x = float(m_Brown ? slow : white);
        }
    }

private:
    bool m_Brown;
};

// Many small impacts: debris, crackling, sparks.
class Grains : public Source {
public:
    explicit Grains(Statement& statement)
        : m_Rate(CurveOption(statement, "rate", 60)),
          m_Length(std::max(.001f, statement.Option("gd", .02f))),
          m_Spread(statement.Option("spread", 1.2f)),
          m_Tone(statement.Option("tone", .6f)) {
        if (m_Rate.Highest() > 5000) throw TextError(statement.Source(), "rate must be 5000 at most");
    }

    void Fill(Samples& out, const Request& request) const override {
        Random& random = request.random;
        const Track rate = m_Rate.Fit(request.length);
        for (double time = 0; time < request.length;) {
            const double frequency = request.pitch.At(time) * PowerOfTwo(m_Spread * random.Swing());
            const double gain = Power(std::max(1e-9, random.Share()), 1.6);
            const double phase = random.Share();
            const double length = m_Length * (.5 + random.Share()) * kSampleRate;
            AddGrain(out, size_t(time * kSampleRate), length, frequency, gain, phase, random);
            const double wait = -LogarithmOfTwo(std::max(1e-6, 1 - random.Share())) * .69314718056;
            time += wait / std::max(.5, rate.At(time));
        }
    }

private:
    void AddGrain(Samples& out, size_t begin, double length, double frequency, double gain, double phase,
                  Random& random) const {
        Filter body(frequency, 2.5);
        const double decay = FromDecibels(-60 / length);
        const size_t count = std::min(out.size() - begin, size_t(length));
        for (size_t i = 0; i < count; i++) {
            body.Run(random.Swing() * 2.5);
            const double tone = SineOfTurns(phase + frequency * double(i) / kSampleRate);
            const double rise = std::min(1.0, double(i) / 12);
            out[begin + i] += float(gain * rise * (m_Tone * tone + (1 - m_Tone) * body.Band()));
            gain *= decay;
        }
    }

    Curve m_Rate;  // grains a second
    double m_Length;
    double m_Spread;  // octaves around the pitch
    double m_Tone;    // 1 rings, 0 hisses
};

}  // namespace

std::unique_ptr<const Source> ReadNoise(Statement& statement) { return std::make_unique<Noise>(statement); }
std::unique_ptr<const Source> ReadGrains(Statement& statement) { return std::make_unique<Grains>(statement); }

}  // namespace art
