/*
 * Plays the town that a player with won levels enters from the title, and checks who stands there,
 * who can be talked to and how keys, taps and drags are told apart. Each test calls Begin first,
 * which writes the progress, builds the game and goes on into the town. Then it places or moves
 * the player, steps, and looks at the panels. Some state lives in the Lua side of the town, so
 * tests read it by running short scripts there. The characters and the level state are global, and
 * belong to the game in m_Game.
 */
#include <gtest/gtest.h>
#include <unistd.h>

#include "Play.h"
#include "app/Game.h"
#include "app/Options.h"
#include "base/Files.h"
#include "base/Log.h"
#include "character/Character.h"
#include "character/CharacterManager.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "engine/Input.h"
#include "engine/picture/Camera.h"
#include "hud/TopUnits.h"
#include "scene/LevelState.h"
#include "scene/SceneDataManager.h"
#include "script/Scripts.h"
#include "ui/UIPanelComponent.h"
#include "widget/Label.h"

namespace game {
namespace {

constexpr int32_t kSmith = 6001, kCook = 6002, kDou = 6003, kLan = 6008, kLion = 6009;

struct Town : testing::Test {
    ~Town() override { std::filesystem::remove(m_Preferences); }

    // The game of somebody who has won so many levels, from the title on.
    void Begin(int won, const std::string& more = "") {
        // The file has to exist before emplace builds the game. A failing ASSERT below leaves
        // Begin only, and the test goes on after it.
        WriteFile(m_Preferences, more + RememberLevels(won));
        Options options;
        options.m_Preferences = m_Preferences;
        m_Game.emplace(options);
        ASSERT_TRUE(WaitFor("UITitlePanel"));
        // Only what is logged from the title on is judged by the tests.
        TakeLog();
        Tap(Key::Enter);
        ASSERT_TRUE(WaitFor("UITownPanel"));
        Step(60);
    }
    void Step(int frames) {
        while (frames-- > 0) m_Game->Step(1 / 60.0f, {1280, 720});
    }
    bool WaitFor(const char* object) {
        // Looks before each step and gives up after 1200 frames, which are 20 seconds.
        for (int frame = 0; frame < 1200 && !m_Game->GetWorld().Find(object); ++frame) Step(1);
        return m_Game->GetWorld().Find(object);
    }
    // Held for two frames and followed by a quarter of a second, in which a panel can answer.
    void Tap(Key key) {
        Input& input = m_Game->GetWorld().GetInput();
        input.Press(key);
        Step(2);
        input.Release(key);
        Step(15);
    }
    void TouchAt(Vec2 at) {
        Input& input = m_Game->GetWorld().GetInput();
        input.Add({Touch::Change::Down, 0, at});
        Step(2);
        input.Add({Touch::Change::Up, 0, at});
        Step(15);
    }
    // From 0 0 at the lower left to 1 1.
    Vec3 InPicture(Vec3 point) {
        // The scene's own camera decides what is in the picture. The path must match the names in
        // the scene letter by letter.
        const Ptr<Object> house = m_Game->GetWorld().Find("TeaHouse");
        return house->FindChild("RolePostion/Animation/Camera")->Get<Camera>()->WorldToViewport(point);
    }
    static bool IsThere(int32_t person) { return GameEntry::Character->GetCharacterByLabel(person); }

