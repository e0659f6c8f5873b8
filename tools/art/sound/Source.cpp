#include "art/sound/Source.h"

#include "art/sound/Functions.h"

namespace art {

Pitch::Pitch(Track curve, const Note& note, Vibrato vibrato, Random& random)
    : m_Curve(std::move(curve)), m_Slide(LogarithmOfTwo(note.slideFrom)), m_Vibrato(vibrato) {
    m_Phase = random.Share();
    m_Vibrato.rate *= 1 + .06 * random.Swing();
}

double Pitch::At(double time) const {
    constexpr double kSlideTime = .09;
    double octaves = 0;
    if (m_Slide != 0 && time < kSlideTime) {
        octaves += m_Slide * (1 + CosineOfTurns(time / kSlideTime / 2)) / 2;
    }
    if (m_Vibrato.rate > 0) {
        const double delay = m_Vibrato.delay;
        const double grown = delay > 0 ? std::clamp((time - delay) / (delay + .15), 0.0, 1.0) : 1;
        octaves += m_Vibrato.cents / 1200 * grown * SineOfTurns(m_Phase + m_Vibrato.rate * time);
    }
    return octaves == 0 ? m_Curve.At(time) : m_Curve.At(time) * PowerOfTwo(octaves);
}

std::unique_ptr<const Source> ReadSource(Statement& statement) {
    const std::string& kind = statement.Word(0, "");
    if (kind == "osc") return ReadTone(statement);
    if (kind == "noise") return ReadNoise(statement);
    if (kind == "grain") return ReadGrains(statement);
    if (kind == "pluck") return ReadString(statement);
    if (kind == "modal") return ReadBody(statement);
    if (kind == "voice") return ReadVoice(statement);
    throw TextError(statement.Source(), "unknown source " + kind);
}

}  // namespace art
