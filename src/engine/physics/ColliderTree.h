#pragma once

#include "engine/physics/Collider.h"

namespace game {

// Finds colliders by their place.
class ColliderTree {
public:
    void Add(Collider& collider, const Bounds& bounds);
    void Remove(Collider& collider);
    void Move(Collider& collider, const Bounds& bounds);
    void Sort();      // makes searches quick again after many changes
    void Prepare() {  // before searches
        if (m_Items.size() - m_Sorted > kLoose || m_Moves > 2 * m_Items.size()) Sort();
    }
    // Whether a search for some layers is worth it; they may say so in vain.
    bool HasAny(uint32_t layers) const { return m_Layers & layers; }
    bool HasSolid(uint32_t layers) const { return m_SolidLayers & layers; }

    template <class F>
    void Find(const Bounds& where, const F& visit) const {
        const auto look = [&](size_t i) {
            if (m_Items[i].m_Bounds.Meets(where)) visit(*m_Items[i].m_Collider);
        };
        m_Tree.Find(where, look);
        for (size_t i = m_Sorted; i < m_Items.size(); ++i) look(i);
    }
    template <class F>
    void Find(const Ray& ray, const float& reach, const F& visit) const {
        const auto look = [&](size_t i) {
            if (m_Items[i].m_Collider) visit(*m_Items[i].m_Collider);
        };
        for (size_t i = m_Sorted; i < m_Items.size(); ++i) look(i);
        m_Tree.Find(ray, reach, look);
    }

private:
    void NoteLayer(const Collider& collider);

    static constexpr size_t kLoose = 16;

    struct Item {
        Bounds m_Bounds;
        Collider* m_Collider;  // none when it was removed
    };
    std::vector<Item> m_Items;
    uint32_t m_Layers = 0, m_SolidLayers = 0;
    size_t m_Moves = 0;   // since it was sorted
    size_t m_Sorted = 0;  // so many lie in the tree; the others came later
    BoundsTree m_Tree;
    std::vector<Item> m_Before;  // kept for their memory
    std::vector<Bounds> m_Bounds;
};

}  // namespace game
