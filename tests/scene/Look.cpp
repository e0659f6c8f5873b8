/*
 * Checks how scenery looks and moves: screens that fade before the camera, doors that react to a
 * walker, clips driven by scripts, objects switched by time, and plants merged for drawing. Scenes
 * are written as short template texts, copied below the root and then stepped. The plant tests
 * compare the picture with the scene itself: whatever is merged, the triangles handed to Picture
 * have to match those of the renderers standing in the tree, material by material.
 */
#include "SceneTest.h"
#include "common/Constant.h"
#include "engine/picture/Picture.h"
#include "framework/SettingModule.h"
#include "scene/look/SceneAlphaSetting.h"
#include "scene/look/StaticBatch.h"

namespace game {
namespace {

struct LookTest : SceneTest {
    Object& Add(const std::string& text) {
        // The copy belongs to the root, so the reference holds until that object is destroyed.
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
        // The twin made from the same text has to stay at 1, so the fading must not reach a
        // material that both share.
        return object.Get<Renderer>()->GetMaterial(0)->GetNumber("_AlphaScale");
    };
    Object& target = m_World.GetRoot().AddChild("Target");
    GameEntry::Camera->SetLookTarget(&target);
    Step(30, 0.03f);
    EXPECT_NEAR(alphaOf(inTheWay), 0.3f, 0.05f);
    EXPECT_EQ(alphaOf(beside), 1);
    // Without its collider the screen no longer counts as being in the way, though it has not
    // moved. Once it is opaque again its component has to switch itself off.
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
    // Steps until a clip with another name plays, at most 20 times. An empty name does not end the
    // wait, so "" means that nothing was playing when the steps ran out. The name is kept between
    // calls, which makes the order of the checks matter.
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
    // The walker leaves while "Enter" still plays. The door finishes opening before it shuts, and
    // "Play" is left out.
    walker.SetPosition({9, 0, 0});
    EXPECT_EQ(next(), "Leave") << "when it has opened";
    walker.SetPosition({});
    EXPECT_EQ(next(), "Enter");
    EXPECT_EQ(next(), "Play");
    walker.SetPosition({9, 0, 0});
    // One step for the door to notice that nobody is there. The walker returns before "Play" is
    // over, so no "Leave" may follow it.
    Step();
    walker.SetPosition({});
    EXPECT_EQ(next(), "") << "it stays open for who has come back";
    walker.SetPosition({9, 0, 0});
    EXPECT_EQ(next(), "Leave");
    EXPECT_EQ(next(), "");
}

TEST_F(LookTest, WhatAScriptHasStoppedItStartsAgain) {
    const Object& lamp = Add(R"({components: [SceneUnitAnimation: {ID: 1}, Animation: {Clips: Door.motion}],
        children: [{name: Leaf}]})");
    const auto height = [&] { return lamp.FindChild("Leaf")->GetLocalPosition().y; };
    // Both scripts name unit 1 and the clip "Enter" and differ just in the third value, first 0
    // and then 1. The leaf has to stand at its full height of 2 within six steps of the second.
    Level().ExecuteScript("802$1$Enter$0$$$");
    Step(12);
    Level().ExecuteScript("802$1$Enter$1$$$");
    Step(6);
    EXPECT_EQ(height(), 2);
}

TEST_F(LookTest, ObjectsComeAndGoAfterTheirTime) {
    Object& all = Add(R"({children: [{name: Late, active: false}, {name: Now, active: false},
        {name: Short, components: [DelayTODisable: {DelayTime: 0.25}]}], components: [
        DelayToEnable: {DelayTime: 0.25, ToActiveObjs: [Late]}, DelayToEnable: {DelayTime: 0, ToActiveObjs: [Now]}]})");
    const auto isActive = [&](const char* name) { return all.FindChild(name)->IsActive(); };
    // A delay of 0 acts at once, before the first step. The delays of 0.25 are still open after
    // 0.2 seconds and over after 0.3.
    EXPECT_TRUE(isActive("Now"));
    Step(2);
    EXPECT_FALSE(isActive("Late"));
    EXPECT_TRUE(isActive("Short"));
    Step();
    EXPECT_TRUE(isActive("Late"));
    EXPECT_FALSE(isActive("Short"));
    // Being switched on starts the delay afresh. Had the old time been carried on, the object
    // would be gone again at the next step.
    all.FindChild("Short")->SetActive(true);
    Step(2);
    EXPECT_TRUE(isActive("Short")) << "each time anew";
}

