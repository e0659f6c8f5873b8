#include <cmath>
#include <filesystem>

#include "Folders.h"
#include "widget/Arrange.h"
#include "widget/Controls.h"
#include "widget/Distances.h"
#include "widget/Label.h"
#include "widget/Markup.h"
#include "widget/Panel.h"
#include "widget/Tween.h"
#include "widget/WidgetTest.h"

namespace game {
namespace {

// What the list's triangles cover, each counted by itself, in window pixels.
float AreaOf(const DrawList& list) {
    float area = 0;
    for (size_t i = 0; i < list.m_Indices.size(); i += 3) {
        const auto at = [&](size_t k) { return list.m_Vertices[list.m_Indices[i + k]].m_Position; };
        const Vec2 a = at(1) - at(0), b = at(2) - at(0);
        area += std::abs(a.x * b.y - a.y * b.x) / 2;
    }
    return area;
}

TEST_F(WidgetTest, TheBattleScreenIsFewCommandsAndFollowsTheWindow) {
    Object& battle = *m_World.Spawn("UI/UIPrefab/UIHUD/UIBattlePanel.template");
    Step();
    EXPECT_LE(m_Screen.Draw().m_Commands.size(), 5u);
    const Object& attack = *battle.Find("Attack");
    EXPECT_NEAR(attack.GetPosition().x, (1164 - 640) / 360.0f, 1e-4f);
    m_World.Get<Picture>().SetSize({2400, 1080});
    Step();
    EXPECT_NEAR(attack.GetPosition().x, (1600 - 116 - 800) / 360.0f, 1e-4f) << "116 from the right edge";
    EXPECT_EQ(m_Screen.HitTest({2400 - 116 * 1.5f, 118 * 1.5f}), &attack);
    m_Screen.SetMargins({{0, 0}, {90, 0}});
    EXPECT_EQ(m_Screen.HitTest({2310 - 116 * 1.5f, 118 * 1.5f}), &attack) << "beside the notch";
    EXPECT_EQ(TakeLog(), "");
}

TEST_F(WidgetTest, AFillShowsItsPartOfThePicture) {
    Object& root = Show(
        "  - {name: Veil, components: [TextureView: {Texture: UI/IconNew/Hero.png, Width: 100, Height: "
        "100}]}\n");
    TextureView& picture = *root.GetBelow<TextureView>();
    const Member& way = *TextureView::s_Class.Find("FillWay");
    for (const EnumName& name : NamesOf(FillWay{})) {
        way.Set(&picture, name.m_Value);
        for (const float fill : {0.0f, 0.1f, 0.25f, 0.62f, 1.0f}) {
            picture.SetFill(fill);
            // Half a pixel around it, or one along a pie's edge, is for softness.
            EXPECT_NEAR(AreaOf(m_Screen.Draw()), fill * 10000, fill > 0 ? 210 : 0) << name.m_Name << fill;
        }
    }
    picture.SetFill(std::nanf(""));
    EXPECT_EQ(picture.GetFill(), 0);

    picture.SetFill(1);
    const Shared<Texture> film = new Texture;
    picture.SetTexture(film.Get());
    EXPECT_TRUE(m_Screen.Draw().m_Commands.empty()) << "no white sheet before the first picture";
}

TEST_F(WidgetTest, AFrameKeepsItsCornersAndAPanelClips) {
    Object& root = Show(
        "  - name: Panel\n"
        "    components: [Panel: {ViewSize: [100, 50], Softness: [0, 9], Alpha: 0.5}]\n"
        "    children: [{name: Frame, components: [Sprite: {Name: panel, Width: 300, Height: 200}]}]\n");
    const DrawList& list = m_Screen.Draw();
    ASSERT_EQ(list.m_Commands.size(), 1u);
    EXPECT_EQ(list.m_Commands[0].m_Scissor, (Scissor{{{590, 335}, {690, 385}}, {0, 9}}));
    EXPECT_EQ(list.m_Commands[0].m_IndexCount, 9u * 6);
    EXPECT_EQ(list.m_Vertices[0].m_First.a, 128);
    EXPECT_NEAR(list.m_Vertices[2].m_Position.x - list.m_Vertices[0].m_Position.x, 26.5f, 0.01f);
    root.FindChild("Panel")->Get<Panel>()->SetClipOffset({1000, 0});
    EXPECT_TRUE(m_Screen.Draw().m_Commands.empty());
}

TEST_F(WidgetTest, LabelsBreakMeasureAndMark) {
    Object& root = Show("  - {name: Text, components: [Label: {FontSize: 20, Text: ab}]}\n");
    Label& label = *root.GetBelow<Label>();
    const float ab = label.GetPrintedSize().x;
    EXPECT_EQ(label.MeasureLine("ab"), ab);
    EXPECT_EQ(label.MeasureLine("[ff0000]a[b]b"), ab) << "marks have no width, and may stay open";
    EXPECT_NEAR(label.MeasureLine("岚岚岚"), 60, 0.1f);

    struct {
        const char* m_Text;
        float m_Wrap;
        size_t m_Lines;
    } const cases[] = {
        {"one two", 0, 1},     {"one\ntwo", 0, 2},    {"one two three", 90, 2}, {"岚岚岚岚岚", 61, 2},
        {"岚岚岚，岚", 61, 2}, {"岚，岚，", 41, 2},   {"岚岚岚, a", 61, 2},     {"unbreakable", 50, 3},
        {"", 50, 1},           {"a b c d e f", 1, 6},
    };
    for (const auto& [text, wrap, lines] : cases) {
        label.SetText(text);
        label.SetWrap(wrap);
        EXPECT_EQ(label.GetLineCount(), lines) << text;
        EXPECT_TRUE(wrap < 20 || label.GetPrintedSize().x <= wrap) << text;
    }
    label.SetText("岚岚岚：岚岚岚。");
    label.SetWrap(125);
    EXPECT_EQ(label.GetLineCount(), 2u);
    EXPECT_NEAR(label.GetPrintedSize().x, 80, 0.1f)
        << "no letter stands alone: its clause comes down with it";
    EXPECT_EQ(GetMarkLength("x[00ff00]", 1), 8u);
    EXPECT_EQ(GetMarkLength("[00ff0]"), 0u);
    EXPECT_EQ(GetMarkLength(EscapeMarks("[b]")), 0u);
    EXPECT_FLOAT_EQ(label.MeasureLine(EscapeMarks("[b]")), label.MeasureLine("[") + label.MeasureLine("b]"));
    label.SetText("\xff\xe5\xb2");  // broken bytes show a sign each, and do no harm
    EXPECT_EQ(label.GetLetterCount(), 2u);
}

TEST_F(WidgetTest, LettersAreAsSmallAsTheirRoomDemands) {
    Object& root = Show("  - {name: Text, components: [Label: {FontSize: 20, Text: one two three four}]}\n");
    Label& label = *root.GetBelow<Label>();
    const Vec2 free = label.GetPrintedSize();
    label.SetRoom(free.x / 2);
    EXPECT_NEAR(label.GetPrintedSize().x, free.x / 2, 0.01f);
    EXPECT_NEAR(label.GetPrintedSize().y, free.y / 2, 0.01f);

    label.SetRoom(0);
    label.SetWrap(free.x / 2);
    const size_t lines = label.GetLineCount();
    // Smaller letters need fewer lines, so these fit before they are half as large.
    label.SetRoomHeight(free.y * 1.5f);
    EXPECT_LE(label.GetLineCount(), lines);
    EXPECT_LE(label.GetPrintedSize().y, free.y * 1.5f);
    EXPECT_LE(label.GetPrintedSize().x, free.x / 2);
    label.SetText("one");
    EXPECT_EQ(label.GetPrintedSize().y, free.y) << "a short text has its own size again";
}

TEST_F(WidgetTest, MoreLettersThanFitOnThePageComeAFrameLater) {
    Label& label =
        *Show("  - {name: Text, components: [Label: {FontSize: 9, Wrap: 900}]}\n").GetBelow<Label>();
    const auto write = [&](uint32_t first) {
        std::string text;
        for (uint32_t letter = first; letter < first + 500; ++letter)
            for (const uint32_t byte :
                 {0xe0 | letter >> 12, 0x80 | (letter >> 6 & 0x3f), 0x80 | (letter & 0x3f)})
                text += static_cast<char>(byte);
        label.SetText(text);
        m_Screen.Draw();
        return m_Screen.Draw().m_Vertices.size() / 4;
    };
    for (const uint32_t first : {0x4e00u, 0x5000u, 0x5200u, 0x4e00u}) EXPECT_EQ(write(first), 500u);
}

TEST_F(WidgetTest, DamagedFontsAndAtlasesAreRefused) {
    const struct {
        const char* m_File;
        const char* m_Log;
    } cases[] = {
        {"Damaged/Empty.font", "Damaged/Empty.font: it names no files\n"},
        {"Damaged/Lost.font",
         "Damaged/Nowhere.otf: there is no such file\nDamaged/Lost.font: cannot use Damaged/Nowhere.otf\n"},
        {"Damaged/Wrong.font",
         "Damaged/Text.otf: it is no font\nDamaged/Wrong.font: cannot use Damaged/Text.otf\n"},
        {"Damaged/Edge.atlas", "Damaged/Edge.atlas: line 3 is damaged\n"},
        {"Damaged/Alone.atlas",
         "Damaged/Alone.png: there is no such file\nDamaged/Alone.atlas: cannot use Damaged/Alone.png\n"},
    };
    Assets& assets = m_World.GetAssets();
    for (const auto& [file, log] : cases) {
        if (std::string_view(file).ends_with(".font")) EXPECT_FALSE(assets.Load<Font>(file)) << file;
        else EXPECT_FALSE(assets.Load<Atlas>(file)) << file;
        EXPECT_EQ(TakeLog(), log);
    }
    // What shows one is not there, and all else goes on.
    Label& label =
        *Show("  - {name: A, components: [Label: {Font: Damaged/Lost.font, Text: a}]}\n").GetBelow<Label>();
    EXPECT_EQ(label.GetFont()->GetName(), "UI/Fonts/Text.font");
}

TEST(Distances, FollowADisc) {
    constexpr int kSize = 41, kReach = 12;
    constexpr float kRadius = 14.3f;
    const auto distance = [](float x, float y) { return std::hypot(x - 20.2f, y - 20.4f) - kRadius; };
    std::vector<uint8_t> pixels(kSize * kSize);
    for (size_t i = 0; i < pixels.size(); ++i) {
        int inside = 0;
        for (int k = 0; k < 256; ++k)
            inside += distance(static_cast<float>(i % kSize) + (static_cast<float>(k % 16) + 0.5f) / 16,
                               static_cast<float>(i / kSize) + (static_cast<float>(k / 16) + 0.5f) / 16) < 0;
        pixels[i] = static_cast<uint8_t>(inside * 255 / 256);
    }
    const std::vector<uint8_t> made = MakeDistances({pixels.data(), kSize, kSize, kSize}, kReach);
    constexpr int kWidth = kSize + 2 * kReach;
    float worst = 0;
    for (int y = 0; y < kWidth; ++y)
        for (int x = 0; x < kWidth; ++x) {
            const float is =
                distance(static_cast<float>(x - kReach) + 0.5f, static_cast<float>(y - kReach) + 0.5f);
            const float found =
                (128 - static_cast<float>(made[static_cast<size_t>(y * kWidth + x)])) * kReach / 128;
            if (std::abs(is) < 11) worst = std::max(worst, std::abs(found - is));
        }
    EXPECT_LT(worst, 0.15f) << "texels";
}

TEST_F(WidgetTest, EveryLayoutOfTheGameCanBeShown) {
    const std::filesystem::path content = GAME_CONTENT;
    int count = 0;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(content / "UI")) {
        if (entry.path().extension() != ".template") continue;
        const Ptr<Object> layout = m_World.Spawn(entry.path().lexically_relative(content).string());
        Step();
        m_Screen.Draw();
        EXPECT_EQ(TakeLog(), "") << entry.path();
        if (layout) layout->Destroy();
        ++count;
    }
    EXPECT_GT(count, 30);
}

TEST_F(WidgetTest, TweensTurnRoundWhereTheyStand) {
    struct Judge : Live {
        std::string m_Ends;
        void OnEnd(Tween& tween) { m_Ends += tween.IsForward() ? "forward " : "back "; }
        void OnOtherEnd() { m_Ends += "never "; }
    } judge;
    Object& root = Show(
        "  - {name: A, position: [70, 0, 0], components: [TweenPosition: {From: [0, 0, 0], To: [100, 0, 0], "
        "Duration: 1}]}\n");
    Object& a = *root.FindChild("A");
    Tween& tween = *a.Get<Tween>();
    EXPECT_EQ(a.GetLocalPosition().x, 0);
    tween.m_Finished.Set(On(&Judge::OnOtherEnd, &judge));
    tween.m_Finished.Set(On(&Judge::OnEnd, &judge));
    m_World.SetSpeed(0);  // they go on when the game stands still
    Step(30);
    EXPECT_NEAR(a.GetLocalPosition().x, 60, 0.1f);
    tween.PlayBackward();
    Step(10);
    EXPECT_NEAR(a.GetLocalPosition().x, 40, 0.1f);
    Step(21);
    EXPECT_EQ(judge.m_Ends, "back ");
    EXPECT_FALSE(tween.IsEnabled());
    tween.PlayForward();
    Step(51);
    EXPECT_EQ(a.GetLocalPosition().x, 100);
    EXPECT_EQ(judge.m_Ends, "back forward ");
}

TEST_F(WidgetTest, ATweenFollowsItsOwnCurve) {
    Object& root = Show(
        "  - {name: A, components: [TweenPosition: {To: [100, 0, 0], Duration: 1, "
        "Points: [[0, 0], [0.25, 1.5], [0.5, 1.5], [1, 1]]}]}\n"
        "  - {name: B, components: [TweenPosition: {To: [100, 0, 0], Points: [[0, 0], [0, 3], [0, "
        "0.5]]}]}\n");
    const auto x = [&](const char* name) { return root.FindChild(name)->GetLocalPosition().x; };
    Step(12);
    EXPECT_TRUE(x("A") > 80 && x("A") < 150) << "on its way";
    Step(13);
    EXPECT_NEAR(x("A"), 150, 0.1f);
    Step(30);
    EXPECT_EQ(x("A"), 100);
    EXPECT_EQ(x("B"), 50) << "damaged, but an end";
}

TEST_F(WidgetTest, ControlsTellOfChangesOnly) {
    struct Count : Live {
        int m_Calls = 0;
        void OnChange() { ++m_Calls; }
    } count;
    Object& root = Show(
        "  - name: Toggle\n"
        "    components: [BoxCollider: {Size: [50, 50, 0]}, Toggle: {Mark: Mark}]\n"
        "    children: [{name: Mark}]\n"
        "  - name: Bar\n"
        "    position: [0, 200, 0]\n"
        "    components: [BoxCollider: {Size: [200, 50, 0]}, ProgressBar: {Fill: Fill}]\n"
        "    children: [{name: Fill, components: [Sprite: {Name: fill.hp, Width: 200}]}]\n");
    Toggle& toggle = *root.GetBelow<Toggle>();
    toggle.AddChanged(On(&Count::OnChange, &count));
    toggle.AddChanged(On(&Count::OnChange, &count));
    toggle.SetValue(false);
    EXPECT_EQ(count.m_Calls, 0);
    Tap({640, 360});
    EXPECT_EQ(count.m_Calls, 2);
    EXPECT_TRUE(toggle.GetValue() && root.Find("Mark")->IsActive());

    ProgressBar& bar = *root.FindChild("Bar")->Get<ProgressBar>();
    bar.m_Changed.Set(On(&Count::OnChange, &count));
    Tap({690, 560});
    EXPECT_EQ(bar.GetValue(), 0.75f);
    bar.SetValue(0.75f);
    EXPECT_EQ(count.m_Calls, 3);
    bar.SetValue(std::nanf(""));
    EXPECT_EQ(bar.GetValue(), 0);
}

TEST_F(WidgetTest, HiddenChildrenTakeNoRoom) {
    Object& root = Show(
        "  - name: Grid\n"
        "    components: [Grid: {CellWidth: 10, CellHeight: 20, Columns: 2}]\n"
        "    children: [{name: A}, {name: B, active: false}, {name: C}, {name: D}]\n"
        "  - name: Table\n"
        "    components: [Table: {Gap: 5}]\n"
        "    children:\n"
        "      - {name: E, components: [Sprite: {Height: 30, Pivot: Top}]}\n"
        "      - {name: F, active: false, components: [Sprite: {Height: 500}]}\n"
        "      - {name: G, components: [Sprite: {Height: 40}]}\n");
    Step();
    EXPECT_EQ(root.Find("C")->GetLocalPosition(), (Vec3{10, 0, 0}));
    EXPECT_EQ(root.Find("D")->GetLocalPosition(), (Vec3{0, -20, 0}));
    EXPECT_EQ(root.Find("G")->GetLocalPosition(), (Vec3{0, -55, 0}));
}

}  // namespace
}  // namespace game
