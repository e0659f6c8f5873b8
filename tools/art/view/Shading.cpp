#include "art/view/Shading.h"

#include <algorithm>
#include <cmath>

namespace art {
namespace {

constexpr int Skin = 1, Metal = 2, Glow = 3, Hair = 4;

// What a material of one kind throws back by the direction it looks to. Alpha = highlight.
vec4 Reflected(int kind, vec3 n) {
    const vec3 light = glm::normalize(vec3(-.45f, .72f, .55f));
    const float half = glm::dot(n, light) * .5f + .5f;
    const float lit = Step(.44f, .60f, half) * .72f + half * .28f;
    const float bounce = Step(.1f, -.9f, n.y) * Step(.9f, .2f, n.z);
    const float shine = glm::dot(n, glm::normalize(light + vec3(0, 0, 1)));
    if (kind == Metal || kind == Hair) {  // a bright sky above a dark horizon
        const float high = n.y - .25f * n.x;
        const float band = Step(-.05f, .12f, high) * (1 - .45f * Step(.35f, .75f, high));
        const vec3 sky = glm::mix(vec3(.34f, .27f, .48f), vec3(1.36f, 1.22f, 1.04f), band * .8f + half * .2f);
        return vec4(sky + vec3(.5f, .28f, .30f) * Step(-.45f, -.8f, high) * .8f,
                    kind == Metal ? Step(.93f, .975f, shine) : Step(.88f, .99f, shine) * .35f);
    }
    if (kind == Skin)
        return vec4(
            glm::mix(vec3(.80f, .44f, .50f), vec3(1.12f, 1.04f, .98f), lit) + vec3(.25f, .1f, .1f) * bounce,
            Step(.90f, .99f, shine) * .5f);
    return vec4(
        glm::mix(vec3(.46f, .36f, .72f), vec3(1.10f, 1.03f, .94f), lit) + vec3(.30f, .16f, .22f) * bounce,
        Step(.88f, .99f, shine) * .35f);
}

}  // namespace

vec3 Shade(const Surface& surface) {
    const int kind = int(surface.kind);
    const vec3 eye = glm::normalize(-surface.place), normal = glm::normalize(surface.normal);
    const float grazing = 1 - std::max(glm::dot(normal, eye), 0.f);
    if (kind == Glow)
        return glm::sqrt(
            glm::mix(surface.colour * 1.6f, vec3(1, .96f, .82f), .24f * grazing * grazing * grazing));

    const float open = surface.light.x, edge = surface.light.y;
    const vec3 across = glm::normalize(vec3(eye.z, 0, -eye.x)), up = glm::cross(eye, across);
    const vec2 flat(glm::dot(across, normal), glm::dot(up, normal));
    const vec4 reflected = Reflected(kind, vec3(flat, std::sqrt(std::max(0.f, 1 - glm::dot(flat, flat)))));
    vec3 colour =
        surface.colour * vec3(reflected) * glm::mix(vec3(.30f, .20f, .42f), vec3(1), Step(.05f, .95f, open));
    colour += surface.colour * edge * (kind == Metal ? .9f : .28f) * open;
    colour += vec3(1, .95f, .85f) * reflected.a * (kind == Metal ? .9f : kind == Hair ? .34f : .22f) * open;

    const float fromAbove = Step(-.35f, .55f, normal.y * .6f + normal.x * .55f + .1f);
    const float rim = Step(.50f, .78f, grazing) * fromAbove * glm::mix(.4f, 1.f, open);
    colour += vec3(1, .6151f, .3648f) * rim * 1.8f * (.35f + surface.colour);
    return glm::sqrt(glm::max(colour, vec3(0)));
}

}  // namespace art
