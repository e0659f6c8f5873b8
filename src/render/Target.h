#pragma once

namespace game {

// A picture on the graphics card that is drawn into, and read by later steps. Depth is optional.
class Target {
public:
    enum class Kind { Color, ColorAndDepth, Depth };

    Target() = default;
    Target(const Target&) = delete;
    Target& operator=(const Target&) = delete;
    ~Target();

    void Begin(int width, int height,
               Kind kind);  // makes it anew when the size has changed, and draws into it
    void Bind() const;
    unsigned GetTexture() const { return m_Texture; }
    unsigned GetFrame() const { return m_Frame; }
    int GetWidth() const { return m_Width; }
    int GetHeight() const { return m_Height; }

private:
    void Free();

    unsigned m_Frame = 0, m_Texture = 0, m_Depth = 0;
    int m_Width = 0, m_Height = 0;
};

}  // namespace game
