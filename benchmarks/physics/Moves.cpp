#include "Bullet.h"
#include "Rows.h"
#include "engine/Settings.h"

using namespace game;

namespace {

constexpr int kCount = 200;
constexpr float kFrame = 1 / 60.0f;
constexpr float kRadius = 0.4f, kHalf = 0.9f;
constexpr uint32_t kScenery = layers::MaskOf(layers::Ground, layers::Wall, layers::Obstacle);

// One move and two rays for each: the ground below, and what stands ahead.
class OurRun {
public:
    OurRun(const Arena& arena, const std::vector<Runner>& runners) : m_Runners(runners) {
        arena.FillWorld(m_World.GetRoot());
        for (const Runner& runner : runners) {
            Object& object = m_World.GetRoot().AddChild("Runner");
            object.SetLayer(layers::Player);
            object.SetPosition(runner.m_Start);
            m_Controllers.push_back(&object.Add<CharacterController>());
        }
        m_Falls.resize(runners.size());
    }
    void Frame(int frame) {
        Physics& physics = m_World.Get<Physics>();
        for (size_t i = 0; i < m_Runners.size(); ++i) {
            const Vec3 speed = m_Runners[i].SpeedAt(frame);
            CharacterController& controller = *m_Controllers[i];
            m_Falls[i] = controller.IsGrounded() ? 0 : m_Falls[i] - 20 * kFrame;
            controller.Move((speed + Vec3{0, m_Falls[i], 0}) * kFrame);
            const Vec3 at = controller.GetObject().GetPosition();
            m_Hits += bool(physics.Cast(at + Vec3{0, 2, 0}, {0, -1, 0}, 2.1f, layers::Mask(layers::Ground)));
            m_Hits += bool(physics.Cast(at + Vec3{0, 1, 0}, speed, 10, kScenery));
        }
    }
    int m_Hits = 0;

private:
    const std::vector<Runner>& m_Runners;
    World m_World;
    std::vector<CharacterController*> m_Controllers;
    std::vector<float> m_Falls;
};

// The same moves with convexSweepTest: along the planes in the way, over steps, and down to the ground.
class BulletRun {
public:
    BulletRun(const Arena& arena, const std::vector<Runner>& runners) : m_Runners(runners), m_Arena(arena) {
        for (const Runner& runner : runners)
            m_Bodies.push_back({ToBullet(runner.m_Start + Vec3{0, kHalf, 0}), 0, false});
    }
    void Frame(int frame) {
        for (size_t i = 0; i < m_Runners.size(); ++i) {
            Body& body = m_Bodies[i];
            const btVector3 speed = ToBullet(m_Runners[i].SpeedAt(frame));
            body.m_Fall = body.m_Grounded ? 0 : body.m_Fall - 20 * kFrame;
            Move(body, speed * kFrame, -body.m_Fall * kFrame);
            const btVector3& at = body.m_Centre;
            Cast(at + btVector3(0, 2 - kHalf, 0), at + btVector3(0, -0.1f - kHalf, 0));
            Cast(at, at + speed.normalized() * 10);
        }
    }
    int m_Hits = 0;

private:
    static constexpr float kSkin = 0.01f, kStep = settings::kStepHeight, kFlat = 0.7f;

    struct Body {
        btVector3 m_Centre;
        float m_Fall;
        bool m_Grounded;
    };

    void Move(Body& body, const btVector3& along, float down) {
        btVector3 at = body.m_Centre, normal;
        const bool blocked = Slide(at, along);
        if (blocked && body.m_Grounded) {
            btVector3 above = body.m_Centre;
            Sweep(above, {0, kStep, 0}, normal);
            Slide(above, along);
            const bool lands = Sweep(above, {0, -kStep, 0}, normal) && normal.y() > kFlat;
            if (lands && (above - at).dot(along) > 0) {
                body.m_Centre = above;
                return;
            }
        }
        btVector3 ground = at;
        const bool stands =
            Sweep(ground, {0, -std::max(down, body.m_Grounded ? kStep : 0), 0}, normal) && normal.y() > kFlat;
        if (stands) at = ground;
        else if (down > 0) Slide(at, {0, -down, 0});
        body = {at, body.m_Fall, stands};
    }
    bool Slide(btVector3& at, btVector3 way) {
        btVector3 normal;
        bool wall = false;
        for (int round = 0; round < 6 && way.length2() > 1e-10f; ++round) {
            const btVector3 before = at;
            if (!Sweep(at, way, normal)) break;
            wall |= normal.y() < kFlat;
            way -= at - before;
            way -= normal * way.dot(normal);
        }
        return wall;
    }
    bool Sweep(btVector3& at, const btVector3& way, btVector3& normal) {
        const btVector3 to = at + way;
        btCollisionWorld::ClosestConvexResultCallback result(at, to);
        btTransform start = btTransform::getIdentity(), end = start;
        start.setOrigin(at);
        end.setOrigin(to);
        m_Arena.GetWorld().convexSweepTest(&m_Capsule, start, end, result);
        if (!result.hasHit()) {
            at = to;
            return false;
        }
        normal = result.m_hitNormalWorld;
        const float closing = -way.dot(normal);
        const float back = closing > 1e-9f ? kSkin / closing : 1;
        at += way * std::max(result.m_closestHitFraction - back, 0.0f);
        return true;
    }
    void Cast(const btVector3& from, const btVector3& to) {
        btCollisionWorld::ClosestRayResultCallback result(from, to);
        m_Arena.GetWorld().rayTest(from, to, result);
        m_Hits += result.hasHit();
    }

    const std::vector<Runner>& m_Runners;
    BulletArena m_Arena;
    btCapsuleShape m_Capsule{kRadius, 2 * (kHalf - kRadius)};
    std::vector<Body> m_Bodies;
};

}  // namespace

void BenchMoves(Rows& rows) {
    const Arena arena(1);
    const std::vector<Runner> runners = MakeRunners(arena, kCount);
    OurRun ours(arena, runners);
    BulletRun theirs(arena, runners);
    int ourFrame = 0, theirFrame = 0;
    const auto runOurs = [&] { ours.Frame(ourFrame++); };
    const auto runTheirs = [&] { theirs.Frame(theirFrame++); };
    for (int i = 0; i < 60; ++i) runOurs(), runTheirs();  // down to the ground
    rows.push_back({"200 capsule moves and 400 rays, against Bullet's convexSweepTest",
                    Ratio(301, runTheirs, runOurs), "times as fast", 3});
}
