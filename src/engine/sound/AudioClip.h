#pragma once

#include "engine/Asset.h"
#include "engine/sound/SampleData.h"

namespace game {

// A sound: Ogg Vorbis, WAV or FLAC, or made of samples by the program.
class AudioClip final : public Asset {
public:
    static const ClassOf<AudioClip, Asset> s_Class;

    // The samples are interleaved, from -1 to 1; the bytes are those of a file. Throws when it is no sound.
    static Shared<AudioClip> FromSamples(std::string name, std::span<const float> samples, int channels,
                                         int rate);
    static Shared<AudioClip> FromFile(std::string name, std::string bytes);
    static Shared<AudioClip> Make(std::string name, std::shared_ptr<SampleData> data);
    std::vector<float> GetSamples() const;

    float GetLength() const;                                                      // in seconds
    int GetSampleCount() const { return static_cast<int>(m_Data->GetLength()); }  // for each channel
    int GetChannels() const { return m_Data->GetChannels(); }
    int GetRate() const { return m_Data->GetRate(); }

    const std::shared_ptr<const SampleData>& GetData() const { return m_Data; }

private:
    void Decode(const std::string& bytes) override;

    std::shared_ptr<const SampleData> m_Data = std::make_shared<SampleData>();
};

}  // namespace game
