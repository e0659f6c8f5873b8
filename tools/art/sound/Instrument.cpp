#include "art/sound/Instrument.h"

#include "art/sound/Functions.h"

namespace art {

Samples RenderLayers(const std::vector<Layer>& layers, const Note& note) {
    Samples sum;
    uint32_t seed = note.seed * 31;
    for (const Layer& layer : layers) {
        const Samples samples = layer.Render(note, seed);
        const size_t start = size_t(layer.Start() * kSampleRate);
        sum.resize(std::max(sum.size(), start + samples.size()));
        for (size_t i = 0; i < samples.size(); i++) sum[start + i] += samples[i];
        seed += 7;
    }
    Scale(sum, note.strength);
    return sum;
}

Instrument ReadInstrument(const std::vector<Line>& lines, const Orchestra& others) {
    Statement head(lines[0]);
    head.Word(1, "a name");
    Instrument instrument;
    if (const std::string like = head.Option("like", std::string()); !like.empty()) {
        const auto other = others.find(like);
        if (other == others.end()) throw TextError(lines[0], "no instrument " + like + " above this one");
        instrument = other->second;
    }
    if (head.Has("g")) instrument.gain = FromDecibels(head.Option("g", 0.f));
    instrument.side = head.Option("pan", float(instrument.side));
    instrument.room = head.Option("rev", float(instrument.room));
    instrument.echo = head.Option("echo", float(instrument.echo));
    instrument.loose = head.Option("human", float(instrument.loose));
    instrument.wide = head.Option("wide", float(instrument.wide)) > 0;
    instrument.ducks = head.Option("duck", float(instrument.ducks)) > 0;
    instrument.leads = head.Option("key", float(instrument.leads)) > 0;
    head.Finish();
    for (size_t i = 1; i < lines.size(); i++) instrument.layers.emplace_back(lines[i]);
    if (instrument.layers.empty()) throw TextError(lines[0], "an instrument needs a line that sounds");
    return instrument;
}

}  // namespace art
