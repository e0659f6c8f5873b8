#pragma once

#include "art/base/Maths.h"

namespace art {

// An arm or a leg: two bones of fixed length that hang along -y of their frames.
struct Limb {
    mat4 upper;
    mat4 lower;
    vec3 end;
};

enum class Bend { Forward, Backward };  // knees and elbows

// Reaches from `start` towards `target`. `front` is where the limb's z should look.
Limb Reach(vec3 start, vec3 target, float upperLength, float lowerLength, vec3 front, Bend bend);

}  // namespace art
