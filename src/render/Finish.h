#pragma once

#include "engine/picture/ScreenFilter.h"
#include "render/Program.h"
#include "render/Target.h"
#include "render/TextureCache.h"

namespace game {

// The last steps of a picture: what glows blooms, colours and corners are graded, and a ScreenFilter has its
// way.
class Finish {
public:
    explicit Finish(const CameraTargets& targets);
    // From a drawn picture, whose alpha tells what glows, into one of another size. `isTexture`: its first
    // row is the top one then. `isRehearsal`: the filter blurs, as it will behind the first pause.
    void Draw(const Target& from, const ScreenFilter* filter, const Target& to, bool isTexture,
              bool isRehearsal = false);

private:
    void Blur(Target& target, Target& spare, float apart);
    void Fill(unsigned program, unsigned texture);
    unsigned GetProgram(bool isFiltered, bool isExact);

    bool m_IsSoftware = IsSoftware();
    unsigned m_Array = 0, m_Shrink, m_Soften;
    unsigned m_Programs[2][2]{};  // by whether there is a filter, and both pictures are of one size
    Target m_Glow, m_Spare, m_Soft, m_SoftSpare;
    TextureCache m_Textures;
};

}  // namespace game
