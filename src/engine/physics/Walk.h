#pragma once

#include <span>
#include <vector>

#include "engine/physics/Shapes.h"

namespace game {

// Where a moving capsule first touches something.
struct Contact {
    float m_Part = 1;  // of the way that is free
    Vec3 m_Normal;     // from the thing to the capsule; zero when nothing is touched
    float m_Up = -1;   // the height part of the touched face's normal; at an edge, of the flattest face

    bool IsHit() const { return m_Normal != Vec3{}; }
};

// The triangles around one move. Gathered once, since a move sweeps several times.
class Surroundings {
public:
    void Begin(const Bounds& region);
    void Add(const Triangle& triangle);  // leaves out what lies outside the region
    const Bounds& GetRegion() const { return m_Region; }

    Contact Sweep(const Capsule& capsule, Vec3 way) const;
    Vec3 PushOut(const Capsule& capsule) const;  // where the centre must be to touch nothing

private:
    Capsule ToOwn(const Capsule& capsule) const;

    Bounds m_Region;
    Vec3 m_Origin;  // coordinates near zero keep contacts exact to a tenth of a millimetre
    struct Near {
        Triangle m_Triangle;
        Bounds m_Bounds;
    };
    std::vector<Near> m_Near;
};

// A character's capsule on its way through the world: slides along walls, climbs steps and slopes, stays on
// the ground downhill, slips off edges.
class Walk {
public:
    // Adds all solid triangles that meet the region.
    using Gather = void (*)(const void* world, Surroundings& into);

    Walk(Surroundings& surroundings, Gather gather, const void* world)
        : m_Surroundings(surroundings), m_Gather(gather), m_World(world) {}

    // Moves the capsule. `grounded` tells whether it stood on ground before and does so now.
    void Move(Capsule& capsule, bool& grounded, Vec3 way);

private:
    struct Slide {
        Vec3 m_Centre;
        bool m_Wall = false, m_Floor = false;  // touched on the way
    };
    enum class Kind { Level, Free };

    void LookAround(const Capsule& capsule, float reach);
    void MovePiece(Capsule& capsule, bool& grounded, Vec3 way);
    Slide SlideAlong(Capsule capsule, Vec3 way, Kind kind) const;
    bool ClimbStep(Capsule& capsule, Vec3 way, Vec3 blockedAt) const;
    bool Settle(Capsule& capsule, float down, bool wasGrounded) const;
    bool HasFloorBelow(const Capsule& capsule) const;

    Surroundings& m_Surroundings;
    Gather m_Gather;
    const void* m_World;
};

}  // namespace game
