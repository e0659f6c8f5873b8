#pragma once

#include <glm/glm.hpp>
#include <glm/gtc/quaternion.hpp>

namespace art {

using glm::dvec3;
using glm::ivec3;
using glm::mat3;
using glm::mat4;
using glm::quat;
using glm::uvec3;
using glm::vec2;
using glm::vec3;
using glm::vec4;

// The C library chooses its sine by processor, and the last bits differ with it. The tools' files must be
// the same everywhere, so these use only operations that are exact by standard.
double Sine(double radians);
double Cosine(double radians);
double ArcCosine(double x);
double Exponential(double x);

// Turns about y, x, z in degrees: heading, then nod, then tilt.
mat3 Euler(vec3 degrees);
mat3 AxisAngle(vec3 axis, float radians);
quat Slerp(quat a, quat b, float t);

// The shortest turn that brings one unit vector onto another.
quat Between(vec3 from, vec3 to);

inline mat4 Placed(const mat3& turn, vec3 at) {
    return mat4(vec4(turn[0], 0), vec4(turn[1], 0), vec4(turn[2], 0), vec4(at, 1));
}
inline mat4 Moved(vec3 by) { return Placed(mat3(1), by); }
inline mat3 WithoutScale(const mat4& m) {
    return mat3(glm::normalize(vec3(m[0])), glm::normalize(vec3(m[1])), glm::normalize(vec3(m[2])));
}
inline vec3 Place(const mat4& m) { return vec3(m[3]); }
inline vec3 Transform(const mat4& m, vec3 p) { return vec3(m * vec4(p, 1)); }

// Smoothly from 0 to 1 while x goes from one to the other, which may be the smaller one.
inline float Step(float from, float to, float x) {
    const float t = glm::clamp((x - from) / (to - from), 0.f, 1.f);
    return t * t * (3 - 2 * t);
}

}  // namespace art
