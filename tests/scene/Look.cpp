#include "SceneTest.h"
#include "engine/picture/Renderer.h"
#include "scene/look/SceneAlphaSetting.h"

namespace game {
namespace {

struct LookTest : SceneTest {
    Object& Add(const std::string& text) {
        return m_World.ReadTemplate(text, "test")->Copy(m_World.GetRoot());
    }
    // Somebody who sets off triggers.
    Object& AddWalker(Vec3 at) {
        Object& walker = m_World.GetRoot().AddChild("Walker");
        walker.MarkAsEntity();
        walker.SetLayer(layers::Player);
        walker.SetPosition(at);
        walker.Add<BoxCollider>();
        return walker;
    }
};

TEST_F(LookTest, SceneryBeforeTheFighterFades) {
    // It stands between the camera and its target, and has a twin beside.
    const char* screen = R"({name: Screen, position: [0, 1.2, -4], scale: [4, 4, 0.1],
        components: [Plane: {Materials: [Glass.mat]}, BoxCollider, SceneAlphaSetting]})";
    Object& inTheWay = Add(screen);
    Object& beside = Add(screen);
    beside.Translate({30, 0, 0});
    const auto alphaOf = [](const Object& object) {
        return object.Get<Renderer>()->GetMaterial(0)->GetNumber("_AlphaScale");
    };
    Object& target = m_World.GetRoot().AddChild("Target");
    GameEntry::Camera->SetLookTarget(&target);
    Step(30, 0.03f);
    EXPECT_NEAR(alphaOf(inTheWay), 0.3f, 0.05f);
    EXPECT_EQ(alphaOf(beside), 1);
    inTheWay.Get<BoxCollider>()->SetEnabled(false);
    Step(40, 0.03f);
    EXPECT_EQ(alphaOf(inTheWay), 1);
    EXPECT_FALSE(inTheWay.Get<SceneAlphaSetting>()->IsEnabled());
}

TEST_F(LookTest, ADoorOpensAndShuts) {
    Object& door =
        Add(R"({layer: Trigger, components: [BoxCollider: {Trigger: true}, PlayAnimationEnterPlayLeave,
        Animation: {Clips: Door.motion}], children: [{name: Leaf}]})");
    Object& walker = AddWalker({9, 0, 0});
    Step();
    std::string now;
    const auto next = [&] {  // the clip that follows the present one
        const std::string before = now;
        for (int i = 0; i < 20 && (now == before || now.empty()); ++i) {
            Step();
            const Ptr<ClipState> clip = door.Get<Animation>()->GetPlaying();
            now = clip ? clip->GetName() : "";
        }
        return now;
    };
    EXPECT_EQ(next(), "");
    walker.SetPosition({});
    EXPECT_EQ(next(), "Enter");
    walker.SetPosition({9, 0, 0});
    EXPECT_EQ(next(), "Leave") << "when it has opened";
    walker.SetPosition({});
    EXPECT_EQ(next(), "Enter");
    EXPECT_EQ(next(), "Play");
    walker.SetPosition({9, 0, 0});
    EXPECT_EQ(next(), "Leave");
    EXPECT_EQ(next(), "");
}

TEST_F(LookTest, ObjectsComeAndGoAfterTheirTime) {
    Object& all = Add(R"({children: [{name: Late, active: false}, {name: Now, active: false},
        {name: Short, components: [DelayTODisable: {DelayTime: 0.25}]}], components: [
        DelayToEnable: {DelayTime: 0.25, ToActiveObjs: [Late]}, DelayToEnable: {DelayTime: 0, ToActiveObjs: [Now]}]})");
    const auto isActive = [&](const char* name) { return all.FindChild(name)->IsActive(); };
    EXPECT_TRUE(isActive("Now"));
    Step(2);
    EXPECT_FALSE(isActive("Late"));
    EXPECT_TRUE(isActive("Short"));
    Step();
    EXPECT_TRUE(isActive("Late"));
    EXPECT_FALSE(isActive("Short"));
    all.FindChild("Short")->SetActive(true);
    Step(2);
    EXPECT_TRUE(isActive("Short")) << "each time anew";
}

}  // namespace
}  // namespace game
