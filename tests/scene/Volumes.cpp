/*
 * Checks the volumes and walls that a level builds from its map. VolumeTest makes a map with two
 * triggers of the same id and two walls, enters it and sets up a walker on the player's layer.
 * WalkTo() moves the walker, steps once and returns the events that came of it as text. The tests
 * compare this with what the level says about who is inside and which walls stand.
 */
#include "SceneTest.h"
#include "engine/path/Paths.h"

namespace game {
namespace {

struct VolumeTest : SceneTest {
    VolumeTest() {
        ConfigModel::SceneData map;
        const auto place = [](const char* id, float x) {
            ConfigModel::SceneTransform box;
            box.ID = id, box.Postion_X = x;
            box.Scale_X = box.Scale_Y = box.Scale_Z = 2;
            return box;
        };
        for (const float x : {0.0f, 30.0f}) {  // two maps may use the same id
            map.SceneTriggerDatas.emplace_back().TriggerID = 7;
            map.SceneTriggerDatas.back().BaseInfo = place("", x);
        }
        map.NodeLocks = {place("3", 10), place("4", 20)};
        map.PathFindPos = {place("1", 5)};
        Enter({}, map);
        BGEvent.RegistEvent(EVENT_FIGHT_TRIGGER_ENTER, On(&Heard::OnEnter, &m_Heard));
        BGEvent.RegistEvent(EVENT_FIGHT_TRIGGER_EXIT, On(&Heard::OnExit, &m_Heard));
        BGEvent.RegistEvent(EVENT_FIGHT_NODETRIGGER_ENTER, On(&Heard::OnLock, &m_Heard));
        BGEvent.RegistEvent(EVENT_WALL_DATA_CHANGED, On(&Heard::OnWalls, &m_Heard));

        m_Walker = &m_World.GetRoot().AddChild("Walker");
        m_Walker->MarkAsEntity();
        m_Walker->SetLayer(layers::Player);
        // Starts outside of every box, so the first walk of a test begins without a contact.
        m_Walker->SetPosition({-9, 0, 0});
        m_Walker->Add<BoxCollider>();
        Step();
    }
    std::string WalkTo(float x) {
        m_Walker->SetPosition({x, 0, 0});
        Step();
        // Hands out the log and empties it, so the next walk starts with a clean one.
        return std::exchange(m_Heard.m_Log, "");
    }

