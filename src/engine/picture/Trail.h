#pragma once

#include "engine/picture/EffectRenderer.h"

namespace game {

// A ribbon along the way that its object has come. The picture's upper edge is at the object.
class Trail final : public EffectRenderer {
public:
    static const ClassOf<Trail, EffectRenderer> s_Class;

    void Clear() { m_Points.clear(); }

    float m_Time = 0.3f;  // seconds until a place fades
    float m_StartWidth = 0.3f, m_EndWidth = 0;

private:
    struct Point {
        Vec3 m_Place;
        float m_Age;
    };
    void OnEnabled() override { Clear(); }
    void Advance(float seconds) override;

    std::vector<Point> m_Points;  // the newest last
};

}  // namespace game
