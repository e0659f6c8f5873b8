#include "art/motion/Limb.h"

#include <algorithm>
#include <cmath>

namespace art {
namespace {

mat4 Hang(vec3 from, vec3 to, vec3 side) {
    const vec3 up = glm::normalize(from - to);
    return Placed(mat3(side, up, glm::cross(side, up)), from);
}

}  // namespace

Limb Reach(vec3 start, vec3 target, float upperLength, float lowerLength, vec3 front, Bend bend) {
    const float whole = upperLength + lowerLength;
    const float distance = std::clamp(glm::distance(start, target), whole * .12f, whole * .9995f);
    const vec3 way = glm::normalize(target - start);
    front = glm::normalize(front - way * glm::dot(front, way));

    const float along =
        (upperLength * upperLength - lowerLength * lowerLength + distance * distance) / (2 * distance);
    const float out = std::sqrt(std::max(0.f, upperLength * upperLength - along * along));
    const vec3 middle = start + way * along + front * (bend == Bend::Forward ? out : -out);
    const vec3 end = start + way * distance;
    const vec3 side = glm::normalize(glm::cross(-way, front));
    return {Hang(start, middle, side), Hang(middle, end, side), end};
}

}  // namespace art
