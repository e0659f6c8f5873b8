/*
 * Checks the helpers that attach objects to a parent, search the tree by name, build paths and
 * move a slider over time. The sliders move only as the world is stepped, so their tests count
 * frames.
 */
#include "common/ObjectTools.h"

#include "ShellTest.h"
#include "engine/Layers.h"
#include "widget/Controls.h"

namespace game {
namespace {

using ObjectTools = ShellTest;

TEST_F(ObjectTools, WhatIsAttachedStandsAtItsParentsPlaceAndOnItsLayer) {
    Object& hand = Add("{name: Hand, layer: Player, position: [1, 2, 3]}");
    const Ptr<Object> sword = m_World.ReadTemplate(
        "{name: Sword, position: [5, 5, 5], scale: [2, 2, 2], children: [{name: Blade}]}", "sword");

    // An empty layer name means the parent's layer, and it reaches the children too. The
    // template's own position of 5 and scale of 2 are given up for the parent's place and a scale
    // of 1.
    Object& copy = *OtherTool::InstantSceneObject(sword, hand, "");
    EXPECT_EQ(copy.GetName(), "Sword");
    EXPECT_EQ(copy.GetPosition(), (Vec3{1, 2, 3}));
    EXPECT_EQ(copy.GetScale(), (Vec3{1, 1, 1}));
    EXPECT_EQ(copy.GetChild(0)->GetLayer(), hand.GetLayer());
    EXPECT_EQ(OtherTool::InstantSceneObject(sword, hand, "Npc")->GetChild(0)->GetLayer(), layers::Npc);
    EXPECT_FALSE(OtherTool::InstantSceneObject(nullptr, hand, ""));
    // A missing template gives null, but an unknown layer name throws.
    EXPECT_THROW(OtherTool::InstantSceneObject(sword, hand, "Nowhere"), std::exception);

    Object& bow = Add("{name: Bow, position: [9, 9, 9], children: [{name: String}]}");
    OtherTool::FixTransformParent(hand, bow);
    EXPECT_EQ(bow.GetPosition(), (Vec3{1, 2, 3}));
    EXPECT_EQ(bow.GetChild(0)->GetLayer(), hand.GetLayer());
}

TEST_F(ObjectTools, ObjectsAreFoundByNameAndNameTheirPath) {
    Object& a = Add("{name: A, children: [{name: B, children: [{name: C}, {name: B}]}, {name: C}]}");
    Object& b = *a.GetChild(0);
    // The search begins with the object itself, so b is found before its own child of the same
    // name.
    EXPECT_EQ(OtherTool::GetChildWithName("B", b), &b);
    EXPECT_EQ(OtherTool::GetChildWithName("X", a), nullptr);
    // The results are added to the list passed in: b, which was there, and the two objects named C
    // make 3.
    EXPECT_EQ(OtherTool::GetChildWithNameOutList("C", a, {&b}).size(), 3u);
    // The first root has no C, so the search goes on to the next. It goes deep first: the C below
    // B wins over the direct child of A.
    EXPECT_EQ(OtherTool::GetChildTransform({m_Main, &a}, "C"), b.GetChild(0));

    EXPECT_EQ(OtherTool::GetTargetItemPath(*b.GetChild(0), a, "C"), "A/B/C");
    // a is not below b, so there is no path.
    EXPECT_EQ(OtherTool::GetTargetItemPath(a, b, "A"), "") << "not the path of the call before";
}

TEST_F(ObjectTools, ASliderGoesOneWayAtATime) {
    Object& object = Add("components: [ProgressBar]");
    ProgressBar& slider = *object.Get<ProgressBar>();
    slider.SetValue(0);
    SceneObjectUtil::ToValue(&slider, 1, 1);
    m_World.Step(0.1f);
    m_World.Step(0.1f);
    const float reached = slider.GetValue();
    EXPECT_GT(reached, 0.1f);
    // The new way takes 0.2 s and the four steps 0.4 s. If the first way still ran, it would pull
    // the value up again.
    SceneObjectUtil::ToValue(&slider, 0, 0.2f);
    EXPECT_LE(slider.GetValue(), reached);
    for (int i = 0; i < 4; ++i) m_World.Step(0.1f);
    EXPECT_EQ(slider.GetValue(), 0) << "the first way has ended";
    // A duration of 0 sets the value within the call.
    SceneObjectUtil::ToValue(&slider, 0.5f, 0);
    EXPECT_EQ(slider.GetValue(), 0.5f);
    SceneObjectUtil::ToValue(nullptr, 1, 1);

    // A hidden bar is there at once, also one that goes on the way.
    SceneObjectUtil::ToValue(&slider, 1, 1);
    slider.GetObject().SetActive(false);
    EXPECT_EQ(slider.GetValue(), 1);
    SceneObjectUtil::ToValue(&slider, 0.8f, 1);
    EXPECT_EQ(slider.GetValue(), 0.8f);
}

}  // namespace
}  // namespace game
