#include <set>

#include "ui/DynamicFlexibleSizeScrollView.h"
#include "ui/ScrollToggle.h"
#include "ui/UIKnapsackWrapContent.h"
#include "widget/Controls.h"
#include "widget/Label.h"
#include "widget/ScriptedTest.h"

extern size_t g_Allocations;  // Allocations.cpp

namespace game {
namespace {

struct Lists : ScriptedTest {
    // A finger drags, frame by frame. A frame costs the same however long the list is: so many allocations.
    void Scroll(Vec2 from, Vec2 by, int drags) {
        constexpr int kFrames = 6;
        constexpr size_t kMostAllocations = 50;  // for each frame; it takes some 25
        const size_t before = g_Allocations;
        for (int i = 0; i < drags; ++i) {
            m_Screen.Press(0, from);
            for (int frame = 1; frame <= kFrames; ++frame) {
                m_Screen.Move(0, from + by * (static_cast<float>(frame) / kFrames));
                Step();
                m_Screen.Draw();
            }
            m_Screen.Release(0, from + by);
        }
        EXPECT_LT(g_Allocations - before, kMostAllocations * static_cast<size_t>(drags * kFrames));
    }
    static Vec2 PixelOf(const Object& object) {  // in the window
        const Vec3 at = object.GetPosition() * 360;
        return {at.x + 640, at.y + 360};
    }
};

TEST_F(Lists, ABagOfFiveHundredItemsNeedsFortyTwoCells) {
    Run("bag = require('UI.Bag').Open() bag:Show(MakeItems(500), 500)");
    Object& screen = *m_World.Find("UIBagPanel");
    UIKnapsackWrapContent& list = *screen.GetBelow<UIKnapsackWrapContent>();
    Step(2);
    // Every place of the view shows its item, in order.
    const auto check = [&] {
        std::set<int> seen;
        for (Object* cell : list.GetObject().GetChildren()) {
            if (!cell->IsActive() || std::abs(PixelOf(*cell).y - 304) > 232 + 40) continue;
            const int item = list.CheckRealIndex(cell);
            seen.insert(item);
            EXPECT_EQ(cell->GetBelow<Label>()->GetText(), std::to_string(item + 2));
        }
        ASSERT_GE(seen.size(), 20u);
        EXPECT_EQ(*seen.rbegin() - *seen.begin() + 1, static_cast<int>(seen.size())) << *seen.begin();
    };
    check();
    EXPECT_EQ(list.GetObject().GetChildCount(), 42u);
    for (int i = 0; i < 12; ++i) {
        Scroll({800, 100}, {0, 400}, 5);
        Step(40);
        check();
    }
    Step(100);
    EXPECT_EQ(Run("return bag.chosen.name").ToText(), "Item 1") << "scrolling is no click";
    EXPECT_NE(list.CheckWrapIndexByRealIndex(499), -9999);
    EXPECT_EQ(list.CheckWrapIndexByRealIndex(0), -9999);
    const Object& last = *list.GetObject().GetChild(static_cast<size_t>(list.CheckWrapIndexByRealIndex(499)));
    EXPECT_NEAR(PixelOf(last).y - 54, 304 - 232, 1) << "it comes to rest at the last row";
    Tap(PixelOf(last));
    EXPECT_EQ(Run("return bag.chosen.name").ToText(), "Item 500");

    const Vec2 front = PixelOf(*screen.Find("Front"));
    Drag(front - Vec2{0, 5}, {0, 700}, 20);
    m_Screen.Release(0, front);
    Step(150);
    EXPECT_EQ(list.CheckWrapIndexByRealIndex(0), 0) << "the bar leads back to the start";
    check();
    Run("bag:Filter('Gear')");
    Step();
    EXPECT_FALSE(list.GetObject().GetChild(0)->IsActive()) << "there is none";
}

TEST_F(Lists, AShortBagComesBackToItsFirstRow) {
    Run("bag = require('UI.Bag').Open() bag:Show(MakeItems(8), 12)");
    const Object& first =
        *m_World.Find("UIBagPanel")->GetBelow<UIKnapsackWrapContent>()->GetObject().GetChild(0);
    Step(2);
    const Vec2 place = PixelOf(first);
    for (const float by : {300.0f, -300.0f}) {
        Scroll({800, 300}, {0, by}, 1);
        EXPECT_NE(PixelOf(first), place);
        Step(100);
        EXPECT_NEAR(PixelOf(first).y, place.y, 1) << by;
    }
}

TEST_F(Lists, AScriptScrollsAsFarAsItLikes) {
    Run("bag = require('UI.Bag').Open() bag:Show(MakeItems(600), 600)");
    Step(2);
    Run("from = bag.view.Object.LocalPosition.y bag.view:Scroll(Vec2(0, 9000))");
    Step(60);
    EXPECT_EQ(Run("return bag.view.Object.LocalPosition.y - from").ToDouble(), 9000);
}

TEST_F(Lists, AThousandLinesOfAnyHeightNeedThirtyObjects) {
    Run("chat = require('UI.Chat').Open() "
        "for i = 1, 1000 do "
        "  local text = ('很长的话 and more '):rep(i * 7 % 11) .. i "
        "  chat:Say('World', i % 5 == 0 and {text = text} or "
        "    {name = 'Lan', level = i, face = 'Hero', text = text, isOwn = i % 3 == 0}) "
        "end");
    DynamicFlexibleSizeScrollView& list =
        *m_World.Find("UIChatPanel")->GetBelow<DynamicFlexibleSizeScrollView>();
    Step(60);
    const Object& table = *list.GetObject().GetBelow<Table>()->GetObject().GetChild(0)->GetParent();
    constexpr float kTop = 310 + 159, kBottom = 310 - 159;
    int first = 0, last = 0;
    // Lines follow each other without a gap, from the view's upper edge to its lower one.
    const auto check = [&] {
        float edge = 0;
        first = last = -1;
        for (const Object* cell : table.GetChildren()) {
            const float top = PixelOf(*cell).y, bottom = top - GetBounds(*cell, &table).Size().y;
            EXPECT_TRUE(edge == 0 || std::abs(top - edge) < 0.1f) << cell->GetName();
            edge = bottom;
            const int index = std::stoi(cell->GetName());
            EXPECT_TRUE(last < 0 ? top >= kTop - 1 || index == 0 : index == last + 1) << index;
            if (first < 0) first = index;
            last = index;
        }
        EXPECT_TRUE(edge <= kBottom + 1) << last;
    };
    check();
    EXPECT_EQ(last, 999);
    const auto lowest = [&] {
        const Object& cell = *table.GetChild(table.GetChildCount() - 1);
        return PixelOf(cell).y - GetBounds(cell, &table).Size().y;
    };
    EXPECT_NEAR(lowest(), kBottom, 1);
    EXPECT_EQ(table.GetChildCount(), 30u);
    for (int i = 0; i < 400 && PixelOf(*table.GetChild(0)).y > kTop; ++i) {
        Scroll({300, 200}, {0, -380}, 5);
        check();
    }
    EXPECT_EQ(first, 0);
    EXPECT_EQ(table.GetChildCount(), 30u);
    Step(100);
    EXPECT_NEAR(PixelOf(*table.GetChild(0)).y, kTop, 1) << "it rests at the first line";

    Run("chat:Say('World', {text = 'unseen'})");
    Step(30);
    EXPECT_EQ(first, 0) << "who reads old lines is left in peace";
    Run("chat:Say('World', {name = 'Lan', level = 1, face = 'Hero', text = 'me', isOwn = true})");
    Step(30);
    check();
    EXPECT_EQ(last, 1001);
}

// Too short for any line to leave by the upper edge.
TEST_F(Lists, WhoLooksBackInAShortChatFindsWhatWasSaidMeanwhile) {
    for (const int count : {4, 6, 9}) {
        Run("chat = require('UI.Chat').Open() "
            "function say() chat:Say('World', {name = 'Lan', level = 1, face = 'Hero', text = 'so'}) end "
            "for i = 1, " +
            std::to_string(count) + " do say() end");
        Step(60);
        Scroll({300, 200}, {0, -380}, 5);
        Step(60);
        Run("say() say()");
        Step(60);
        for (int i = 0; i < 4; ++i) Scroll({300, 200}, {0, 380}, 5);
        Step(100);
        const Object& table = m_World.Find("UIChatPanel")->GetBelow<Table>()->GetObject();
        const Object& last = *table.GetChild(table.GetChildCount() - 1);
        EXPECT_EQ(last.GetName(), std::to_string(count + 1));
        EXPECT_NEAR(PixelOf(last).y - GetBounds(last, &table).Size().y, 310 - 159, 1) << count;
        Run("chat:Close()");
        Step();
    }
}

TEST_F(Lists, OnesOwnLineIsSeenInEveryChannel) {
    Run("chat = require('UI.Chat').Open() "
        "function say(channel, isOwn) "
        "  chat:Say(channel, {name = 'Lan', level = 1, face = 'Hero', text = 'so', isOwn = isOwn}) "
        "end "
        "for i = 1, 40 do say('World') end "
        "chat:Choose('Team') "
        "for i = 1, 9 do say('Team') end");
    Step(60);
    Scroll({300, 200}, {0, -380}, 5);
    Step(60);
    Run("say('Team', true)");
    Step(60);
    const Object& table = m_World.Find("UIChatPanel")->GetBelow<Table>()->GetObject();
    std::vector<Object*> lines = table.GetChildren();
    std::erase_if(lines, [](const Object* line) { return !line->IsActive(); });
    const Object& last =
        **std::ranges::min_element(lines, {}, [](const Object* line) { return PixelOf(*line).y; });
    EXPECT_EQ(lines.size(), 10u);
    EXPECT_EQ(last.GetName(), "9");
    EXPECT_NEAR(PixelOf(last).y - GetBounds(last, &table).Size().y, 310 - 159, 1);
}

TEST_F(Lists, WhatIsTypedIsSent) {
    Run("chat = require('UI.Chat').Open() "
        "function chat.OnSend(channel, text) sent = channel .. ': ' .. text return true end");
    Step();
    Tap({250, 86});
    m_World.GetInput().Type("[b] 你好");
    m_World.GetInput().Press(Key::Enter);
    Step();
    EXPECT_EQ(Run("return sent").ToText(), "World: [b] 你好");
    EXPECT_EQ(Run("return chat.input.Text").ToText(), "");
    Run("sent = nil");
    m_World.GetInput().Type("  ");
    Step();
    Tap({514, 86});
    EXPECT_FALSE(Run("return sent")) << "nothing to send";
}

TEST_F(Lists, CellsOfAGridLieByTheirIndex) {
    Object& root = Show(
        "  - name: View\n"
        "    components: [Panel: {ViewSize: [500, 240]}, ScrollView]\n"
        "    children:\n"
        "      - name: List\n"
        "        position: [0, 300, 0]\n"
        "        components: [UIKnapsackWrapContent: {ItemSize: 120, StartIndex: 11}]\n"
        "        children: [{name: A}, {name: C}, {name: B}, {}, {}, {}, {}, {name: H}]\n");
    UIKnapsackWrapContent& list = *root.GetBelow<UIKnapsackWrapContent>();
    const Ptr<Object> h = list.GetObject().FindChild("H");
    list.StartPass();
    EXPECT_EQ(list.CheckRealIndex(h), 17) << "a start pass begins at the start index";
    list.SortBasedOnScrollMovement();
    EXPECT_EQ(h->GetLocalPosition(), (Vec3{200, -120, 0}));
    EXPECT_EQ(list.CheckRealIndex(h), 7);
    EXPECT_EQ(list.CheckWrapIndexByRealIndex(7), 7);
    list.SortAlphabetically();
    EXPECT_EQ(list.CheckRealIndex(list.GetObject().FindChild("B")), 1);
}

// Whatever is filled before it is seen looks as if it had been filled afterwards.
TEST_F(Lists, WhatIsFilledWhileItIsHiddenIsRight) {
    Object& root = Show(
        "  - name: Form\n"
        "    active: false\n"
        "    children:\n"
        "      - name: Table\n"
        "        components: [Table: {Gap: 5}]\n"
        "        children:\n"
        "          - {name: A, components: [Sprite: {Height: 30, Pivot: Top}]}\n"
        "          - {name: B, components: [Sprite: {Height: 40, Pivot: Top}]}\n"
        "      - name: View\n"
        "        components: [Panel: {ViewSize: [500, 240]}, ScrollView]\n"
        "        children: [{name: List, components: [WrapList: {HideInactive: true}], children: [{}, {}]}]\n"
        "      - name: Switch\n"
        "        components: [Toggle, ScrollToggle: {m_OpenGameObjects: [On]}]\n"
        "        children: [{name: On, active: false}]\n");
    const Ptr<Object> form = root.FindChild("Form");
    WrapList& list = *form->GetBelow<WrapList>();
    form->GetBelow<Table>()->LayOut();
    list.StartPass();
    form->GetBelow<ScrollToggle>()->SetValue(true, false);
    EXPECT_EQ(root.Find("B")->GetLocalPosition(), (Vec3{0, -35, 0}));
    EXPECT_EQ(list.GetObject().GetChild(1)->GetLocalPosition(), (Vec3{0, -100, 0}));
    form->SetActive(true);
    Step();
    EXPECT_TRUE(root.Find("On")->IsActive());
}

TEST_F(Lists, TwoGridsGoAlongWithOnePanel) {
    const std::string grid =
        "        components: [UIKnapsackWrapContent: {ItemSize: 100, Horizontal: true}]\n"
        "        children: [{}, {}, {}, {}, {}, {}, {}]\n";
    Object& root = Show(
        "  - name: View\n"
        "    components: [Panel: {ViewSize: [300, 240]}, ScrollView: {Movement: Horizontal}]\n"
        "    children:\n"
        "      - name: Upper\n" +
        grid + "      - name: Lower\n        position: [0, -100, 0]\n" + grid);
    Step();
    root.GetBelow<ScrollView>()->Scroll({-600, 0});
    Step();
    for (const char* name : {"Upper", "Lower"}) {
        std::set<float> places;
        for (const Object* cell : root.Find(name)->GetChildren()) places.insert(cell->GetLocalPosition().x);
        EXPECT_EQ(places.size(), 7u) << name << " has cells upon each other";
        EXPECT_EQ(*places.begin(), 300) << name;
    }
}

TEST_F(Lists, AListOfAnyHeightShowsItsFirstOrLastItems) {
    Object& root = Show(
        "  - name: View\n"
        "    components: [Panel: {ViewSize: [500, 240]}, ScrollView, DynamicFlexibleSizeScrollView]\n"
        "    children: [{name: Table, components: [Table]}]\n");
    m_Lua.Set("list", *root.GetBelow<DynamicFlexibleSizeScrollView>());
    m_Lua.Set("item", m_World.GetRoot().AddChild("Item"));
    Run("list:ShowAllItems(3) "  // without an item to copy it does nothing
        "list.itemPrefab = item "
        "list.onInitItem = function(item, index) said = said .. index .. ' ' end");
    const struct {
        int m_Type, m_Count;
        const char* m_Shown;
    } cases[] = {{1, 3, "0 1 2 3 4 5 6 7 8 9 "},
                 {0, 3, "0 1 2 "},
                 {0, 25, "15 16 17 18 19 20 21 22 23 24 "},
                 {0, 0, ""}};
    for (const auto& [type, count, shown] : cases) {
        Run("said = '' list.nStartType = " + std::to_string(type) + " list:ShowAllItems(" +
            std::to_string(count) + ")");
        EXPECT_EQ(Run("return said").ToText(), shown);
    }
    Run("list.onInitItem = function(item) new = item item.LocalPosition = Vec3(7, 0, 0) end"
        " list:ShowSingleItem(1, true)");
    EXPECT_EQ(Run("return new.LocalPosition.x").ToDouble(), 7) << "whoever fills an item may place it, too";
}

TEST_F(Lists, ACarouselShowsItsMiddle) {
    Object& root = Show(
        "  - name: View\n"
        "    components: [Panel, ScrollView: {Movement: Horizontal}, UIDragScaleController]\n"
        "    children:\n"
        "      - {name: A, position: [-360, 0, 0], components: [Panel]}\n"
        "      - {name: B, components: [Panel, Label]}\n"
        "      - {name: C, position: [108, 0, 0], components: [Panel]}\n");
    m_Lua.Set("root", root);
    Run("view = root:FindChild('View') "
        "for _, name in ipairs({'A', 'B', 'C'}) do "
        "  view:Get('UIDragScaleController'):AddItem(view:FindChild(name)) "
        "end "
        "view:Get('UIDragScaleController'):AddItem(root) "
        "AutoNum.DoNumber(view:FindChild('B'), 3, 8.9, 1) "
        "AutoNum.DoNumber(view:FindChild('B'), 90, 100, 1)");
    const auto panel = [&](const char* name) -> Panel& { return *root.Find(name)->Get<Panel>(); };
    const auto scale = [&](const char* name) { return root.Find(name)->GetScale().x; };
    Step(26);
    EXPECT_EQ(root.GetBelow<Label>()->GetText(), "6");
    Step(80);
    EXPECT_EQ(root.GetBelow<Label>()->GetText(), "100") << "one run after the other";
    EXPECT_NEAR(scale("A"), 0.8f, 1e-3f);
    EXPECT_NEAR(scale("B"), 1.6f, 1e-3f);
    EXPECT_NEAR(scale("C"), 1.3f, 1e-3f);
    EXPECT_EQ(panel("A").GetDepth(), 19);
    EXPECT_EQ(panel("B").GetDepth(), 20);
}

TEST_F(Lists, ASwitchShowsOneSetOrTheOther) {
    Object& root = Show(
        "  - name: Switch\n"
        "    components:\n"
        "      - Toggle\n"
        "      - Sprite\n"
        "      - ScrollToggle: {m_Sprite: ., m_OpenSpriteName: btn.gold, m_CloseSpriteName: btn.plum,\n"
        "                       m_OpenGameObjects: [On], m_CloseGameObjects: [Off]}\n"
        "    children: [{name: On, active: false}, {name: Off}]\n");
    m_Lua.Set("root", root);
    for (const bool isOn : {true, false}) {
        Run(std::string("root:FindChild('Switch'):Get('ScrollToggle'):SetValue(") +
            (isOn ? "true" : "false") + ", false)");
        EXPECT_EQ(root.Find("On")->IsActive(), isOn);
        EXPECT_EQ(root.Find("Off")->IsActive(), !isOn);
        EXPECT_EQ(root.GetBelow<Sprite>()->GetName(), isOn ? "btn.gold" : "btn.plum");
    }
}

}  // namespace
}  // namespace game
