#pragma once

#include <vector>

#include "art/base/Maths.h"

namespace art {

enum class Shape { Capsule, Ellipsoid, Box, Ring };
enum class Join { Add, Cut, Keep };

// One rounded body. It stands in its own frame: capsules and rings along y.
struct Primitive {
    Shape shape = Shape::Ellipsoid;
    Join join = Join::Add;
    int bone = 0;
    float blend = 0;    // how far it melts into what stands before it
    vec3 size{0};       // radii or half edges
    float radius = 0;   // first end of a capsule, ring, rounding of a box
    float radius2 = 0;  // other end of a capsule, thickness of a ring
    float length = 1;   // of a capsule
    float taper = 0;    // of a box: wider above, narrower below
    vec3 flatten{1};
    mat4 frame{1};  // where it stands in the figure
};

// A solid as a distance: negative inside, zero on the surface. Shapes melt into each other, so a body of
// many primitives has one closed skin.
class Field {
public:
    void Add(const Primitive& primitive);

    float At(vec3 p) const;
    vec3 Normal(vec3 p, float step) const;
    // The nearest place on the surface, for points at most a few `cell` away.
    vec3 Surface(vec3 p, float cell) const;
    // Distance to each bone's own primitives; the index is the bone.
    std::vector<float> BoneDistances(vec3 p, size_t bones) const;

    // A box that holds the solid.
    vec3 Low() const { return m_Low; }
    vec3 High() const { return m_High; }
    bool MayHold(vec3 p, float margin = 0) const;
    bool IsEmpty() const { return m_Pieces.empty(); }

private:
    struct Piece {
        Primitive primitive;
        mat4 toFrame;
        float smallest;  // of flatten
        vec2 slope;      // of a capsule's side
        // The distance is never below (way to centre) / stretch - reach.
        vec3 centre;
        float stretch;
        float reach;
    };
    static float Distance(const Piece& piece, vec3 p);
    static bool IsBeyond(const Piece& piece, vec3 p, float distance);
    vec3 Gradient(vec3 p, float step) const;

    std::vector<Piece> m_Pieces;
    vec3 m_Low{1e9f};
    vec3 m_High{-1e9f};
};

}  // namespace art
