#include <gtest/gtest.h>

#include "ExpectNear.h"
#include "base/Files.h"
#include "base/Log.h"
#include "base/Text.h"
#include "engine/World.h"

namespace game {
namespace {

TEST(Pose, FollowsParentsAndMirrors) {
    World world;
    Object& parent = world.GetRoot().AddChild("Parent");
    Object& child = parent.AddChild("Child");
    child.SetLocalPosition({1, 0, 2});
    ExpectNear(child.GetPosition(), {1, 0, 2});
    parent.SetEuler({0, 90, 0});
    parent.SetPosition({0, 5, 0});
    ExpectNear(child.GetPosition(), {2, 5, -1});
    ExpectNear(child.GetForward(), {1, 0, 0});

    parent.SetEuler({0, 0, 0});
    parent.SetScale({-1, 1, 1});
    child.SetEuler({10, 30, 0});
    ExpectNear(child.GetPosition(), {-1, 5, 2});
    EXPECT_LT(child.GetMatrix().Determinant(), 0);
    ExpectNear(child.GetForward(), Normalized(child.GetMatrix().z));
    ExpectNear(child.GetForward(), FromEuler({10, 30, 0}) * Vec3{0, 0, 1});
    ExpectNear(child.ToLocal(child.ToWorld({1, 2, 3})), {1, 2, 3});

    const Vec3 before = child.GetPosition(), forward = child.GetForward();
    child.SetParent(world.GetRoot());
    ExpectNear(child.GetPosition(), before);
    ExpectNear(child.GetForward(), forward);
    child.SetParent(parent, Object::Keep::Nothing);
    ExpectNear(child.GetPosition(), parent.GetPosition());
}

TEST(Pose, AnglesReadAsTheyWereWritten) {
    World world;
    Object& object = world.GetRoot().AddChild("Object");
    object.SetEuler({0, -450, 0});
    EXPECT_EQ(object.GetEuler(), (Vec3{0, -450, 0}));
    object.SetForward({1, 0, 0});
    ExpectNear(object.GetEuler(), {0, 90, 0});
    object.SetForward({0, 0, 0});
    ExpectNear(object.GetEuler(), {0, 90, 0});
}

constexpr Event<int> kBell{77};

class Listener : public Component {
public:
    static const ClassOf<Listener, Component> s_Class;
    int m_Heard = 0;
    std::vector<Ref<Object>> m_Friends;
    std::vector<int> m_Prices;

private:
    void OnCreated() override { Hear(kBell, &Listener::OnBell); }
    void OnBell(int) { ++m_Heard; }
};
const ClassOf<Listener, Component> Listener::s_Class{"Listener", Field("Friends", &Listener::m_Friends),
                                                     Field("Prices", &Listener::m_Prices)};

TEST(Component, HearsOnlyWhileItRuns) {
    World world;
    Listener& listener = world.GetRoot().AddChild("Listener").Add<Listener>();
    BGEvent.SendEvent(kBell, 1);
    listener.SetEnabled(false);
    BGEvent.SendEvent(kBell, 1);
    listener.SetEnabled(true);
    BGEvent.SendEvent(kBell, 1);
    EXPECT_EQ(listener.m_Heard, 2);
}

TEST(Template, ListsNameObjectsOfTheCopy) {
    const ClassInfo* const classes[] = {&Listener::s_Class};
    World world(classes);
    Object& original = *world.ReadTemplate(
        "components: [Listener: {Friends: [A, B/C], Prices: [3, 5]}]\n"
        "children: [{name: A}, {name: B, children: [{name: C}]}]",
        "test");
    Object& copy = original.Copy(world.GetRoot());
    const Listener& listener = *copy.Get<Listener>();
    ASSERT_EQ(listener.m_Friends.size(), 2u);
    EXPECT_EQ(listener.m_Friends[1].Get(), copy.FindChild("B/C"));
    EXPECT_EQ(listener.m_Prices, (std::vector{3, 5}));
}

TEST(World, DestroysLaterInGameTime) {
    World world;
    const Ref<Object> object = &world.GetRoot().AddChild("Object");
    object->DestroyAfter(0.1f);
    world.SetSpeed(0);
    for (int i = 0; i < 10; ++i) world.Step(0.05f);
    EXPECT_TRUE(object);
    world.SetSpeed(1);
    for (int i = 0; i < 3; ++i) world.Step(0.05f);
    EXPECT_FALSE(object);
}

TEST(Text, NumbersAndUnits) {
    for (const auto& [number, text] :
         {std::pair(0.1f, "0.1"), {-3.0f, "-3"}, {1e20f, "1e+20"}, {123456.5f, "123456.5"}})
        EXPECT_EQ(NumberToText(number), text);
    EXPECT_EQ(TextToNumber("-2.5"), -2.5);
    for (const char* bad : {"", " 1", "1,5", "1x", "+-1"}) EXPECT_FALSE(TextToNumber(bad)) << bad;
    const std::string text = "a岚😀b\xff";
    EXPECT_EQ(CountUnits(text), 6u);
    EXPECT_EQ(SliceUnits(text, 1, 3), "岚😀");
}

TEST(Content, NamesStayInside) {
    for (const char* bad : {"", "/etc/passwd", "../secret", "a/../../b"})
        EXPECT_FALSE(StaysInside(bad)) << bad;
    EXPECT_TRUE(StaysInside("Scenes/Court..scene"));
}

}  // namespace
}  // namespace game
