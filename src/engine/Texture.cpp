#include "engine/Texture.h"

#include <png.h>

#include <stdexcept>

namespace game {

const ClassOf<Texture, Asset> Texture::s_Class{
    "Texture",
    Field("Width", &Texture::m_Width),
    Field("Height", &Texture::m_Height),
    Field("Wrap", &Texture::m_Wrap),
    Field("Filter", &Texture::m_Filter),
    Field("MipBias", &Texture::m_MipBias),
    Field("MipLevel", &Texture::m_MipLevel),
};

std::span<const EnumName> NamesOf(Texture::Wrap) {
    static constexpr EnumName names[] = {{"Repeat", 0}, {"Clamp", 1}};
    return names;
}

std::span<const EnumName> NamesOf(Texture::Filter) {
    static constexpr EnumName names[] = {{"Smooth", 0}, {"Sharp", 1}};
    return names;
}

static std::vector<uint8_t> ReadPixels(const std::string& file, int& width, int& height) {
    constexpr png_uint_32 kLargest = 8192;
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    if (!png_image_begin_read_from_memory(&image, file.data(), file.size()))
        throw std::runtime_error(image.message);
    image.format = PNG_FORMAT_RGBA;
    if (image.width > kLargest || image.height > kLargest) {
        png_image_free(&image);
        throw std::runtime_error("the picture is larger than 8192 pixels");
    }
    std::vector<uint8_t> pixels(PNG_IMAGE_SIZE(image));
    if (!png_image_finish_read(&image, nullptr, pixels.data(), 0, nullptr))
        throw std::runtime_error(image.message);
    for (size_t i = 0; i < pixels.size(); i += 4)
        for (size_t c = i; c < i + 3; ++c)
            pixels[c] = static_cast<uint8_t>((pixels[c] * pixels[i + 3] + 127) / 255);
    width = static_cast<int>(image.width);
    height = static_cast<int>(image.height);
    return pixels;
}

void Texture::Decode(const std::string& bytes) {
    m_Pixels = ReadPixels(bytes, m_Width, m_Height);
    m_File = bytes;
    ++m_Version;
}

void Texture::TakePixels() const {
    int width = 0, height = 0;
    if (m_Pixels.empty() && !m_File.empty()) m_Pixels = ReadPixels(m_File, width, height);
}

void Texture::DropPixels() const {
    if (!m_File.empty()) m_Pixels = {};
}

}  // namespace game
