#include "engine/physics/Shapes.h"

namespace game {
namespace {

Vec3 NearestOnTriangle(Vec3 point, const Triangle& triangle) {
    const auto [a, b, c] = triangle.m_Corners;
    const Vec3 ab = b - a, ac = c - a;
    const float abA = Dot(ab, point - a), acA = Dot(ac, point - a);
    if (abA <= 0 && acA <= 0) return a;
    const float abB = Dot(ab, point - b), acB = Dot(ac, point - b);
    if (abB >= 0 && acB <= abB) return b;
    const float partC = abA * acB - abB * acA;
    if (partC <= 0 && abA >= 0 && abB <= 0) return a + ab * (abA / (abA - abB));
    const float abC = Dot(ab, point - c), acC = Dot(ac, point - c);
    if (acC >= 0 && abC <= acC) return c;
    const float partB = abC * acA - abA * acC;
    if (partB <= 0 && acA >= 0 && acC <= 0) return a + ac * (acA / (acA - acC));
    const float partA = abB * acC - abC * acB, toB = acB - abB, toC = abC - acC;
    if (partA <= 0 && toB >= 0 && toC >= 0) return b + (c - b) * (toB / (toB + toC));
    const float whole = 1 / (partA + partB + partC);
    return a + ab * (partB * whole) + ac * (partC * whole);
}

// The line is vertical, so the horizontal distance decides first.
void TryEdge(const Capsule& capsule, Vec3 from, Vec3 to, NearestPoints& best) {
    const Vec3 edge = to - from, centre = capsule.m_Centre;
    const float low = centre.y - capsule.m_HalfLine, high = centre.y + capsule.m_HalfLine;
    const float flat = edge.x * edge.x + edge.z * edge.z;
    float part = 0.5f;
    if (flat > 1e-12f)
        part = std::clamp(((centre.x - from.x) * edge.x + (centre.z - from.z) * edge.z) / flat, 0.0f, 1.0f);
    float height = from.y + edge.y * part;
    float onLine = std::clamp(height, low, high);
    if (onLine != height || flat <= 1e-12f) {  // beyond an end of the line: the nearest to that end
        const float length = Dot(edge, edge);
        const Vec3 end{centre.x, onLine, centre.z};
        part = length > 1e-12f ? std::clamp(Dot(end - from, edge) / length, 0.0f, 1.0f) : 0;
        height = from.y + edge.y * part;
        onLine = std::clamp(height, low, high);
    }
    const Vec3 line{centre.x, onLine, centre.z}, triangle = from + edge * part, way = line - triangle;
    if (const float distance = Dot(way, way); distance < best.m_SquaredDistance)
        best = {line, triangle, distance};
}

bool IsInside(Vec3 point, const Triangle& triangle) {  // of a point in its plane
    for (int i = 0; i < 3; ++i) {
        const Vec3 from = triangle.m_Corners[i], to = triangle.m_Corners[(i + 1) % 3];
        if (Dot(Cross(to - from, point - from), triangle.m_Normal) < 0) return false;
    }
    return true;
}

struct Range {
    float m_Low, m_High;
};

Range Project(const Block& block, Vec3 axis) {
    const float centre = Dot(block.m_Centre, axis);
    float half = 0;
    for (const Vec3 side : block.m_Half) half += std::fabs(Dot(side, axis));
    return {centre - half, centre + half};
}

Range Project(const Triangle& triangle, Vec3 axis) {
    const float a = Dot(triangle.m_Corners[0], axis), b = Dot(triangle.m_Corners[1], axis),
                c = Dot(triangle.m_Corners[2], axis);
    return {std::min({a, b, c}), std::max({a, b, c})};
}

// The directions of a shape's edges, and the normals of its sides; a triangle counts as a flat prism.
struct Frame {
    Vec3 m_Edges[3];
    Vec3 m_Normals[4];
};

Frame GetFrame(const Block& block) {
    const auto& [x, y, z] = block.m_Half;
    return {{x, y, z}, {Cross(x, y), Cross(y, z), Cross(z, x), {}}};
}

Frame GetFrame(const Triangle& triangle) {
    const auto& [a, b, c] = triangle.m_Corners;
    const Vec3 n = triangle.m_Normal;
    return {{b - a, c - b, a - c}, {n, Cross(n, b - a), Cross(n, c - b), Cross(n, a - c)}};
}

// Two convex shapes are apart exactly when their shadows on one of these axes are.
template <class A, class B>
bool OverlapConvex(const A& a, const B& b) {
    const auto apart = [&](Vec3 axis) {
        const Range one = Project(a, axis), other = Project(b, axis);
        return one.m_High < other.m_Low || other.m_High < one.m_Low;
    };
    const Frame one = GetFrame(a), other = GetFrame(b);
    for (const Vec3 normal : one.m_Normals)
        if (apart(normal)) return false;
    for (const Vec3 normal : other.m_Normals)
        if (apart(normal)) return false;
    for (const Vec3 edge : one.m_Edges)
        for (const Vec3 across : other.m_Edges)
            if (apart(Cross(edge, across))) return false;
    return true;
}

bool IsUpright(const Block& block) {  // turned about y at most, and not skewed
    const auto& [x, y, z] = block.m_Half;
    return x.y == 0 && z.y == 0 && y.x == 0 && y.z == 0 &&
           std::fabs(Dot(x, z)) <= 1e-5f * Length(x) * Length(z);
}

bool OverlapUpright(const Capsule& capsule, const Block& block) {
    const Vec3 way = capsule.m_Centre - block.m_Centre;
    const auto beyond = [way](Vec3 half) {
        const float length = Length(half);
        return length > 0 ? std::max(std::fabs(Dot(way, half)) / length - length, 0.0f) : 0;
    };
    const float x = beyond(block.m_Half[0]), z = beyond(block.m_Half[2]);
    const float y = std::max(std::fabs(way.y) - std::fabs(block.m_Half[1].y) - capsule.m_HalfLine, 0.0f);
    return x * x + y * y + z * z < capsule.m_Radius * capsule.m_Radius;
}

}  // namespace

Bounds Block::GetBounds() const {
    Vec3 half;
    for (const Vec3 side : m_Half) half += {std::fabs(side.x), std::fabs(side.y), std::fabs(side.z)};
    return {m_Centre - half, m_Centre + half};
}

std::array<Triangle, 12> Block::GetTriangles() const {
    std::array<Triangle, 12> triangles;
    auto* next = triangles.data();
    for (int side = 0; side < 3; ++side) {
        const Vec3 out = m_Half[side], u = m_Half[(side + 1) % 3], v = m_Half[(side + 2) % 3];
        const bool mirrored = Dot(Cross(u, v), out) < 0;
        for (const float sign : {1.0f, -1.0f}) {
            const Vec3 middle = m_Centre + out * sign, along = (sign > 0) == mirrored ? -u : u;
            const Vec3 corners[] = {middle - along - v, middle + along - v, middle + along + v,
                                    middle - along + v};
            *next++ = {corners[0], corners[1], corners[2]};
            *next++ = {corners[0], corners[2], corners[3]};
        }
    }
    for (Triangle& triangle : triangles) triangle.m_IsOfBlock = true;
    return triangles;
}

NearestPoints FindNearest(const Capsule& capsule, const Triangle& triangle) {
    const auto& [a, b, c] = triangle.m_Corners;
    const Vec3 half{0, capsule.m_HalfLine, 0};
    const Vec3 low = capsule.m_Centre - half, high = capsule.m_Centre + half;
    const float lowSide = Dot(low - a, triangle.m_Normal), highSide = Dot(high - a, triangle.m_Normal);
    if (lowSide * highSide < 0) {
        const Vec3 crossing = low + (high - low) * (lowSide / (lowSide - highSide));
        if (IsInside(crossing, triangle)) return {crossing, crossing, 0};
    }
    const Vec3 end = std::fabs(lowSide) < std::fabs(highSide) ? low : high;
    const Vec3 onTriangle = NearestOnTriangle(end, triangle), way = end - onTriangle;
    NearestPoints best{end, onTriangle, Dot(way, way)};
    TryEdge(capsule, a, b, best);
    TryEdge(capsule, b, c, best);
    TryEdge(capsule, c, a, best);
    return best;
}

bool Overlap(const Capsule& capsule, const Triangle& triangle) {
    return FindNearest(capsule, triangle).m_SquaredDistance < capsule.m_Radius * capsule.m_Radius;
}

bool Overlap(const Capsule& capsule, const Block& block) {
    if (IsUpright(block)) return OverlapUpright(capsule, block);
    const Block middle{capsule.m_Centre, {}};
    if (OverlapConvex(middle, block)) return true;
    for (const Triangle& triangle : block.GetTriangles())
        if (Overlap(capsule, triangle)) return true;
    return false;
}

bool Overlap(const Capsule& capsule, const Capsule& other) {
    const Vec3 way = capsule.m_Centre - other.m_Centre;
    const float y = std::max(std::fabs(way.y) - capsule.m_HalfLine - other.m_HalfLine, 0.0f);
    const float reach = capsule.m_Radius + other.m_Radius;
    return way.x * way.x + y * y + way.z * way.z < reach * reach;
}

bool Overlap(const Block& block, const Block& other) { return OverlapConvex(block, other); }
bool Overlap(const Block& block, const Triangle& triangle) { return OverlapConvex(block, triangle); }
bool Overlap(const Triangle& triangle, const Triangle& other) { return OverlapConvex(triangle, other); }

bool Hit(const Ray& ray, const Triangle& triangle, float& distance) {
    const auto& [a, b, c] = triangle.m_Corners;
    const Vec3 ab = b - a, ac = c - a, across = Cross(ray.m_Direction, ac);
    const float size = Dot(ab, across);
    if (!(size > 1e-12f)) return false;  // nor for a size beyond all numbers
    constexpr float kSeam = 1e-5f;       // nothing slips through between two triangles
    const Vec3 way = ray.m_From - a;
    const float u = Dot(way, across) / size;
    if (u < -kSeam || u > 1 + kSeam) return false;
    const Vec3 turned = Cross(way, ab);
    const float v = Dot(ray.m_Direction, turned) / size;
    if (v < -kSeam || u + v > 1 + kSeam) return false;
    const float at = Dot(ac, turned) / size;
    if (!(at >= 0 && at < distance)) return false;
    distance = at;
    return true;
}

bool Hit(const Ray& ray, const Capsule& capsule, float& distance) {
    const Vec3 way = ray.m_From - capsule.m_Centre, d = ray.m_Direction;
    const float radius = capsule.m_Radius, half = capsule.m_HalfLine;
    const float above = std::max(std::fabs(way.y) - half, 0.0f);
    if (way.x * way.x + above * above + way.z * way.z < radius * radius) return false;  // starts inside
    const auto enter = [&](float a, float b, float c) {  // the first root of a t^2 + 2 b t + c
        const float root = b * b - a * c;
        return a > 1e-12f && root >= 0 ? (-b - std::sqrt(root)) / a : -1;
    };
    float at = enter(d.x * d.x + d.z * d.z, way.x * d.x + way.z * d.z,
                     way.x * way.x + way.z * way.z - radius * radius);
    if (at < 0 || std::fabs(way.y + d.y * at) > half) {  // not through the side, so through an end
        at = -1;
        for (const float end : {half, -half}) {
            const Vec3 toEnd = way - Vec3{0, end, 0};
            const float t = enter(1, Dot(toEnd, d), Dot(toEnd, toEnd) - radius * radius);
            if (t >= 0 && (at < 0 || t < at)) at = t;
        }
    }
    if (!(at >= 0 && at < distance)) return false;
    distance = at;
    return true;
}

}  // namespace game
