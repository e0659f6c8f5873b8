#include "engine/physics/Walk.h"

#include <utility>

#include "engine/Settings.h"

namespace game {
namespace {

const float kFlat = std::cos((settings::kSteepestSlope + 0.15f) * 0.0174532925f);  // least height of a normal

float FlatLength(Vec3 v) { return std::sqrt(v.x * v.x + v.z * v.z); }
float FlatDot(Vec3 a, Vec3 b) { return a.x * b.x + a.z * b.z; }

bool IsFlat(Vec3 normal) { return normal.y >= kFlat; }

// What is left of a way after it met planes, the last one just now.
Vec3 Redirect(Vec3 rest, std::span<const Vec3> planes, bool keepSpeed) {
    const Vec3 last = planes.back();
    Vec3 way = rest - last * Dot(rest, last);
    if (keepSpeed) way = {rest.x, -FlatDot(rest, last) / last.y, rest.z};
    const auto enters = [&way](Vec3 plane) { return Dot(way, plane) < -1e-6f; };
    for (const Vec3 earlier : planes.first(planes.size() - 1)) {
        if (!enters(earlier)) continue;
        const Vec3 crease = Cross(earlier, last);
        if (Length(crease) < 1e-3f) return {};
        const Vec3 along = Normalized(crease);
        way = along * Dot(rest, along);
        for (const Vec3 other : planes.first(planes.size() - 1))
            if (other != earlier && enters(other)) return {};
        return way;
    }
    return way;
}

}  // namespace

void Walk::Move(Capsule& capsule, bool& grounded, Vec3 way) {
    if (!std::isfinite(Dot(way, way)) || way == Vec3{}) return;
    // A long run goes in pieces, or a slope would throw the runner over walls. Falls need none.
    constexpr float kPiece = 0.3f, kMostPieces = 300;
    const float pieces = Clamp(std::ceil(FlatLength(way) / kPiece), 1, kMostPieces);
    for (float i = 0; i < pieces; ++i) MovePiece(capsule, grounded, way * (1 / pieces));
}

void Walk::LookAround(const Capsule& capsule, float reach) {
    Bounds region = capsule.GetBounds();
    region.m_Low += {-reach, -reach - settings::kStepHeight, -reach};
    region.m_High += {reach, reach + settings::kStepHeight, reach};
    m_Surroundings.Begin(region);
    m_Gather(m_World, m_Surroundings);
}

void Walk::MovePiece(Capsule& capsule, bool& grounded, Vec3 way) {
    // A slide may turn anywhere, so the region is wide on all sides.
    const float reach = Length(way) * 1.42f + 0.04f;
    LookAround(capsule, reach);
    // What rolls into somebody does not push him through a wall.
    constexpr float kLeast = 2e-3f;
    const Vec3 pushed = m_Surroundings.PushOut(capsule), push = pushed - capsule.m_Centre;
    if (Length(push) < kLeast) {
        capsule.m_Centre = pushed;
    } else {
        LookAround(capsule, reach + Length(push));
        capsule.m_Centre += push * m_Surroundings.Sweep(capsule, push).m_Part;
    }
    const bool wasGrounded = std::exchange(grounded, false);
    if (way.y > 0) capsule.m_Centre = SlideAlong(capsule, {0, way.y, 0}, Kind::Free).m_Centre;
    const Vec3 level{way.x, 0, way.z};
    if (level != Vec3{}) {
        const Slide slide = SlideAlong(capsule, level, Kind::Level);
        if (slide.m_Wall && wasGrounded && way.y <= 0 && ClimbStep(capsule, level, slide.m_Centre)) {
            grounded = true;
            return;
        }
        capsule.m_Centre = slide.m_Centre;
        grounded = slide.m_Floor;
    }
    if (way.y <= 0 && Settle(capsule, -way.y, wasGrounded)) grounded = true;
}

Walk::Slide Walk::SlideAlong(Capsule capsule, Vec3 way, Kind kind) const {
    constexpr int kRounds = 6;
    const Vec3 wish = way;
    Slide slide{capsule.m_Centre};
    Vec3 planes[kRounds];
    for (int round = 0; round < kRounds && Dot(way, way) > 1e-10f; ++round) {
        capsule.m_Centre = slide.m_Centre;
        const Contact contact = m_Surroundings.Sweep(capsule, way);
        slide.m_Centre += way * contact.m_Part;
        if (!contact.IsHit()) break;

        Vec3 plane = contact.m_Normal;
        const bool flat = IsFlat(plane);
        (flat ? slide.m_Floor : slide.m_Wall) = true;
        // Nobody runs up what is too steep: it stops like a wall.
        if (kind == Kind::Level && !flat && plane.y > 0 && plane.y < 0.9999f)
            plane = Normalized({plane.x, 0, plane.z});
        planes[round] = plane;
        way = Redirect(way * (1 - contact.m_Part), {planes, static_cast<size_t>(round) + 1},
                       kind == Kind::Level && flat);
        if (kind == Kind::Level && FlatDot(way, wish) < 0) break;  // never back
    }
    return slide;
}

// Up, along, down. Worth it when that leads further than the way below, onto ground within a step's height.
bool Walk::ClimbStep(Capsule& capsule, Vec3 way, Vec3 blockedAt) const {
    const Vec3 rise{0, settings::kStepHeight, 0};
    const float up = rise.y * m_Surroundings.Sweep(capsule, rise).m_Part;
    if (up <= 0.01f) return false;
    Capsule above = capsule;
    above.m_Centre.y += up;
    above.m_Centre = SlideAlong(above, way, Kind::Level).m_Centre;
    const float further = FlatDot(above.m_Centre - blockedAt, way);
    if (further <= 1e-5f * FlatLength(way)) return false;

    const Contact ground = m_Surroundings.Sweep(above, {0, -up, 0});
    if (!ground.IsHit() || std::max(ground.m_Normal.y, ground.m_Up) < kFlat) return false;
    above.m_Centre.y -= up * ground.m_Part;
    const float foot = capsule.m_Centre.y - capsule.m_Radius;
    const float touched = above.m_Centre.y - above.m_Radius * ground.m_Normal.y;
    if (touched > foot + settings::kStepHeight + 0.01f) return false;
    capsule = above;
    return true;
}

// Down to the ground, further than asked when that keeps a walker on a slope or stairs.
bool Walk::Settle(Capsule& capsule, float down, bool wasGrounded) const {
    const float reach = wasGrounded ? std::max(down, settings::kStepHeight) : down;
    if (reach == 0) return false;
    const Contact ground = m_Surroundings.Sweep(capsule, {0, -reach, 0});
    const bool atEdge = ground.IsHit() && !IsFlat(ground.m_Normal) && ground.m_Up >= kFlat;
    if (ground.IsHit() && (IsFlat(ground.m_Normal) || (atEdge && wasGrounded)))
        capsule.m_Centre.y -= reach * ground.m_Part;
    if (ground.IsHit() && IsFlat(ground.m_Normal)) return true;

    const Slide fall = SlideAlong(capsule, {0, -down, 0}, Kind::Free);
    capsule.m_Centre = fall.m_Centre;
    return fall.m_Floor || (atEdge && HasFloorBelow(capsule));
}

// At an edge: a stair has the next floor below it, and carries; a ledge has not, and lets go.
bool Walk::HasFloorBelow(const Capsule& capsule) const {
    constexpr float kThin = 0.02f;
    const float half = std::max(capsule.m_HalfLine + capsule.m_Radius - kThin, 0.0f);
    const Capsule core{capsule.m_Centre, kThin, half};
    const Contact floor = m_Surroundings.Sweep(core, {0, -settings::kStepHeight, 0});
    return floor.IsHit() && std::max(floor.m_Normal.y, floor.m_Up) >= kFlat;
}

}  // namespace game
