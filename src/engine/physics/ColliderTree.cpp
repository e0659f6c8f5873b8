#include "engine/physics/ColliderTree.h"

#include "engine/Layers.h"

namespace game {

void ColliderTree::NoteLayer(const Collider& collider) {
    const uint32_t layer = layers::Mask(collider.GetObject().GetLayer());
    m_Layers |= layer;
    if (!collider.IsTrigger()) m_SolidLayers |= layer;
}

void ColliderTree::Add(Collider& collider, const Bounds& bounds) {
    collider.m_Tree = this;
    collider.m_Slot = static_cast<uint32_t>(m_Items.size());
    m_Items.push_back({bounds, &collider});
    NoteLayer(collider);
}

void ColliderTree::Remove(Collider& collider) {
    m_Items[collider.m_Slot] = {{}, nullptr};  // the empty bounds meet nothing
    collider.m_Tree = nullptr;
}

void ColliderTree::Move(Collider& collider, const Bounds& bounds) {
    m_Items[collider.m_Slot].m_Bounds = bounds;
    NoteLayer(collider);
    ++m_Moves;
    if (collider.m_Slot < m_Sorted) m_Tree.Grow(collider.m_Slot, bounds);
}

void ColliderTree::Sort() {
    std::erase_if(m_Items, [](const Item& item) { return !item.m_Collider; });
    m_Bounds.clear();
    for (const Item& item : m_Items) m_Bounds.push_back(item.m_Bounds);
    m_Tree.Build(m_Bounds);
    m_Before.swap(m_Items);
    m_Items.clear();
    m_Layers = m_SolidLayers = 0;
    m_Moves = 0;
    for (const uint32_t index : m_Tree.Order()) {
        m_Before[index].m_Collider->m_Slot = static_cast<uint32_t>(m_Items.size());
        m_Items.push_back(m_Before[index]);
        NoteLayer(*m_Before[index].m_Collider);
    }
    m_Sorted = m_Items.size();
}

}  // namespace game
