#pragma once

#include "art/figure/Modeller.h"

namespace art {

// Gives the points of one part all that the figure's fields know about them: normal, colour, baked light and
// the bones they follow.
class Finish {
public:
    // Colours run from the lowest to the highest point of the shell.
    Finish(const Figure& figure, const Part& part, const Shell& shell);

    Vertex At(vec3 point) const;

private:
    float Occlusion(vec3 point, vec3 normal) const;
    float Edge(vec3 point, vec3 normal) const;
    void Weigh(Vertex& vertex) const;

    const Figure& m_Figure;
    const Part& m_Part;
    float m_Bottom = 1e9f;
    float m_Top = -1e9f;
};

}  // namespace art
