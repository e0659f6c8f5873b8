#pragma once

#include <cstdint>
#include <vector>

#include "engine/Asset.h"

namespace game {

// A picture: read from a PNG, written by the program, or filled by a camera. Views copy it to the graphics
// card, and again when its version grows.
struct Texture : Asset {
    static const ClassOf<Texture, Asset> s_Class;

    int m_Width = 0, m_Height = 0;
    int m_Channels = 4;  // 4: colours multiplied by their alpha; 1: a grey
    // In rows from the top; none when a camera fills it, or while only its file is kept.
    mutable std::vector<uint8_t> m_Pixels{};
    static constexpr int kBand = 64;  // rows that are sent to the graphics card together
    std::vector<uint32_t> m_Bands{};  // the version in which each changed last; none = all change together
    uint32_t m_Version = 0;           // grows with each change of the pixels

    enum class Wrap : uint8_t { Repeat, Clamp };
    enum class Filter : uint8_t { Smooth, Sharp };
    Wrap m_Wrap = Wrap::Repeat;
    Filter m_Filter = Filter::Smooth;
    float m_MipBias = 0;
    int m_MipLevel = 0;  // the finest one that is wanted

    // For whoever copies it elsewhere: decoded pixels take ten times the memory of their file.
    void TakePixels() const;  // makes m_Pixels whole
    void DropPixels() const;  // does nothing to those that the program has written

private:
    void Decode(const std::string& bytes) override;

    std::string m_File;
};

std::span<const EnumName> NamesOf(Texture::Wrap);
std::span<const EnumName> NamesOf(Texture::Filter);

}  // namespace game
