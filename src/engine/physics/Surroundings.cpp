#include "engine/physics/Walk.h"

namespace game {
namespace {

constexpr float kTouch = 1e-4f;  // nearer than this is a contact
constexpr float kTie = 2e-4f;    // contacts nearer to each other than this share an edge

float HeightAlong(const Capsule& capsule, Vec3 normal) { return capsule.m_HalfLine * std::fabs(normal.y); }

// Whoever stands inside a block that was just switched on may leave it.
bool IsBehind(const Capsule& capsule, const Triangle& triangle) {
    return triangle.m_IsOfBlock && Dot(capsule.m_Centre - triangle.m_Corners[0], triangle.m_Normal) +
                                           HeightAlong(capsule, triangle.m_Normal) <=
                                       0;
}

// Goes on as far as the nearest points allow, until they touch or part.
void SweepTo(const Triangle& triangle, const Capsule& capsule, Vec3 way, float length, Contact& best) {
    const float side = Dot(capsule.m_Centre - triangle.m_Corners[0], triangle.m_Normal);
    const float end = side + Dot(way, triangle.m_Normal) * best.m_Part;
    const float still = length * 3e-5f;  // a way along a surface does not meet it
    const float reach = HeightAlong(capsule, triangle.m_Normal) + capsule.m_Radius;
    const auto passes = [&](float from, float to) {
        return from > reach - kTouch && (to > reach + kTouch || to > from - still);
    };
    if (passes(side, end) || passes(-side, -end)) return;
    if (IsBehind(capsule, triangle)) return;

    const float tie = best.IsHit() ? kTie / std::max(length, kTouch) : 0;
    Capsule moved = capsule;
    float part = 0;
    constexpr int kRounds = 24;
    for (int round = 1;; ++round) {
        moved.m_Centre = capsule.m_Centre + way * part;
        const NearestPoints nearest = FindNearest(moved, triangle);
        const float distance = std::sqrt(nearest.m_SquaredDistance);
        const Vec3 normal =
            distance > 1e-5f ? (nearest.m_OnLine - nearest.m_OnTriangle) * (1 / distance) : triangle.m_Normal;
        const float closing = -Dot(way, normal);
        if (closing <= still) return;
        const float gap = distance - capsule.m_Radius;
        if (gap <= kTouch || round == kRounds) {
            const bool sameEdge = best.IsHit() && part >= best.m_Part - tie;
            if (part < best.m_Part || !best.IsHit()) {
                best.m_Part = part;
                best.m_Normal = normal;
            }
            best.m_Up = sameEdge ? std::max(best.m_Up, triangle.m_Normal.y) : triangle.m_Normal.y;
            return;
        }
        part += gap / closing;
        if (part > best.m_Part + tie || part > 1) return;
    }
}

}  // namespace

void Surroundings::Begin(const Bounds& region) {
    m_Region = region;
    m_Origin = (region.m_Low + region.m_High) * 0.5f;
    m_Near.clear();
}

void Surroundings::Add(const Triangle& triangle) {
    const Bounds bounds = triangle.GetBounds();
    if (!m_Region.Meets(bounds)) return;
    Near& near = m_Near.emplace_back(Near{triangle, {bounds.m_Low - m_Origin, bounds.m_High - m_Origin}});
    for (Vec3& corner : near.m_Triangle.m_Corners) corner = corner - m_Origin;
}

Capsule Surroundings::ToOwn(const Capsule& capsule) const {
    return {capsule.m_Centre - m_Origin, capsule.m_Radius, capsule.m_HalfLine};
}

Contact Surroundings::Sweep(const Capsule& capsule, Vec3 way) const {
    const Capsule own = ToOwn(capsule);
    const float length = Length(way);
    Bounds swept = own.GetBounds();
    swept.Add({swept.m_Low + way, swept.m_High + way});
    swept.m_Low += {-kTouch, -kTouch, -kTouch};
    swept.m_High += {kTouch, kTouch, kTouch};
    Contact best;
    for (const Near& near : m_Near)
        if (swept.Meets(near.m_Bounds)) SweepTo(near.m_Triangle, own, way, length, best);
    return best;
}

Vec3 Surroundings::PushOut(const Capsule& capsule) const {
    constexpr int kRounds = 4;
    constexpr float kDeep = 1e-3f;
    Capsule own = ToOwn(capsule);
    for (int round = 0; round < kRounds; ++round) {
        float deepest = kDeep;
        Vec3 out;
        for (const auto& [triangle, bounds] : m_Near) {
            const float side = Dot(own.m_Centre - triangle.m_Corners[0], triangle.m_Normal);
            if (HeightAlong(own, triangle.m_Normal) + own.m_Radius - std::fabs(side) <= deepest) continue;
            if (IsBehind(own, triangle)) continue;
            const NearestPoints nearest = FindNearest(own, triangle);
            const float distance = std::sqrt(nearest.m_SquaredDistance);
            if (own.m_Radius - distance <= deepest) continue;
            deepest = own.m_Radius - distance;
            out = distance > 1e-5f ? (nearest.m_OnLine - nearest.m_OnTriangle) * (1 / distance)
                                   : triangle.m_Normal;
        }
        if (deepest <= kDeep) break;
        own.m_Centre += out * deepest;
    }
    return own.m_Centre + m_Origin;
}

}  // namespace game
