#include "engine/sound/SampleData.h"

#include <sndfile.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <stdexcept>
#include <vector>

namespace game {
namespace {

// Not a number gives silence.
int16_t ToSample(float value) {
    const float inside = value > 1 ? 1 : value > -1 ? value : value <= -1 ? -1 : 0;
    return static_cast<int16_t>(std::lrint(inside * 32767));
}

// Reads a file that lies in memory.
class SoundFile final : public SampleSource {
public:
    explicit SoundFile(std::string file) : m_Bytes(std::move(file)) {
        SF_VIRTUAL_IO access{};
        access.get_filelen = [](void* self) { return static_cast<sf_count_t>(Bytes(self).size()); };
        access.seek = [](sf_count_t offset, int from, void* self) {
            sf_count_t& at = static_cast<SoundFile*>(self)->m_At;
            const auto size = static_cast<sf_count_t>(Bytes(self).size());
            at = std::clamp<sf_count_t>(offset + (from == SEEK_CUR   ? at
                                                  : from == SEEK_END ? size
                                                                     : 0),
                                        0, size);
            return at;
        };
        access.read = [](void* out, sf_count_t count, void* self) {
            sf_count_t& at = static_cast<SoundFile*>(self)->m_At;
            count = std::min(count, static_cast<sf_count_t>(Bytes(self).size()) - at);
            std::memcpy(out, Bytes(self).data() + at, static_cast<size_t>(count));
            at += count;
            return count;
        };
        access.write = [](const void*, sf_count_t, void*) -> sf_count_t { return 0; };
        access.tell = [](void* self) { return static_cast<SoundFile*>(self)->m_At; };
        m_File = sf_open_virtual(&access, SFM_READ, &m_Info, this);
        if (!m_File) throw std::runtime_error(sf_strerror(nullptr));
    }
    ~SoundFile() override { sf_close(m_File); }

    const SF_INFO& GetInfo() const { return m_Info; }

    size_t Read(float* out, size_t count) override {
        const sf_count_t got = sf_readf_float(m_File, out, static_cast<sf_count_t>(count));
        return got > 0 ? static_cast<size_t>(got) : 0;
    }

private:
    static const std::string& Bytes(void* self) { return static_cast<SoundFile*>(self)->m_Bytes; }

    std::string m_Bytes;
    sf_count_t m_At = 0;
    SF_INFO m_Info{};
    SNDFILE* m_File = nullptr;
};

}  // namespace

SampleData::SampleData(std::string file) {
    auto sound = std::make_unique<SoundFile>(std::move(file));
    const SF_INFO& info = sound->GetInfo();
    m_Channels = info.channels;
    m_Rate = info.samplerate;
    m_Length = static_cast<size_t>(std::max<sf_count_t>(info.frames, 0));
    CheckFormat();
    m_Samples.reset(new int16_t[m_Length * static_cast<size_t>(m_Channels)]);
    m_Source = std::move(sound);
}

SampleData::SampleData(std::unique_ptr<SampleSource> source, int channels, int rate, size_t length)
    : m_Channels(channels), m_Rate(rate), m_Length(length) {
    CheckFormat();
    m_Samples.reset(new int16_t[m_Length * static_cast<size_t>(m_Channels)]);
    m_Source = std::move(source);
}

SampleData::SampleData(std::span<const float> samples, int channels, int rate)
    : m_Channels(channels), m_Rate(rate) {
    m_Length = channels > 0 ? samples.size() / static_cast<size_t>(channels) : 0;
    CheckFormat();
    m_Samples.reset(new int16_t[samples.size()]);
    std::transform(samples.begin(), samples.end(), m_Samples.get(), ToSample);
    m_Decoded = m_Length;
}

SampleData::SampleData() = default;
SampleData::~SampleData() = default;

void SampleData::Write(size_t at, std::span<const float> samples) {
    const size_t size = m_Length * static_cast<size_t>(m_Channels);
    at = std::min(at * static_cast<size_t>(m_Channels), size);
    std::transform(samples.begin(),
                   samples.begin() + static_cast<ptrdiff_t>(std::min(samples.size(), size - at)),
                   m_Samples.get() + at, ToSample);
}

void SampleData::CheckFormat() const {
    constexpr size_t kLongest = 3600;  // seconds; headers of damaged files promise anything
    if (m_Channels != 1 && m_Channels != 2) throw std::runtime_error("a sound has one or two channels");
    if (m_Rate < 1000 || m_Rate > 200000)
        throw std::runtime_error("a sound has 1,000 to 200,000 samples a second");
    if (m_Length == 0) throw std::runtime_error("the sound is empty");
    if (m_Length / static_cast<size_t>(m_Rate) > kLongest)
        throw std::runtime_error("the sound is longer than an hour");
}

const int16_t* SampleData::Get(size_t end) const {
    end = std::min(end, m_Length);
    if (end <= m_Decoded.load(std::memory_order_acquire)) return m_Samples.get();
    const std::lock_guard lock(m_Mutex);
    const auto channels = static_cast<size_t>(m_Channels);
    size_t decoded = m_Decoded;
    constexpr size_t kBlock = 4096;
    std::vector<float> read(kBlock * channels);
    while (decoded < end) {
        int16_t* out = m_Samples.get() + decoded * channels;
        const size_t count = std::min(kBlock, m_Length - decoded);
        size_t got = m_Source->Read(read.data(), count);
        std::transform(read.data(), read.data() + got * channels, out, ToSample);
        if (got == 0) {  // the file breaks off
            got = m_Length - decoded;
            std::fill_n(out, got * channels, int16_t{0});
        }
        decoded += got;
    }
    if (decoded == m_Length) m_Source.reset();
    m_Decoded.store(decoded, std::memory_order_release);
    return m_Samples.get();
}

}  // namespace game
