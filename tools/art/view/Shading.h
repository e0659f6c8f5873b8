#pragma once

#include "art/base/Maths.h"

namespace art {

// A point of a figure as the eye sees it: +z towards the eye, colours linear.
struct Surface {
    vec3 normal;
    vec3 place;
    vec3 colour;
    vec2 light;  // occlusion, edge
    float kind;  // of material, as in Actor
};

// The light that reaches the eye, as a colour for the screen.
vec3 Shade(const Surface& surface);

}  // namespace art