// Compares drawn triangles with standing ones. ExpectSame may be called after any change to the
// scene, but where merged plants have to be rebuilt a step must come first.
struct PlantTest : LookTest {
    struct Corner {  // of a triangle, as it stands in the world
        Vec3 m_Place, m_Normal;
        Vec2 m_Uv;
        uint8_t m_Colour;
    };
    using Look = std::map<const Material*, std::vector<Corner>>;

    // Gathers the corners in world space under their material, in drawing order. With isFar it
    // takes the coarser mesh where there is one and the near mesh otherwise.
    static Look LookOf(const std::vector<Renderer*>& renderers, bool isFar) {
        Look look;
        for (const Renderer* renderer : renderers) {
            if (!renderer->GetMesh()) continue;
            const Mesh& near = *renderer->GetMesh();
            const Mesh& mesh = isFar && near.m_Far ? *near.m_Far : near;
            const Matrix& place = renderer->GetObject().GetMatrix();
            const auto& materials = renderer->GetSharedMaterials();
            for (size_t part = 0; part < mesh.m_Parts.size(); ++part) {
                // A mesh may have more parts than its renderer has materials; the last material
                // then serves the rest. The list must hold at least one.
                std::vector<Corner>& corners = look[materials[std::min(part, materials.size() - 1)]];
                const auto [first, count] = mesh.m_Parts[part];
                // In a mirrored place the corners 0 1 2 3 4 5 are read as 0 2 1 3 5 4: the first
                // of each triangle stays and the other two change places.
                for (uint32_t i = 0; i < count; ++i) {
                    // Seen in a mirror, a triangle runs the other way.
                    const uint32_t at = place.Determinant() < 0 ? i / 3 * 3 + (3 - i % 3) % 3 : i;
                    const Mesh::Vertex& vertex = mesh.m_Vertices[mesh.m_Indices[first + at]];
                    corners.push_back({place * vertex.m_Position, Normalized(place.Turn(vertex.m_Normal)),
                                       vertex.m_Uv, vertex.m_Color[0]});
                }
            }
        }
        return look;
    }
    // Counts each part of a mesh as one draw and passes over renderers that have no mesh.
    size_t CountDraws() {
        size_t count = 0;
        for (const Renderer* renderer : m_World.Get<Picture>().GetRenderers())
            if (renderer->GetMesh()) count += renderer->GetMesh()->m_Parts.size();
        return count;
    }
    void SetSwaying(bool sways) {
        // Written before the message, which carries no value of its own. The step afterwards gives
        // the plants time to be merged or set apart.
        GameEntry::Setting->SetBool(Constant::Setting::Plant.m_Key, sways);
        BGEvent.SendEvent(EVENT_SYS_Scene_Plant, {});
        Step();
    }
    // What is drawn is what stands there, each with its material.
    void ExpectSame(const char* after) {
        SCOPED_TRACE(after);
        std::vector<Renderer*> standing;
        // Batches are left out here because they repeat the triangles of the plants, but they do
        // count among the renderers of Picture on the other side.
        for (Renderer* renderer : m_World.GetRoot().GetAllBelow<Renderer>(false))
            if (!dynamic_cast<StaticBatch*>(renderer) && renderer->IsRunning()) standing.push_back(renderer);
        for (const bool isFar : {false, true}) {
            Look expected = LookOf(standing, isFar),
                 seen = LookOf(m_World.Get<Picture>().GetRenderers(), isFar);
            // The loop below walks the expected materials alone, so a surplus one in the picture
            // would slip through without this check.
            ASSERT_EQ(seen.size(), expected.size());
            for (const auto& [material, corners] : expected) {
                ASSERT_EQ(seen[material].size(), corners.size());
                for (size_t i = 0; i < corners.size(); ++i) {
                    // Corners are compared by position in the list, so merging has to keep the
                    // order of the tree. Places and normals may differ by rounding, texture
                    // coordinates and colours not at all.
                    const Corner &a = seen[material][i], &b = corners[i];
                    ASSERT_LT(Distance(a.m_Place, b.m_Place) + Distance(a.m_Normal, b.m_Normal), 1e-4f) << i;
                    ASSERT_TRUE(a.m_Uv == b.m_Uv && a.m_Colour == b.m_Colour) << i;
                }
            }
        }
    }
};

