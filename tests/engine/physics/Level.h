#pragma once

#include <vector>

#include "engine/physics/BoundsTree.h"
#include "engine/physics/Walk.h"

namespace game {

// Triangles to walk on, without any objects.
class Level {
public:
    void Quad(Vec3 a, Vec3 b, Vec3 c, Vec3 d) {
        m_Triangles.emplace_back(a, b, c);
        m_Triangles.emplace_back(a, c, d);
    }
    // A floor, cut into squares like real ground; its height goes from y0 at x0 to y1 at x1.
    void Floor(float x0, float x1, float y0, float y1, int parts = 10) {
        const float wide = (x1 - x0) / parts, rise = (y1 - y0) / parts;
        for (int i = 0; i < parts; ++i)
            for (int j = -4; j < 4; ++j) {
                const float left = x0 + wide * i, low = y0 + rise * i, back = 5.0f * j;
                Quad({left, low, back}, {left, low, back + 5}, {left + wide, low + rise, back + 5},
                     {left + wide, low + rise, back});
            }
    }
    // Upright, its front on the left when seen from `from`.
    void Wall(Vec3 from, Vec3 to, float height, int parts = 20) {
        const Vec3 way = (to - from) * (1.0f / parts), up{0, height, 0};
        for (int i = 0; i < parts; ++i, from += way) Quad(from, from + way, from + way + up, from + up);
    }
    void Add(const Block& block) {
        for (const Triangle& triangle : block.GetTriangles()) m_Triangles.push_back(triangle);
    }

    void Finish() {
        std::vector<Bounds> bounds;
        for (const Triangle& triangle : m_Triangles) bounds.push_back(triangle.GetBounds());
        m_Tree.Build(bounds);
        std::vector<Triangle> sorted;
        for (const uint32_t index : m_Tree.Order()) sorted.push_back(m_Triangles[index]);
        m_Triangles = sorted;
    }
    static void Gather(const void* level, Surroundings& into) {
        const Level& self = *static_cast<const Level*>(level);
        self.m_Tree.Find(into.GetRegion(), [&](uint32_t i) { into.Add(self.m_Triangles[i]); });
    }
    float HeightBelow(Vec3 point) const {
        const Ray ray{point, {0, -1, 0}};
        float distance = 1e6f;
        m_Tree.Find(ray, distance, [&](uint32_t i) { Hit(ray, m_Triangles[i], distance); });
        return point.y - distance;
    }

private:
    std::vector<Triangle> m_Triangles;
    BoundsTree m_Tree;
};

// A character as the game moves it: gravity adds up only while the last move found no ground, and on the
// ground nothing presses it down.
struct Walker {
    static constexpr float kGravity = 20, kFrame = 1 / 60.0f;

    const Level& m_Level;
    Capsule m_Capsule;
    Surroundings m_Surroundings{};
    float m_Fall = 0;
    bool m_Grounded = false;

    Walker(const Level& level, Vec3 foot) : m_Level(level), m_Capsule{foot + Vec3{0, 0.9f, 0}, 0.4f, 0.5f} {
        for (int i = 0; i < 60; ++i) Step({});
    }
    Vec3 Foot() const { return m_Capsule.m_Centre - Vec3{0, 0.9f, 0}; }
    void Step(Vec3 speed) {
        m_Fall = m_Grounded ? 0 : m_Fall - kGravity * kFrame;
        Move((speed + Vec3{0, m_Fall, 0}) * kFrame);
    }
    void Move(Vec3 way) { Walk(m_Surroundings, &Level::Gather, &m_Level).Move(m_Capsule, m_Grounded, way); }
};

}  // namespace game
