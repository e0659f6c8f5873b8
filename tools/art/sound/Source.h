#pragma once

#include <memory>

#include "art/sound/Curve.h"
#include "art/sound/Samples.h"

namespace art {

struct Note {
    double pitch = 1;      // in Hz; what "1x" means
    double shift = 1;      // of all frequencies that are written as numbers
    double length = 0;     // seconds until a held sound is let go
    double strength = 1;   // 1 is the middle; softer notes are darker
    double slideFrom = 1;  // ratio to the pitch of the note before, from which it slides in
    uint32_t seed = 1;
};

// The pitch of one sound over time: its curve, the slide in, and vibrato.
class Pitch {
public:
    struct Vibrato {
        double rate = 0, cents = 0, delay = 0;
    };

    Pitch(Track curve, const Note& note, Vibrato vibrato, Random& random);
    double At(double time) const;

private:
    Track m_Curve;
    double m_Slide;  // logarithm of the ratio
    Vibrato m_Vibrato;
    double m_Phase;
};

// What a source is asked for.
struct Request {
    const Note& note;
    const Pitch& pitch;
    double length;  // of the curves, in seconds; the samples may go on after it
    bool held;
    Random& random;
};

// What a layer begins with, before its filters and envelope: a wave, noise, a struck or sung sound.
class Source {
public:
    virtual ~Source() = default;
    virtual void Fill(Samples& out, const Request& request) const = 0;
    virtual bool RingsDown() const { return false; }  // falls by itself, without an envelope
};

// Makes the source named by the statement's first word, with its options.
std::unique_ptr<const Source> ReadSource(Statement& statement);

// One reader for each kind; ReadSource() knows them all.
std::unique_ptr<const Source> ReadTone(Statement& statement);
std::unique_ptr<const Source> ReadNoise(Statement& statement);
std::unique_ptr<const Source> ReadGrains(Statement& statement);
std::unique_ptr<const Source> ReadString(Statement& statement);
std::unique_ptr<const Source> ReadBody(Statement& statement);
std::unique_ptr<const Source> ReadVoice(Statement& statement);

}  // namespace art
