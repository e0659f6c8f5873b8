/*
 * Lets entities show, hide, attach and destroy one another at random from inside their own
 * callbacks, to prove that the module stands it. Rogue::Act is called by the callbacks and sets
 * off further callbacks, so it nests. The generator is seeded per round, so a round's choices
 * depend on its seed and on the order of the calls to Below.
 */
#include <random>

#include "FrameworkTest.h"

namespace game {
namespace {

constexpr unsigned kSeeds = 300;

std::mt19937 s_Random;
EntityModule* s_Entities = nullptr;
int s_LastId = 0;
int s_Depth = 0;
int s_Shown = 0, s_Hidden = 0;

// Gives 0 up to end - 1, so end must be above 0.
int Below(int end) { return static_cast<int>(s_Random() % static_cast<unsigned>(end)); }

// Does something rash to the entities in each of its callbacks.
class Rogue : public EntityLogic {
public:
    static const ClassOf<Rogue, EntityLogic> s_Class;

    static void Act() {
        // Nested acts stop at seven deep, or callbacks could call one another without end.
        if (s_Depth > 6) return;
        ++s_Depth;
        // Both may name the same entity, one that is gone or one still loading; such clashes are
        // wanted.
        const int id = 1 + Below(s_LastId), other = 1 + Below(s_LastId);
        try {
            switch (Below(11)) {
                case 0:
                case 1:
                case 2:
                    // Bounds each round, since entities that show others could otherwise multiply
                    // forever.
                    if (s_LastId < 60)
                        s_Entities->Show(++s_LastId, s_Class, kImp, Below(2) ? "Role" : "Effect", 90, true);
                    break;
                case 3: s_Entities->Hide(id); break;
                case 4:
                case 5: s_Entities->Attach(id, other); break;
                case 6:
                    s_Entities->Attach(id, other, s_Entities->Find(other)->GetObject().Find("Hand"));
                    break;
                case 7: s_Entities->Detach(id); break;
                case 8: s_Entities->DetachChildren(id); break;
                case 9: s_Entities->Find(id)->SetVisible(Below(2) > 0); break;
                case 10:
                    if (Below(20) == 0) s_Entities->HideAllShown();
                    else if (Below(4) == 0) s_Entities->Find(id)->GetObject().Destroy();
                    break;
            }
        } catch (const std::exception&) {  // a missing target, a parent below its child
        }
        --s_Depth;
    }

protected:
    void OnInit(const Value&) override { Act(); }
    void OnShow(const Value&) override {
        ++s_Shown;
        EXPECT_TRUE(IsAvailable());
        Act();
        HideMaybe();
    }
    void OnHide(bool, const Value&) override {
        ++s_Hidden;
        // An entity must still be found under its id during its own hide.
        EXPECT_EQ(s_Entities->Find(GetId()), this);
        Act();
    }
    void OnAttached(EntityLogic&, Object&, const Value&) override { Act(); }
    void OnDetached(EntityLogic&, const Value&) override { Act(); }
    void OnAttachTo(EntityLogic&, Object&, const Value&) override { Act(); }
    void OnDetachFrom(EntityLogic&, const Value&) override { Act(); }
    void OnUpdate(float, float) override {
        Act();
        HideMaybe();
    }
    void HideMaybe() {
        if (Below(8) == 0) s_Entities->Hide(*this);
    }

private:
    void OnEnabled() override { Act(); }
    void OnDisabled() override { Act(); }
    void OnDestroyed() override { Act(); }
};
const ClassOf<Rogue, EntityLogic> Rogue::s_Class{"Rogue"};

struct EntityChaos : FrameworkTest {};

TEST_F(EntityChaos, CallbacksMayDoAnythingToEntities) {
    for (unsigned seed = 0; seed < kSeeds; ++seed) {
        Open();
        // Fetched again after each Open, so that the pointer belongs to the current round.
        s_Entities = m_Entities;
        s_Random.seed(seed);
        // The first id handed out is 2, so id 1 is a target that never exists.
        s_LastId = 1;
        for (int i = 0; i < 8; ++i) s_Entities->Show(++s_LastId, Rogue::s_Class, kImp, "Role", 90, true);
        Step(25);
        s_Entities->HideAllShown();
    }
    // The last world ends before the counting, so hides during its shutdown are included. The
    // counts run over all rounds: 2400 shown would need more than 1800 hidden.
    m_World.reset();
    EXPECT_GT(s_Shown, 2000);
    EXPECT_GT(s_Hidden, s_Shown * 3 / 4);  // the rest lost their objects without a hide
    EXPECT_EQ(TakeLog(), "");
}

}  // namespace
}  // namespace game
