#pragma once

#include <memory>

#include "engine/Object.h"
#include "engine/physics/BoundsTree.h"
#include "engine/physics/Walk.h"

namespace game {

class ColliderTree;
class Model;
class Physics;

// A body that stops characters and rays, or a trigger volume. Its object's layer says whom it meets; see
// Layers.h. It follows its object at once.
class Collider : public Component {
public:
    static const ClassOf<Collider, Component> s_Class;

    // A trigger stops nobody. Instead the components of both objects hear OnTriggerEnter, OnTriggerStay and
    // OnTriggerExit when it touches something, provided that one of the two belongs to an entity.
    bool IsTrigger() const { return m_Trigger; }
    void SetTrigger(bool trigger);

    // The surface of a solid one in the world. None for a character.
    virtual std::span<const Triangle> GetTriangles() const { return {}; }

protected:
    void Changed();  // its shape did

private:
    friend class ColliderTree;
    friend class Physics;
    friend class BoxCollider;
    friend class MeshCollider;
    friend class CharacterController;

    struct Contact {
        Ref<Collider> m_Other;
        uint32_t m_Since = 0;  // the other's m_Session
    };

    void OnEnabled() final;
    void OnDisabled() final;

    virtual Bounds Place(const Matrix& matrix) = 0;  // where it lies in the world now
    virtual void Gather(Surroundings&) const {}      // its triangles; none when it stops no character
    virtual bool Hit(const Ray& ray, float& distance, Vec3& normal) const = 0;  // when nearer than that
    virtual bool Touches(const Collider& other) const = 0;
    virtual bool Touches(const Capsule& capsule) const = 0;
    virtual bool Touches(const Block& block) const = 0;
    virtual bool Touches(const Triangle& triangle) const = 0;

    bool m_Trigger = false;
    Bounds m_Bounds;
    Physics* m_Physics = nullptr;    // while it runs
    ColliderTree* m_Tree = nullptr;  // none: on a layer that never collides
    uint32_t m_Slot = 0;             // there
    uint32_t m_Number = 0;           // in order of enabling
    uint32_t m_Session = 0;          // grows when contacts are forgotten
    std::vector<Contact> m_Contacts;
};

class BoxCollider final : public Collider {
public:
    static const ClassOf<BoxCollider, Collider> s_Class;

    // Before the object's scale. Without a size of its own it is as large as the widget on its object; in the
    // world, 1 unit each way.
    Vec3 GetSize() const { return m_Size == Vec3{} ? Vec3{1, 1, 1} : m_Size; }
    Vec3 GetOwnSize() const { return m_Size; }  // 0 until it is set: widgets give such a one theirs
    void SetSize(Vec3 size);
    Vec3 GetCentre() const { return m_Centre; }
    void SetCentre(Vec3 centre);
    const Block& GetBlock() const { return m_Block; }  // in the world
    std::span<const Triangle> GetTriangles() const override { return m_Triangles; }

private:
    Bounds Place(const Matrix& matrix) override;
    void Gather(Surroundings& into) const override;
    bool Hit(const Ray& ray, float& distance, Vec3& normal) const override;
    bool Touches(const Collider& other) const override { return other.Touches(m_Block); }
    bool Touches(const Capsule& capsule) const override { return Overlap(capsule, m_Block); }
    bool Touches(const Block& block) const override { return Overlap(block, m_Block); }
    bool Touches(const Triangle& triangle) const override { return Overlap(m_Block, triangle); }

    Vec3 m_Size, m_Centre;
    Block m_Block;
    std::array<Triangle, 12> m_Triangles;  // of a solid one
};

// Any surface, for things that stand still: each move builds its search tree again.
//     - MeshCollider: {Model: Figures/arch.glb}
class MeshCollider final : public Collider {
public:
    static const ClassOf<MeshCollider, Collider> s_Class;

    MeshCollider();
    ~MeshCollider() override;
    const Shared<Model>& GetModel() const { return m_Model; }
    void SetModel(const Shared<Model>& model);  // all its meshes, as they stand at rest

    // Three corners for each triangle, in the object's space; see Triangle for its front.
    using Corners = std::vector<Vec3>;
    void SetTriangles(std::shared_ptr<const Corners> corners);
    std::span<const Triangle> GetTriangles() const override { return m_Triangles; }

private:
    Bounds Place(const Matrix& matrix) override;
    void Gather(Surroundings& into) const override;
    bool Hit(const Ray& ray, float& distance, Vec3& normal) const override;
    bool Touches(const Collider& other) const override;
    bool Touches(const Capsule& capsule) const override { return AnyTouches(capsule, capsule.GetBounds()); }
    bool Touches(const Block& block) const override { return AnyTouches(block, block.GetBounds()); }
    bool Touches(const Triangle& triangle) const override {
        return AnyTouches(triangle, triangle.GetBounds());
    }
    template <class Shape>
    bool AnyTouches(const Shape& shape, const Bounds& bounds) const;

    Shared<Model> m_Model;
    std::shared_ptr<const Corners> m_Corners;
    std::vector<Triangle> m_Triangles;  // in the world, in the tree's order
    BoundsTree m_Tree;
};

// Only a mark: nothing in this world is moved by forces.
class RigidBody final : public Component {
public:
    static const ClassOf<RigidBody, Component> s_Class;
};

}  // namespace game
