/*
 * Checks how the entity module shows, updates, attaches, hides and announces entities. A Show only
 * asks for an entity; it is made in a later Step, which is why tests step before they call Get.
 * Imp writes its callbacks as words into the shared s_Story, and tests compare the whole text, so
 * the order of the calls is checked along with the calls themselves. TakeStory empties the story,
 * so each comparison covers only what happened since the last one.
 */
#include "FrameworkTest.h"

namespace game {
namespace {

std::string s_Story;  // what the entities were told

void Tell(const std::string& what) { s_Story += (s_Story.empty() ? "" : " ") + what; }

struct ImpData {
    std::string m_Name;
};

class Imp : public EntityLogic {
public:
    static const ClassOf<Imp, EntityLogic> s_Class;

    std::string m_Name;
    // The id of another entity to hide from within this one's own OnHide; 0 means none.
    int m_HidesFirst = 0;

protected:
    void OnInit(const Value& data) override {
        // Without ImpData the name stays empty, and the story then shows a bare word such as
        // "hide:".
        if (const auto* own = data.Find<const ImpData>()) m_Name = own->m_Name;
        Tell("init:" + m_Name);
    }
    void OnShow(const Value&) override { Tell("show:" + m_Name); }
    void OnHide(bool isShutdown, const Value& data) override {
        if (m_HidesFirst) FindModule<EntityModule>(GetWorld())->Hide(m_HidesFirst);
        EXPECT_TRUE(IsAlive());
        // Reading the position here proves that the object still exists during the hide. It is
        // told only when x is not 0, as in "hide:sword@7".
        const float x = GetObject().GetPosition().x;
        Tell((isShutdown ? "quit:" : "hide:") + m_Name + (x != 0 ? "@" + std::to_string(int(x)) : ""));
        if (data) Tell("with:" + std::string(data.ToText()));
    }
    void OnAttachTo(EntityLogic& parent, Object& place, const Value&) override {
        Tell(m_Name + ">" + static_cast<Imp&>(parent).m_Name + "/" + place.GetName());
    }
    void OnAttached(EntityLogic& child, Object&, const Value&) override {
        Tell(m_Name + "<" + static_cast<Imp&>(child).m_Name);
    }
    void OnDetachFrom(EntityLogic&, const Value&) override { Tell("off:" + m_Name); }
    void OnUpdate(float, float) override { Tell("update:" + m_Name); }
};
const ClassOf<Imp, EntityLogic> Imp::s_Class{"Imp"};

struct Entities : FrameworkTest {
    Entities() { s_Story.clear(); }
    void Show(int id, const std::string& name, const std::string& group = "Role") {
        m_Entities->Show(id, Imp::s_Class, kImp, group, 90, true, ImpData{name});
    }
    // The entity must already be shown and must be an Imp, for neither is checked here.
    Imp& Get(int id) { return static_cast<Imp&>(*m_Entities->Find(id)); }
    std::string TakeStory() { return std::exchange(s_Story, {}); }
};

TEST_F(Entities, AreShownLaterAndUpdatedGroupByGroup) {
    Show(1, "effect", "Effect");
    Show(2, "hero");
    Show(3, "ghost", "Other");
    Show(4, "door", "SceneUnit");
    EXPECT_EQ(TakeStory(), "");
    EXPECT_TRUE(m_Entities->IsLoading(2));
    EXPECT_FALSE(m_Entities->Find(2));
    Step();
    // Entities come to life in the order they were asked for, but are updated by group: SceneUnit,
    // Role, Effect, then the group called Other.
    EXPECT_EQ(TakeStory(),
              "init:effect show:effect init:hero show:hero init:ghost show:ghost init:door show:door "
              "update:door update:hero update:effect update:ghost");
    EXPECT_FALSE(m_Entities->IsLoading(2));
    EXPECT_TRUE(Get(2).IsAvailable());

    Get(2).SetVisible(false);
    EXPECT_FALSE(Get(2).GetObject().IsActive());
    Step();
    // The hidden-from-sight hero is still updated; visibility only switches his object off.
    EXPECT_EQ(TakeStory(), "update:door update:hero update:effect update:ghost");

    const Ref<Object> instance = &Get(2).GetObject();
    m_Entities->Hide(2, "gift");
    EXPECT_EQ(TakeStory(), "hide:hero with:gift");
    EXPECT_FALSE(m_Entities->Find(2));
    // The reference turns false because the hide destroys the object.
    EXPECT_FALSE(instance);
    // Hiding what is already gone does nothing and logs nothing.
    m_Entities->Hide(2);
    EXPECT_EQ(TakeStory() + TakeLog(), "");
}

TEST_F(Entities, HidingCancelsALoad) {
    Show(1, "a");
    m_Entities->Hide(1);
    EXPECT_FALSE(m_Entities->IsLoading(1));
    // The cancelled load leaves its id free at once, while an id that is loading refuses a second
    // Show. In the story only "b" appears.
    Show(1, "b");
    EXPECT_THROW(Show(1, "c"), std::logic_error);
    m_Entities->Show(2, Imp::s_Class, "Assets/Asset/Prefabs/None.template", "Role", 90, true);
    Step();
    EXPECT_EQ(TakeStory(), "init:b show:b update:b");
    EXPECT_FALSE(m_Entities->IsLoading(2));
    EXPECT_EQ(TakeLog(), "entity 2: Assets/Asset/Prefabs/None.template: there is no such asset\n");
}

constexpr Event<int> kBell{7001};

class Listener : public Imp {
public:
    static const ClassOf<Listener, EntityLogic> s_Class;

private:
    // Any data makes the show fail, which other tests use by passing a 5. The subscription is
    // never ended here by hand; the hide must do that.
    void OnShow(const Value& data) override {
        if (data) throw std::runtime_error("it is tired");
        Hear(kBell, &Listener::OnBell);
    }
    void OnBell(int strokes) { Tell("bell:" + std::to_string(strokes)); }
};
const ClassOf<Listener, EntityLogic> Listener::s_Class{"Listener"};

TEST_F(Entities, HearFromTheirShowToTheirHideSeenOrNot) {
    BGEvent.SendEvent(kBell, 1);
    m_Entities->Show(1, Listener::s_Class, kImp, "Role", 90, true);
    Step();
    TakeStory();
    BGEvent.SendEvent(kBell, 2);
    Get(1).SetVisible(false);
    BGEvent.SendEvent(kBell, 3);
    Get(1).SetVisible(true);
    BGEvent.SendEvent(kBell, 4);
    Get(1).SetVisible(false);
    m_Entities->Hide(1);
    BGEvent.SendEvent(kBell, 5);
    // Stroke 1 came before the show and 5 after the hide. Stroke 3 is heard although the listener
    // was invisible then.
    EXPECT_EQ(TakeStory(), "bell:2 bell:3 bell:4 hide:");
}

struct Failures : Live {
    static const ClassOf<Failures> s_Class;
    Failures() : Live(&s_Class) {}
    void OnFailed(const EntityShowFailed& failure) { m_Ids.push_back(failure.m_Id); }
    std::vector<int> m_Ids;
};
const ClassOf<Failures> Failures::s_Class{"Failures"};

TEST_F(Entities, AFailedShowIsToldAndLeavesNothing) {
    Failures failures;
    m_Events->Subscribe(kEntityShowFailed, On(&Failures::OnFailed, &failures));
    // Two kinds of failure, an exception in OnShow and a missing asset, must reach subscribers
    // through the same event.
    m_Entities->Show(1, Listener::s_Class, kImp, "Role", 90, true, 5);
    m_Entities->Show(2, Imp::s_Class, "Assets/Asset/Prefabs/None.template", "Role", 90, true);
    Step(2);
    EXPECT_EQ(failures.m_Ids, (std::vector{1, 2}));
    EXPECT_FALSE(m_Entities->Find(1) || m_Entities->IsLoading(1));
    EXPECT_NE(TakeLog().find("entity 1: it is tired"), std::string::npos);
    // A repeated failure is still announced for its own id, even though the log stays silent about
    // it.
    m_Entities->Show(3, Listener::s_Class, kImp, "Role", 90, true, 5);
    Step(2);
    EXPECT_EQ(failures.m_Ids.back(), 3);
    EXPECT_EQ(TakeLog(), "");  // the same again
}

TEST_F(Entities, AreHiddenWhenWhatTheyHangOnIsDestroyed) {
    Show(1, "hero");
    Step();
    TakeStory();
    Object& cart = m_World->GetRoot().AddChild("Cart");
    Get(1).GetObject().SetParent(cart);
    // Nobody calls Hide here, yet the hero must get his OnHide and leave the module.
    cart.Destroy();
    EXPECT_EQ(TakeStory(), "hide:hero");
    EXPECT_FALSE(m_Entities->Find(1));
}

TEST_F(Entities, HideWithWhatTheyAreAttachedTo) {
    Show(1, "hero");
    Show(2, "sword");
    Show(3, "flame");
    Step();
    TakeStory();
    Get(1).GetObject().SetPosition({5, 0, 0});
    Get(2).GetObject().SetPosition({7, 0, 0});
    m_Entities->Attach(2, 1, Get(1).GetObject().Find("Hand"));
    m_Entities->Attach(3, 2);
    // The child is told before the parent. With no place given, the flame hangs on the sword's own
    // object, which is named Imp.
    EXPECT_EQ(TakeStory(), "sword>hero/Hand hero<sword flame>sword/Imp sword<flame");
    EXPECT_EQ(Get(2).GetObject().GetPosition(), (Vec3{7, 0, 0}));
    // The flame hangs on the sword and the sword on the hero, so this would close a circle.
    EXPECT_THROW(m_Entities->Attach(1, 3), std::logic_error);

    // Leaving and coming back must not make the sword count the flame twice, or it would be hidden
    // twice below.
    m_Entities->Detach(3);
    m_Entities->Attach(3, 2);
    TakeStory();
    m_Entities->Hide(1);
    // The deepest child goes first, each one detached before it is hidden, and the positions are
    // still those from before the hide.
    EXPECT_EQ(TakeStory(), "off:flame hide:flame off:sword hide:sword@7 hide:hero@5");
    Step();
    EXPECT_EQ(TakeStory() + TakeLog(), "");
}

TEST_F(Entities, MayHideTheirParentInTheirOwnHide) {
    Show(1, "hero");
    Show(2, "sword");
    Step();
    Get(2).GetObject().SetPosition({7, 0, 0});
    m_Entities->Attach(2, 1);
    // The sword hides the hero while it is being hidden itself. It is already detached by then, so
    // the hero's hide does not reach it a second time.
    Get(2).m_HidesFirst = 1;
    TakeStory();
    m_Entities->Hide(2);
    EXPECT_EQ(TakeStory(), "off:sword hide:hero hide:sword@7");
    EXPECT_EQ(TakeLog(), "");
}

TEST_F(Entities, LeaveBeforeTheWorldEnds) {
    Show(1, "hero");
    Step();
    // Still loading when the world ends, so it must vanish without a word; the hero, who was
    // shown, hears that it is a shutdown.
    Show(2, "late");
    TakeStory();
    m_World.reset();
    EXPECT_EQ(TakeStory(), "quit:hero");
}

struct Witness : Live {
    int m_Id = 0;
    void OnShown(Ptr<EntityLogic> entity) { m_Id = entity->GetId(); }
};

TEST_F(Entities, AreAnnounced) {
    Witness witness;
    m_Events->Subscribe(kEntityShown, On(&Witness::OnShown, &witness));
    Show(7, "hero");
    Step();
    EXPECT_EQ(witness.m_Id, 7);
}

}  // namespace
}  // namespace game
