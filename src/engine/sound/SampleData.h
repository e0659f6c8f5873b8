#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <mutex>
#include <span>
#include <string>

namespace game {

// Gives a sound's samples in their order.
class SampleSource {
public:
    virtual ~SampleSource() = default;

    // Writes up to `count` for each channel, interleaved; gives how many there were, 0 at the end.
    virtual size_t Read(float* out, size_t count) = 0;
};

// The samples of a sound, decoded as far as somebody has asked for them: a long piece starts at once and its
// file stays small in memory until then. Views read it from their own threads.
class SampleData {
public:
    SampleData();                           // empty
    explicit SampleData(std::string file);  // throws when it is no sound
    SampleData(std::span<const float> samples, int channels, int rate);
    SampleData(std::unique_ptr<SampleSource> source, int channels, int rate, size_t length);
    ~SampleData();

    void Write(size_t at, std::span<const float> samples);  // of a sound that is still being recorded

    int GetChannels() const { return m_Channels; }  // 1 or 2
    int GetRate() const { return m_Rate; }          // a second
    size_t GetLength() const { return m_Length; }   // for each channel

    // Interleaved, and valid up to `end` at least. What a damaged file does not give is silent. They take 16
    // bits each, since a piece of music has millions.
    const int16_t* Get(size_t end) const;
    static float ToFloat(int16_t sample) { return static_cast<float>(sample) * (1.0f / 32767); }  // -1 to 1

private:
    void CheckFormat() const;

    int m_Channels = 1;
    int m_Rate = 48000;
    size_t m_Length = 0;
    std::unique_ptr<int16_t[]> m_Samples;
    mutable std::atomic<size_t> m_Decoded = 0;
    mutable std::mutex m_Mutex;  // while decoding
    mutable std::unique_ptr<SampleSource> m_Source;
};

}  // namespace game
