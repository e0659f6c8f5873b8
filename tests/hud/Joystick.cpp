/*
 * Drives the joystick of the battle panel with fingers on the screen and compares the events it
 * sends with what a player should do. The fixture's Player listens on the bus and keeps the last
 * way and the number of ends and turns. A way is read after a step, whereas ends and turns are
 * counted as soon as the finger or event that causes them. Distances are in pixels, and 62 of them
 * from the middle are a full push.
 */
#include "common/Constant.h"
#include "common/GlobalCacheValueManager.h"
#include "framework/SettingModule.h"
#include "hud/HudTest.h"

namespace game {
namespace {

// The middle of the stick while no thumb has moved it; y grows upwards, as {0, 62} from here means
// straight ahead.
constexpr Vec2 kRest{152, 152};

struct JoystickTest : HudTest {
    struct Player final : Live {
        Vec2 m_Way;
        int m_Ends = 0, m_Turns = 0, m_TurnEnds = 0;
        void OnMove(Vec2 way) { m_Way = way; }
        // The way is cleared too, so ExpectWay(0, 0) holds after an end as well as after a move of
        // zero.
        void OnEnd() { ++m_Ends, m_Way = {}; }
        void OnTurn(Vec2) { ++m_Turns; }
        void OnTurnEnd() { ++m_TurnEnds; }
    } m_Player;
    Object& m_Panel = Open("UIMainBattlePanel");

