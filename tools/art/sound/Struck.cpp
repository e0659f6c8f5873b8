#include "art/sound/Functions.h"
#include "art/sound/Source.h"

namespace art {
namespace {

// A plucked string: a burst that runs round a loop of the string's length and loses its brightness.
class String : public Source {
public:
    explicit String(Statement& statement)
        : m_Ring(statement.Option("t60", statement.Option("d", .2f))),
          m_Brightness(statement.Option("bright", .5f)),
          m_Damping(statement.Option("damp", .2f)),
          m_Place(std::clamp(statement.Option("pos", .13f), .01f, .99f)),
          m_Grit(statement.Option("grit", .35f)) {}

    bool RingsDown() const override { return true; }

    void Fill(Samples& out, const Request& request) const override {
        constexpr size_t kLoop = 8192;
        constexpr size_t kBlock = 16;
        const double first = std::max(request.pitch.At(0), 10.0);
        const double damping = std::clamp(m_Damping * std::sqrt(220 / first), .015, .5);
        const std::vector<double> burst = Pull(first, request);
        std::vector<double> loop(kLoop);
        double before = 0;
        for (size_t i = 0; i < out.size(); i += kBlock) {
            const double pitch = std::max(request.pitch.At(double(i) / kSampleRate), 10.0);
            const double way = kSampleRate / pitch - damping - 1e-6;
            const double loss = FromDecibels(-60 / (std::max(20.0, kSampleRate / way) * m_Ring));
            const size_t back = size_t(way) + 1;
            const double part = double(back) - way;
            // Reads between the samples through the four around the place.
            const double w0 = -part * (part - 1) * (part - 2) / 6;
            const double w1 = (part + 1) * (part - 1) * (part - 2) / 2;
            const double w2 = -(part + 1) * part * (part - 2) / 2;
            const double w3 = (part + 1) * part * (part - 1) / 6;
            const size_t end = std::min(i + kBlock, out.size());
            for (size_t j = i; j < end; j++) {
                const size_t at = j + kLoop - back;
                const double value = w0 * loop[(at - 1) % kLoop] + w1 * loop[at % kLoop] +
                                     w2 * loop[(at + 1) % kLoop] + w3 * loop[(at + 2) % kLoop];
                const double kept = ((1 - damping) * value + damping * before) * loss;
                before = value;
                const double sum = kept + (j < burst.size() ? burst[j] : 0);
                loop[j % kLoop] = sum;
                out[j] = float(sum);
            }
        }
    }

private:
    // The shape of the string when it is let go, roughened and smoothed.
    std::vector<double> Pull(double pitch, const Request& request) const {
        const size_t length = std::max<size_t>(4, size_t(kSampleRate / pitch));
        const double brightness = std::clamp(m_Brightness * Power(request.note.strength, .4), .03, 1.0);
        std::vector<double> burst(length);
        double smooth = 0;
        for (int pass = 0; pass < 2; pass++) {
            for (size_t i = 0; i < length; i++) {
                const double x = double(i) / double(length);
                const double shape = x < m_Place ? x / m_Place : (1 - x) / (1 - m_Place);
                smooth += brightness * (m_Grit * request.random.Swing() + shape * 2 - 1 - smooth);
                burst[i] = smooth;
            }
        }
        double mean = 0;
        for (const double x : burst) {
            mean += x / double(length);
        }
        for (double& x : burst) {
            x -= mean;
        }
        return burst;
    }

    double m_Ring;  // seconds to fall by 60 dB
    double m_Brightness;
    double m_Damping;
    double m_Place;  // where it is pulled, 0 to 1
    double m_Grit;
};

// A struck body of metal, wood or glass: some partials at uneven ratios.
class Body : public Source {
public:
    explicit Body(Statement& statement) : m_Partials(ListOption(statement, "m", 3, 3)) {
        if (m_Partials.empty()) throw TextError(statement.Source(), "modal needs m=ratio:dB:seconds,...");
    }

    bool RingsDown() const override { return true; }

    void Fill(Samples& out, const Request& request) const override {
        Random& random = request.random;
        const double pitch = request.pitch.At(0);
        for (const std::vector<double>& partial : m_Partials) {
            const double frequency = pitch * partial[0] * (1 + .004 * random.Swing());
            const double gain = FromDecibels(partial[1] + 1.5 * random.Swing());
            const double phase = random.Share() * .1;
            if (frequency < kSampleRate * .45) {
                AddPartial(out, frequency / kSampleRate, gain, phase,
                           std::max(.001, partial[2]) * kSampleRate);
            }
        }
    }

private:
    // A falling sine follows from its two last values.
    static void AddPartial(Samples& out, double step, double gain, double phase, double length) {
        const double decay = FromDecibels(-60 / length);
        const double a = 2 * decay * CosineOfTurns(step);
        const double b = -decay * decay;
        double before = gain / decay * SineOfTurns(phase - step);
        double now = gain * SineOfTurns(phase);
        const size_t end = std::min(out.size(), size_t(length * 2));
        for (size_t i = 0; i < end; i++) {
            out[i] += float(now);
            const double next = a * now + b * before;
            before = now;
            now = next;
        }
    }

    std::vector<std::vector<double>> m_Partials;  // ratio, dB, seconds to fall by 60 dB
};

}  // namespace

std::unique_ptr<const Source> ReadString(Statement& statement) { return std::make_unique<String>(statement); }
std::unique_ptr<const Source> ReadBody(Statement& statement) { return std::make_unique<Body>(statement); }

}  // namespace art
