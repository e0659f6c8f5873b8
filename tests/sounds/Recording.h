#pragma once

#include <sndfile.h>

#include <string>

#include "art/sound/Samples.h"

namespace art {

// What a player of Ogg files would hear. A mono file gives equal sides.
inline Stereo Listen(const std::string& path) {
    SF_INFO info{};
    SNDFILE* file = sf_open(path.c_str(), SFM_READ, &info);
    if (!file) return {};
    std::vector<float> samples(size_t(info.frames * info.channels));
    sf_readf_float(file, samples.data(), info.frames);
    sf_close(file);
    Stereo sound(size_t(info.frames));
    for (size_t i = 0; i < sound.Length(); i++) {
        sound.left[i] = samples[i * size_t(info.channels)];
        sound.right[i] = samples[(i + 1) * size_t(info.channels) - 1];
    }
    return sound;
}

}  // namespace art
