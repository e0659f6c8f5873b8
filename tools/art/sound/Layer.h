#pragma once

#include <memory>
#include <vector>

#include "art/sound/Source.h"

namespace art {

// One line of a sound: a source with its filters, envelope and drive.
//     noise bp=1150>600 q=.8 a=.001 d=.11 drive=2.5 g=-3
// It is brought to full height before drive and gain, so that these mean the same everywhere.
class Layer {
public:
    explicit Layer(const Line& line);

    double Start() const { return m_Start; }  // seconds after the note's beginning
    Samples Render(const Note& note, uint32_t seed) const;

private:
    struct Resonance {
        double frequency, gain, sharpness;
    };

    void FilterAll(Samples& samples, const Note& note, double length) const;
    void Shape(Samples& samples, double held, double length) const;
    void Swell(Samples& samples, double held) const;

    std::shared_ptr<const Source> m_Source;
    double m_Start, m_Drive, m_Gain;

    double m_Attack, m_Fall, m_Sustain, m_Release;
    double m_Length;  // 0: as the envelope says
    double m_Damped;  // seconds of ringing after the note's end; below 0 it rings on
    Curve m_Envelope;

    Curve m_Pitch;
    Pitch::Vibrato m_Vibrato;
    Curve m_Tremolo, m_TremoloDepth;

    Curve m_Band, m_Low, m_High;
    double m_Sharpness;
    double m_Softness;  // how much darker a soft note is
    std::vector<Resonance> m_Resonances;
};

}  // namespace art