    struct Heard : Live {
        void Tell(const char* what, const OnTriggerInfo& info) {
            m_Log += what + std::to_string(info.triggerData->TriggerID) + info.triggeredObj->GetName() + " ";
        }
        void OnEnter(const OnTriggerInfo& info) { Tell("in", info); }
        void OnExit(const OnTriggerInfo& info) { Tell("out", info); }
        void OnLock(const OnTriggerInfo& info) { m_Log += "lock" + std::to_string(info.triggerID) + " "; }
        void OnWalls() { m_Log += "walls "; }
        std::string m_Log;
    } m_Heard;
    Ref<Object> m_Walker;
};

TEST_F(VolumeTest, TellWhoComesAndWhoIsInside) {
    EXPECT_EQ(WalkTo(0), "in7Walker ");
    ASSERT_TRUE(Level().GetTriggerObjById(7));
    EXPECT_EQ(Level().GetTriggerObjById(7)->size(), 1u);
    EXPECT_FALSE(Level().GetTriggerObjById(8));
    EXPECT_EQ(WalkTo(5), "out7Walker ");
    EXPECT_TRUE(Level().GetTriggerObjById(7)->empty());
    // Both boxes report id 7, but the list for this id belongs to the one at 0 and stays empty
    // while he is in the one at 30.
    EXPECT_EQ(WalkTo(30), "in7Walker ") << "that of the other map tells, too";
    EXPECT_TRUE(Level().GetTriggerObjById(7)->empty());

    Level().InitSceneData(11);  // a level comes back to its map
    // He was in the box at 30 when the map was set up again. One "out" and one "in" show that the
    // boxes do not exist twice now.
    EXPECT_EQ(WalkTo(0), "out7Walker in7Walker ") << "once each";
    m_Walker->SetActive(false);
    EXPECT_EQ(WalkTo(0), "") << "who is hidden has not left";
    // Hiding him raises no event, yet he is taken off the list.
    EXPECT_TRUE(Level().GetTriggerObjById(7)->empty());
    m_Walker->SetPosition({12, 0, 0});
    // He comes back outside of the box, so the old contact must not put him on the list again.
    m_Walker->SetActive(true);
    Step();
    EXPECT_TRUE(Level().GetTriggerObjById(7)->empty()) << "he is shown elsewhere";
    WalkTo(0);
    EXPECT_EQ(Level().GetTriggerObjById(7)->size(), 1u);
    Level().ClearTriggers();
    EXPECT_FALSE(Level().GetTriggerObjById(7));
    Level().InitTrigger();
    EXPECT_TRUE(Level().GetTriggerObjById(7));
    Level().LeaveSceneData(11);
    EXPECT_FALSE(Level().GetTriggerObjById(7)) << "they go with their map";

    ConfigModel::LevelConfigInfo level;
    // Makes map 11 the common one of the level, so leaving it must keep its triggers, unlike the
    // call above.
    level.COMMON_MAP_ID = 11;
    Enter(level, ConfigModel::SceneData(*Level().GetCurrentSceneData()));
    Level().LeaveSceneData(11);
    EXPECT_TRUE(Level().GetTriggerObjById(7)) << "but for what all maps have in common";
}

TEST_F(VolumeTest, WallsStandUntilTheyAreSwitchedOff) {
    // No list and an empty list are different answers: there is none before the first wall and
    // after ClearData(), and an empty one when walls stand without a tag.
    EXPECT_FALSE(Level().GetAllWallTags());
    Level().ProgressNodeLock(9, 1, false, false, 0, false);
    EXPECT_FALSE(Level().GetNodeLock(9));
    // The map has no wall 9, so that call builds nothing. Here kind 0 comes before the wall
    // exists, and kind 1 then builds it; kind 2 uses the same object, which keeps its first name.
    Level().ProgressNodeLock(3, 0, false, false, 0, false);
    Level().ProgressNodeLock(3, 1, false, false, 0, false);
    Level().ProgressNodeLock(3, 2, false, false, 0, false);
    EXPECT_EQ(Level().GetNodeLock(3)->GetName(), "Lock - 3 NodeLockPlayer") << "it is built once";
    EXPECT_TRUE(Level().GetAllWallTags()->empty());
    EXPECT_EQ(std::exchange(m_Heard.m_Log, ""), "");
    Level().ProgressNodeLock(3, 0, false, false, 0, false);
    // The fifth argument is what gives the wall a tag: 2 stands for a check on the right side
    // alone. These two calls also raise the event that the earlier ones did not.
    Level().ProgressNodeLock(3, 2, false, false, 2, false);
    EXPECT_EQ(std::exchange(m_Heard.m_Log, ""), "walls walls ");
    EXPECT_EQ(Level().GetNodeLock(3)->GetLayer(), layers::NodeLockAll);
    ASSERT_EQ(Level().GetAllWallTags()->size(), 1u);
    EXPECT_FALSE(Level().GetAllWallTags()->front()->CheckCollisionOnLeft);
    EXPECT_TRUE(Level().GetAllWallTags()->front()->CheckCollisionOnRight);

    Level().ProgressNodeLock(4, 1, true, true, 0, false);
    // The wall is 2 m wide and the part cut out of the paths 2.5 m, so ways keep a distance from
    // it.
    EXPECT_NEAR(Level().GetNodeLock(4)->Get<PathCut>()->GetSize().x, 2.5f, 0.001f);
    EXPECT_EQ(WalkTo(20), "lock4 ");
    Level().ProgressNodeLock(3, 0, false, false, 0, false);
    // The last argument adds the child that is looked for below.
    Level().ProgressNodeLock(3, 1, false, false, 0, true);
    EXPECT_TRUE(Level().GetNodeLock(3)->GetNamed("DestroyBullet")) << "it swallows shots";
    Level().ClearData();
    EXPECT_FALSE(Level().GetAllWallTags());
}

}  // namespace
}  // namespace game
