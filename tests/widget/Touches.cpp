#include <random>

#include "widget/Panel.h"
#include "widget/ScriptedTest.h"
#include "widget/sample/Bell.h"

namespace game {
namespace {

// Writes down what it hears: "+A" pressed, "-A" released, "A!" clicked, "A>" dragged.
struct Ear : Live {
    std::string m_Heard;
    void OnPress(Object& object, bool down) { m_Heard += (down ? "+" : "-") + object.GetName() + " "; }
    void OnClick(Object& object) { m_Heard += object.GetName() + "! "; }
    void OnDrag(Object& object, Vec2 by) {
        m_Heard += object.GetName() + ">" + std::to_string(static_cast<int>(by.x)) + " ";
    }
    void OnDown(const FingerInfo& info) { m_Heard += "down" + std::to_string(info.m_Finger) + " "; }
    void OnBegin() { m_Heard += "begin "; }
    void OnMove(const FingerInfo& info) {
        m_Heard += "move" + std::to_string(static_cast<int>(info.m_By.x)) + " ";
    }
    void OnEnd() { m_Heard += "end "; }
    void OnUp(const FingerInfo& info) { m_Heard += "up" + std::to_string(info.m_Held).substr(0, 3) + " "; }
    void Hear(Object& object) {
        Button& button = Button::Of(object);
        button.m_Press.Set(On(&Ear::OnPress, this));
        button.m_Click.Set(On(&Ear::OnClick, this));
        button.m_Drag.Set(On(&Ear::OnDrag, this));
    }
    std::string Take() { return std::exchange(m_Heard, {}); }
};

struct Touches : WidgetTest {
    Ear m_Ear;
    Object& m_Root = Show(
        "  - {name: A, position: [-200, 0, 0], components: [BoxCollider: {Size: [100, 100, 0]}]}\n"
        "  - {name: B, position: [200, 0, 0], components: [BoxCollider: {Size: [100, 100, 0]}]}\n");
    Object& m_A = *m_Root.FindChild("A");
    Object& m_B = *m_Root.FindChild("B");
    static constexpr Vec2 kA{440, 360}, kB{840, 360}, kNothing{640, 20};

