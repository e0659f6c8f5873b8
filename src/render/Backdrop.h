#pragma once

#include "engine/picture/SceneLook.h"
#include "render/Triangles.h"

namespace game {

// The sky, the sun, and three ranges of hills with towers, all far behind the stage.
class Backdrop {
public:
    Backdrop();
    void Draw(const SceneLook& look,
              const Frame& frame);  // after all that may hide it, which saves its pixels

private:
    void Build(const SceneLook& look, float x);
    void AddSky(const SceneLook& look);
    void AddHills(const SceneLook& look, int range, float x);
    void AddTower(const SceneLook& look, int range, int place);
    void AddQuad(Vec3 a, Vec3 b, Vec3 c, Vec3 d, Color low, Color high);

    Triangles m_Triangles;  // the alpha of their colours is the share that glows
    size_t m_SkyStart = 0, m_HaloStart = 0;
    // What it is built for, and where the camera stood then.
    SceneLook::Sky m_Sky;
    SceneLook::Sun m_Sun;
    SceneLook::Hills m_Hills;
    float m_Built = 0;
};

}  // namespace game
