#pragma once

namespace game {

// A picture on the graphics card that is drawn into, and read by later steps. Depth is optional. With several
// samples for each pixel it can be read once Join() has joined them.
class Target {
public:
    enum class Kind { Color, ColorAndDepth, Depth };

    Target() = default;
    Target(const Target&) = delete;
    Target& operator=(const Target&) = delete;
    ~Target();

    // Makes it anew when the size has changed, and draws into it.
    void Begin(int width, int height, Kind kind, int samples = 1);
    void Join() const;
    void Bind() const;
    unsigned GetTexture() const { return m_Texture; }
    unsigned GetFrame() const { return m_Frame; }
    int GetWidth() const { return m_Width; }
    int GetHeight() const { return m_Height; }
    int GetSamples() const { return m_Samples; }

private:
    void Free();

    unsigned m_Frame = 0, m_Texture = 0, m_Depth = 0;
    unsigned m_SampledFrame = 0, m_SampledColor = 0;  // with several samples
    int m_Width = 0, m_Height = 0, m_Samples = 1;
};

}  // namespace game
