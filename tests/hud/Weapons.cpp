/*
 * Plays a fighter with weapons through the battle panel: fingers and a key go in, and the skills
 * asked for and the weapon slot in use come out. The fixture lets him enter by the script, opens
 * the panel and records each skill sent as an attack. Tests then let the fight run, as shots take
 * time, and empty the record with Take() before a new part begins. Weapons and pet are also taken
 * away underneath the panel, which has to follow.
 */
#include "combat/SkillController.h"
#include "combat/weapons/ServerWeapon.h"
#include "hud/HudFight.h"

namespace game {
namespace {

// The skills that the buttons point1 and point2 ask for; these weapons sit in slots 1 and 2.
constexpr int32_t kCannon = 1102, kSword = 1101;

// A fighter who has won all levels: with cannon, sword and koi.
struct WeaponsTest : testing::Test {
    struct Casts final : Live {
        std::vector<int32_t> m_Skills;
        void OnCast(Ptr<Skill> skill) { m_Skills.push_back(skill->GetSkillID()); }
        // Empties the record as it returns it, so the next check sees what came since.
        std::vector<int32_t> Take() { return std::exchange(m_Skills, {}); }
    } m_Casts;

    HudFight m_Fight;
    // The order matters: Enter() needs m_Fight, and the panel is opened when the player is already
    // there.
    Character& m_Player = Enter();
    Object& m_Panel = m_Fight.Open("UIMainBattlePanel");
    Screen& m_Screen = m_Fight.GetWorld().Get<Screen>();

