#pragma once

#include "engine/Layers.h"
#include "engine/World.h"
#include "engine/physics/CharacterController.h"
#include "engine/physics/ColliderTree.h"

namespace game {

struct RayHit {
    Vec3 m_Point, m_Normal;
    float m_Distance = 0;
    Ptr<Collider> m_Collider;

    explicit operator bool() const { return m_Collider; }
    Object& GetObject() const { return m_Collider->GetObject(); }
    int GetLayer() const { return GetObject().GetLayer(); }
};

// All colliders of a world. Nothing moves by itself here: it answers rays, leads characters around obstacles,
// and reports who touches a trigger.
//     if (RayHit ground = world.Get<Physics>().Cast(above, {0, -1, 0}, 5, layers::Mask(layers::Ground)))
class Physics final : public System {
public:
    static constexpr float kUnlimited = 1e9f;

    explicit Physics(World& world) : System(world, {Phase::Collisions}) {}

    // The nearest collider on the ray. Triggers are never hit, nor is a collider in which the ray starts.
    RayHit Cast(Vec3 from, Vec3 direction, float length = kUnlimited, uint32_t layers = layers::kRays);
    // Every collider on the ray, the nearest first. Keep the list for further calls; it is emptied first.
    void CastAll(std::vector<RayHit>& hits, Vec3 from, Vec3 direction, float length = kUnlimited,
                 uint32_t layers = layers::kRays);

private:
    friend class Collider;
    friend class CharacterController;
    friend class Paths;

    enum class Report : uint8_t { Exit, Enter, Stay, Count };
    struct Pair {
        Ref<Collider> m_Trigger, m_Other;
    };

    void Add(Collider& collider);
    void Remove(Collider& collider);
    void Place(Collider& collider);
    void Update();  // takes notice of what moved
    Vec3 Move(CharacterController& controller, Vec3 way);
    bool CanWalk(Vec3 foot, Vec3 way, float radius, uint32_t layers);

    struct Walker {
        const Physics& m_Physics;
        uint32_t m_Layers;                        // that stop it
        const CharacterController* m_Controller;  // if it is one
    };
    static void Gather(const void* walker, Surroundings& into);
    template <class F>
    void ForRay(const Ray& ray, const float& length, uint32_t layers, const F& visit);

    void Run(Phase phase) override;
    void FindContacts(Collider& trigger);
    static bool CanReport(const Collider& trigger, const Collider& other);
    void Tell(Report report, const Pair& pair);

    ColliderTree m_Still, m_Moving;  // the first holds what never moved since it was enabled
    std::vector<Collider*> m_Triggers;
    uint32_t m_LastNumber = 0;
    Surroundings m_Surroundings;
    std::vector<Collider*> m_Touching;  // this and the next are kept for their memory
    std::vector<Pair> m_Reports[static_cast<size_t>(Report::Count)];
};

}  // namespace game
