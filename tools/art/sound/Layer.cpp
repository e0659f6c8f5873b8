#include "art/sound/Layer.h"

#include "art/sound/Filter.h"

namespace art {
namespace {

enum class Pass { Low, Band, High };

void Run(Samples& samples, const Track& frequency, double factor, double sharpness, Pass pass) {
    constexpr size_t kBlock = 16;
    Filter filter;
    for (size_t i = 0; i < samples.size(); i += kBlock) {
        filter.Set(frequency.At(double(i) / kSampleRate) * factor, sharpness);
        const size_t end = std::min(i + kBlock, samples.size());
        for (size_t j = i; j < end; j++) {
            filter.Run(samples[j]);
            samples[j] = float(pass == Pass::Low    ? filter.Low()
                               : pass == Pass::Band ? filter.Band()
                                                    : filter.High());
        }
    }
}

void Normalize(Samples& samples) { Scale(samples, 1 / std::max(1e-9f, Peak(samples))); }

}  // namespace

Layer::Layer(const Line& line) {
    Statement text(line);
    m_Source = ReadSource(text);
    m_Start = text.Option("at", 0.f);
    m_Drive = text.Option("drive", 0.f);
    m_Gain = FromDecibels(text.Option("g", 0.f));

    m_Attack = text.Option("a", .002f);
    m_Fall = text.Option("d", .2f);
    m_Sustain = text.Option("s", 0.f);
    m_Release = text.Option("r", .12f);
    m_Length = text.Option("len", 0.f);
    m_Damped = text.Option("cut", -1.f);
    m_Envelope = CurveOption(text, "env");

    m_Pitch = CurveOption(text, "f");
    if (!m_Pitch.IsGiven()) m_Pitch = Curve(line, "1x");
    for (const std::vector<double>& vibrato : ListOption(text, "vib", 2, 3)) {
        m_Vibrato = {vibrato[0], vibrato[1], vibrato.size() > 2 ? vibrato[2] : 0};
    }
    m_Tremolo = CurveOption(text, "am");
    m_TremoloDepth = CurveOption(text, "amd", .5);

    m_Band = CurveOption(text, "bp");
    m_Low = CurveOption(text, "lp");
    m_High = CurveOption(text, "hp");
    m_Sharpness = text.Option("q", .8f);
    m_Softness = text.Option("vk", .5f);
    for (const std::vector<double>& peak : ListOption(text, "eq", 2, 3)) {
        m_Resonances.push_back({peak[0], FromDecibels(peak[1]) - 1, peak.size() > 2 ? peak[2] : 2});
    }
    text.Finish();
    if (m_Start < 0 || m_Start > 60 || m_Length > 60 || m_Attack + m_Fall > 60 || m_Release > 60 ||
        m_Envelope.LastTime() > 60)
        throw TextError(line, "a sound begins and ends within 60 seconds");
    if (m_Attack <= 0 || m_Fall <= 0 || m_Release <= 0 || m_Sharpness <= 0)
        throw TextError(line, "a, d, r and q must be above 0");
}

Samples Layer::Render(const Note& note, uint32_t seed) const {
    Random random(seed);
    const bool held = m_Sustain > 0;
    double length = m_Length > 0 ? m_Length : held ? std::max(note.length, m_Attack) : m_Attack + m_Fall;
    if (m_Envelope.LastTime() > 0) length = m_Envelope.LastTime();
    if (m_Damped >= 0 && note.length > 0) length = std::min(length, note.length + m_Damped);
    const double whole = held ? length + m_Release : length;

    Samples samples(size_t(whole * kSampleRate) + 1);
    const Pitch pitch(m_Pitch.Fit(length, note.pitch, note.shift), note, m_Vibrato, random);
    m_Source->Fill(samples, {note, pitch, length, held, random});
    FilterAll(samples, note, length);
    Normalize(samples);
    Shape(samples, length, whole);
    if (m_Tremolo.IsGiven()) Swell(samples, length);
    Normalize(samples);
    if (m_Drive > 0) {
        const double top = HyperbolicTangent(m_Drive);
        for (float& x : samples) x = float(HyperbolicTangent(x * m_Drive) / top);
    }
    Scale(samples, m_Gain);
    return samples;
}

void Layer::FilterAll(Samples& samples, const Note& note, double length) const {
    const auto fit = [&](const Curve& curve) { return curve.Fit(length, note.pitch, note.shift); };
    if (m_Band.IsGiven()) Run(samples, fit(m_Band), 1, m_Sharpness, Pass::Band);
    if (m_Low.IsGiven()) Run(samples, fit(m_Low), Power(note.strength, m_Softness), .75, Pass::Low);
    if (m_High.IsGiven()) Run(samples, fit(m_High), 1, .75, Pass::High);
    for (const Resonance& resonance : m_Resonances) {
        Filter filter(resonance.frequency, resonance.sharpness);
        for (float& x : samples) {
            filter.Run(x);
            x = float(x + resonance.gain * filter.Band());
        }
    }
}

void Layer::Shape(Samples& samples, double held, double length) const {
    const Track envelope = (m_Envelope.IsGiven() ? m_Envelope : Curve(1)).FitStraight(held);
    const double decay = FromDecibels(-60 / (m_Fall * kSampleRate));
    const double end = std::min(.008, length * .25);  // nothing ends with a click
    double fallen = 1;
    for (size_t i = 0; i < samples.size(); i++) {
        const double time = double(i) / kSampleRate;
        double height = 1;
        if (m_Envelope.IsGiven()) {
            height = envelope.At(time);
            height *= height;
        } else if (time < m_Attack) {
            height = time / m_Attack;
            if (!m_Source->RingsDown()) height *= height * (3 - 2 * height);
        } else if (!m_Source->RingsDown()) {
            height = m_Sustain + (1 - m_Sustain) * fallen;
            fallen *= decay;
            if (time > held) {
                const double left = std::max(0.0, 1 - (time - held) / m_Release);
                height *= left * left;
            }
        }
        height *= std::clamp((length - time) / end, 0.0, 1.0);
        samples[i] = float(samples[i] * height);
    }
}

void Layer::Swell(Samples& samples, double held) const {
    const Track rate = m_Tremolo.Fit(held);
    const Track depth = m_TremoloDepth.Fit(held);
    double phase = 0;
    for (size_t i = 0; i < samples.size(); i++) {
        const double time = double(i) / kSampleRate;
        phase += rate.At(time) / kSampleRate;
        samples[i] = float(samples[i] * (1 - depth.At(time) * (.5 + .5 * CosineOfTurns(phase))));
    }
}

}  // namespace art
