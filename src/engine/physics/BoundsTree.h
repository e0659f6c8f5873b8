#pragma once

#include <cstdint>
#include <vector>

#include "engine/physics/Shapes.h"

namespace game {

// Finds items by their place. It keeps only their bounds; items are known by their number in Order().
class BoundsTree {
public:
    void Build(const std::vector<Bounds>& items);
    const std::vector<uint32_t>& Order() const { return m_Order; }  // what Build() made of the items' order
    void Grow(uint32_t item, const Bounds& bounds);                 // it moved

    // Calls visit(number) for every item that may lie within the bounds.
    template <class F>
    void Find(const Bounds& where, const F& visit) const;

    // Calls visit(number) for the items along the ray, roughly from near to far. `reach` ends the search; the
    // callback may shorten it.
    template <class F>
    void Find(const Ray& ray, const float& reach, const F& visit) const;

private:
    struct alignas(32) Node {
        Vec3 m_Corners[2];  // the low and the high one
        uint32_t m_First;   // item of a leaf, else the first of two nodes
        uint32_t m_Count;   // items of a leaf, else 0
    };
    static constexpr uint32_t kLeaf = 4;
    static constexpr int kDepth = 64;  // halves at each level, so never reached

    static uint32_t Half(uint32_t from, uint32_t to) { return from + (to - from) / 2; }
    void Split(uint32_t node, uint32_t from, uint32_t to, const std::vector<Bounds>& items);

    std::vector<Node> m_Nodes;
    std::vector<uint32_t> m_Order;
};

template <class F>
void BoundsTree::Find(const Bounds& where, const F& visit) const {
    if (m_Nodes.empty()) return;
    uint32_t waiting[kDepth];
    int count = 0;
    waiting[count++] = 0;
    while (count) {
        const Node& node = m_Nodes[waiting[--count]];
        if (!where.Meets({node.m_Corners[0], node.m_Corners[1]})) continue;
        if (node.m_Count) {
            for (uint32_t i = 0; i < node.m_Count; ++i) visit(node.m_First + i);
        } else {
            waiting[count++] = node.m_First;
            waiting[count++] = node.m_First + 1;
        }
    }
}

template <class F>
void BoundsTree::Find(const Ray& ray, const float& reach, const F& visit) const {
    if (m_Nodes.empty()) return;
    const auto invert = [](float part) { return 1 / (std::fabs(part) > 1e-20f ? part : 1e-20f); };
    const Vec3 inverse{invert(ray.m_Direction.x), invert(ray.m_Direction.y), invert(ray.m_Direction.z)};
    constexpr float kMissed = 3e38f;
    const bool left = inverse.x < 0, down = inverse.y < 0, back = inverse.z < 0;
    const auto enter = [&](const Node& node) {  // the distance at which the ray comes in
        const auto& corners = node.m_Corners;
        const float x = (corners[left].x - ray.m_From.x) * inverse.x;
        const float y = (corners[down].y - ray.m_From.y) * inverse.y;
        const float z = (corners[back].z - ray.m_From.z) * inverse.z;
        const float outX = (corners[!left].x - ray.m_From.x) * inverse.x;
        const float outY = (corners[!down].y - ray.m_From.y) * inverse.y;
        const float outZ = (corners[!back].z - ray.m_From.z) * inverse.z;
        const float in = std::max(std::max(x, y), std::max(z, 0.0f));
        return in <= std::min(std::min(outX, outY), outZ) ? in : kMissed;
    };
    uint32_t waiting[kDepth];
    float entered[kDepth];
    int count = 0;
    uint32_t index = 0;
    if (enter(m_Nodes[0]) > reach) return;
    while (true) {
        const Node& node = m_Nodes[index];
        if (node.m_Count) {
            for (uint32_t i = 0; i < node.m_Count; ++i) visit(node.m_First + i);
        } else {
            const float first = enter(m_Nodes[node.m_First]), second = enter(m_Nodes[node.m_First + 1]);
            const bool swap = second < first;  // the nearer one comes first
            const float near = swap ? second : first, far = swap ? first : second;
            if (far <= reach) {
                waiting[count] = node.m_First + !swap;
                entered[count++] = far;
            }
            if (near <= reach) {
                index = node.m_First + swap;
                continue;
            }
        }
        do
            if (--count < 0) return;
        while (entered[count] > reach);
        index = waiting[count];
    }
}

}  // namespace game
