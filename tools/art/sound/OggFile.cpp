#include "art/sound/OggFile.h"

#include <vorbis/vorbisenc.h>

#include <stdexcept>

namespace art {
namespace {

class Encoder {
public:
    Encoder(const std::string& name, int channels, float quality) {
        vorbis_info_init(&m_Info);
        if (vorbis_encode_init_vbr(&m_Info, channels, long(kSampleRate), quality)) {
            vorbis_info_clear(&m_Info);
            throw std::runtime_error("cannot encode " + name);
        }
        vorbis_comment_init(&m_Comment);
        vorbis_analysis_init(&m_Analysis, &m_Info);
        vorbis_block_init(&m_Analysis, &m_Block);
        ogg_stream_init(&m_Stream, int(Random::SeedOf(name) & 0x7fffffff));
        PutHeader();
    }
    Encoder(const Encoder&) = delete;
    ~Encoder() {
        ogg_stream_clear(&m_Stream);
        vorbis_block_clear(&m_Block);
        vorbis_dsp_clear(&m_Analysis);
        vorbis_comment_clear(&m_Comment);
        vorbis_info_clear(&m_Info);
    }

    std::string Encode(const std::vector<const Samples*>& channels) {
        const size_t length = channels[0]->size();
        for (size_t at = 0; at < length;) {
            const size_t count = std::min<size_t>(1024, length - at);
            float** buffer = vorbis_analysis_buffer(&m_Analysis, int(count));
            for (size_t i = 0; i < channels.size(); i++)
                std::copy_n(channels[i]->begin() + ptrdiff_t(at), count, buffer[i]);
            at += count;
            PutBlocks(count);
        }
        PutBlocks(0);  // says that this was the end
        return std::move(m_Bytes);
    }

private:
    void PutHeader() {
        ogg_packet first, comment, books;
        vorbis_analysis_headerout(&m_Analysis, &m_Comment, &first, &comment, &books);
        for (ogg_packet* packet : {&first, &comment, &books}) ogg_stream_packetin(&m_Stream, packet);
        ogg_page page;
        while (ogg_stream_flush(&m_Stream, &page)) Put(page);
    }

    void PutBlocks(size_t samples) {
        vorbis_analysis_wrote(&m_Analysis, int(samples));
        while (vorbis_analysis_blockout(&m_Analysis, &m_Block) == 1) {
            vorbis_analysis(&m_Block, nullptr);
            vorbis_bitrate_addblock(&m_Block);
            ogg_packet packet;
            while (vorbis_bitrate_flushpacket(&m_Analysis, &packet)) {
                ogg_stream_packetin(&m_Stream, &packet);
                ogg_page page;
                while (ogg_stream_pageout(&m_Stream, &page)) Put(page);
            }
        }
    }

    void Put(const ogg_page& page) {
        m_Bytes.append(reinterpret_cast<const char*>(page.header), size_t(page.header_len));
        m_Bytes.append(reinterpret_cast<const char*>(page.body), size_t(page.body_len));
    }

    vorbis_info m_Info;
    vorbis_comment m_Comment;
    vorbis_dsp_state m_Analysis;
    vorbis_block m_Block;
    ogg_stream_state m_Stream;
    std::string m_Bytes;
};

}  // namespace

std::string PackOgg(const std::string& name, const Samples& mono, float quality) {
    return Encoder(name, 1, quality).Encode({&mono});
}

std::string PackOgg(const std::string& name, const Stereo& sound, float quality) {
    return Encoder(name, 2, quality).Encode({&sound.left, &sound.right});
}

}  // namespace art
