#pragma once

#include <memory>
#include <string>

struct AVCodecContext;
struct AVFormatContext;
struct AVFrame;
struct AVIOContext;
struct AVPacket;

namespace game {

// Decodes the pictures or the sound of a video file that lies in memory, in their order.
class MediaReader {
public:
    enum class Stream { Pictures, Sound };

    // Throws when the file is damaged, or has no such stream.
    MediaReader(std::shared_ptr<const std::string> file, Stream stream);
    ~MediaReader();
    MediaReader(const MediaReader&) = delete;
    MediaReader& operator=(const MediaReader&) = delete;

    bool Next(AVFrame& frame);                   // false at the end
    void Seek(double seconds);                   // to a frame there or somewhat before
    double GetTime(const AVFrame& frame) const;  // in seconds from the file's start
    double GetLength() const;                    // in seconds; 0 = unknown
    const AVCodecContext& GetCodec() const { return *m_Codec; }

private:
    void Open(Stream stream);
    void Close();
    static int Read(void* self, uint8_t* out, int size);
    static int64_t Jump(void* self, int64_t offset, int from);

    std::shared_ptr<const std::string> m_File;
    int64_t m_At = 0;
    AVIOContext* m_Access = nullptr;
    AVFormatContext* m_Format = nullptr;
    AVCodecContext* m_Codec = nullptr;
    AVPacket* m_Packet = nullptr;
    int m_Stream = -1;
};

}  // namespace game