    JoystickTest() {
        BGEvent.RegistEvent(EVENT_FIGHT_UIINPUT_MOVE_DIRECTION, On(&Player::OnMove, &m_Player));
        BGEvent.RegistEvent(EVENT_FIGHT_UIINPUT_MOVE_END, On(&Player::OnEnd, &m_Player));
        BGEvent.RegistEvent(EVENT_FIGHT_UIINPUT_CAMERA_MOVE_START, On(&Player::OnTurn, &m_Player));
        BGEvent.RegistEvent(EVENT_FIGHT_UIINPUT_CAMERA_MOVE_END, On(&Player::OnTurnEnd, &m_Player));
    }
    void ExpectWay(float x, float y) {
        EXPECT_NEAR(m_Player.m_Way.x, x, 0.001f);
        EXPECT_NEAR(m_Player.m_Way.y, y, 0.001f);
    }
    // Names are joined in this fixed order, so two lit arrows would read "UpRight", and none gives
    // an empty text.
    std::string GetArrows() {
        std::string lit;
        for (const char* name : {"Up", "Down", "Left", "Right"})
            if (m_Panel.FindChild(std::string("BottomLeftAnchor/MovePanel/MoveButtonBackGround/") + name)
                    ->IsActiveSelf())
                lit += name;
        return lit;
    }
};

TEST_F(JoystickTest, FollowsTheThumbFromWhereItCameDown) {
    const Vec2 down{100, 200};
    m_Screen.Press(0, down);
    Step();
    ExpectWay(0, 0);
    EXPECT_EQ(GlobalCacheValueManager::JoysticFingerIndex, 0);

    // Offsets from where the thumb came down, divided by 62: 31 gives 0.5. {40, 40} is 56.6 long
    // and stays unclamped at 0.6452 each; {-300, 100} is 316.2 long and is cut to length 1, giving
    // -0.9487 and 0.3162. An arrow is lit about 18 degrees off its axis, but none at 30 or 45.
    const struct {
        Vec2 m_By, m_Way;
        const char* m_Arrows;
    } cases[] = {
        {{31, 0}, {0.5f, 0}, "Right"},
        {{500, 0}, {1, 0}, "Right"},
        {{0, -62}, {0, -1}, "Down"},
        {{40, 40}, {0.6452f, 0.6452f}, ""},
        {{-300, 100}, {-0.9487f, 0.3162f}, "Left"},
        {{53.69f, 31}, {0.866f, 0.5f}, ""},
    };
    for (const auto& [by, way, arrows] : cases) {
        m_Screen.Move(0, down + by);
        Step();
        ExpectWay(way.x, way.y);
        EXPECT_EQ(GetArrows(), arrows);
    }
    m_Screen.Release(0, down);
    // The end comes with the release itself; the step after it must not bring the old way back.
    EXPECT_EQ(m_Player.m_Ends, 1);
    EXPECT_EQ(GlobalCacheValueManager::JoysticFingerIndex, -1);
    Step();
    ExpectWay(0, 0);
    EXPECT_EQ(GetArrows(), "");
}

TEST_F(JoystickTest, InItsMiddleHeStands) {
    const Vec2 down{100, 200};
    m_Screen.Press(0, down);
    // Exactly in the middle and 0.85 pixels beside it count alike. Three steps there must give a
    // single end, not one a frame.
    for (const Vec2 rest : {Vec2{}, Vec2{0.6f, -0.6f}}) {
        m_Player.m_Ends = 0;
        m_Screen.Move(0, down + Vec2{40, 0});
        Step();
        EXPECT_GT(m_Player.m_Way.x, 0.5f);
        m_Screen.Move(0, down + rest);
        Step(3);
        ExpectWay(0, 0);
        EXPECT_EQ(m_Player.m_Ends, 1);
    }
}

TEST_F(JoystickTest, StaysWhereItIsWhenThePlayerWantsIt) {
    GameEntry::Setting->SetBool(Constant::Setting::FreeJoystic.m_Key, false);
    m_Screen.Press(0, {440, 220});  // beside its ring, where a free one would come to
    m_Screen.Move(0, {470, 220});
    Step();
    ExpectWay(0, 0);
    // The first finger has not taken the stick, so a second one can. It pushes fully without
    // moving, because a fixed stick measures from its own middle and not from the touch.
    m_Screen.Press(1, kRest + Vec2{0, 62});
    Step();
    ExpectWay(0, 1);
}

// Nor does it after a scene; the next thumb has the stick.
TEST_F(JoystickTest, AThumbThatOnlyRestsMovesNobody) {
    const Vec2 down = kRest + Vec2{84, 0};  // on one of the ring's arrows
    m_Screen.Press(0, down);
    // The thumb trembles by less than 6 pixels around its touch, which is 84 from the middle;
    // neither that nor the scene at frame 30 may start a walk.
    for (int i = 0; i < 60; ++i) {
        m_Screen.Move(0, down + Vec2{i % 2 ? 4.0f : -3.0f, i % 3 ? 2.0f : -4.0f});
        if (i == 30) BGEvent.SendEvent(EVENT_GREENHAND_START_GREENHAND, true);
        Step();
        ExpectWay(0, 0);
    }
    // Finger 0 is still down here, yet it does not keep the stick from finger 1.
    m_Screen.Press(1, kRest);
    m_Screen.Move(1, kRest + Vec2{62, 0});
    Step();
    ExpectWay(1, 0);
    EXPECT_EQ(GetArrows(), "Right");
}

TEST_F(JoystickTest, AnotherFingerTurnsTheCamera) {
    m_Screen.Press(0, kRest);
    m_Screen.Press(1, {640, 400});
    m_Screen.Move(1, {660, 400});
    m_Screen.Move(1, {680, 400});
    // One turn for each of the two moves; the stick's own finger then adds none.
    EXPECT_EQ(m_Player.m_Turns, 2);
    m_Screen.Move(0, kRest + Vec2{50, 0});
    EXPECT_EQ(m_Player.m_Turns, 2);
    m_Screen.Release(1, {680, 400});
    EXPECT_EQ(m_Player.m_TurnEnds, 1);
    Step();
    EXPECT_GT(m_Player.m_Way.x, 0.5f);
}

TEST_F(JoystickTest, BelongsToOneThumbWhateverOthersDo) {
    // This finger is down first but away from the stick, so finger 0 still gets it. Fingers that
    // come later or leave must neither change the way nor end it.
    m_Screen.Press(1, {1100, 100});
    const Vec2 down = kRest - Vec2{60, 0};
    m_Screen.Press(0, down);
    m_Screen.Move(0, down + Vec2{31, 0});
    Step();
    ExpectWay(0.5f, 0);
    m_Screen.Press(2, kRest + Vec2{0, 120});
    m_Screen.Release(2, kRest + Vec2{0, 120});
    m_Screen.Release(1, {1100, 100});
    Step();
    ExpectWay(0.5f, 0);
    EXPECT_EQ(m_Player.m_Ends, 0);
}

TEST_F(JoystickTest, LetsGoWhenThePlayerMayNotAct) {
    m_Screen.Press(0, kRest);
    m_Screen.Move(0, kRest + Vec2{50, 0});
    Step();
    BGEvent.SendEvent(EVENT_GREENHAND_START_GREENHAND, true);
    EXPECT_EQ(m_Player.m_Ends, 1);
    // The thumb stays down through the interruption. The first step after it still gives no way,
    // the second takes up the new offset: 31 / 62 = 0.5.
    m_Screen.Move(0, kRest + Vec2{31, 0});
    Step();
    ExpectWay(0, 0);
    Step();
    ExpectWay(0.5f, 0);  // as soon as he may, he goes on
    // A panel that goes while its stick is pushed must send the end itself, or the player would
    // walk on.
    m_Panel.Destroy();
    Step();
    EXPECT_EQ(m_Player.m_Ends, 2);
}

}  // namespace
}  // namespace game
