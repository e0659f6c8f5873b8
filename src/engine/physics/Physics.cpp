#include "engine/physics/Physics.h"

#include "engine/Settings.h"

namespace game {

void Physics::Add(Collider& collider) {
    collider.m_Physics = this;
    collider.m_Number = ++m_LastNumber;
    if (collider.IsTrigger()) m_Triggers.push_back(&collider);
    Place(collider);
}

void Physics::Remove(Collider& collider) {
    if (collider.m_Tree) collider.m_Tree->Remove(collider);
    if (collider.IsTrigger()) std::erase(m_Triggers, &collider);
    collider.m_Physics = nullptr;
    collider.m_Contacts.clear();
    ++collider.m_Session;
}

void Physics::Place(Collider& collider) {
    Object& object = collider.GetObject();
    object.m_TellsMoves = true;
    const Matrix& matrix = object.GetMatrix();  // from now on it tells
    if (layers::Mask(object.GetLayer()) & layers::kCameras) {
        if (collider.m_Tree) collider.m_Tree->Remove(collider);
        return;
    }
    Bounds& bounds = collider.m_Bounds;
    bounds = collider.Place(matrix);
    if (!std::isfinite(Length(bounds.m_Low)) || !std::isfinite(Length(bounds.m_High))) bounds = {};
    if (collider.m_Tree) collider.m_Tree->Move(collider, bounds);
    else m_Still.Add(collider, bounds);
}

void Physics::Update() {
    std::vector<Ref<Object>>& moved = GetWorld().m_Moved;
    for (Object* object : moved) {
        if (!object) continue;
        for (Component* component : object->GetComponents()) {
            if (!component->IsRunning() || !component->GetClass()->Is(Collider::s_Class)) continue;
            Collider& collider = static_cast<Collider&>(*component);
            if (collider.m_Tree == &m_Still) {
                m_Still.Remove(collider);
                m_Moving.Add(collider, collider.m_Bounds);
            }
            Place(collider);
        }
    }
    moved.clear();
    m_Still.Prepare();
    m_Moving.Prepare();
}

template <class F>
void Physics::ForRay(const Ray& ray, const float& length, uint32_t layers, const F& visit) {
    const auto look = [&](const Collider& collider) {
        if (!collider.IsTrigger() && (layers::Mask(collider.GetObject().GetLayer()) & layers))
            visit(collider);
    };
    for (const ColliderTree* tree : {&m_Moving, &m_Still})
        if (tree->HasSolid(layers)) tree->Find(ray, length, look);
}

RayHit Physics::Cast(Vec3 from, Vec3 direction, float length, uint32_t layers) {
    Update();
    const Ray ray{from, Normalized(direction)};
    RayHit hit;
    if (ray.m_Direction == Vec3{}) return hit;
    ForRay(ray, length, layers, [&](const Collider& collider) {
        if (collider.Hit(ray, length, hit.m_Normal)) hit.m_Collider = const_cast<Collider*>(&collider);
    });
    if (hit) {
        hit.m_Distance = length;
        hit.m_Point = ray.At(length);
    }
    return hit;
}

void Physics::CastAll(std::vector<RayHit>& hits, Vec3 from, Vec3 direction, float length, uint32_t layers) {
    Update();
    hits.clear();
    const Ray ray{from, Normalized(direction)};
    if (ray.m_Direction == Vec3{}) return;
    ForRay(ray, length, layers, [&](const Collider& collider) {
        float distance = length;
        Vec3 normal;
        if (collider.Hit(ray, distance, normal))
            hits.push_back({ray.At(distance), normal, distance, const_cast<Collider*>(&collider)});
    });
    std::sort(hits.begin(), hits.end(),
              [](const RayHit& a, const RayHit& b) { return a.m_Distance < b.m_Distance; });
}

Vec3 Physics::Move(CharacterController& controller, Vec3 way) {
    Update();
    Capsule capsule = controller.m_Capsule;
    const Walker walker{*this, layers::Meeting(controller.GetObject().GetLayer()), &controller};
    Walk(m_Surroundings, &Gather, &walker).Move(capsule, controller.m_Grounded, way);
    return capsule.m_Centre - controller.m_Capsule.m_Centre;
}

// Whether a capsule on the ground gets to the way's end without turning aside.
bool Physics::CanWalk(Vec3 foot, Vec3 way, float radius, uint32_t layers) {
    Update();
    const Vec3 up{0, settings::kWalkerHeight / 2, 0};
    Capsule capsule{foot + up, radius, std::max(up.y - radius, 0.0f)};
    const Vec3 goal = capsule.m_Centre + way;
    bool grounded = true;
    const Walker walker{*this, layers, nullptr};
    Walk(m_Surroundings, &Gather, &walker).Move(capsule, grounded, way);
    const Vec3 off = capsule.m_Centre - goal;
    return off.x * off.x + off.z * off.z < 0.01f * 0.01f;
}

void Physics::Gather(const void* data, Surroundings& into) {
    const Walker& walker = *static_cast<const Walker*>(data);
    const CharacterController* controller = walker.m_Controller;
    const uint32_t layers = walker.m_Layers;
    const auto add = [&](const Collider& other) {
        const Object& object = other.GetObject();
        if (other.IsTrigger() || !(layers::Mask(object.GetLayer()) & layers)) return;
        if (controller && (controller->IsIgnored(other) || object.IsBelow(controller->GetObject()))) return;
        other.Gather(into);
    };
    const Physics& physics = walker.m_Physics;
    for (const ColliderTree* tree : {&physics.m_Still, &physics.m_Moving})
        if (tree->HasSolid(layers)) tree->Find(into.GetRegion(), add);
}

}  // namespace game