    std::filesystem::path m_Preferences =
        std::filesystem::temp_directory_path() / ("sorvendal-town-" + std::to_string(getpid()));
    std::optional<Game> m_Game;
};

TEST_F(Town, TheCookTalksAndShowsTheWay) {
    Begin(1);
    // One won level brings the cook but not yet the smith.
    EXPECT_TRUE(IsThere(kCook));
    EXPECT_FALSE(IsThere(kSmith));
    const Ptr<Character> player = GameEntry::Character->GetMainPlayer();
    // Puts him right beside her; the two steps after it let the town notice.
    player->GetObject().SetPosition(GameEntry::Character->GetCharacterByLabel(kCook)->GetPosition() +
                                    Vec3{1, 0, -0.5f});
    Step(2);
    Tap(Key::Space);
    ASSERT_TRUE(WaitFor("UIStoryPanel"));
    EXPECT_TRUE(LevelState::Get().IsStopInput);
    EXPECT_TRUE(player->GetMyCurrentTarget());
    // The touch takes her first line and J the second, so either way of input moves a talk on.
    TouchAt({320, 360});  // beside the strip
    Tap(Key::J);
    EXPECT_FALSE(m_Game->GetWorld().Find("UIStoryPanel")) << "she has two lines";
    EXPECT_TRUE(WaitFor("UILevelPanel"));
    EXPECT_FALSE(LevelState::Get().IsStopInput) << "or he stands there for ever";
    EXPECT_FALSE(player->GetMyCurrentTarget());

    // Hidden first, so that Escape is meant for the town.
    GameEntry::UI->CallLuaHideUI("UILevelPanel");
    Tap(Key::Escape);
    EXPECT_TRUE(m_Game->GetWorld().Find("UIPausePanel"));
    BGEvent.SendEvent(EVENT_SCENE_BackToLogin);
    EXPECT_TRUE(WaitFor("UITitlePanel"));
    EXPECT_FALSE(m_Game->GetWorld().Find("UITownPanel"));
    EXPECT_EQ(TakeLog(), "");
}

// Whoever puts the game aside in the middle of a talk finds it as he left it.
TEST_F(Town, ATalkDoesNotGoOnBehindThePause) {
    constexpr int32_t kMonk = 6006;
    Begin(4);
    const Ptr<Character> player = GameEntry::Character->GetMainPlayer();
    player->GetObject().SetPosition(GameEntry::Character->GetCharacterByLabel(kMonk)->GetPosition() +
                                    Vec3{-1, 0, -0.5f});
    Step(2);
    Tap(Key::Space);
    ASSERT_TRUE(WaitFor("UIStoryPanel"));
    Lua& lua = *m_Game->GetWorld().Get<Scripts>().GetLua();
    // Called directly, as it has to come in the middle of the talk.
    lua.Run("ProcedureTown:Pause()", "test");
    // 900 frames in which the talk could run on to UIClimbPanel if the pause did not hold it.
    Step(60 * 15);
    EXPECT_TRUE(m_Game->GetWorld().Find("UIPausePanel"));
    EXPECT_FALSE(m_Game->GetWorld().Find("UIClimbPanel"));
    EXPECT_FALSE(LevelState::Get().IsStopInput);
    EXPECT_EQ(TakeLog(), "");
}

TEST_F(Town, HeStaysInThePictureWhereverHeRuns) {
    Begin(1);
    const Ptr<Character> player = GameEntry::Character->GetMainPlayer();
    Input& input = m_Game->GetWorld().GetInput();
    // Each pair drives him into a corner for five seconds, starting from the corner before, so he
    // also runs along the edges.
    for (const auto& [aside, deep] :
         {std::pair(Key::A, Key::W), {Key::A, Key::S}, {Key::D, Key::S}, {Key::D, Key::W}}) {
        input.Press(aside);
        input.Press(deep);
        Step(60 * 5);
        const Vec3 place = player->GetPosition();
        // A quarter of a unit to each side stands for his width: not just his middle has to stay
        // in the picture.
        EXPECT_GT(InPicture(place + Vec3{-0.25f, 1, 0}).x, 0) << place.x << " " << place.z;
        EXPECT_LT(InPicture(place + Vec3{0.25f, 1, 0}).x, 1) << place.x << " " << place.z;
        input.Release(aside);
        input.Release(deep);
    }
}

// Who only taps finds the way to the next level, too.
TEST_F(Town, WhoOffersSomethingCanBeTappedFromAfar) {
    Begin(1);
    // Away from the cook, so that the tap has to do what standing next to her does elsewhere.
    GameEntry::Character->GetMainPlayer()->GetObject().SetPosition({3, 0, 0});
    Step(2);
    EXPECT_FALSE(m_Game->GetWorld().GetRoot().GetAllBelow<CharacterUnitUI>().empty()) << "one sees who does";
    const Vec3 cook =
        InPicture(GameEntry::Character->GetCharacterByLabel(kCook)->GetPosition() + Vec3{0, 1, 0});
    // From shares of the picture to pixels: 0.25, 0.5 would be 320, 360. Both count from the lower
    // left, so nothing is turned over.
    TouchAt({cook.x * 1280, cook.y * 720});
    EXPECT_TRUE(WaitFor("UILevelPanel"));
    EXPECT_EQ(TakeLog(), "");
}

// The Lamp Child does so all the time, and has nothing to do for him.
TEST_F(Town, WhoRunsPastChangesNoButtonUnderTheThumb) {
    constexpr int32_t kChild = 6004;
    Begin(1);
    const auto getOffered = [&] {
        Step(2);
        Lua& lua = *m_Game->GetWorld().Get<Scripts>().GetLua();
        // Fails if nobody is offered, as it reads a field of the one who is.
        return lua.Run("return ProcedureTown.panel.offered.id", "test").As<int32_t>();
    };
    // Being set there is not running there: he meets the child without a step of his own, and the
    // cook must stay on the button. The tap on D below is such a step.
    GameEntry::Character->GetMainPlayer()->GetObject().SetPosition(
        GameEntry::Character->GetCharacterByLabel(kChild)->GetPosition());
    EXPECT_EQ(getOffered(), kCook);
    Tap(Key::D);
    EXPECT_EQ(getOffered(), kChild) << "he has gone there";
}

// The stick's ground lies over the cook: who draws his thumb there runs.
TEST_F(Town, OnlyATapIsForWhoeverStandsBehindTheStick) {
    Begin(1);
    const Ptr<Character> player = GameEntry::Character->GetMainPlayer();
    Input& input = m_Game->GetWorld().GetInput();
    for (const Vec2 down : {Vec2{278, 340}, Vec2{300, 300}, Vec2{250, 390}}) {
        // Back to the middle each time, so that x > 1 is the way of this drag alone.
        player->GetObject().SetPosition({0, 0, 0});
        input.Add({Touch::Change::Down, 0, down});
        Step(2);
        // Moves in three strides, as a thumb does; the first of them may still look like an
        // unsteady tap.
        for (const float way : {20.0f, 40.0f, 60.0f}) {
            input.Add({Touch::Change::Move, 0, down + Vec2{way, 0}});
            Step(2);
        }
        Step(30);
        // Lifts where the drag ended. The steps after it leave time for a panel that must not
        // come.
        input.Add({Touch::Change::Up, 0, down + Vec2{60, 0}});
        Step(30);
        EXPECT_GT(player->GetPosition().x, 1) << down.x << " " << down.y;
        EXPECT_FALSE(m_Game->GetWorld().Find("UILevelPanel")) << down.x << " " << down.y;
    }
    // The first height is where the first drag began: the same place, but without a move it is
    // meant for her.
    for (const float height : {340.0f, 455.0f}) {  // her apron, and the mark over her head
        TouchAt({278, height});
        EXPECT_TRUE(WaitFor("UILevelPanel")) << height;
        // Otherwise the second WaitFor would be content with the panel of the first tap.
        GameEntry::UI->CallLuaHideUI("UILevelPanel");
        Step(30);
    }
}

TEST_F(Town, WhoRunsWithOneThumbTapsWithTheOther) {
    Begin(1);
    Input& input = m_Game->GetWorld().GetInput();
    const Vec2 cook{278, 340};
    // Finger 0 runs, finger 1 taps. The tap has to count although the other finger moves between
    // its down and up.
    input.Add({Touch::Change::Down, 0, {100, 300}});
    Step(2);
    input.Add({Touch::Change::Move, 0, {100, 362}});
    Step(30);
    input.Add({Touch::Change::Down, 1, cook});
    input.Add({Touch::Change::Move, 0, {130, 355}});  // and steers on
    Step(2);
    input.Add({Touch::Change::Up, 1, cook});
    EXPECT_TRUE(WaitFor("UILevelPanel"));
    // Must be gone before the second half, which checks that it does not come.
    GameEntry::UI->CallLuaHideUI("UILevelPanel");
    input.Add({Touch::Change::Up, 0, {100, 362}});
    Step(30);

    // Down in the town, up behind the pause: a touch that began before the panel opened may not
    // count as a tap.
    input.Add({Touch::Change::Down, 0, cook});
    input.Press(Key::Escape);
    Step(2);
    input.Release(Key::Escape);
    input.Add({Touch::Change::Up, 0, cook});
    Step(30);
    EXPECT_TRUE(m_Game->GetWorld().Find("UIPausePanel"));
    EXPECT_FALSE(m_Game->GetWorld().Find("UILevelPanel")) << "behind the pause";
}

TEST_F(Town, WhoIsThereSpeaksTheLanguageThatIsChosen) {
    Begin(1, "int\tSetting.Language\t1\n");
    Lua& lua = *m_Game->GetWorld().Get<Scripts>().GetLua();
    const auto sayFirst = [&] {
        // 6002 is kCook, written out because the script does not see the constant.
        return lua.Run("return GameEntry.Character:GetCharacterByLabel(6002).NpcData.m_ChatID[1]", "test")
            .As<int32_t>();
    };
    const int32_t english = sayFirst();
    // The one who stands there already has to change her lines: the first change adds 1000 to the
    // number, the second brings it back.
    for (const int32_t shift : {1000, 0}) {
        lua.Run("require('UI.Language').Change()", "test");
        EXPECT_EQ(sayFirst(), english + shift);
    }
    EXPECT_EQ(TakeLog(), "");
}

TEST_F(Town, InTheEndEverybodyHasComeButWhoPlays) {
    // With the second fighter chosen, kDou is the one who must be missing.
    Begin(6, "int\tProgress.Fighter\t2\n");
    EXPECT_TRUE(IsThere(kLion));
    EXPECT_TRUE(IsThere(kLan));
    EXPECT_FALSE(IsThere(kDou));
    Tap(Key::I);  // a heart, which somebody answers
    Step(120);
    EXPECT_EQ(TakeLog(), "");
}

// Nor does whoever runs about there ask him to talk.
TEST_F(Town, TheImpsDoNotMeetWhereOneComesIn) {
    constexpr int32_t kImps[] = {6010, 6011};
    Begin(6);
    const auto placeOf = [](int32_t id) {
        return GameEntry::Character->GetCharacterByLabel(id)->GetPosition();
    };
    // Taken once, as he gets no input and stays where he came in.
    const Vec3 player = GameEntry::Character->GetMainPlayer()->GetPosition();
    Lua& lua = *m_Game->GetWorld().Get<Scripts>().GetLua();
    for (int frame = 0; frame < 600; ++frame) {
        // Checked before each of the 600 steps, so coming too close for a single frame in ten
        // seconds fails.
        ASSERT_GT(Distance(placeOf(kImps[0]), placeOf(kImps[1])), 2);
        for (const int32_t imp : kImps) ASSERT_GT(Distance(placeOf(imp), player), 1.8f);
        ASSERT_FALSE(lua.Run("return ProcedureTown.panel.offered", "test")) << "the child only runs past";
        Step(1);
    }
}

// His name may be a key of texts, too.
TEST_F(Town, WhoIsPlayedBearsThePlayersNameAndHisFriendHisOwn) {
    // The name is also the key of a text; it must appear as it is and not be looked up.
    Begin(3, "int\tProgress.Fighter\t2\ntext\tRoleName\tFIGHT\nint\tSetting.Language\t2\n");
    Lua& lua = *m_Game->GetWorld().Get<Scripts>().GetLua();
    const auto getFriend = [] {
        return GameEntry::Character->GetCharacterByLabel(kLan)->GetProperty().CharacterName;
    };
    const auto getSpeaker = [&](const char* story) {
        GameEntry::UI->CallLuaShowUI("UIStoryPanel", std::string(story));
        // The strip needs a few frames to show the new speaker.
        Step(3);
        const Ptr<Object> form = m_Game->GetWorld().Find("UIStoryPanel");
        return form->FindChild("TopAnchor/Strip/Name")->Get<Label>()->GetText();
    };
    // The first round is in Chinese, the second after the change in English. The friend's name
    // follows the language, the player's own does not.
    for (const char* lan : {"岚", "Lan"}) {
        EXPECT_EQ(GameEntry::Character->GetMainPlayer()->GetProperty().CharacterName, "FIGHT");
        EXPECT_EQ(getFriend(), lan);
        EXPECT_EQ(getSpeaker("1|109"), lan);
        EXPECT_EQ(getSpeaker("1|110"), "FIGHT");
        lua.Run("require('UI.Language').Change()", "test");
    }
}

}  // namespace
}  // namespace game
