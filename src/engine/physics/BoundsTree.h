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
        Vec3 m_Low;
        uint32_t m_First;  // item of a leaf, else the first of two nodes
        Vec3 m_High;
        uint32_t m_Count;  // items of a leaf, else 0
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
        if (!where.Meets({node.m_Low, node.m_High})) continue;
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
    const auto enter = [&](const Node& node) {  // the distance at which the ray comes in
        const Vec3 a = (node.m_Low - ray.m_From) * inverse, b = (node.m_High - ray.m_From) * inverse;
        const float in = std::max({std::min(a.x, b.x), std::min(a.y, b.y), std::min(a.z, b.z), 0.0f});
        const float out = std::min({std::max(a.x, b.x), std::max(a.y, b.y), std::max(a.z, b.z)});
        return in <= out ? in : kMissed;
    };
    struct {
        uint32_t m_Node;
        float m_Enter;
    } waiting[kDepth];
    int count = 0;
    if (const float root = enter(m_Nodes[0]); root < kMissed) waiting[count++] = {0, root};
    while (count) {
        const auto [index, entered] = waiting[--count];
        if (entered > reach) continue;
        const Node& node = m_Nodes[index];
        if (node.m_Count) {
            for (uint32_t i = 0; i < node.m_Count; ++i) visit(node.m_First + i);
            continue;
        }
        const float first = enter(m_Nodes[node.m_First]), second = enter(m_Nodes[node.m_First + 1]);
        const bool swap = first < second;  // the nearer one goes on top
        const float far = swap ? second : first, near = swap ? first : second;
        if (far <= reach) waiting[count++] = {node.m_First + swap, far};
        if (near <= reach) waiting[count++] = {node.m_First + !swap, near};
    }
}

}  // namespace game
