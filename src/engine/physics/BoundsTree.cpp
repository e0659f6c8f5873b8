#include "engine/physics/BoundsTree.h"

#include <numeric>

namespace game {

void BoundsTree::Build(const std::vector<Bounds>& items) {
    m_Nodes.clear();
    m_Order.resize(items.size());
    std::iota(m_Order.begin(), m_Order.end(), 0u);
    if (items.empty()) return;
    m_Nodes.emplace_back();
    Split(0, 0, static_cast<uint32_t>(items.size()), items);
}

void BoundsTree::Grow(uint32_t item, const Bounds& bounds) {
    for (uint32_t index = 0, from = 0, to = static_cast<uint32_t>(m_Order.size());;) {
        Node& node = m_Nodes[index];
        Bounds grown{node.m_Corners[0], node.m_Corners[1]};
        grown.Add(bounds);
        node.m_Corners[0] = grown.m_Low;
        node.m_Corners[1] = grown.m_High;
        if (node.m_Count) return;
        const uint32_t half = Half(from, to);
        index = node.m_First + (item >= half);
        (item < half ? to : from) = half;
    }
}

// Halves the items along the axis on which their middles lie furthest apart.
void BoundsTree::Split(uint32_t node, uint32_t from, uint32_t to, const std::vector<Bounds>& items) {
    const auto middle = [&items](uint32_t item) { return items[item].m_Low + items[item].m_High; };
    Bounds all, middles;
    for (uint32_t i = from; i < to; ++i) {
        all.Add(items[m_Order[i]]);
        middles.Add(middle(m_Order[i]));
    }
    m_Nodes[node] = {{all.m_Low, all.m_High}, from, to - from};
    if (to - from <= kLeaf) return;

    const Vec3 size = middles.m_High - middles.m_Low;
    float Vec3::*axis = size.x > size.z ? &Vec3::x : &Vec3::z;
    if (size.y > size.*axis) axis = &Vec3::y;
    const uint32_t half = Half(from, to);
    std::nth_element(m_Order.begin() + from, m_Order.begin() + half, m_Order.begin() + to,
                     [&](uint32_t a, uint32_t b) { return middle(a).*axis < middle(b).*axis; });

    const auto first = static_cast<uint32_t>(m_Nodes.size());
    m_Nodes.resize(first + 2);
    m_Nodes[node].m_First = first;
    m_Nodes[node].m_Count = 0;
    Split(first, from, half, items);
    Split(first + 1, half, to, items);
}

}  // namespace game
