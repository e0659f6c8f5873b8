#include "art/figure/Field.h"

#include <algorithm>
#include <cmath>

namespace art {
namespace {

float SmoothMin(float a, float b, float blend) {
    if (blend <= 0) return std::min(a, b);
    const float overlap = std::max(blend - std::abs(a - b), 0.f) / blend;
    return std::min(a, b) - overlap * overlap * blend * .25f;
}

float Largest(vec3 v) { return std::max(v.x, std::max(v.y, v.z)); }

float Smallest(vec3 v) { return std::min(v.x, std::min(v.y, v.z)); }

float Capsule(const Primitive& c, vec2 slope, vec3 p) {
    const vec2 s(std::sqrt(p.x * p.x + p.z * p.z), p.y);
    const float along = glm::dot(s, vec2(-slope.x, slope.y));
    if (along < 0) return glm::length(s) - c.radius;
    if (along > slope.y * c.length) return glm::length(s - vec2(0, c.length)) - c.radius2;
    return glm::dot(s, vec2(slope.y, slope.x)) - c.radius;
}

float Ellipsoid(vec3 radii, vec3 p) {
    const float outer = glm::length(p / radii);
    const float inner = glm::length(p / (radii * radii));
    return inner < 1e-6f ? -Smallest(radii) : outer * (outer - 1) / inner;
}

float Box(const Primitive& b, vec3 p) {
    const float wide = 1 + b.taper * std::clamp(p.y / b.size.y, -1.f, 1.f);
    const vec3 q = glm::abs(vec3(p.x / wide, p.y, p.z / wide)) - b.size + b.radius;
    const float distance = glm::length(glm::max(q, vec3(0))) + std::min(Largest(q), 0.f) - b.radius;
    return distance * std::min(wide, 1.f);
}

float Ring(const Primitive& r, vec3 p) {
    return glm::length(vec2(std::sqrt(p.x * p.x + p.z * p.z) - r.radius, p.y)) - r.radius2;
}

}  // namespace

void Field::Add(const Primitive& primitive) {
    Piece piece{};
    Primitive& own = piece.primitive = primitive;
    piece.toFrame = glm::inverse(own.frame);
    piece.smallest = Smallest(own.flatten);

    vec3 middle(0);
    float radius = 0;
    float growth = 1;  // least growth of the shape's own distance against the true one
    switch (own.shape) {
        case Shape::Capsule: {
            const float lean = std::clamp((own.radius - own.radius2) / own.length, -.99f, .99f);
            piece.slope = vec2(lean, std::sqrt(1 - lean * lean));
            middle.y = own.length / 2;
            radius = own.length / 2 + std::max(own.radius, own.radius2);
            break;
        }
        case Shape::Ellipsoid:
            radius = Largest(own.size);
            growth = Smallest(own.size) / radius;
            break;
        case Shape::Box:
            radius = glm::length(own.size) * (1 + std::abs(own.taper));
            growth = (1 - std::abs(own.taper)) / (1 + std::abs(own.taper));
            break;
        case Shape::Ring: radius = own.radius + own.radius2; break;
    }
    const float widest = Largest(own.flatten);
    piece.centre = Transform(own.frame, middle * own.flatten);
    piece.stretch = widest / (piece.smallest * growth);
    piece.reach = piece.smallest * growth * radius;
    if (own.join == Join::Add) {
        m_Low = glm::min(m_Low, piece.centre - radius * widest);
        m_High = glm::max(m_High, piece.centre + radius * widest);
    }
    m_Pieces.push_back(piece);
}

float Field::Distance(const Piece& piece, vec3 p) {
    const Primitive& own = piece.primitive;
    p = Transform(piece.toFrame, p) / own.flatten;
    switch (own.shape) {
        case Shape::Capsule: return Capsule(own, piece.slope, p) * piece.smallest;
        case Shape::Ellipsoid: return Ellipsoid(own.size, p) * piece.smallest;
        case Shape::Box: return Box(own, p) * piece.smallest;
        case Shape::Ring: return Ring(own, p) * piece.smallest;
    }
    return 0;
}

// Tells without the shape's own formula that it cannot be nearer than `distance`.
bool Field::IsBeyond(const Piece& piece, vec3 p, float distance) {
    const vec3 way = p - piece.centre;
    const float least = (std::max(distance, 0.f) + piece.reach) * piece.stretch;
    return glm::dot(way, way) >= least * least;
}

float Field::At(vec3 p) const {
    float d = 1e9f;
    for (const Piece& piece : m_Pieces) {
        const float blend = piece.primitive.blend;
        switch (piece.primitive.join) {
            case Join::Add:
                if (!IsBeyond(piece, p, d + blend)) d = SmoothMin(d, Distance(piece, p), blend);
                break;
            case Join::Cut:
                if (!IsBeyond(piece, p, blend - d)) d = -SmoothMin(-d, Distance(piece, p), blend);
                break;
            case Join::Keep: d = -SmoothMin(-d, -Distance(piece, p), blend); break;
        }
    }
    return d;
}

// Four samples on a tetrahedron, so the result is 4 * step times the true gradient.
vec3 Field::Gradient(vec3 p, float step) const {
    vec3 sum(0);
    for (const vec3 corner : {vec3(1, -1, -1), vec3(-1, -1, 1), vec3(-1, 1, -1), vec3(1, 1, 1)})
        sum += corner * At(p + corner * step);
    return sum;
}

vec3 Field::Normal(vec3 p, float step) const {
    const vec3 gradient = Gradient(p, step);
    const float length = glm::length(gradient);
    return length > 1e-9f ? gradient / length : vec3(0, 1, 0);
}

// Always three steps: stopping when near enough saves a third of the time, but leaves edges ragged.
vec3 Field::Surface(vec3 p, float cell) const {
    for (int i = 0; i < 3; i++) {
        const vec3 gradient = Gradient(p, cell * .1f) / (.4f * cell);
        const float steep = glm::dot(gradient, gradient);
        if (steep < .04f) break;
        vec3 step = gradient * (At(p) / steep);
        const float length = glm::length(step);
        if (length > cell) step *= cell / length;
        p -= step;
    }
    return p;
}

std::vector<float> Field::BoneDistances(vec3 p, size_t bones) const {
    std::vector<float> nearest(bones, 1e9f);
    for (const Piece& piece : m_Pieces) {
        if (piece.primitive.join == Join::Add) {
            float& distance = nearest[size_t(piece.primitive.bone)];
            distance = std::min(distance, Distance(piece, p));
        }
    }
    return nearest;
}

bool Field::MayHold(vec3 p, float margin) const {
    return glm::all(glm::greaterThanEqual(p, m_Low - margin)) &&
           glm::all(glm::lessThanEqual(p, m_High + margin));
}

}  // namespace art
