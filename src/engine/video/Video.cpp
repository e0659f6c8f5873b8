#include "engine/video/Video.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libswresample/swresample.h>
}

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "engine/video/MediaReader.h"

namespace game {
namespace {

constexpr int kChannels = 2;

class VideoSound final : public SampleSource {
public:
    explicit VideoSound(const std::shared_ptr<const std::string>& file)
        : m_Reader(file, MediaReader::Stream::Sound), m_Frame(av_frame_alloc()) {}
    ~VideoSound() override {
        swr_free(&m_Converter);
        av_frame_free(&m_Frame);
    }

    int GetRate() const { return m_Reader.GetCodec().sample_rate; }
    size_t GetLength() const { return static_cast<size_t>(std::llround(m_Reader.GetLength() * GetRate())); }

    size_t Read(float* out, size_t count) override {
        while (m_Taken == m_Samples.size())
            if (!Decode()) return 0;
        const size_t size = std::min(count * kChannels, m_Samples.size() - m_Taken);
        std::copy_n(m_Samples.data() + m_Taken, size, out);
        m_Taken += size;
        return size / kChannels;
    }

private:
    bool Decode() {
        if (!m_Reader.Next(*m_Frame)) return false;
        size_t silence = 0;
        if (!m_Converter) {  // the first frame may begin later than the pictures
            silence = static_cast<size_t>(std::clamp(m_Reader.GetTime(*m_Frame), 0.0, 60.0) * GetRate());
            AVChannelLayout stereo;
            av_channel_layout_default(&stereo, kChannels);
            swr_alloc_set_opts2(&m_Converter, &stereo, AV_SAMPLE_FMT_FLT, GetRate(), &m_Frame->ch_layout,
                                static_cast<AVSampleFormat>(m_Frame->format), m_Frame->sample_rate, 0,
                                nullptr);
            if (swr_init(m_Converter) < 0) return false;
        }
        const int most = std::max(swr_get_out_samples(m_Converter, m_Frame->nb_samples), 0);
        m_Samples.assign((silence + static_cast<size_t>(most)) * kChannels, 0);
        auto* out = reinterpret_cast<uint8_t*>(m_Samples.data() + silence * kChannels);
        const int got = swr_convert(m_Converter, &out, most,
                                    const_cast<const uint8_t**>(m_Frame->extended_data), m_Frame->nb_samples);
        m_Samples.resize((silence + static_cast<size_t>(std::max(got, 0))) * kChannels);
        m_Taken = 0;
        return true;
    }

    MediaReader m_Reader;
    AVFrame* m_Frame;
    SwrContext* m_Converter = nullptr;
    std::vector<float> m_Samples;  // of the present frame
    size_t m_Taken = 0;
};

}  // namespace

const ClassOf<Video, Asset> Video::s_Class{"Video", Property("Length", &Video::GetLength)};

Shared<Video> Video::FromFile(std::string name, std::string bytes) {
    Shared<Video> video = new Video;
    video->m_Class = &s_Class;
    video->m_Name = std::move(name);
    video->Open(std::move(bytes));
    return video;
}

void Video::Open(std::string bytes) {
    m_Bytes = std::make_shared<const std::string>(std::move(bytes));
    m_Length = static_cast<float>(MediaReader(m_Bytes, MediaReader::Stream::Pictures).GetLength());
    if (!(m_Length > 0)) throw std::runtime_error("the video does not tell how long it is");
    std::unique_ptr<VideoSound> sound;
    try {
        sound = std::make_unique<VideoSound>(m_Bytes);
    } catch (const std::runtime_error&) {
        return;  // a silent one
    }
    const int rate = sound->GetRate();
    const size_t length = sound->GetLength();
    m_Sound =
        AudioClip::Make(m_Name, std::make_shared<SampleData>(std::move(sound), kChannels, rate, length));
}

}  // namespace game
