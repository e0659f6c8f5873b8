#pragma once

#include <algorithm>
#include <array>

#include "base/Maths.h"

// The shapes that collide, all in world space.

namespace game {

// The space between two corners, along the axes.
struct Bounds {
    Vec3 m_Low{1e30f, 1e30f, 1e30f}, m_High{-1e30f, -1e30f, -1e30f};

    void Add(Vec3 point) { Add(Bounds{point, point}); }
    void Add(const Bounds& o) {  // empty ones add nothing
        m_Low = {std::min(m_Low.x, o.m_Low.x), std::min(m_Low.y, o.m_Low.y), std::min(m_Low.z, o.m_Low.z)};
        m_High = {std::max(m_High.x, o.m_High.x), std::max(m_High.y, o.m_High.y),
                  std::max(m_High.z, o.m_High.z)};
    }
    bool Meets(const Bounds& o) const {
        return m_Low.x <= o.m_High.x && m_High.x >= o.m_Low.x && m_Low.y <= o.m_High.y &&
               m_High.y >= o.m_Low.y && m_Low.z <= o.m_High.z && m_High.z >= o.m_Low.z;
    }
    bool Holds(const Bounds& o) const {
        return m_Low.x <= o.m_Low.x && m_High.x >= o.m_High.x && m_Low.y <= o.m_Low.y &&
               m_High.y >= o.m_High.y && m_Low.z <= o.m_Low.z && m_High.z >= o.m_High.z;
    }
};

// A half line. The direction has length 1.
struct Ray {
    Vec3 m_From, m_Direction;

    Vec3 At(float distance) const { return m_From + m_Direction * distance; }
};

// Upright: all points nearer than the radius to a vertical line.
struct Capsule {
    Vec3 m_Centre;
    float m_Radius = 0;
    float m_HalfLine = 0;  // from the centre to either end of the line

    Bounds GetBounds() const {
        const Vec3 half{m_Radius, m_Radius + m_HalfLine, m_Radius};
        return {m_Centre - half, m_Centre + half};
    }
};

struct Triangle {
    Vec3 m_Corners[3];
    Vec3 m_Normal;             // toward the front
    bool m_IsOfBlock = false;  // stops only what comes from the front

    Triangle() = default;
    Triangle(Vec3 a, Vec3 b, Vec3 c) : m_Corners{a, b, c}, m_Normal(Normalized(Cross(b - a, c - a))) {}

    bool IsSound() const { return Dot(m_Normal, m_Normal) > 0.5f; }  // neither a line nor beyond all numbers
    Bounds GetBounds() const {
        Bounds bounds;
        for (const Vec3 corner : m_Corners) bounds.Add(corner);
        return bounds;
    }
};

// In any position, also skewed by the scale of a turned parent.
struct Block {
    Vec3 m_Centre;
    Vec3 m_Half[3];  // from the centre to the middle of three sides

    Bounds GetBounds() const;
    std::array<Triangle, 12> GetTriangles() const;  // fronts outside, also of a mirrored block
};

// Do they touch? A triangle has no inside, so a mesh counts by its surface.
bool Overlap(const Capsule& capsule, const Triangle& triangle);
bool Overlap(const Capsule& capsule, const Block& block);
bool Overlap(const Capsule& capsule, const Capsule& other);
bool Overlap(const Block& block, const Block& other);
bool Overlap(const Block& block, const Triangle& triangle);
bool Overlap(const Triangle& triangle, const Triangle& other);

// Where a ray comes in from outside. False when that is further than `distance`, which is shortened
// otherwise.
bool Hit(const Ray& ray, const Triangle& triangle, float& distance);  // from its front only
bool Hit(const Ray& ray, const Capsule& capsule, float& distance);

// The nearest points of a capsule's line and a triangle.
struct NearestPoints {
    Vec3 m_OnLine, m_OnTriangle;
    float m_SquaredDistance;
};
NearestPoints FindNearest(const Capsule& capsule, const Triangle& triangle);

}  // namespace game