TEST_F(PlantTest, StillPlantsAreDrawnAtOnceAndLookTheSame) {
    // The negative scale of B mirrors it, and C is tilted and comes from another template, so
    // merging has to turn corners and normals rightly. Stone and Pane are there to stay out of the
    // batch.
    Object& meadow = Add(R"({name: Meadow, position: [2, 0, 1], components: [ScenePlantSetting], children: [
        {name: A, from: Scenes/Grass.template, position: [1, 0, 2], euler: [0, 40, 0]},
        {name: B, from: Scenes/Grass.template, position: [3, 0, 2], scale: [-1.2, 1.2, 1.2]},
        {name: C, from: Scenes/Reeds.template, position: [5, 0.5, 1], euler: [10, 0, 5]},
        {name: Stone, layer: Obstacle, position: [4, 0, 0], components: [Cube: {Materials: [Figures/Body.mat]}]},
        {name: Pane, components: [Plane: {Materials: [Glass.mat]}]}]})");
    Step();
    const size_t apart = CountDraws();
    ExpectSame("swaying");
    SetSwaying(false);
    ExpectSame("standing still");
    EXPECT_EQ(apart, 5u);
    EXPECT_EQ(CountDraws(), 3u) << "plants, the stone, and the pane, which has to be drawn by itself";

    meadow.SetLocalPose({-4, 1, 0}, FromEuler({0, 120, 10}), {1.5f, 1, -1});
    // Checked without a step: merged plants have to follow their parent at once. The scale of -1
    // mirrors A and C, while B, mirrored twice, runs the plain way again.
    ExpectSame("moving them all");
    meadow.FindChild("A")->SetActive(false);
    Step();
    ExpectSame("hiding one");
    meadow.FindChild("A")->SetActive(true);
    meadow.FindChild("B")->Translate({0, 0, 3});
    // The result is not needed. Asking for the material this way is what paints C, and it has to
    // be drawn with that material afterwards.
    meadow.FindChild("C")->GetBelow<Renderer>()->GetMaterial(0);
    Step();
    ExpectSame("moving one and painting another");
    meadow.FindChild("B")->Destroy();
    Step();
    ExpectSame("destroying one");
    meadow.SetActive(false);
    EXPECT_EQ(CountDraws(), 0u);
    meadow.SetActive(true);
    // Copied while the meadow has its batches, so the copy must end up with its own and not draw
    // anything twice.
    Object& copy = meadow.Copy(m_World.GetRoot());
    copy.Translate({0, 0, 9});
    Step();
    ExpectSame("copying them");
    meadow.Destroy();
    Step();
    ExpectSame("destroying them");
    // B is gone, and the copy holds A, C, Stone and Pane. One draw for each makes four at the
    // most.
    EXPECT_LE(CountDraws(), 4u);
    SetSwaying(true);
    ExpectSame("swaying again");
    // Swaying plants are drawn one by one, so no batch may be left anywhere in the tree.
    EXPECT_FALSE(m_World.GetRoot().GetBelow<StaticBatch>());
}

}  // namespace
}  // namespace game
