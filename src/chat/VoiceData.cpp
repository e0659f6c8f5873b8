/*
 * Turns float samples into compressed 16-bit bytes and back, exact but for rounding and for
 * samples outside of -1 to 1.
 */
#include "chat/VoiceData.h"

#include "base/Gzip.h"

namespace game::VoiceData {

std::string Pack(std::span<const float> samples) {
    std::string bytes;
    bytes.reserve(samples.size() * 2);
    for (const float sample : samples) {
        // Clamped first, since a louder sample would not fit into 16 bits. 0.5 becomes 16,383,
        // stored as ff 3f.
        const auto whole = static_cast<int16_t>(std::clamp(sample, -1.0f, 1.0f) * 32'767);
        bytes += static_cast<char>(whole & 0xff);
        bytes += static_cast<char>(whole >> 8);
    }
    return Gzip(bytes);
}

std::optional<std::vector<float>> Unpack(std::string_view bytes) {
    // It comes from other players, so no more is taken than a message can hold.
    const std::optional<std::string> plain = Gunzip(bytes, size_t{2} * kRate * kLongestSeconds);
    if (!plain || plain->empty()) return {};
    // An odd last byte is dropped: 5 bytes give 2 samples.
    std::vector<float> samples(plain->size() / 2);
    for (size_t i = 0; i < samples.size(); ++i) {
        // Unsigned, or a low byte from 0x80 up could spread its sign over the high one.
        const auto low = static_cast<uint8_t>((*plain)[i * 2]),
                   high = static_cast<uint8_t>((*plain)[i * 2 + 1]);
        samples[i] = static_cast<float>(static_cast<int16_t>(low | high << 8)) / 32'768;
    }
    return samples;
}

}  // namespace game::VoiceData
