#include "render/TextureCache.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <bit>

#include "render/Program.h"

namespace game {
namespace {

// Half as wide and high, for far away.
std::vector<uint8_t> Halve(const uint8_t* pixels, int width, int height) {
    const int newWidth = std::max(width / 2, 1), newHeight = std::max(height / 2, 1);
    const size_t right = width > 1 ? 4 : 0, down = height > 1 ? static_cast<size_t>(width) * 4 : 0;
    std::vector<uint8_t> halved(static_cast<size_t>(newWidth) * static_cast<size_t>(newHeight) * 4);
    uint8_t* to = halved.data();
    for (int y = 0; y < newHeight; ++y) {
        const uint8_t* from = pixels + static_cast<size_t>(y) * 2 * down;
        for (int x = 0; x < newWidth; ++x, from += 2 * right, to += 4)
            for (size_t c = 0; c < 4; ++c)
                to[c] = static_cast<uint8_t>(
                    (from[c] + from[c + right] + from[c + down] + from[c + right + down] + 2) / 4);
    }
    return halved;
}

// glGenerateMipmap would draw them, which takes over 100 ms for a floor where there is no graphics card.
void SendSmallerOnes(const Texture& texture) {
    std::vector<uint8_t> halved;
    int width = texture.m_Width, height = texture.m_Height;
    for (GLint level = 1; width > 1 || height > 1; ++level) {
        halved = Halve(level == 1 ? texture.m_Pixels.data() : halved.data(), width, height);
        width = std::max(width / 2, 1), height = std::max(height / 2, 1);
        glTexImage2D(GL_TEXTURE_2D, level, GL_RGBA8, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE,
                     halved.data());
    }
}

}  // namespace

void TextureCache::Bind(int unit, const Texture* texture) {
    glActiveTexture(GL_TEXTURE0 + static_cast<GLenum>(unit));
    if (!texture || texture->m_Width < 1 || texture->m_Height < 1) {
        if (!m_White) {
            glGenTextures(1, &m_White);
            glBindTexture(GL_TEXTURE_2D, m_White);
            constexpr uint8_t kWhite[] = {255, 255, 255, 255};
            glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, 1, 1, 0, GL_RGBA, GL_UNSIGNED_BYTE, kWhite);
            glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
        }
        return glBindTexture(GL_TEXTURE_2D, m_White);
    }
    if (texture->m_Pixels.empty())
        if (const Target* target = m_Targets.Find(*texture))
            return glBindTexture(GL_TEXTURE_2D, target->GetTexture());
    Copy& copy = m_Copies[texture->GetHandle().m_Id];
    if (!(copy.m_Owner == texture->GetHandle())) {
        glDeleteTextures(1, &copy.m_Name);
        copy = {0, 0, texture->GetHandle()};
    }
    const bool isNew = copy.m_Name == 0;
    if (isNew) glGenTextures(1, &copy.m_Name);
    glBindTexture(GL_TEXTURE_2D, copy.m_Name);
    if (!isNew && copy.m_Version == texture->m_Version) return;
    texture->TakePixels();
    Send(*texture, copy, isNew);
    texture->DropPixels();
}

void TextureCache::Send(const Texture& texture, Copy& copy, bool isNew) {
    const bool isColor = texture.m_Channels == 4;
    const GLenum format = isColor ? GL_RGBA : GL_RED;
    const bool repeats = m_Use == Use::World && texture.m_Wrap == Texture::Wrap::Repeat;
    const size_t size = static_cast<size_t>(texture.m_Width) * static_cast<size_t>(texture.m_Height);
    const bool isWhole = texture.m_Pixels.size() >= size * static_cast<size_t>(texture.m_Channels);
    const bool hasMips = m_Use == Use::World && isColor && isWhole;
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    if (texture.m_Bands.empty() || isNew) {
        const void* pixels = isWhole ? texture.m_Pixels.data() : nullptr;
        glTexImage2D(GL_TEXTURE_2D, 0, isColor ? GL_RGBA8 : GL_R8, texture.m_Width, texture.m_Height, 0,
                     format, GL_UNSIGNED_BYTE, pixels);
        if (hasMips) SendSmallerOnes(texture);
    } else if (isWhole) {
        const size_t bytes = static_cast<size_t>(texture.m_Width * texture.m_Channels * Texture::kBand);
        for (size_t band = 0; band < texture.m_Bands.size(); ++band)
            if (texture.m_Bands[band] > copy.m_Version)
                glTexSubImage2D(GL_TEXTURE_2D, 0, 0, static_cast<int>(band) * Texture::kBand, texture.m_Width,
                                Texture::kBand, format, GL_UNSIGNED_BYTE, &texture.m_Pixels[band * bytes]);
    }
    const bool isSharp = texture.m_Filter == Texture::Filter::Sharp;
    const GLint side = repeats ? GL_REPEAT : GL_CLAMP_TO_EDGE;
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER,
                    hasMips   ? (IsSoftware() ? GL_LINEAR_MIPMAP_NEAREST : GL_LINEAR_MIPMAP_LINEAR)
                    : isSharp ? GL_NEAREST
                              : GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, isSharp ? GL_NEAREST : GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, side);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, side);
    const int smallest =
        std::bit_width(static_cast<unsigned>(std::max(texture.m_Width, texture.m_Height))) - 1;
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_BASE_LEVEL,
                    hasMips ? std::clamp(texture.m_MipLevel, 0, smallest) : 0);
    copy.m_Version = texture.m_Version;
}

void TextureCache::Sweep() {
    std::erase_if(m_Copies, [](const auto& entry) {
        if (entry.second.m_Owner.IsAlive()) return false;
        glDeleteTextures(1, &entry.second.m_Name);
        return true;
    });
}

}  // namespace game
