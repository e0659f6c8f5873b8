#include "art/interface/FlatShape.h"

#include <algorithm>
#include <cmath>

namespace art {
namespace {

constexpr double Turn = 2 * 3.14159265358979323846;
constexpr float Nothing = 1e9f;

vec2 Direction(double clockwiseFromUp) {
    return vec2(float(Sine(clockwiseFromUp)), -float(Cosine(clockwiseFromUp)));
}

double AngleOf(vec2 p) {
    const double length = std::sqrt(double(p.x) * p.x + double(p.y) * p.y);
    const double angle = length > 0 ? ArcCosine(-p.y / length) : 0;
    return p.x < 0 ? -angle : angle;
}

vec2 Turned(vec2 p, float radians) {
    const float s = float(Sine(radians)), c = float(Cosine(radians));
    return vec2(p.x * c + p.y * s, p.y * c - p.x * s);
}

float ToEllipse(vec2 p, vec2 half) {
    const float out = glm::length(p / half), steep = glm::length(p / (half * half));
    return steep < 1e-6f ? -std::min(half.x, half.y) : out * (out - 1) / steep;
}

float ToBox(vec2 p, vec2 half, float round) {
    const vec2 beyond = glm::abs(p) - half + round;
    return glm::length(glm::max(beyond, vec2(0))) + std::min(std::max(beyond.x, beyond.y), 0.f) - round;
}

float ToPolygon(vec2 p, const std::vector<vec2>& corners) {
    float nearest = glm::dot(p - corners[0], p - corners[0]);
    bool isInside = false;
    for (size_t i = 0, j = corners.size() - 1; i < corners.size(); j = i++) {
        const vec2 edge = corners[j] - corners[i], to = p - corners[i];
        const vec2 off = to - edge * glm::clamp(glm::dot(to, edge) / glm::dot(edge, edge), 0.f, 1.f);
        nearest = std::min(nearest, glm::dot(off, off));
        const bool isBelow = p.y >= corners[i].y, isAbove = p.y < corners[j].y;
        const bool isLeft = edge.x * to.y > edge.y * to.x;
        if (isBelow == isAbove && isAbove == isLeft) isInside = !isInside;
    }
    return isInside ? -std::sqrt(nearest) : std::sqrt(nearest);
}

}  // namespace

float FlatShape::Distance(vec2 p) const {
    if (copies > 1) {
        const double share = Turn / copies, angle = AngleOf(p);
        p = glm::length(p) * Direction(angle - share * std::floor(angle / share + .5));
    }
    if (isTwin) p.x = std::abs(p.x);
    vec2 q = p - at;
    if (turn != 0) q = Turned(q, turn);
    switch (form) {
        case Form::Circle: return glm::length(q) - radius;
        case Form::Ellipse: return ToEllipse(q, half);
        case Form::Box: return ToBox(q, half, radius);
        case Form::Capsule: {
            const vec2 axis = end - at;
            const float t = glm::clamp(glm::dot(q, axis) / std::max(glm::dot(axis, axis), 1e-6f), 0.f, 1.f);
            return glm::length(q - axis * t) - glm::mix(radius, endRadius, t);
        }
        case Form::Ring: return std::abs(glm::length(q) - radius) - width.x;
        case Form::Arc: {
            const double middle = (angles.x + angles.y) / 2, reach = std::abs(angles.y - angles.x) / 2;
            double angle = AngleOf(q) - middle;
            angle -= Turn * std::floor(angle / Turn + .5);
            angle = std::clamp(angle, -reach, reach);
            const float t = float((angle + reach) / (2 * reach));
            return glm::length(q - radius * Direction(angle + middle)) - glm::mix(width.x, width.y, t);
        }
        case Form::Polygon: return ToPolygon(q, corners) - radius;
    }
    return Nothing;
}

float Distance(const std::vector<FlatShape>& shapes, vec2 p) {
    float whole = Nothing;
    for (const FlatShape& shape : shapes) {
        const float own = shape.Distance(p), blend = shape.blend;
        if (shape.way == FlatShape::Way::Cut) {
            whole = std::max(whole, -own);
        } else if (shape.way == FlatShape::Way::Keep) {
            whole = std::max(whole, own);
        } else if (blend > 0 && whole < Nothing) {
            const float near = std::max(blend - std::abs(whole - own), 0.f) / blend;
            whole = std::min(whole, own) - near * near * blend * .25f;
        } else {
            whole = std::min(whole, own);
        }
    }
    return whole;
}

}  // namespace art
