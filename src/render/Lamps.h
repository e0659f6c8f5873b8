#pragma once

#include <vector>

#include "engine/picture/Light.h"
#include "render/Triangles.h"

namespace game {

// The pools of light that lamps throw on the ground, and the halos around them.
class Lamps {
public:
    Lamps();
    void Draw(const std::vector<Light*>& lights, const Frame& frame);

private:
    void AddDisc(Vec3 centre, Vec3 right, Vec3 up, Color color, float strength);

    Triangles m_Triangles;
};

}  // namespace game
