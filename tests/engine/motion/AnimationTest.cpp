#include <unistd.h>

#include "base/Files.h"
#include "engine/ModelTest.h"

namespace game {
namespace {

// Hears a player's events, as the game's own components do.
struct TextListener : Component {
    static const ClassOf<TextListener, Component> s_Class;
    void AniEventCallback(const std::string& text) {
        m_Heard += text + " ";
        if (text == "destroy") GetObject().Destroy();
        if (text == "again") GetObject().Get<Animation>()->Play("land");
        if (text == "fail") throw std::runtime_error("as asked");
    }
    std::string m_Heard;
};
const ClassOf<TextListener, Component> TextListener::s_Class{
    "TextListener", Method("AniEventCallback", &TextListener::AniEventCallback)};

struct NumberListener : Component {
    static const ClassOf<NumberListener, Component> s_Class;
    void AniEventCallback(float number) { m_Sum += number; }
    float m_Sum = 0;
};
const ClassOf<NumberListener, Component> NumberListener::s_Class{
    "NumberListener", Method("AniEventCallback", &NumberListener::AniEventCallback)};

struct AnimationTest : ModelTest {
    Object& m_Hero = Spawn("hero");
    Animation& m_Player = *m_Hero.Get<Animation>();
    TextListener& m_Listener = m_Hero.Add<TextListener>();

