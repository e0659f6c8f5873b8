#include <unistd.h>

#include "base/Files.h"
#include "engine/ModelTest.h"

#include "engine/model/MeshRenderer.h"
#include "engine/model/Model.h"

namespace game {
namespace {

TEST_F(ModelTest, AFigureStandsInTheGamesSpace) {
    Object& hero = Spawn("hero");
    for (const char* name :
         {"Root", "Spine1", "Point_Top", "Point_Center", "Point_Bottom", "Point_Head", "Point_Body",
          "Point_L_Hand", "Point_R_Hand", "Point_L_Foot", "Point_R_Foot", "Point_L_Weapon", "Point_R_Weapon",
          "Point_U_Weapon", "Point_D_Weapon", "Point_C_Weapon", "Point_K_Weapon", "Point_S_Weapon"})
        EXPECT_TRUE(hero.Find(name)) << name;
    EXPECT_GT(hero.Find("HandR")->GetPosition().x, 0) << "seen from behind, its right is on the right";
    EXPECT_LT(hero.Find("HandL")->GetPosition().x, 0);

    const SkinnedRenderer& body = *hero.GetBelow<SkinnedRenderer>();
    EXPECT_EQ(body.GetObject().GetParent(), &hero);
    ASSERT_EQ(body.GetMesh()->m_Parts.size(), 2u);  // the body, and the gauntlet that it fights with
    EXPECT_NE(body.GetSharedMaterials().at(1)->GetName().find("Weapon"), std::string::npos);
    EXPECT_NEAR(body.GetMesh()->m_Far->m_Indices.size(), body.GetMesh()->m_Indices.size() / 4, 600);

    // Unposed, every bone leaves the mesh as it was made.
    std::vector<Matrix> bones;
    body.GetBones(bones);
    for (const Matrix& bone : bones) {
        EXPECT_LT(Length(bone.at), 1e-4f);
        EXPECT_LT(Distance(bone.x, {1, 0, 0}) + Distance(bone.y, {0, 1, 0}), 1e-4f);
    }
}

TEST_F(ModelTest, TrianglesLookOutwards) {
    for (const char* name : {"hero", "chest"}) {
        const Mesh& mesh = *Spawn(name).GetBelow<MeshRenderer>()->GetMesh();
        size_t inwards = 0;
        for (size_t i = 0; i < mesh.m_Indices.size(); i += 3) {
            const Mesh::Vertex &a = mesh.m_Vertices[mesh.m_Indices[i]],
                               &b = mesh.m_Vertices[mesh.m_Indices[i + 1]],
                               &c = mesh.m_Vertices[mesh.m_Indices[i + 2]];
            const Vec3 front = Cross(b.m_Position - a.m_Position, c.m_Position - a.m_Position);
            inwards += Dot(front, a.m_Normal + b.m_Normal + c.m_Normal) < 0;
        }
        EXPECT_LT(inwards, mesh.m_Indices.size() / 3 / 50) << name;
    }
}

TEST_F(ModelTest, CopiesHaveBonesAndWeaponsOfTheirOwn) {
    Object &first = Spawn("lancer"), &second = Spawn("lancer");
    EXPECT_TRUE(second.Find("Point_R_Weapon")->FindChild("glaive")->GetBelow<MeshRenderer>());
    first.Get<Animation>()->Play("punch3");
    const Vec3 hand = second.Find("HandR")->GetPosition();
    Step(20);
    EXPECT_EQ(second.Find("HandR")->GetPosition(), hand);
    std::vector<Matrix> moved, still;
    first.GetBelow<SkinnedRenderer>()->GetBones(moved);
    second.GetBelow<SkinnedRenderer>()->GetBones(still);
    EXPECT_NE(moved, still);
}

// What the game's code expects of every character. Without the clips of a fall it would hang in the air for
// ever.
TEST_F(ModelTest, CharactersHaveWhatTheGameNeeds) {
    const std::vector<std::string> files = m_World.GetAssets().GetContent().List("Prefabs/CharacterPrefab");
    EXPECT_GT(files.size(), 15u);
    for (const std::string& file : files) {
        const Ptr<Object> character = m_World.Spawn(file);
        ASSERT_TRUE(character && character->FindChild("Model")) << file;
        EXPECT_TRUE(character->FindChild("ShadowPoint")) << file;
        EXPECT_TRUE(character->Find("Spine1")) << file;
        const Ptr<Animation> player = character->FindChild("Model")->Get<Animation>();
        for (const char* clip : {"idle", "launched", "falling", "landed", "standup"})
            EXPECT_TRUE(player->Has(clip)) << file << ' ' << clip;
        EXPECT_FALSE(player->GetClip("landed")->Loops()) << file;
    }
    EXPECT_EQ(TakeLog(), "");
}

TEST_F(ModelTest, DamagedFilesAreRefusedInOneLine) {
    const std::filesystem::path folder =
        std::filesystem::path(testing::TempDir()) / ("models-" + std::to_string(getpid()));
    const std::string sound = m_World.GetAssets().GetContent().Read("Figures/imp.glb");
    const struct {
        const char *m_What, *m_Harm, *m_Message;
    } harms[] = {
        {"\"NORMAL\"", "\"NORMAX\"", "a mesh has no normals"},
        {"\"bufferView\":0,", "\"bufferView\":9,", "it has no view 9"},
        {"\"mesh\":", "\"mesh\":9", "it has no mesh 9"},
        {"glTF", "glTX", "Invalid magic."},
    };
    for (const auto& [what, harm, message] : harms) {
        std::string bytes = sound;
        bytes.replace(bytes.find(what), std::strlen(harm), harm);
        WriteFile(folder / "harmed.glb", bytes);
        World world(m_Classes, Content(folder));
        EXPECT_FALSE(world.Spawn("harmed.glb"));
        const std::string log = TakeLog();
        EXPECT_NE(log.find(std::string("harmed.glb: ") + message), std::string::npos) << log;
        EXPECT_EQ(std::count(log.begin(), log.end(), '\n'), 1) << log;
    }
    WriteFile(folder / "harmed.glb", sound.substr(0, sound.size() / 2));
    World world(m_Classes, Content(folder));
    EXPECT_FALSE(world.Spawn("harmed.glb"));
    std::filesystem::remove_all(folder);
}

}  // namespace
}  // namespace game
