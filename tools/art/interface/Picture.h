#pragma once

#include <string>
#include <vector>

#include "art/base/Maths.h"

namespace art {

// Colours multiplied by their alpha, in rows from the top.
class Picture {
public:
    Picture(int width, int height)
        : m_Width(width), m_Height(height), m_Pixels(size_t(width) * size_t(height), vec4(0)) {}

    int Width() const { return m_Width; }
    int Height() const { return m_Height; }
    vec4& At(int x, int y) { return m_Pixels[size_t(y) * size_t(m_Width) + size_t(x)]; }
    const vec4& At(int x, int y) const { return m_Pixels[size_t(y) * size_t(m_Width) + size_t(x)]; }

    // With its outermost texels once more around it, so that soft edges find their colour.
    void Put(const Picture& other, int left, int top);
    std::string Png() const;  // the file's bytes

private:
    int m_Width;
    int m_Height;
    std::vector<vec4> m_Pixels;
};

}  // namespace art
