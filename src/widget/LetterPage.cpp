#include "widget/LetterPage.h"

#include <algorithm>

namespace game {
namespace {

constexpr int kSize = 2048, kGap = 1;

}  // namespace

LetterPage::LetterPage() : m_Texture(new Texture), m_X(kGap), m_Y(kGap) {
    m_Texture->m_Width = m_Texture->m_Height = kSize;
    m_Texture->m_Channels = 1;
    m_Texture->m_Pixels.resize(kSize * kSize);
    m_Texture->m_Bands.resize(kSize / Texture::kBand);
}

void LetterPage::BeginFrame() {
    if (!m_Full) return;
    m_Full = false;
    m_X = m_Y = kGap;
    m_RowHeight = 0;
    ++m_Number;
    std::fill(m_Texture->m_Pixels.begin(), m_Texture->m_Pixels.end(), uint8_t{0});
    std::fill(m_Texture->m_Bands.begin(), m_Texture->m_Bands.end(), ++m_Texture->m_Version);
}

bool LetterPage::Place(Glyph& glyph) {
    if (glyph.m_Page == m_Number) return true;
    if (!glyph.m_IsShaped) glyph.m_File->Shape(glyph);
    const Vec2 size = glyph.m_Box.Size();
    const int width = static_cast<int>(size.x), height = static_cast<int>(size.y);
    if (!glyph.m_Box.IsEmpty()) {
        if (!MakeRoom(width, height)) {
            m_Full = true;
            return false;
        }
        Draw(glyph, width, height);
    }
    glyph.m_Page = m_Number;
    return true;
}

bool LetterPage::MakeRoom(int width, int height) {
    if (m_X + width + kGap > kSize) {
        m_X = kGap;
        m_Y += m_RowHeight + kGap;
        m_RowHeight = 0;
    }
    m_RowHeight = std::max(m_RowHeight, height);
    return m_Y + height + kGap <= kSize;
}

void LetterPage::Draw(Glyph& glyph, int width, int height) {
    for (int row = 0; row < height; ++row)
        std::copy_n(&glyph.m_Distances[static_cast<size_t>(row * width)], width,
                    &m_Texture->m_Pixels[static_cast<size_t>((m_Y + row) * kSize + m_X)]);
    constexpr float kTexel = 1.0f / kSize;
    const float left = static_cast<float>(m_X) * kTexel, top = static_cast<float>(m_Y) * kTexel;
    glyph.m_Uv = {{left, top + static_cast<float>(height) * kTexel},
                  {left + static_cast<float>(width) * kTexel, top}};
    m_X += width + kGap;

    ++m_Texture->m_Version;
    for (int band = m_Y / Texture::kBand; band <= (m_Y + height - 1) / Texture::kBand; ++band)
        m_Texture->m_Bands[static_cast<size_t>(band)] = m_Texture->m_Version;
}

}  // namespace game
