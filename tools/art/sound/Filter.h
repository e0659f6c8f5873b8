#pragma once

#include "art/sound/Functions.h"
#include "art/sound/Samples.h"

namespace art {

// A filter whose frequency may move while it runs; gives the low, middle and high part at once.
class Filter {
public:
    Filter() = default;
    Filter(double frequency, double sharpness) { Set(frequency, sharpness); }

    void Set(double frequency, double sharpness) {
        const double turns = std::clamp(frequency, 12.0, kSampleRate * .46) / kSampleRate / 2;
        const double g = SineOfTurns(turns) / CosineOfTurns(turns);
        m_Damping = 1 / sharpness;
        m_A1 = 1 / (1 + g * (g + m_Damping));
        m_A2 = g * m_A1;
        m_A3 = g * m_A2;
    }

    void Run(double x) {
        const double rest = x - m_Second;
        const double band = m_A1 * m_First + m_A2 * rest;
        m_Low = m_Second + m_A2 * m_First + m_A3 * rest;
        m_First = 2 * band - m_First;
        m_Second = 2 * m_Low - m_Second;
        m_Band = m_Damping * band;
        m_High = x - m_Band - m_Low;
    }
    double Low() const { return m_Low; }
    double Band() const { return m_Band; }
    double High() const { return m_High; }

private:
    double m_Damping = 1, m_A1 = 0, m_A2 = 0, m_A3 = 0;
    double m_First = 0, m_Second = 0;
    double m_Low = 0, m_Band = 0, m_High = 0;
};

inline void HighPass(Samples& samples, double frequency) {
    Filter filter(frequency, .707);
    for (float& x : samples) {
        filter.Run(x);
        x = float(filter.High());
    }
}

}  // namespace art
