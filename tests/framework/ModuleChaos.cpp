/*
 * Stresses the modules with random calls made from inside their own callbacks: scene events,
 * finished loads, released pool objects and component callbacks all lead back to one object that
 * changes scenes, loads and pools again. Each round seeds the generator, opens a fresh world,
 * mixes direct acts with frames and ends the world while the callbacks are still connected. What
 * counts is that the rounds survive, that callbacks really came and that nothing was logged.
 */
#include <random>

#include "FrameworkTest.h"

namespace game {
namespace {

constexpr unsigned kSeeds = 100;

// Seeded anew for each round, so the choices of a round depend on its seed and on the order of the
// calls.
std::mt19937 s_Random;

// Gives 0 to end - 1; end must be above 0, or the remainder divides by zero.
int Below(int end) { return static_cast<int>(s_Random() % static_cast<unsigned>(end)); }

// Does something rash to scenes, loads and pools whenever one of them calls.
struct Rascal : Live {
    explicit Rascal(FrameworkTest& test) : m_Test(test) {
        s_Rascal = this;
        test.m_Events->Subscribe(kSceneLoadProgress, On(&Rascal::Act, this));
        test.m_Events->Subscribe(kSceneLoaded, On(&Rascal::Act, this));
        test.m_Events->Subscribe(kSceneUnloaded, On(&Rascal::Act, this));
    }
    void Act() {
        ++m_Acts;
        // Acts nest, because an act can release an object whose Release acts again. Six levels may
        // run at once, with depths 0 to 5; a deeper one is counted and does nothing.
        if (m_Depth > 5) return;
        ++m_Depth;
        try {
            switch (Below(3)) {
                case 0: ActOnScenes(Below(2) ? kCourt : "Assets/Asset/Scenes/Rascals.scene"); break;
                case 1: ActOnLoads(); break;
                case 2: ActOnPools(std::to_string(Below(3)), std::to_string(Below(4))); break;
            }
        } catch (const std::exception&) {  // a missing pool, a name that is taken
        }
        // Reached after a caught exception too; otherwise each one would use up a level for good.
        --m_Depth;
    }
    void ActOnScenes(const std::string& key) {
        switch (Below(5)) {
            case 0: m_Test.m_Scenes->Unload(key); break;
            case 1: m_Test.m_Scenes->CancelLoads(); break;
            default: m_Test.m_Scenes->Load(key); break;
        }
    }
    void ActOnLoads() {
        const std::string key = Below(2) ? kImp : "Assets/Asset/Config/Paths.txt";
        const Handler<> act = On(&Rascal::Act, this);
        // Three of four draws are not 0, so loads outnumber releases.
        if (Below(4)) m_Test.m_Resources->Load(key, 0, {act, act, act});
        else m_Test.m_Resources->ReleaseUnused();
    }
    void ActOnPools(const std::string& name, const std::string& entry);

    static inline Ref<Rascal> s_Rascal;
    FrameworkTest& m_Test;
    int m_Depth = 0;
    int m_Acts = 0;
};

struct RascalInPool : PooledObject {
    explicit RascalInPool(const std::string& name) : PooledObject(name, {}) {}
    void Release(bool) override { Rascal::s_Rascal->Act(); }
};

// Stands below RascalInPool because creating one needs the complete type.
void Rascal::ActOnPools(const std::string& name, const std::string& entry) {
    ObjectPoolModule& pools = *m_Test.m_Pools;
    switch (Below(6)) {
        case 0: pools.Create(name, {.m_AutoRelease = 0.1f, .m_Capacity = Below(3), .m_Expiry = 0.1f}); break;
        case 1:
        case 2: pools.Find(name)->Register(new RascalInPool(entry), Below(2)); break;
        case 3: pools.Find(name)->Unspawn(pools.Find(name)->Spawn(entry)); break;
        case 4: pools.Destroy(name); break;
        case 5: pools.ReleaseUnused(); break;
    }
}

class RascalInScene : public Component {
public:
    static const ClassOf<RascalInScene, Component> s_Class;

private:
    void OnCreated() override { Rascal::s_Rascal->Act(); }
    void OnDisabled() override { Rascal::s_Rascal->Act(); }
    void OnDestroyed() override { Rascal::s_Rascal->Act(); }
};
const ClassOf<RascalInScene, Component> RascalInScene::s_Class{"Rascal"};

struct ModuleChaos : FrameworkTest {};

TEST_F(ModuleChaos, CallbacksMayDoAnythingToScenesLoadsAndPools) {
    const ClassInfo* const classes[] = {&RascalInScene::s_Class};
    for (unsigned seed = 0; seed < kSeeds; ++seed) {
        s_Random.seed(seed);
        Open(classes);
        Rascal rascal(*this);
        for (int i = 0; i < 60; ++i) {
            rascal.Act();
            Step();
        }
        // The world ends while rascal still lives, so callbacks from the shutdown find him through
        // s_Rascal.
        m_World.reset();
        // The loop alone makes 60 acts; one more proves that a callback has come.
        EXPECT_GT(rascal.m_Acts, 60);
    }
    EXPECT_EQ(TakeLog(), "");
}

}  // namespace
}  // namespace game
