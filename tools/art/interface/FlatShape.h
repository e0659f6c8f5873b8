#pragma once

#include <vector>

#include "art/base/Maths.h"

namespace art {

// A flat shape as a distance: negative inside. In design pixels from the middle of its sprite, y down.
struct FlatShape {
    enum class Form { Circle, Ellipse, Box, Capsule, Ring, Arc, Polygon };
    enum class Way { Add, Cut, Keep };

    Form form = Form::Circle;
    Way way = Way::Add;
    vec2 at{0};                 // centre, or the first end of a capsule
    vec2 end{0};                // the other end of a capsule
    vec2 half{0};               // radii of an ellipse, half edges of a box
    float radius = 0;           // of a capsule at its first end; rounding of a box or polygon
    float endRadius = 0;        // of a capsule at its other end
    vec2 width{0};              // half the breadth of a ring or arc at its start and end
    vec2 angles{0};             // of an arc: from, to; radians clockwise from up
    std::vector<vec2> corners;  // of a polygon, from its centre

    float blend = 0;      // how far it melts into what stands before it
    float turn = 0;       // radians, clockwise
    int copies = 1;       // round the sprite's middle
    bool isTwin = false;  // stands on the other side too

    float Distance(vec2 p) const;
};

// The distance to what the shapes make together, one after the other.
float Distance(const std::vector<FlatShape>& shapes, vec2 p);

}  // namespace art
