#include "Bullet.h"
#include "Folders.h"
#include "Rows.h"
#include "engine/Settings.h"
#include "engine/model/Classes.h"
#include "engine/motion/Animation.h"

using namespace game;

namespace {

constexpr float kFrame = 1 / 60.0f;

// Runs about, falls, and looks who comes near, as every figure of the game does.
class RunningFigure : public Component {
public:
    static const ClassOf<RunningFigure, Component> s_Class;

    void Start(const Runner& runner) {
        m_Runner = runner;
        GetObject().SetLayer(layers::Player);
        GetObject().MarkAsEntity();
        GetObject().SetPosition(runner.m_Start);
        m_Controller = &GetObject().Add<CharacterController>();
        Object& near = GetObject().AddChild("Near");
        near.SetLayer(layers::Trigger);
        BoxCollider& box = near.Add<BoxCollider>();
        box.SetTrigger(true);
        box.SetSize({2, 2, 3});
        GetObject().GetBelow<Animation>()->Play("run");
    }

private:
    void OnUpdate() override {
        const float time = GetWorld().GetClock().m_FrameTime;
        const Vec3 speed = m_Runner.SpeedAt(m_Frame++);
        m_Fall = m_Controller->IsGrounded() ? 0 : m_Fall - 20 * time;
        m_Controller->Move((speed + Vec3{0, m_Fall, 0}) * time);
        GetObject().SetForward(speed);
    }
    void OnTriggerStay(Collider&) override { ++m_Met; }

    Runner m_Runner{};
    Ref<CharacterController> m_Controller;
    float m_Fall = 0;
    int m_Frame = 0, m_Met = 0;
};
const ClassOf<RunningFigure, Component> RunningFigure::s_Class{"RunningFigure"};

class OurFrames {
public:
    OurFrames(const Arena& arena, int count) {
        arena.FillWorld(m_World.GetRoot());
        constexpr const char* kCast[] = {"Figures/hero.glb", "Figures/imp.glb", "Figures/lancer.glb"};
        size_t next = 0;
        for (const Runner& runner : MakeRunners(arena, count))
            m_World.Spawn(kCast[next++ % std::size(kCast)])->Add<RunningFigure>().Start(runner);
    }
    void Frame() { m_World.Step(kFrame); }

private:
    World m_World{ModelClasses(), Content(std::vector<std::string>{GAME_CONTENT, MADE_CONTENT})};
};

class BulletControllers {
public:
    BulletControllers(const Arena& arena, int count) : m_Arena(arena), m_Runners(MakeRunners(arena, count)) {
        btDiscreteDynamicsWorld& world = m_Arena.GetWorld();
        world.getPairCache()->setInternalGhostPairCallback(&m_GhostPairs);
        for (const Runner& runner : m_Runners) {
            m_Ghosts.push_back(std::make_unique<btPairCachingGhostObject>());
            btPairCachingGhostObject& ghost = *m_Ghosts.back();
            ghost.setWorldTransform(btTransform(btQuaternion::getIdentity(), ToBullet(runner.m_Start)));
            ghost.setCollisionShape(&m_Capsule);
            ghost.setCollisionFlags(btCollisionObject::CF_CHARACTER_OBJECT);
            world.addCollisionObject(&ghost, btBroadphaseProxy::CharacterFilter,
                                     btBroadphaseProxy::StaticFilter);
            m_Controllers.push_back(std::make_unique<btKinematicCharacterController>(
                &ghost, &m_Capsule, settings::kStepHeight, btVector3(0, 1, 0)));
        }
    }
    ~BulletControllers() {
        for (const auto& ghost : m_Ghosts) m_Arena.GetWorld().removeCollisionObject(ghost.get());
    }
    void Frame() {
        for (size_t i = 0; i < m_Controllers.size(); ++i) {
            m_Controllers[i]->setWalkDirection(ToBullet(m_Runners[i].SpeedAt(m_Frame) * kFrame));
            m_Controllers[i]->updateAction(&m_Arena.GetWorld(), kFrame);
        }
        ++m_Frame;
    }

private:
    BulletArena m_Arena;
    std::vector<Runner> m_Runners;
    btGhostPairCallback m_GhostPairs;
    btCapsuleShapeZ m_Capsule{0.4f, 1};  // the controller turns it upright
    std::vector<std::unique_ptr<btPairCachingGhostObject>> m_Ghosts;
    std::vector<std::unique_ptr<btKinematicCharacterController>> m_Controllers;
    int m_Frame = 0;
};

}  // namespace

void BenchFrames(Rows& rows) {
    const Arena arena(1), wideArena(2);
    OurFrames few(arena, 200), many(wideArena, 400);
    BulletControllers theirs(arena, 200);
    const auto runFew = [&] { few.Frame(); };
    const auto runMany = [&] { many.Frame(); };
    const auto runTheirs = [&] { theirs.Frame(); };
    for (int i = 0; i < 60; ++i) runFew(), runMany(), runTheirs();  // down to the ground
    rows.push_back({"frame of 200 figures, against the moves of 200 Bullet controllers",
                    Ratio(301, runFew, runTheirs), "of its time", 0.6, Row::Bound::AtMost});
    rows.push_back({"frame of 400 figures on twice the ground, against 200", Ratio(301, runMany, runFew),
                    "times as long", 2.2, Row::Bound::AtMost});
}
