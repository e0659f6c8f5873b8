#pragma once

#include <string>

#include "art/sound/Samples.h"

namespace art {

// The bytes of an Ogg Vorbis file. The name only makes the stream's number; equal sounds of equal name give
// equal bytes.
std::string PackOgg(const std::string& name, const Samples& mono, float quality);
std::string PackOgg(const std::string& name, const Stereo& sound, float quality);

}  // namespace art
