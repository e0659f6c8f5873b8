#include "combat/SkillController.h"
#include "common/GameEvent.h"
#include "fight/Fight.h"
#include "scene/CameraComponent.h"

namespace game {
namespace {

struct CloseUpTest : testing::Test {
    CloseUpTest() {
        Object& rig = *m_Fight.GetWorld().Spawn("Scenes/BattleCamera.template");
        GameEntry::Camera = &rig.Add<CameraComponent>();
        m_Node = GameEntry::Camera->GetCameraNode();
        m_Hero = &m_Fight.SpawnPlayer({});
        BGEvent.RegistEvent(EVENT_CHANGE_BATTLE_MASK_STATE, On(&Heard::OnMask, &m_Heard));
    }
    ~CloseUpTest() override { m_Fight.GetWorld().SetSpeed(1); }

    float GetSpeed() { return m_Fight.GetWorld().GetClock().m_Speed; }
    bool IsProtected() const { return m_Hero->GetProperty().IsInvincible_CameraEffect; }

    struct Heard : Live {
        void OnMask(bool on) { m_Log += on ? "on " : "off "; }
        std::string m_Log;
    } m_Heard;
    Fight m_Fight;
    Ref<Object> m_Node;
    Ref<Character> m_Hero;
};

TEST_F(CloseUpTest, SlowMotionProtectsThePlayerUntilItsEnd) {
    GameEntry::Camera->CameraClose_Up(0.5f, 0.25f);
    EXPECT_EQ(GetSpeed(), 0.25f);
    EXPECT_TRUE(GameEntry::Camera->IsInCloseUP());
    EXPECT_TRUE(IsProtected());
    m_Fight.Run(0.45);
    EXPECT_EQ(GetSpeed(), 0.25f) << "its time is the game's";
    m_Fight.Run(0.1);
    EXPECT_EQ(GetSpeed(), 1);
    EXPECT_FALSE(GameEntry::Camera->IsInCloseUP());
    EXPECT_FALSE(IsProtected());
}

}  // namespace
}  // namespace game