    Touches() {
        m_Ear.Hear(m_A);
        m_Ear.Hear(m_B);
    }
};

TEST_F(Touches, AClickNeedsPressAndReleaseOnTheSameObject) {
    Tap(kA);
    EXPECT_EQ(m_Ear.Take(), "+A -A A! ");
    m_Screen.Press(0, kA);
    m_Screen.Move(0, kB);
    m_Screen.Release(0, kB);
    EXPECT_EQ(m_Ear.Take(), "+A A>400 -A ");
    Tap(kNothing);
    EXPECT_EQ(m_Ear.Take(), "");
}

TEST_F(Touches, AButtonIsHeldUntilItsLastFingerLeaves) {
    m_Screen.Press(0, kA);
    m_Screen.Press(1, kA + Vec2{20, 0});
    EXPECT_EQ(m_Screen.GetFinger(m_A).x, 20) << "it knows the last one";
    m_Ear.Take();
    m_Screen.Release(0, kNothing);
    EXPECT_EQ(m_Ear.Take(), "");
    m_Screen.Release(1, kNothing);
    EXPECT_EQ(m_Ear.Take(), "-A ");
}

TEST_F(Touches, EachFingerHasItsOwnObject) {
    m_Screen.Press(0, kA);
    m_Screen.Press(7, kB);
    EXPECT_TRUE(m_Screen.IsPressed(m_A) && m_Screen.IsPressed(m_B));
    m_Screen.Release(0, kA);
    EXPECT_FALSE(m_Screen.IsPressed(m_A));
    m_Screen.Move(7, kB + Vec2{5, 0});
    m_Screen.Release(7, kB);
    EXPECT_EQ(m_Ear.Take(), "+A +B -A A! B>5 -B B! ");
}

TEST_F(Touches, TheReleaseAlwaysComes) {
    const std::pair<const char*, std::function<void()>> cases[] = {
        {"+A -A ", [&] { m_A.Get<BoxCollider>()->SetEnabled(false), m_Screen.Release(0, kA); }},
        {"+A -A ", [&] { m_A.SetActive(false); }},
        {"+A -A ", [&] { m_A.Get<BoxCollider>()->SetEnabled(false), m_Root.SetActive(false); }},
        {"+A -A ", [&] { m_Screen.ReleaseAll(); }},
        {"+A -A ", [&] { m_A.Destroy(); }},
    };
    for (const auto& [heard, end] : cases) {
        m_Screen.Press(0, kA);
        end();
        EXPECT_EQ(m_Ear.Take(), heard);
        m_Screen.Release(0, kA);
        EXPECT_EQ(m_Ear.Take(), "");
        m_Root.SetActive(true);
        if (!m_A.IsAlive()) break;
        m_A.SetActive(true);
        m_A.Get<BoxCollider>()->SetEnabled(true);
    }
}

TEST_F(Touches, AFingerGoesOnWithWhatComesInItsButtonsPlace) {
    m_Screen.Press(0, kA);
    m_B.SetLocalPosition(m_A.GetLocalPosition());
    m_A.SetActive(false);
    Button::Of(m_B).TakeOver();
    m_Screen.Release(0, kA);
    EXPECT_EQ(m_Ear.Take(), "+A -A +B -B B! ");
    m_Screen.Press(0, kNothing);
    m_Screen.Move(0, kA);
    Button::Of(m_B).TakeOver();
    EXPECT_EQ(m_Ear.Take(), "") << "it held none";
}

TEST_F(Touches, GesturesComeAfterTheWidgets) {
    m_Screen.m_Gestures.RegistEvent(FINGER_DOWN, On(&Ear::OnDown, &m_Ear));
    m_Screen.m_Gestures.RegistEvent(DRAG_BEGIN, On(&Ear::OnBegin, &m_Ear));
    m_Screen.m_Gestures.RegistEvent(DRAG_MOVE, On(&Ear::OnMove, &m_Ear));
    m_Screen.m_Gestures.RegistEvent(DRAG_END, On(&Ear::OnEnd, &m_Ear));
    m_Screen.m_Gestures.RegistEvent(FINGER_UP, On(&Ear::OnUp, &m_Ear));
    m_Screen.Press(2, kA);
    m_Screen.Move(2, kA + Vec2{9, 0});  // thumbs tremble
    m_A.SetActive(false);
    Step(50);
    m_Screen.Move(2, kA + Vec2{16, 0});
    m_Screen.Release(2, kA);
    EXPECT_EQ(m_Ear.Take(), "+A down2 A>9 -A begin move7 end up1.0 ");
    Tap(kNothing);
    EXPECT_EQ(m_Ear.Take(), "down0 up0.0 ");
}

TEST_F(Touches, SettingASlotReplacesAndHandlersMayEndTheirObject) {
    struct Other : Live {
        void OnPress(Object& object) { object.Destroy(); }
        void OnRelease() { throw std::runtime_error("no"); }
    } other;
    Button::Of(m_A).m_Press.Set(On(&Other::OnPress, &other));
    Tap(kA);
    EXPECT_FALSE(m_A.IsAlive());
    Step();
    Button::Of(m_B).m_Press.Set(On(&Other::OnRelease, &other));
    Tap(kB);
    EXPECT_EQ(m_Ear.Take(), "B! ");
    EXPECT_EQ(TakeLog(), "B: a handler: no\nB: a handler: no\n");
}

TEST_F(WidgetTest, TheTopmostCameraThenPanelThenWidgetIsTouchedAndDrawnLast) {
    Object& root = Show(
        "  - {name: Low, layer: 1, components: [BoxCollider, Sprite: {Depth: 9}]}\n"
        "  - {name: High, layer: 1, components: [BoxCollider, Sprite: {Depth: 10}]}\n"
        "  - name: Panel\n"
        "    components: [Panel: {Depth: 3}]\n"
        "    children:\n"
        "      - {name: InPanel, layer: 1, components: [BoxCollider, Sprite: {Depth: 1}]}\n"
        "  - {name: Other, layer: 2, components: [BoxCollider, Sprite: {Depth: -5}]}\n"
        "  - {name: Unseen, layer: 3, components: [BoxCollider, Sprite: {Depth: 99}]}\n");
    root.Get<WidgetCamera>()->Destroy();
    const auto addCamera = [&](int depth, uint32_t layers) -> Camera& {
        Camera& camera = m_World.GetRoot().AddChild("Camera").Add<WidgetCamera>().GetCamera();
        camera.SetDepth(depth);
        camera.SetLayers(layers);
        return camera;
    };
    Camera& first = addCamera(5, 2);
    addCamera(6, 4);
    const auto top = [&] { return m_Screen.HitTest({640, 360})->GetName(); };
    EXPECT_EQ(top(), "Other");
    EXPECT_EQ(m_Screen.HitTest({640, 360}, 2)->GetName(), "InPanel");
    first.SetDepth(7);
    EXPECT_EQ(top(), "InPanel");
    root.FindChild("Panel")->Get<Panel>()->SetDepth(-1);
    EXPECT_EQ(top(), "High");
    root.FindChild("High")->Get<BoxCollider>()->SetEnabled(false);
    EXPECT_EQ(top(), "Low");
    first.GetObject().SetPosition({1, 0, 0});
    EXPECT_EQ(top(), "Other") << "the camera has moved away";
    EXPECT_EQ(m_Screen.HitTest({280, 360})->GetName(), "Low");
}

TEST_F(ScriptedTest, ScriptsAndLayoutsBindSlots) {
    Object& root = Show(
        "  - name: Tower\n"
        "    components: [Bell]\n"
        "    children:\n"
        "      - {name: Rope, components: [BoxCollider: {Size: [50, 50, 0]}, Button: {Click: "
        "Bell.OnRing}]}\n");
    m_Lua.Set("root", root);
    Tap({640, 360});
    EXPECT_EQ(root.GetBelow<Bell>()->m_Rings, 1);
    Run("root:Find('Rope'):Get('Button').Click = function(object) hit = object.Name end");
    Tap({640, 360});
    EXPECT_EQ(Run("return hit").ToText(), "Rope");
    EXPECT_EQ(root.GetBelow<Bell>()->m_Rings, 1);
}

// Fingers and handlers do anything, at any time.
TEST_F(ScriptedTest, NothingBreaksUnderRandomTouches) {
    struct Vandal : Live {
        Screen& m_Screen;
        std::mt19937 m_Random;
        explicit Vandal(Screen& screen, uint32_t seed) : m_Screen(screen), m_Random(seed) {}
        int Roll(int sides) { return static_cast<int>(m_Random() % static_cast<uint32_t>(sides)); }
        Vec2 Point() { return {static_cast<float>(Roll(1280)), static_cast<float>(Roll(720))}; }
        void Act(Object& object) {
            switch (Roll(12)) {
                case 0: object.Destroy(); break;
                case 1: object.SetActive(false); break;
                case 2: object.GetParent()->SetActive(!object.GetParent()->IsActiveSelf()); break;
                case 3: Button::Of(object).Destroy(); break;
                case 4: m_Screen.ReleaseAll(); break;
                case 5: m_Screen.Press(Roll(3), Point()); break;
                case 6: m_Screen.Release(Roll(3), Point()); break;
                case 7: m_Screen.Move(Roll(3), Point()); break;
                case 8: object.Get<BoxCollider>()->SetEnabled(Roll(2)); break;
                default: break;
            }
        }
    };
    for (uint32_t seed = 1; seed <= 60; ++seed) {
        Vandal vandal(m_Screen, seed);
        const char* const screens[][2] = {
            {"UIBattlePanel", "World:Spawn('UI/UIPrefab/UIHUD/UIBattlePanel.template')"},
            {"UIBagPanel", "bag = require('UI.Bag').Open() bag:Show(MakeItems(90), 120)"},
            {"UIChatPanel",
             "chat = require('UI.Chat').Open() for i = 1, 90 do chat:Say('World', {text = 'line ' .. i}) "
             "end"}};
        Run(screens[seed % 3][1]);
        Object& screen = *m_World.Find(screens[seed % 3][0]);
        const auto bind = [&](const auto& self, Object& object) -> void {
            if (object.Get<BoxCollider>()) {
                Button::Of(object).m_Press.Set(On(&Vandal::Act, &vandal));
                Button::Of(object).m_Drag.Set(On(&Vandal::Act, &vandal));
                Button::Of(object).m_Click.Set(On(&Vandal::Act, &vandal));
            }
            for (size_t i = 0; i < object.GetChildCount(); ++i) self(self, *object.GetChild(i));
        };
        bind(bind, screen);
        for (int i = 0; i < 150; ++i) {
            const int finger = vandal.Roll(3);
            if (vandal.Roll(2)) m_Screen.Press(finger, vandal.Point());
            m_Screen.Move(finger, vandal.Point());
            if (vandal.Roll(2)) m_Screen.Release(finger, vandal.Point());
            if (i % 4 == 0) Step();
            if (i % 16 == 0) m_Screen.Draw();
        }
        m_Screen.ReleaseAll();
        screen.Destroy();
        Step();
    }
}

TEST_F(WidgetTest, AButtonThatNoFingerFindsIsTold) {
    Show(
        "  - {name: Panel, children: [{name: Close, components: [Button]}]}\n"
        "  - {name: Open, components: [Button, BoxCollider]}\n");
    Step(3);
    EXPECT_EQ(TakeLog(), "Test/Panel/Close: a Button needs a BoxCollider, or no finger finds it\n");
}

// A layout with any mistake is refused or shown as far as it goes.
TEST_F(WidgetTest, NothingBreaksWithMistakesInLayouts) {
    std::mt19937 random(7);
    const auto roll = [&](size_t sides) { return random() % sides; };
    const char* const wrong[] = {"-1", "0", "1e30", "-3e9", "1e9", "nan", "", "1e-30", "true"};
    for (const char* file :
         {"UI/UIPrefab/UIHUD/UIBattlePanel.template", "UI/UIPrefab/UIBag/UIBagPanel.template",
          "UI/UIPrefab/UIChat/UIChatPanel.template"}) {
        const std::string whole = m_World.GetAssets().GetContent().Read(file);
        for (int round = 0; round < 150; ++round) {
            std::string text = whole;
            for (size_t i = 0; i < 1 + roll(6); ++i) {
                const size_t start = text.find_first_of("0123456789", roll(text.size() - 100));
                const size_t end = text.find_first_not_of("0123456789.", start);
                if (end != text.npos) text.replace(start, end - start, wrong[roll(std::size(wrong))]);
            }
            const Ptr<Object> layout = m_World.ReadTemplate(text, file);
            if (!layout) continue;
            Object& shown = layout->Copy(m_World.GetRoot());
            for (int i = 0; i < 4; ++i) {
                Drag({static_cast<float>(roll(1280)), static_cast<float>(roll(720))}, {30, 90}, 2);
                m_Screen.ReleaseAll();
                m_Screen.Draw();
            }
            shown.Destroy();
            layout->Destroy();
            Step();
        }
    }
}

}  // namespace
}  // namespace game
