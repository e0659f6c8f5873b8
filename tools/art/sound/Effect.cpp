#include "art/sound/Effect.h"

#include "art/sound/Filter.h"
#include "art/sound/Instrument.h"
#include "art/sound/Layer.h"
#include "art/sound/Loudness.h"
#include "art/sound/Room.h"

namespace art {
namespace {

Samples InRoom(const Samples& dry, double share, double seconds) {
    Stereo sent(dry.size());
    for (size_t i = 0; i < dry.size(); i++) sent.left[i] = sent.right[i] = float(dry[i] * share);
    Stereo room(dry.size());
    AddRoom(sent, room, seconds, .35);
    Samples both = dry;
    for (size_t i = 0; i < dry.size(); i++) both[i] += .7f * (room.left[i] + room.right[i]);
    return both;
}

// Brings it to its loudness without letting a peak through.
Samples Master(const Samples& samples, double loudness) {
    double gain = FromDecibels(loudness - EffectLoudness(samples));
    Stereo sound;
    for (int attempt = 0; attempt < 4; attempt++) {
        sound.left = samples;
        SoftClip(sound.left, gain, .6);
        sound.right = sound.left;
        Limit(sound, FromDecibels(-3.2));
        const double missing = loudness - EffectLoudness(sound.left);
        if (std::abs(missing) < .15) break;
        gain *= FromDecibels(std::min(3.0, missing));
    }
    return sound.left;
}

// Cuts the silence at the end, and lets it begin and end at rest.
void Trim(Samples& samples) {
    constexpr size_t kSilence = 64;
    size_t end = samples.size();
    while (end > 2400 && std::abs(samples[end - 1]) < 4e-4) end--;
    samples.resize(std::min(end + 96, samples.size()));
    const size_t fade = std::min<size_t>(samples.size() / 5, 960);
    for (size_t i = 0; i < fade; i++) {
        const float rise = float(i) / float(fade);
        samples[samples.size() - 1 - i] *= rise * rise * (3 - 2 * rise);
    }
    for (size_t i = 0; i < 24; i++) samples[i] *= float(i) / 24;
    samples.insert(samples.begin(), kSilence, 0);
}

}  // namespace

Samples RenderEffect(const std::vector<Line>& lines, int variant) {
    Statement head(lines[0]);
    const std::string name = head.Word(1, "a name");
    const double loudness = head.Option("lufs", -18.f);
    const double vary = head.Option("vary", .04f);
    const double room = head.Option("rev", 0.f);
    const double roomTime = head.Option("t60", .8f);
    head.Finish();
    if (lines.size() < 2) throw TextError(lines[0], "a sound needs a line that sounds");
    if (roomTime <= 0 || roomTime > 10) throw TextError(lines[0], "t60 must be above 0, and 10 at most");
    std::vector<Layer> layers;
    for (size_t i = 1; i < lines.size(); i++) layers.emplace_back(lines[i]);

    Note note;
    note.seed = Random::SeedOf(name) + uint32_t(variant) * 977;
    note.shift = 1 + vary * (variant - 1);
    Samples samples = RenderLayers(layers, note);
    const double tail = room > 0 ? roomTime * .8 : 0;
    samples.resize(samples.size() + size_t(tail * kSampleRate) + 480);
    if (room > 0) samples = InRoom(samples, room, roomTime);
    HighPass(samples, 35);
    samples = Master(samples, loudness);
    Trim(samples);
    return samples;
}

}  // namespace art
