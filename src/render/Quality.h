#pragma once

namespace game {

// How much work goes into a picture.
struct Quality {
    float m_Scale = 1;    // lines of the scene for each one that is shown; 2 is smoothest
    int m_Samples = 1;    // that a graphics card takes at edges, for less
    int m_Shadow = 1024;  // texels from the lower to the upper edge of the projector's picture
    bool m_HasShadow = true;
    bool m_OutlinesScenery = true;

    static Quality Of(int level, bool hasCard);  // as Picture::GetQualityLevel() counts, from 0 to 4
};

}  // namespace game
