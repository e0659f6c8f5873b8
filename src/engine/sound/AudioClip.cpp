#include "engine/sound/AudioClip.h"

namespace game {

const ClassOf<AudioClip, Asset> AudioClip::s_Class{
    "AudioClip",
    Property("Length", &AudioClip::GetLength),
    Property("SampleCount", &AudioClip::GetSampleCount),
    Property("Channels", &AudioClip::GetChannels),
    Property("Rate", &AudioClip::GetRate),
};

Shared<AudioClip> AudioClip::FromSamples(std::span<const float> samples, int channels, int rate) {
    Shared<AudioClip> clip = new AudioClip;
    clip->m_Class = &s_Class;
    clip->m_Data = std::make_shared<SampleData>(samples, channels, rate);
    return clip;
}

Shared<AudioClip> AudioClip::FromFile(std::string bytes) {
    Shared<AudioClip> clip = new AudioClip;
    clip->m_Class = &s_Class;
    clip->m_Data = std::make_shared<SampleData>(std::move(bytes));
    return clip;
}

void AudioClip::Read(const std::string& bytes, Assets&) { m_Data = std::make_shared<SampleData>(bytes); }

std::vector<float> AudioClip::GetSamples() const {
    const int16_t* samples = m_Data->Get(m_Data->GetLength());
    std::vector<float> values(m_Data->GetLength() * static_cast<size_t>(m_Data->GetChannels()));
    for (size_t i = 0; i < values.size(); ++i) values[i] = static_cast<float>(samples[i]) / 32767;
    return values;
}

float AudioClip::GetLength() const {
    return static_cast<float>(static_cast<double>(m_Data->GetLength()) / m_Data->GetRate());
}

}  // namespace game
