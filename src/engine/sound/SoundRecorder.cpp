#include "engine/sound/SoundRecorder.h"

#include "base/Files.h"
#include "engine/sound/Sounds.h"

namespace game {

void SoundRecorder::Record(World& world) {
    m_Time += world.GetClock().m_UnscaledFrameTime;
    const size_t begin = m_Stereo.size();
    m_Stereo.resize(static_cast<size_t>(m_Time * VoiceMixer::kRate + 0.5) * 2);
    m_Mixer.Render(world.Get<Sounds>().GetVoices(), std::span(m_Stereo).subspan(begin));
}

void SoundRecorder::Save(const std::filesystem::path& path) const {
    std::string bytes;
    const auto put = [&](uint32_t value, int size) {
        for (int i = 0; i < size; ++i) bytes += static_cast<char>(value >> (8 * i));
    };
    const auto size = static_cast<uint32_t>(m_Stereo.size() * 2);
    bytes += "RIFF";
    put(size + 36, 4);
    bytes += "WAVEfmt ";
    put(16, 4);
    put(1, 2);  // plain samples
    put(2, 2);
    put(VoiceMixer::kRate, 4);
    put(VoiceMixer::kRate * 4, 4);
    put(4, 2);
    put(16, 2);
    bytes += "data";
    put(size, 4);
    for (const float x : m_Stereo) put(static_cast<uint32_t>(static_cast<int>(x * 32767)), 2);
    WriteFile(path, bytes);
}

}  // namespace game