    WeaponsTest() {
        BGEvent.RegistEvent(EVENT_FIGHT_UIINPUT_ATTACK_SKILL, On(&Casts::OnCast, &m_Casts));
        m_Player.GetObject().SetPosition({});
        m_Fight.Run(0.6);
    }
    Character& Enter() {
        GameEntry::SceneData->InitData(1001);
        GameEntry::SceneData->InitSceneData(1001);
        m_Fight.GetWorld().Get<Scripts>().Open().Call("Roles.Enter", {1, 1, 6});
        // The script need not have brought him by the time it returns, so the fight runs until he
        // is there; the next line relies on that.
        m_Fight.RunUntil([] { return GameEntry::Character->GetMainPlayer(); }, 1);
        return *GameEntry::Character->GetMainPlayer();
    }
    Vec2 PlaceOf(const char* path) {
        // Maps the widget's own origin to the screen, which gives the point to press.
        return m_Screen.PlaceOf(*m_Panel.FindChild(std::string("BottomRightAnchor/") + path)) * Vec2{};
    }
    int32_t GetSlot() { return m_Player.GetCharacterData()->GetCurrUseMainWeapon(); }
};

TEST_F(WeaponsTest, ATapFiresHoweverShortItIs) {
    const Vec2 cannon = PlaceOf("WeaponPanel/WeaponFire/point1");
    m_Screen.Press(0, cannon);
    // No frame lies between press and release, so a button that looked at its state once a frame
    // would miss the tap.
    m_Screen.Release(0, cannon);
    m_Fight.Run(2);
    EXPECT_EQ(m_Casts.Take(), std::vector<int32_t>{kCannon});
}

TEST_F(WeaponsTest, TheOneThatFiresStaysInTheHand) {
    const Vec2 cannon = PlaceOf("WeaponPanel/WeaponFire/point1"),
               sword = PlaceOf("WeaponPanel/WeaponFire/point2");
    m_Screen.Press(0, cannon);
    m_Fight.Run(0.05);
    // A tap on another weapon during a burst changes neither the slot nor the firing: at least two
    // shots come in 2.5 seconds.
    m_Screen.Press(1, sword);
    m_Screen.Release(1, sword);
    m_Fight.Run(2.5);
    EXPECT_EQ(GetSlot(), 1) << "the first finger still holds it";
    EXPECT_GE(m_Casts.Take().size(), 2u);
    m_Screen.Release(0, cannon);
    m_Fight.Run(2);

    // Forgets the burst and fills up the ammunition, so that the list at the end holds just the
    // two shots of this part.
    m_Casts.Take();
    m_Player.GetProperty().SetCurAmmu(60);
    m_Screen.Press(0, cannon);
    m_Fight.Run(0.05);
    m_Screen.Release(0, cannon);
    // The change is asked for while a shot is under way. It has to wait for the shot instead of
    // cancelling it or being lost, hence slot 1 now and 2 later.
    BGEvent.SendEvent(EVENT_FIGHT_CHARACTER_CLICKCHANGEWEAPON);
    EXPECT_EQ(GetSlot(), 1) << "the ball has not left it yet";
    m_Fight.Run(1.5);
    EXPECT_EQ(GetSlot(), 2);
    m_Screen.Press(0, sword);
    m_Screen.Release(0, sword);
    m_Fight.Run(0.5);
    EXPECT_EQ(m_Casts.Take(), (std::vector<int32_t>{kCannon, kSword}));
}

// What a button or a key has begun ends with it alone.
TEST_F(WeaponsTest, EachFiresAsLongAsItIsHeld) {
    const Vec2 cannon = PlaceOf("WeaponPanel/WeaponFire/point1"),
               sword = PlaceOf("WeaponPanel/WeaponFire/point2");
    Input& input = m_Fight.GetWorld().GetInput();
    input.Press(Key::H);
    m_Fight.Run(0.5);
    // The key holds the cannon, so a tap on the sword must not stop its firing.
    m_Screen.Press(0, sword);
    m_Screen.Release(0, sword);
    m_Fight.Run(2.5);
    EXPECT_GE(m_Casts.Take().size(), 2u);
    input.Release(Key::H);
    m_Fight.Run(1.5);

    m_Player.GetProperty().SetCurAmmu(100);
    m_Screen.Press(0, cannon);
    m_Fight.Run(0.1);
    // The panel is hidden with the thumb still on the button. Casts up to here are thrown away, so
    // those counted next come after it is shown again, without a new press.
    m_Panel.SetActive(false);
    m_Fight.Run(1.5);
    m_Casts.Take();
    m_Panel.SetActive(true);
    m_Fight.Run(1.5);
    EXPECT_GE(m_Casts.Take().size(), 1u) << "the thumb has stayed where it was";
    BGEvent.SendEvent(EVENT_PAUSE_GAME, {});
    // Lifted during the pause. The first 1.5 seconds may still bring a shot that had begun and are
    // not counted; after them nothing may come.
    m_Screen.Release(0, cannon);
    m_Fight.Run(1.5);
    m_Casts.Take();
    m_Fight.Run(1.5);
    EXPECT_TRUE(m_Casts.Take().empty());
}

TEST_F(WeaponsTest, OneThatIsTakenAwayLeavesThePanel) {
    const Object& fire = *m_Panel.FindChild("BottomRightAnchor/WeaponPanel/WeaponFire");
    const auto isThere = [&](const char* part) { return fire.FindChild(part)->IsActive(); };
    EXPECT_TRUE(isThere("point1") && isThere("point2") && isThere("Ammunition"));
    // Erased straight from the data with no event sent, so the panel has to notice by itself
    // within 0.1 seconds.
    m_Player.GetCharacterData()->MainWeaponInfo.erase(1);
    m_Fight.Run(0.1);
    EXPECT_TRUE(isThere("point2"));
    EXPECT_FALSE(isThere("point1") || isThere("Ammunition")) << "the ring lay around it";
    // The count of bullets does not go with the ring: it stays while the sword is left.
    EXPECT_TRUE(m_Panel.FindChild("BottomRightAnchor/WeaponPanel/BulletCountLab")->IsActive());
    m_Player.GetCharacterData()->MainWeaponInfo.erase(2);
    m_Fight.Run(0.1);
    EXPECT_FALSE(isThere("point2"));
}

TEST_F(WeaponsTest, OneThatWasBarredComesWhenTheThumbIsLifted) {
    const Vec2 cannon = PlaceOf("WeaponPanel/WeaponFire/point1"),
               sword = PlaceOf("WeaponPanel/WeaponFire/point2");
    // Both presses fall into one frame: the sword's tap comes first and bars the cannon as long as
    // the thumb is down. Lifting it changes the slot at once, before another frame.
    m_Screen.Press(0, sword);
    m_Screen.Release(0, sword);
    m_Screen.Press(0, cannon);
    m_Fight.Run(3);
    EXPECT_EQ(GetSlot(), 2);
    m_Screen.Release(0, cannon);
    EXPECT_EQ(GetSlot(), 1);
}

TEST_F(WeaponsTest, WhoComesAnewSeesThatTheyAreFull) {
    // The old character leaves with nothing, so a lit thirtieth mark can come only from the new
    // one, though the panel was opened for the old.
    m_Player.GetProperty().SetCurAmmu(0);
    GameEntry::Character->HideCharacter(m_Player.GetCharacterData()->CharacterID);
    Enter();
    m_Fight.Run(0.1);
    const Object& marks =
        *m_Panel.FindChild("BottomRightAnchor/WeaponPanel/WeaponFire/Ammunition/BulletGrid");
    EXPECT_TRUE(marks.FindChild("Bullet30")->IsActive());
}

TEST_F(WeaponsTest, ACarriedOneHasItsButtonAsLongAsItIsThere) {
    auto& weapons = m_Player.GetCharacterData()->MainWeaponInfo;
    const Object& button = *m_Panel.FindChild("BottomRightAnchor/Skills/NormalPart/Skill_Q1");
    for (const bool isThere : {true, false}) {
        // Slot 5 gets a copy of the cannon's entry; its button must come and go with the entry.
        if (isThere) weapons[5] = weapons[1];
        else weapons.erase(5);
        m_Fight.Run(0.1);
        EXPECT_EQ(button.IsActive(), isThere);
    }
}

TEST_F(WeaponsTest, WhoDrivesHasNoHandForThem) {
    const Object& fire = *m_Panel.FindChild("BottomRightAnchor/WeaponPanel/WeaponFire");
    for (const bool isDriving : {true, false}) {
        m_Player.IsInVehicle = isDriving;
        m_Fight.Run(0.1);
        // Sent in both rounds: a weapon change must not bring the buttons back while he drives,
        // nor hide them when he is out.
        BGEvent.SendEvent(EVENT_WEAPON_CHANGE_TEMP, 1);  // he may get another one there
        EXPECT_EQ(fire.IsActive(), !isDriving);
    }
}

TEST_F(WeaponsTest, TheKoiHasItsButton) {
    const Object& button = *m_Panel.FindChild("BottomRightAnchor/Pet")->GetChild(0);
    ASSERT_TRUE(button.IsActive());
    const Vec2 at = PlaceOf("Pet/SkillSlot");
    // Lowered first, so that there is room to heal; the button then has to raise health above 101
    // and show a time to wait.
    m_Player.GetProperty().SetCurHP(100);
    m_Screen.Press(0, at);
    m_Screen.Release(0, at);
    m_Fight.Run(2);
    EXPECT_GT(m_Player.GetProperty().GetCurHP(), 101);
    EXPECT_NE(HudFight::TextOf(button, "CDTime"), "");
    // The button goes with the pet, though the player himself stays.
    GameEntry::Character->HideCharacter(m_Player.GetPet()->GetCharacterData()->CharacterID);
    m_Fight.Run(0.1);
    EXPECT_FALSE(button.IsActive());
}

}  // namespace
}  // namespace game
