#include "engine/sound/AudioClip.h"

#include <algorithm>

namespace game {

const ClassOf<AudioClip, Asset> AudioClip::s_Class{
    "AudioClip",
    Property("Length", &AudioClip::GetLength),
    Property("SampleCount", &AudioClip::GetSampleCount),
    Property("Channels", &AudioClip::GetChannels),
    Property("Rate", &AudioClip::GetRate),
};

Shared<AudioClip> AudioClip::Make(std::string name, std::shared_ptr<SampleData> data) {
    Shared<AudioClip> clip = new AudioClip;
    clip->m_Class = &s_Class;
    clip->m_Name = std::move(name);
    clip->m_Data = std::move(data);
    return clip;
}

Shared<AudioClip> AudioClip::FromSamples(std::string name, std::span<const float> samples, int channels,
                                         int rate) {
    return Make(std::move(name), std::make_shared<SampleData>(samples, channels, rate));
}

Shared<AudioClip> AudioClip::FromFile(std::string name, std::string bytes) {
    return Make(std::move(name), std::make_shared<SampleData>(std::move(bytes)));
}

void AudioClip::Decode(const std::string& bytes) { m_Data = std::make_shared<SampleData>(bytes); }

std::vector<float> AudioClip::GetSamples() const {
    const size_t length = m_Data->GetLength();
    const int16_t* samples = m_Data->Get(length);
    std::vector<float> all(length * static_cast<size_t>(m_Data->GetChannels()));
    std::transform(samples, samples + all.size(), all.begin(), SampleData::ToFloat);
    return all;
}

float AudioClip::GetLength() const {
    return static_cast<float>(static_cast<double>(m_Data->GetLength()) / m_Data->GetRate());
}

}  // namespace game
