#include <gtest/gtest.h>

#include "base/Random.h"
#include "engine/Settings.h"
#include "engine/physics/Physics.h"

namespace game {
namespace {

Random s_Random(1);
int s_Reports = 0;

void DoAnything(World& world);

// Does harm from inside the reports.
class Troublemaker : public Component {
public:
    static const ClassOf<Troublemaker, Component> s_Class;

private:
    void Hear(Collider& other) {
        EXPECT_TRUE(IsRunning() && other.IsRunning());
        ++s_Reports;
        if (s_Random.Int(0, 4) == 0) DoAnything(GetWorld());
        if (s_Random.Int(0, 20) == 0) other.GetObject().Destroy();
        if (s_Random.Int(0, 20) == 0) Destroy();
    }
    void OnTriggerEnter(Collider& other) override { Hear(other); }
    void OnTriggerStay(Collider& other) override { Hear(other); }
    void OnTriggerExit(Collider& other) override { Hear(other); }
};
const ClassOf<Troublemaker, Component> Troublemaker::s_Class{"Troublemaker"};

Vec3 AnyPoint() { return {s_Random.Float(-4, 4), s_Random.Float(0, 2), s_Random.Float(-4, 4)}; }

void AddBody(Object& parent) {
    Object& object = parent.AddChild("Body");
    object.SetPosition(AnyPoint());
    object.SetLayer(s_Random.Int(0, 21));
    if (s_Random.Int(0, 2)) object.MarkAsEntity();
    if (s_Random.Int(0, 3)) object.Add<Troublemaker>();
    if (s_Random.Int(0, 2)) object.Add<BoxCollider>().SetTrigger(s_Random.Int(0, 3));
    if (s_Random.Int(0, 2)) object.Add<CharacterController>();
    if (s_Random.Int(0, 3) == 0)
        object.Add<MeshCollider>().SetTriangles(std::make_shared<MeshCollider::Corners>(
            MeshCollider::Corners{AnyPoint(), AnyPoint(), AnyPoint(), AnyPoint(), AnyPoint(), AnyPoint()}));
}

void DoAnything(World& world) {
    Object& root = world.GetRoot();
    const Ptr<Object> any = root.GetChild(static_cast<size_t>(s_Random.Int(0, 60)));
    if (!any) return AddBody(root);
    const Ptr<Collider> collider = any->Get<Collider>();
    const Ptr<CharacterController> controller = any->Get<CharacterController>();
    switch (s_Random.Int(0, 12)) {
        case 0: return any->Destroy();
        case 1: return any->SetActive(!any->IsActiveSelf());
        case 2: return any->SetPosition(AnyPoint());
        case 3: return any->SetLayer(s_Random.Int(0, 32));
        case 4: return any->SetScale(AnyPoint());
        case 5: return AddBody(*any);
        case 6: return any->SetPosition({NAN, 0, 1e38f});
        case 7: return collider ? collider->SetEnabled(!collider->IsEnabled()) : void();
        case 8: return collider ? collider->SetTrigger(!collider->IsTrigger()) : void();
        case 9: return collider ? collider->Destroy() : void();
        case 10: return controller ? controller->Move(AnyPoint()) : void();
        default: world.Get<Physics>().Cast(AnyPoint(), AnyPoint());
    }
}

TEST(PhysicsChaos, ReportsMayDoAnything) {
    for (uint64_t seed = 1; seed <= 20; ++seed) {
        s_Random.Seed(seed);
        World world;
        for (int frame = 0; frame < 150; ++frame) {
            for (int i = 0; i < 10; ++i) DoAnything(world);
            world.Step(settings::kPhysicsStep);
        }
    }
    EXPECT_GT(s_Reports, 1000);
}

}  // namespace
}  // namespace game
