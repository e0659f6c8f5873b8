#pragma once

#include "engine/Texture.h"
#include "engine/video/MediaReader.h"

struct SwsContext;

namespace game {

// Brings a video's pictures onto a texture.
class VideoPictures {
public:
    explicit VideoPictures(const std::shared_ptr<const std::string>& file);  // throws when it has none
    ~VideoPictures();

    void Show(double seconds, Texture& texture);  // the one that is due; going back takes a little longer

private:
    void Draw(Texture& texture);

    MediaReader m_Reader;
    std::vector<uint8_t> m_Rows;  // of the picture, each with some room behind it
    AVFrame* m_Shown;
    AVFrame* m_Next;
    bool m_HasNext = false;
    double m_Time = -1;  // of the one that is shown
    SwsContext* m_Converter = nullptr;
};

}  // namespace game
