#include "engine/video/MediaReader.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
}

#include <algorithm>
#include <cstring>
#include <stdexcept>

namespace game {
namespace {

// Formats that hold everything themselves. Others name further files, which would be opened unasked.
constexpr const char* kFormats = "matroska,webm,mov,mp4,m4a,3gp,3g2,mj2,ogg,avi";

void Check(int result, const char* what) {
    if (result >= 0) return;
    char why[AV_ERROR_MAX_STRING_SIZE] = {};
    av_strerror(result, why, sizeof why);
    throw std::runtime_error(std::string(what) + ": " + why);
}

}  // namespace

MediaReader::MediaReader(std::shared_ptr<const std::string> file, Stream stream) : m_File(std::move(file)) {
    try {
        Open(stream);
    } catch (...) {
        Close();
        throw;
    }
}

MediaReader::~MediaReader() { Close(); }

void MediaReader::Open(Stream stream) {
    constexpr int kBuffer = 1 << 16;
    av_log_set_level(AV_LOG_QUIET);
    m_Access = avio_alloc_context(static_cast<uint8_t*>(av_malloc(kBuffer)), kBuffer, 0, this, &Read, nullptr,
                                  &Jump);
    m_Format = avformat_alloc_context();
    m_Packet = av_packet_alloc();
    m_Format->pb = m_Access;
    AVDictionary* options = nullptr;
    av_dict_set(&options, "format_whitelist", kFormats, 0);
    const int opened = avformat_open_input(&m_Format, nullptr, nullptr, &options);
    av_dict_free(&options);
    Check(opened, "no video file");
    Check(avformat_find_stream_info(m_Format, nullptr), "no video file");

    const AVCodec* codec = nullptr;
    m_Stream = av_find_best_stream(
        m_Format, stream == Stream::Pictures ? AVMEDIA_TYPE_VIDEO : AVMEDIA_TYPE_AUDIO, -1, -1, &codec, 0);
    Check(m_Stream, stream == Stream::Pictures ? "no pictures" : "no sound");
    for (unsigned i = 0; i < m_Format->nb_streams; ++i)
        if (static_cast<int>(i) != m_Stream) m_Format->streams[i]->discard = AVDISCARD_ALL;
    m_Codec = avcodec_alloc_context3(codec);
    Check(avcodec_parameters_to_context(m_Codec, m_Format->streams[m_Stream]->codecpar), "damaged");
    m_Codec->pkt_timebase = m_Format->streams[m_Stream]->time_base;
    m_Codec->thread_count = stream == Stream::Pictures ? 4 : 1;
    Check(avcodec_open2(m_Codec, codec, nullptr), "cannot be decoded");
}

void MediaReader::Close() {
    avcodec_free_context(&m_Codec);
    avformat_close_input(&m_Format);
    av_packet_free(&m_Packet);
    if (m_Access) av_freep(&m_Access->buffer);
    avio_context_free(&m_Access);
}

// Damaged parts are left out.
bool MediaReader::Next(AVFrame& frame) {
    for (;;) {
        const int got = avcodec_receive_frame(m_Codec, &frame);
        if (got == 0) return true;
        if (got == AVERROR_EOF) return false;
        if (av_read_frame(m_Format, m_Packet) < 0) {
            if (avcodec_send_packet(m_Codec, nullptr) < 0) return false;
            continue;
        }
        if (m_Packet->stream_index == m_Stream) avcodec_send_packet(m_Codec, m_Packet);
        av_packet_unref(m_Packet);
    }
}

void MediaReader::Seek(double seconds) {
    const int64_t start = m_Format->start_time == AV_NOPTS_VALUE ? 0 : m_Format->start_time;
    const auto time = static_cast<int64_t>(seconds * AV_TIME_BASE) + start;
    avformat_seek_file(m_Format, -1, INT64_MIN, time, time, 0);
    avcodec_flush_buffers(m_Codec);
}

double MediaReader::GetTime(const AVFrame& frame) const {
    const int64_t start = m_Format->start_time == AV_NOPTS_VALUE ? 0 : m_Format->start_time;
    const int64_t time = frame.best_effort_timestamp == AV_NOPTS_VALUE ? 0 : frame.best_effort_timestamp;
    return static_cast<double>(time) * av_q2d(m_Format->streams[m_Stream]->time_base) -
           static_cast<double>(start) / AV_TIME_BASE;
}

double MediaReader::GetLength() const {
    return m_Format->duration > 0 ? static_cast<double>(m_Format->duration) / AV_TIME_BASE : 0;
}

int MediaReader::Read(void* self, uint8_t* out, int size) {
    MediaReader& reader = *static_cast<MediaReader*>(self);
    const int64_t count = std::min<int64_t>(size, static_cast<int64_t>(reader.m_File->size()) - reader.m_At);
    if (count <= 0) return AVERROR_EOF;
    std::memcpy(out, reader.m_File->data() + reader.m_At, static_cast<size_t>(count));
    reader.m_At += count;
    return static_cast<int>(count);
}

int64_t MediaReader::Jump(void* self, int64_t offset, int from) {
    MediaReader& reader = *static_cast<MediaReader*>(self);
    const auto size = static_cast<int64_t>(reader.m_File->size());
    if (from & AVSEEK_SIZE) return size;
    const int64_t to = offset + (from == SEEK_CUR ? reader.m_At : from == SEEK_END ? size : 0);
    if (to < 0 || to > size) return -1;
    return reader.m_At = to;
}

}  // namespace game
