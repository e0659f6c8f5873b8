#include "art/sound/Functions.h"
#include "art/sound/Source.h"

namespace art {
namespace {

// A steady wave, or several that are slightly out of tune with each other.
class Tone : public Source {
public:
    explicit Tone(Statement& statement)
        : m_Detune(statement.Option("det", 10.f)),
          m_Ratio(statement.Option("fm", 0.f)),
          m_Depth(CurveOption(statement, "ix", 1)) {
        const std::string wave = statement.Option("w", std::string("sin"));
        m_Saw = wave == "saw";
        if (!m_Saw && wave != "sin" && wave != "add") {
            throw TextError(statement.Source(), "unknown wave " + wave);
        }
        for (const std::vector<double>& harmonic : ListOption(statement, "h", 1, 1)) {
            m_Harmonics.push_back(harmonic[0]);
        }
        if ((wave == "add") == m_Harmonics.empty()) {
            throw TextError(statement.Source(), "w=add and h= belong together");
        }
        const float voices = statement.Option("uni", 1.f);
        if (voices < 1 || voices > 16) throw TextError(statement.Source(), "uni must be from 1 to 16");
        m_Voices = int(voices);
    }

    void Fill(Samples& out, const Request& request) const override {
        const Track depth = m_Depth.Fit(request.length);
        for (int voice = 0; voice < m_Voices; voice++) {
            Add(out, request, depth, voice);
        }
    }

private:
    void Add(Samples& out, const Request& request, const Track& depth, int voice) const {
        constexpr size_t kBlock = 8;
        const bool many = m_Voices > 1;
        const double tuning = many ? PowerOfTwo(m_Detune * (2.0 * voice / (m_Voices - 1) - 1) / 1200) : 1;
        double phase = many || request.held ? request.random.Share() : 0;
        const double drift = request.random.Share();
        double modulator = 0;
        for (size_t i = 0; i < out.size(); i += kBlock) {
            const double time = double(i) / kSampleRate;
            double step = request.pitch.At(time) * tuning / kSampleRate;
            if (many) step *= 1 + .0012 * SineOfTurns(drift + time * .65);
            const double bend = m_Ratio > 0 ? depth.At(time) / (2 * kPi) : 0;
            const size_t end = std::min(i + kBlock, out.size());
            for (size_t j = i; j < end; j++) {
                double value;
                if (m_Ratio > 0) {
                    value = SineOfTurns(phase + bend * SineOfTurns(modulator));
                    modulator += step * m_Ratio;
                    modulator -= int(modulator);
                } else if (m_Saw) {
                    value = 2 * phase - 1 - Corner(phase, step);
                } else if (m_Harmonics.empty()) {
                    value = SineOfTurns(phase);
                } else {
                    value = Sum(phase, step);
                }
                out[j] += float(value);
                phase += step;
                phase -= int(phase);
            }
        }
    }

    // Rounds the saw's jump, which would else fold back as a false tone.
    static double Corner(double phase, double step) {
        if (phase < step) {
            const double x = phase / step;
            return x + x - x * x - 1;
        }
        if (phase > 1 - step) {
            const double x = (phase - 1) / step;
            return x * x + x + x + 1;
        }
        return 0;
    }

    double Sum(double phase, double step) const {
        const double twice = 2 * CosineOfTurns(phase);
        double before = 0;
        double wave = SineOfTurns(phase);
        double sum = 0;
        for (size_t i = 0; i < m_Harmonics.size() && step * double(i + 1) < .45; i++) {
            sum += m_Harmonics[i] * wave;
            const double next = twice * wave - before;
            before = wave;
            wave = next;
        }
        return sum;
    }

    int m_Voices;
    double m_Detune;  // cents between the middle and the outermost
    double m_Ratio;   // of a second wave that bends the first; 0 without one
    Curve m_Depth;
    bool m_Saw;
    std::vector<double> m_Harmonics;
};

}  // namespace

std::unique_ptr<const Source> ReadTone(Statement& statement) { return std::make_unique<Tone>(statement); }

}  // namespace art