    ClipState& Clip(const char* name) { return *m_Player.GetClip(name); }
    Vec3 At(const char* bone) { return m_Hero.Find(bone)->GetPosition(); }
    std::string TakeHeard() { return std::exchange(m_Listener.m_Heard, ""); }
};

TEST_F(AnimationTest, AStartCountsAtOnceAndNeverRewinds) {
    EXPECT_FALSE(m_Player.Play("somersault"));
    EXPECT_FALSE(m_Player.CrossFade("somersault"));
    EXPECT_FALSE(m_Player.GetClip("somersault"));
    EXPECT_FALSE(m_Player.IsPlaying());

    Clip("run").SetTime(0.2f);
    EXPECT_TRUE(m_Player.Play("run"));
    EXPECT_TRUE(m_Player.IsPlaying("run"));
    Step(6);
    EXPECT_NEAR(Clip("run").GetTime(), 0.3f, 1e-4f);
    m_Player.Play("run");
    m_Player.CrossFade("run");
    EXPECT_NEAR(Clip("run").GetTime(), 0.3f, 1e-4f);
    m_Player.Play("walk");
    EXPECT_FALSE(Clip("run").IsPlaying());
    EXPECT_EQ(Clip("run").GetTime(), 0);
}

TEST_F(AnimationTest, AtItsEndAClipStopsAndThePoseStays) {
    m_Player.Play("land");
    Step(23);
    EXPECT_TRUE(Clip("land").IsPlaying());
    Step(1);
    EXPECT_FALSE(m_Player.IsPlaying());
    EXPECT_EQ(Clip("land").GetTime(), 0);
    const Vec3 hand = At("HandR");
    Step(5);
    EXPECT_EQ(At("HandR"), hand);

    Clip("land").SetSpeed(2);  // stays for later starts
    m_Player.Play("land");
    Step(12);
    EXPECT_FALSE(m_Player.IsPlaying());
    Clip("land").SetSpeed(0);
    m_Player.Play("land");
    Step(100);
    EXPECT_TRUE(m_Player.IsPlaying());
    EXPECT_EQ(Clip("land").GetTime(), 0);
    Clip("land").SetSpeed(-1);
    Clip("land").SetTime(0.1f);
    Step(5);
    EXPECT_TRUE(m_Player.IsPlaying());
    Step(2);
    EXPECT_FALSE(m_Player.IsPlaying());
}

// No frame may jump, whatever is faded into what.
TEST_F(AnimationTest, FadesHaveNoJumps) {
    m_Player.Play("punch3");
    Step(25);
    Vec3 hand = At("HandR");
    const auto stepAndMeasure = [&](int frames) {
        float farthest = 0;
        for (int i = 0; i < frames; ++i) {
            Step(1);
            farthest = std::max(farthest, Distance(hand, At("HandR")));
            hand = At("HandR");
        }
        return farthest;
    };
    m_Player.CrossFade("idle", 0.2f);
    EXPECT_LT(stepAndMeasure(6), 0.2f);
    EXPECT_TRUE(Clip("punch3").IsPlaying());
    m_Player.CrossFade("walk", 0.2f);  // in the middle of the other fade
    EXPECT_LT(stepAndMeasure(13), 0.2f);
    EXPECT_FALSE(Clip("punch3").IsPlaying());
    EXPECT_FALSE(Clip("idle").IsPlaying());
    EXPECT_EQ(m_Player.GetPlaying(), &Clip("walk"));

    m_Player.Play("win");
    m_Player.StopAll();
    m_Player.CrossFade("falling", 0.3f);  // from the pose as it stands
    EXPECT_LT(stepAndMeasure(18), 0.2f);
    const Vec3 faded = At("Head");
    m_Player.Sample();
    EXPECT_LT(Distance(faded, At("Head")), 1e-4f);
}

TEST_F(AnimationTest, AHigherLayerMovesOnlyWhatHangsBelowItsMixingRoot) {
    Object& other = Spawn("hero");
    Clip("punch3").SetLayer(1);
    Clip("punch3").SetMixingRoot(m_Hero.Find("Spine1"));
    m_Player.Play("run");
    m_Player.Play("punch3");
    other.Get<Animation>()->Play("run");
    Step(16);
    EXPECT_TRUE(Clip("run").IsPlaying());
    EXPECT_EQ(At("FootL"), other.Find("FootL")->GetPosition());
    EXPECT_GT(Distance(At("HandR"), other.Find("HandR")->GetPosition()), 0.3f);

    Step(4);  // the arm is far out
    m_Player.Stop("punch3");
    float farthest = 0;  // it goes back to the run without a jump
    for (int i = 0; i < 20; ++i) {
        const Vec3 hand = At("HandR");
        Step(1);
        farthest = std::max(farthest, Distance(hand, At("HandR")));
    }
    EXPECT_FALSE(Clip("punch3").IsPlaying());
    EXPECT_LT(farthest, 0.3f);
    EXPECT_EQ(At("HandR"), other.Find("HandR")->GetPosition());
}

TEST_F(AnimationTest, EventsFireWhenPlayPassesThem) {
    ClipState& land = Clip("land");
    EXPECT_EQ(land.GetEvents().size(), 1u);  // from the file
    land.AddEvent(land.GetLength(), "end");
    land.AddEvent(0, "start");
    m_Player.Play("land");
    EXPECT_EQ(TakeHeard(), "");
    Step(1);
    EXPECT_EQ(TakeHeard(), "start ");
    Step(22);
    EXPECT_EQ(TakeHeard(), "step ");
    Step(10);
    EXPECT_EQ(TakeHeard(), "end ");

    ClipState& run = Clip("run");  // on each round, also several in a frame, and while it fades out
    run.SetEvents({{run.GetLength(), "end"}, {0, "start"}});
    m_Player.Play("run");
    m_World.Step(0.1f);
    EXPECT_EQ(TakeHeard(), "start ");
    run.SetSpeed(run.GetLength() * 2 / 0.1f);
    m_World.Step(0.1f);
    EXPECT_EQ(TakeHeard(), "end start end start ");
    run.SetSpeed(1);
    run.SetTime(run.GetLength() - 0.1f);
    m_Player.CrossFade("idle", 0.3f);
    Step(7);
    EXPECT_EQ(TakeHeard(), "end start ");
    Step(30);
    EXPECT_EQ(TakeHeard(), "");
    Clip("idle").SetEvents({{0.01f, "", 2.5f}});
    NumberListener& numbers = m_Hero.Add<NumberListener>();
    Step(100);
    EXPECT_EQ(numbers.m_Sum, 2.5f);
}

TEST_F(AnimationTest, ListenersMayDoWhatTheyLike) {
    Clip("land").SetEvents({{0.4f, "again"}});  // at its very end
    m_Player.Play("land");
    Step(60);
    EXPECT_EQ(TakeHeard(), "again again ");
    Clip("land").SetEvents({{0, "fail"}, {0, "next"}, {0, "destroy"}, {0, "late"}});
    m_Player.StopAll();
    m_Player.Play("land");
    const Ref<Object> hero = &m_Hero;
    m_World.Step(0.01f);
    EXPECT_FALSE(hero);
    EXPECT_EQ(TakeLog(), "hero: TextListener::AniEventCallback: as asked\n");
}

TEST_F(AnimationTest, ADefaultClipStartsAnewWithEachActivation) {
    const Ptr<Object> made = m_World.ReadTemplate(
        "name: Imp\n"
        "children:\n"
        "  - {name: Model, from: Figures/imp.glb, set: {Animation.DefaultClip: idle, Animation.PlaysItself: "
        "true}}",
        "imp.template");
    Object& model = *made->Copy(m_World.GetRoot()).FindChild("Model");
    Animation& player = *model.Get<Animation>();
    Step(6);
    EXPECT_NEAR(player.GetClip("idle")->GetTime(), 0.1f, 1e-4f);
    model.SetActive(false);
    Step(6);
    model.SetActive(true);
    EXPECT_TRUE(player.IsPlaying("idle"));
    EXPECT_EQ(player.GetClip("idle")->GetTime(), 0);
}

TEST_F(AnimationTest, HairHangsAndLagsBehind) {
    Object& tail = *m_Hero.Find("TailA");
    const auto way = [&] { return Normalized(tail.GetMatrix().Turn({0, -1, 0})); };
    m_Player.Play("idle");
    Step(60);
    const Vec3 still = way();
    EXPECT_LT(still.y, -0.7f);
    for (int i = 0; i < 60; ++i) {
        m_Hero.Translate({0, 0, 5 / 60.0f});
        Step(1);
    }
    EXPECT_LT(way().z, still.z - 0.2f);
    m_Hero.SetPosition({100, 0, 0});
    m_Hero.SetScale({-1, 1, 1});  // a mirrored fighter
    Step(60);
    EXPECT_NEAR(way().x, -still.x, 0.05f);
    EXPECT_NEAR(way().y, still.y, 0.05f);
}

// A field to move, as a sprite has one.
struct Lamp : Component {
    static const ClassOf<Lamp, Component> s_Class;
    Color m_Color;
    float m_Alpha = 1;
};
const ClassOf<Lamp, Component> Lamp::s_Class{"Lamp", Field("Color", &Lamp::m_Color),
                                             Field("Alpha", &Lamp::m_Alpha)};

TEST_F(ModelTest, ATextMovesObjectsAndFields) {
    const std::filesystem::path folder = std::filesystem::path(testing::TempDir()) / std::to_string(getpid());
    WriteFile(folder / "Dark.motion",
              "Enter:\n"
              "  events: {0.5: thud, 1: 0.25}\n"
              "  Black/Lamp.Alpha: {0: 0, 1: 1}\n"
              "  Black/Lamp.Color: {0: \"#ff0000\", 1: [0, 0, 1, 0]}\n"
              "  Black.position: {0: [0, 0, 0], 0.5: [0, 40, 0], 1: [0, 0, 0]}\n"
              "  Black.size: 3\n"
              "  Black.euler: {0: [0, high, 0]}\n"
              "Out: {length: 0.5, Black/Lamp.Alpha: {0: 0}}\n"
              "Lost: {length: 1, White.scale: {0: 1}, Black/Bulb.Alpha: {0: 1}, Black/Lamp.Size: {0: 1}}\n"
              "Blink: {length: 0.000000001, loop: true, Black/Lamp.Alpha: {0: 1}}\n");
    World world(ModelClasses(), Content(folder.string()));
    Object& screen = world.GetRoot().AddChild("Screen");
    Object& black = screen.AddChild("Black");
    Lamp& lamp = black.Add<Lamp>();
    Animation& player = screen.Add<Animation>();
    player.SetClipSet(world.GetAssets().Load<ClipSet>("Dark.motion").Get());
    EXPECT_EQ(TakeLog(),
              "Dark.motion:6: Black.size: expected values by their time\n"
              "Dark.motion:7: Black.euler: expected a number\n");

    player.Play("Enter");
    EXPECT_EQ(player.GetClip("Enter")->GetLength(), 1);
    for (int i = 0; i < 5; ++i) world.Step(0.1f);
    EXPECT_NEAR(lamp.m_Alpha, 0.5f, 1e-4f);
    EXPECT_NEAR(lamp.m_Color.r, 0.5f, 1e-4f);
    EXPECT_NEAR(black.GetLocalPosition().y, 40, 1e-2f);
    for (int i = 0; i < 6; ++i) world.Step(0.1f);
    EXPECT_EQ(lamp.m_Color, (Color{0, 0, 1, 0}));
    EXPECT_FALSE(player.IsPlaying());

    player.CrossFade("Out", 0.2f);
    world.Step(0.1f);
    EXPECT_NEAR(lamp.m_Alpha, 0.5f, 1e-4f);
    world.Step(0.1f);
    EXPECT_EQ(lamp.m_Alpha, 0);

    player.Play("Blink");  // goes round more often than anybody can count
    world.Step(0.1f);
    EXPECT_EQ(lamp.m_Alpha, 1);

    player.Play("Lost");
    for (int i = 0; i < 3; ++i) world.Step(0.1f);
    EXPECT_EQ(TakeLog(),
              "Dark.motion:9: White.scale: Screen has no White\n"
              "Dark.motion:9: Black/Bulb.Alpha: Black has no Bulb\n"
              "Dark.motion:9: Black/Lamp.Size: Lamp has no Size\n");
    std::filesystem::remove_all(folder);
}

}  // namespace
}  // namespace game
