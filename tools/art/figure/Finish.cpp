#include "art/figure/Finish.h"

#include <algorithm>

namespace art {

Finish::Finish(const Figure& figure, const Part& part, const Shell& shell) : m_Figure(figure), m_Part(part) {
    for (const vec3 point : shell.points) {
        m_Bottom = std::min(m_Bottom, point.y);
        m_Top = std::max(m_Top, point.y);
    }
}

Vertex Finish::At(vec3 point) const {
    Vertex vertex{};
    vertex.place = point;
    // From the field, never from the triangles: few of them, yet smooth light.
    vertex.normal = m_Part.field.Normal(point, m_Part.cell * .35f);
    const float height = (point.y - m_Bottom) / std::max(m_Top - m_Bottom, 1e-4f);
    const vec3 colour = glm::mix(m_Part.bottom, m_Part.top, glm::smoothstep(0.f, .8f, height));
    vertex.colour = colour * colour;
    vertex.occlusion = Occlusion(point, vertex.normal);
    vertex.edge = Edge(point, vertex.normal);
    Weigh(vertex);
    return vertex;
}

// Five looks along the normal: what is nearer than the way gone stands in the light.
float Finish::Occlusion(vec3 point, vec3 normal) const {
    float shadow = 0;
    float weight = 1;
    for (int step = 1; step <= 5; step++) {
        const float way = .03f * float(step * step) + .02f;
        const vec3 probe = point + normal * way;
        float nearest = way;
        for (const Part& other : m_Figure.parts)
            if (other.kind != Kind::Glow && other.field.MayHold(probe, way))
                nearest = std::min(nearest, other.field.At(probe));
        shadow += weight * (way - std::max(nearest, 0.f)) / way;
        weight *= .75f;
    }
    return std::clamp(1 - shadow * .42f * m_Part.occlusion, 0.f, 1.f);
}

// Just below an edge the surface is nearer than the way back to it.
float Finish::Edge(vec3 point, vec3 normal) const {
    const float depth = m_Part.cell * 1.2f + .02f;
    return std::clamp((m_Part.field.At(point - normal * depth) + depth) / depth * 1.6f, 0.f, 1.f);
}

void Finish::Weigh(Vertex& vertex) const {
    const std::vector<float> distance =
        m_Part.field.BoneDistances(vertex.place, m_Figure.skeleton.bones.size());
    std::vector<int> order(distance.size());
    for (size_t i = 0; i < order.size(); i++) order[i] = int(i);
    std::stable_sort(order.begin(), order.end(),
                     [&](int a, int b) { return distance[size_t(a)] < distance[size_t(b)]; });
    order.resize(4, order[0]);

    const float nearest = distance[size_t(order[0])];
    float weight[4] = {1, 0, 0, 0};
    float sum = 1;
    // Pieces of a thing are stiff.
    for (int i = 1; i < 4 && !m_Figure.skeleton.IsThing(); i++) {
        const double share = Exponential(-std::min(distance[size_t(order[size_t(i)])] - nearest, 1.f) / .055);
        weight[i] = share < .03 || order[size_t(i)] == order[0] ? 0 : float(share);
        sum += weight[i];
    }
    int rest = 255;
    for (int i = 3; i > 0; i--) {
        vertex.weights[i] = uint8_t(weight[i] / sum * 255);
        vertex.bones[i] = vertex.weights[i] ? uint8_t(order[size_t(i)]) : uint8_t(0);
        rest -= vertex.weights[i];
    }
    vertex.bones[0] = uint8_t(order[0]);
    vertex.weights[0] = uint8_t(rest);
}

}  // namespace art
