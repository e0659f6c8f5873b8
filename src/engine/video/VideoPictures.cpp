#include "engine/video/VideoPictures.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libswscale/swscale.h>
}

#include <algorithm>

namespace game {

VideoPictures::VideoPictures(const std::shared_ptr<const std::string>& file)
    : m_Reader(file, MediaReader::Stream::Pictures), m_Shown(av_frame_alloc()), m_Next(av_frame_alloc()) {
    m_HasNext = m_Reader.Next(*m_Next);
}

VideoPictures::~VideoPictures() {
    sws_freeContext(m_Converter);
    av_frame_free(&m_Next);
    av_frame_free(&m_Shown);
}

void VideoPictures::Show(double seconds, Texture& texture) {
    constexpr double kFar = 2;  // further ahead a jump is quicker than decoding all between
    if (seconds < m_Time || seconds > m_Time + kFar) {
        m_Reader.Seek(seconds);
        m_HasNext = m_Reader.Next(*m_Next);
        m_Time = -1;
    }
    bool isNew = false;
    while (m_HasNext && (m_Time < 0 || m_Reader.GetTime(*m_Next) <= seconds)) {
        m_Time = std::clamp(m_Reader.GetTime(*m_Next), 0.0, seconds);
        std::swap(m_Shown, m_Next);
        m_HasNext = m_Reader.Next(*m_Next);
        isNew = true;
    }
    if (isNew) Draw(texture);
}

void VideoPictures::Draw(Texture& texture) {
    constexpr int kLargest = 4096;
    const int width = m_Shown->width, height = m_Shown->height;
    if (width < 1 || height < 1 || width > kLargest || height > kLargest) return;
    m_Converter =
        sws_getCachedContext(m_Converter, width, height, static_cast<AVPixelFormat>(m_Shown->format), width,
                             height, AV_PIX_FMT_RGBA, SWS_BILINEAR, nullptr, nullptr, nullptr);
    if (!m_Converter) return;
    texture.m_Width = width;
    texture.m_Height = height;
    constexpr int kRun = 16;  // pixels that the library writes at once, also where a row ends earlier
    const int stride = (width + kRun - 1) / kRun * kRun * 4;
    const size_t row = static_cast<size_t>(width) * 4;
    m_Rows.resize(static_cast<size_t>(stride) * static_cast<size_t>(height));
    uint8_t* rows[] = {m_Rows.data()};
    sws_scale(m_Converter, m_Shown->data, m_Shown->linesize, 0, height, rows, &stride);
    texture.m_Pixels.resize(row * static_cast<size_t>(height));
    for (size_t y = 0; y < static_cast<size_t>(height); ++y)
        std::copy_n(&m_Rows[y * static_cast<size_t>(stride)], row, &texture.m_Pixels[y * row]);
    ++texture.m_Version;
}

}  // namespace game
