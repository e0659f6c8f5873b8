#include "art/interface/Picture.h"

#include <png.h>

#include <algorithm>
#include <stdexcept>

namespace art {

void Picture::Put(const Picture& other, int left, int top) {
    for (int y = -1; y <= other.Height(); y++)
        for (int x = -1; x <= other.Width(); x++)
            At(left + x, top + y) =
                other.At(std::clamp(x, 0, other.Width() - 1), std::clamp(y, 0, other.Height() - 1));
}

std::string Picture::Png() const {
    std::vector<glm::u8vec4> texels;
    texels.reserve(m_Pixels.size());
    for (const vec4& pixel : m_Pixels) {
        const vec3 colour = pixel.a > 0 ? vec3(pixel) / pixel.a : vec3(0);
        texels.push_back(glm::u8vec4(glm::clamp(vec4(colour, pixel.a), 0.f, 1.f) * 255.f + .5f));
    }
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = png_uint_32(m_Width);
    image.height = png_uint_32(m_Height);
    image.format = PNG_FORMAT_RGBA;
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
    std::string bytes(size, '\0');
    if (!png_image_write_to_memory(&image, bytes.data(), &size, 0, texels.data(), 0, nullptr))
        throw std::runtime_error(image.message);
    bytes.resize(size);
    return bytes;
}

}  // namespace art
