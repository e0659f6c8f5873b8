#include <array>

#include "art/sound/Filter.h"
#include "art/sound/Source.h"

namespace art {
namespace {

constexpr int kFormants = 4;

struct Vowel {
    char letter;
    std::array<double, kFormants> frequency, decibels;
};
constexpr Vowel kVowels[] = {
    {'a', {780, 1200, 2700, 3600}, {0, -4, -16, -22}},  //
    {'e', {430, 1900, 2600, 3500}, {0, -7, -12, -18}},  //
    {'i', {290, 2300, 3000, 3700}, {0, -8, -12, -18}},  //
    {'o', {460, 850, 2600, 3300}, {0, -6, -20, -26}},   //
    {'u', {320, 720, 2300, 3200}, {0, -10, -26, -32}},  //
    {'m', {240, 1000, 2200, 3000}, {0, -22, -30, -36}},
};

// Pulses and breath through the resonances of a throat that moves from vowel to vowel.
class Voice : public Source {
public:
    explicit Voice(Statement& statement)
        : m_Way(CurveOption(statement, "vt")),
          m_Size(statement.Option("size", 1.f)),
          m_Breath(statement.Option("breath", .08f)),
          m_Roughness(statement.Option("rough", 0.f)),
          m_Sharpness(statement.Option("q", 9.f)) {
        if (!m_Way.IsGiven()) m_Way = Curve(statement.Source(), "0>1");
        for (const char letter : statement.Option("v", std::string("a"))) {
            const auto vowel = std::ranges::find(kVowels, letter, &Vowel::letter);
            if (vowel == std::end(kVowels)) {
                throw TextError(statement.Source(), std::string("no vowel ") + letter);
            }
            m_Vowels.push_back(*vowel);
        }
    }

    void Fill(Samples& out, const Request& request) const override {
        constexpr size_t kBlock = 16;
        Random& random = request.random;
        const Track way = m_Way.Fit(request.length);
        Throat throat;
        double phase = random.Share();
        double loudness = 1;
        double hurry = 1;
        double slow = 0;
        bool odd = false;
        for (size_t i = 0; i < out.size(); i += kBlock) {
            const double time = double(i) / kSampleRate;
            const double step = request.pitch.At(time) / kSampleRate;
            const double place = std::clamp(way.At(time), 0.0, 1.0) * double(m_Vowels.size() - 1);
            Shape(throat, place, std::sqrt(request.note.shift), i);
            const size_t end = std::min(i + kBlock, out.size());
            for (size_t j = i; j < end; j++) {
                phase += step * hurry;
                if (phase >= 1) {  // a rough voice alternates loud and quiet pulses
                    phase -= 1;
                    odd = !odd;
                    hurry = 1 + m_Roughness * .02 * random.Swing();
                    loudness = 1 - m_Roughness * ((odd ? .5 : 0) + .22 * random.Share());
                }
                double pulse = 0;
                if (phase < .6) {
                    const double open = SineOfTurns(phase / 1.2);
                    pulse = open * open * phase / .6;
                }
                const double source = loudness * (pulse - .2) + m_Breath * random.Swing() * (.4 + pulse);
                out[j] = float(throat.Run((source - slow) * 3 + source * .4));
                slow += .25 * (source - slow);
            }
        }
    }

private:
    struct Throat {
        std::array<Filter, kFormants> filters;
        std::array<double, kFormants> gains;

        double Run(double x) {
            double sum = 0;
            for (int i = 0; i < kFormants; i++) {
                filters[i].Run(x);
                sum += filters[i].Band() * gains[i];
            }
            return sum;
        }
    };

    void Shape(Throat& throat, double place, double shift, size_t at) const {
        const size_t from = size_t(place);
        const Vowel& now = m_Vowels[from];
        const Vowel& next = m_Vowels[std::min(from + 1, m_Vowels.size() - 1)];
        const Vowel& nearest = m_Vowels[size_t(place + .5)];
        for (int i = 0; i < kFormants; i++) {
            const double ratio = next.frequency[i] / now.frequency[i];
            const double frequency = now.frequency[i] * Power(ratio, place - double(from));
            throat.filters[i].Set(m_Size * shift * frequency, m_Sharpness * (1 + i * .3));
            const double gain = FromDecibels(nearest.decibels[i]);
            if (at == 0) throat.gains[i] = gain;
            else if (at % 64 == 0) throat.gains[i] += .1 * (gain - throat.gains[i]);
        }
    }

    std::vector<Vowel> m_Vowels;
    Curve m_Way;    // 0 at the first vowel, 1 at the last
    double m_Size;  // above 1: a smaller throat, higher
    double m_Breath;
    double m_Roughness;
    double m_Sharpness;
};

}  // namespace

std::unique_ptr<const Source> ReadVoice(Statement& statement) { return std::make_unique<Voice>(statement); }

}  // namespace art
