/*
 * Runs the whole game frame by frame from its start, and checks the ways between title, level and
 * pause as well as what it reads from disk. Tests on Start get a game with default options, built
 * before their first line. Tests on Shipped get a prepared folder and build the game themselves,
 * since preferences and packages have to be in place before the constructor runs. Nothing moves
 * unless a test steps it, so each wait is a loop of steps with a limit.
 */
#include <gtest/gtest.h>
#include <malloc.h>
#include <unistd.h>

#include "app/Game.h"
#include "app/Options.h"
#include "base/Deployment.h"
#include "base/Files.h"
#include "base/Log.h"
#include "base/packages/Packages.h"
#include "base/records/Codec.h"
#include "character/Character.h"
#include "character/CharacterManager.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/GlobalConst.h"
#include "config/UILanguage.h"
#include "engine/Preferences.h"
#include "engine/picture/Picture.h"
#include "framework/ProcedureModule.h"
#include "scene/SceneDataManager.h"
#include "schema/ConfigModel.h"
#include "script/Scripts.h"
#include "shell/procedures/ProcedureCheckVersion.h"
#include "shell/procedures/ProcedureMain.h"
#include "widget/Label.h"
#include "widget/Screen.h"

namespace game {
namespace {

namespace fs = std::filesystem;

// At this length 1200 frames, the usual limit below, are 20 seconds of the game.
constexpr float kFrame = 1 / 60.0f;
constexpr Vec2 kWindow{1280, 720};

struct Start : testing::Test {
    Game m_Game{Options{}};
    World& m_World = m_Game.GetWorld();

    // Steps until it has come to pass, or such an object is there; false when that takes too long.
    template <class F>
    bool WaitUntil(const F& happened) {
        // Asks before it steps, so what is there already costs no frame.
        for (int frame = 0; frame < 1200; ++frame) {
            if (happened()) return true;
            m_Game.Step(kFrame, kWindow);
        }
        return false;
    }
    bool WaitFor(const char* object) {
        return WaitUntil([&] { return static_cast<bool>(m_World.Find(object)); });
    }

    void Tap(const char* screen, const char* button) {
        // Neither lookup is tested, so wait for the screen first.
        const Object& object = *m_World.Find(screen)->FindChild(button);
        const Rect box = GetBounds(object, nullptr);
        // Widgets count from the middle of the screen, touches in pixels from its corner. A centre
        // at 0.5, -0.25 becomes 0.5 * 360 + 640 = 820 and -0.25 * 360 + 360 = 270.
        const Vec2 at = box.Centre() * (kWindow.y / 2) + kWindow * 0.5f;  // the screen is 2 units high
        m_World.GetInput().Add({Touch::Change::Down, 0, at});
        // Down and up fall into separate frames, so the button is seen pressed before it is let
        // go.
        m_Game.Step(kFrame, kWindow);
        m_World.GetInput().Add({Touch::Change::Up, 0, at});
        m_Game.Step(kFrame, kWindow);
    }

    // Counts components, so one left behind on an object that stays is noticed as well.
    size_t CountObjects() { return m_World.GetRoot().GetAllBelow<Component>().size(); }
};

TEST_F(Start, LeadsToTheTitleAndIntoALevelAndBack) {
    // The game has been built by now; what its constructor logged is dropped here and not judged
    // below.
    TakeLog();
    ASSERT_TRUE(WaitFor("UITitlePanel"));
    // Stricter than WaitFor, which would be content with 20 seconds.
    EXPECT_LT(m_World.GetClock().m_RealTime, 4);
    EXPECT_FALSE(m_World.Find("InitForm"));
    EXPECT_FALSE(m_World.Find("Splash"));

    Tap("UITitlePanel", "LeftAnchor/Start");
    ASSERT_TRUE(WaitFor("UILoadingPanel"));
    ASSERT_TRUE(WaitFor("UIMainBattlePanel"));
    EXPECT_FALSE(m_World.Find("UILoadingPanel"));
    EXPECT_FALSE(m_World.Find("UITitlePanel"));
    // The panel can be there before the hero is, or while he may not move yet. Without this wait
    // the second of running below could be lost.
    ASSERT_TRUE(WaitUntil(
        [] { return GameEntry::Character->GetMainPlayer() && !GameEntry::SceneData->IsStopInput; }));
    const auto place = [] { return GameEntry::Character->GetMainPlayer()->GetPosition().x; };
    const float start = place();
    m_World.GetInput().Press(Key::D);
    for (int i = 0; i < 60; ++i) m_Game.Step(kFrame, kWindow);
    m_World.GetInput().Release(Key::D);
    EXPECT_GT(place(), start + 1);

    Tap("UIMainBattlePanel", "TopRightAnchor/Pause");
    ASSERT_TRUE(WaitFor("UIPausePanel"));
    // The clock of the level stands while frames still go on, so the panels can grow and take
    // taps.
    EXPECT_EQ(m_World.GetClock().m_Speed, 0);
    for (int i = 0; i < 20; ++i) m_Game.Step(kFrame, kWindow);  // it grows to its size
    Tap("UIPausePanel", "Panel/Leave");                         // which costs something
    ASSERT_TRUE(WaitFor("UIQuestionPanel"));
    for (int i = 0; i < 20; ++i) m_Game.Step(kFrame, kWindow);
    Tap("UIQuestionPanel", "Panel/Leave");
    ASSERT_TRUE(WaitFor("UITitlePanel"));
    // Speed has to come back on this way out too, not only by going on, or the title would stay in
    // the pause.
    EXPECT_EQ(m_World.GetClock().m_Speed, 1);
    EXPECT_FALSE(m_World.Find("UIMainBattlePanel"));
    EXPECT_EQ(TakeLog(), "");
}

TEST_F(Start, LeadsThereByKeysAlone) {
    const auto tap = [&](Key key) {
        m_World.GetInput().Press(key);
        m_Game.Step(kFrame, kWindow);
        m_World.GetInput().Release(key);
        // A third of a second for a panel to open or close, which is why plain Find is enough
        // after most keys.
        for (int i = 0; i < 20; ++i) m_Game.Step(kFrame, kWindow);
    };
    ASSERT_TRUE(WaitFor("UITitlePanel"));
    tap(Key::Enter);
    ASSERT_TRUE(WaitFor("UIMainBattlePanel"));
    // Space is no key for the pause, though a level has just begun and nothing else is open.
    tap(Key::Space);
    EXPECT_FALSE(m_World.Find("UIPausePanel"));
    tap(Key::Escape);
    ASSERT_TRUE(m_World.Find("UIPausePanel"));
    // Enter takes what is chosen at first, which is to go on.
    tap(Key::Enter);
    EXPECT_FALSE(m_World.Find("UIPausePanel"));
    EXPECT_EQ(m_World.GetClock().m_Speed, 1);

    tap(Key::Escape);
    tap(Key::Left);  // from "Go on" to "Leave"
    tap(Key::Enter);
    ASSERT_TRUE(m_World.Find("UIQuestionPanel"));
    tap(Key::Left);
    tap(Key::Enter);
    EXPECT_TRUE(WaitFor("UITitlePanel"));
}

TEST_F(Start, HoldsAllThatGameEntryBinds) {
    ASSERT_TRUE(WaitFor("UITitlePanel"));
    // Goes by the class's own member list, so a property added there is tested without a change
    // here.
    for (const Member& member : GameEntry::s_Class.m_Members)
        if (member.m_Sort == Member::Sort::StaticProperty) {
            // For a member called Character this makes "return GameEntry.Character ~= nil".
            const std::string code = std::string("return GameEntry.") + member.m_Name + " ~= nil";
            EXPECT_TRUE(m_World.Get<Scripts>().Open().Run(code, "test").ToBool()) << member.m_Name;
        }
}

// A game as it comes to the player: nothing but the packages, and a player's folder of its own.
struct Shipped : testing::Test {
    Shipped() {
        // Clears what a run that broke off may have left under the same process number;
        // create_symlink fails where a name is taken.
        fs::remove_all(m_Folder);
        fs::create_directories(m_Folder / "Config");
        fs::create_symlink(PackagedFolder() / kPackageFolder, m_Folder / kPackageFolder);
        for (const auto& table : fs::directory_iterator(PackagedFolder() / "Config"))
            fs::create_symlink(table.path(), m_Folder / "Config" / table.path().filename());
        WriteFile(m_Folder / kDeploymentFile, "");  // without a key, so that the test may make packages
        m_Options.m_Packages = m_Folder;
        // Must be set before a game is built or PersistentFolder is asked, so that a player's
        // files land in the test's folder.
        setenv("XDG_DATA_HOME", (m_Folder / "player").c_str(), 1);
    }
    ~Shipped() override {
        // An empty value and none at all both end as unset, which means the same for this
        // variable.
        m_Before.empty() ? unsetenv("XDG_DATA_HOME") : setenv("XDG_DATA_HOME", m_Before.c_str(), 1);
        // Removes the links themselves and leaves what they point to.
        fs::remove_all(m_Folder);
    }

    const fs::path m_Folder = fs::temp_directory_path() / ("sorvendal-shipped-" + std::to_string(getpid()));
    // Member initialisers run before the constructor's body, so this still sees the value from
    // outside.
    const std::string m_Before = std::getenv("XDG_DATA_HOME") ? std::getenv("XDG_DATA_HOME") : "";
    Options m_Options;
};

TEST_F(Shipped, StartsFromThePackagesAloneWithThePlayersSettings) {
    // A table of one row with a value of its own, so that 17 can have come from this file only.
    ConfigModel::SystemConstantInfoList constants;
    constants.listInfo.emplace_back().FIELD = "Gravity";
    constants.listInfo.back().VALUE1 = "17";
    std::string table;
    ASSERT_TRUE(EncodeRecord(constants, table));
    WriteFile(m_Folder / "Config/SystemConstant.ZemCfg", table);
    m_Options.m_Preferences = m_Folder / "Preferences.txt";
    WriteFile(m_Options.m_Preferences, "int\tSetting.QualityLevel\t1\n");
    m_Options.m_Level = 1001;
    Game game(m_Options);
    // Gravity is static and outlives the game. The exchange checks it and puts back 23 for the
    // tests that follow in this process.
    EXPECT_EQ(std::exchange(GlobalConst::Gravity, 23), 17);
    // The two scales differ: a stored 1 is level 0 for the picture.
    EXPECT_EQ(game.GetWorld().Get<Picture>().GetQualityLevel(), 0);
}

TEST_F(Shipped, SpeaksThePlayersLanguageFromTheFirstTextOn) {
    m_Options.m_Preferences = m_Folder / "Preferences.txt";
    for (const auto& [language, word] : {std::pair("1", "Loading"), {"2", "正在加载中！"}}) {
        WriteFile(m_Options.m_Preferences, std::string("int\tSetting.Language\t") + language + "\n");
        Game game(m_Options);
        std::string text;
        // Stops at the first text that is not empty, so a line that starts in one language and
        // changes later fails.
        for (int frame = 0; frame < 1200 && text.empty(); ++frame) {
            game.Step(kFrame, kWindow);
            if (const Ptr<Object> line = game.GetWorld().Find("IntroLabel"))
                text = line->Get<Label>()->GetText();
        }
        EXPECT_EQ(text, word);
    }
}

// He is told once: not where he cannot see it, in a pause or as a level changes.
TEST_F(Shipped, TellsThatProgressIsLostWhenThePlayerSeesIt) {
    for (const bool isPaused : {true, false}) {
        // Each round has its own folder, as the first one ends with a file in its place.
        const fs::path folder = m_Folder / (isPaused ? "paused" : "changing");
        m_Options.m_Preferences = folder / "Preferences.txt";
        m_Options.m_Level = 1001;
        Game game(m_Options);
        World& world = game.GetWorld();
        const auto run = [&](float seconds) {
            for (; seconds > 0; seconds -= kFrame) game.Step(kFrame, kWindow);
        };
        const auto tap = [&](Key key) {
            world.GetInput().Press(key);
            run(0.1f);
            world.GetInput().Release(key);
        };
        run(3);
        // With a plain file where the folder was, Preferences.txt cannot be written, whatever
        // rights the test runs with.
        fs::remove_all(folder);
        WriteFile(folder, "no folder any more");
        // Changes a value, so that there is something to save.
        world.Get<Preferences>().SetInt("Progress", 1);
        // Both ways lead to a moment in which a message would be missed. The routine sends its
        // event from inside a step, so the failing Save comes before that step.
        if (isPaused) tap(Key::Escape);
        else
            world.Get<Scripts>().GetLua()->Run(  // within a frame, as buttons do
                "StartRoutine(World.Root, function() NextFrame() BGEvent.SendEvent("
                "GameEvent.SceneEvent.EVENT_SCENE_LOADNEXTLEVEL, 'ProcedureLevel|1002|0') end)",
                "test");
        world.Get<Preferences>().Save();
        // A pause is watched for a second, the change of level for the one frame in which it
        // begins.
        run(isPaused ? 1 : kFrame);
        EXPECT_FALSE(world.Find("Toast1")) << isPaused;
        // The second Escape ends the pause, and only then may the message come, within 600 frames.
        if (isPaused) tap(Key::Escape);
        for (int frame = 0; frame < 600 && !world.Find("Toast1"); ++frame) run(kFrame);
        const Ptr<Object> toast = world.Find("Toast1");
        ASSERT_TRUE(toast) << isPaused;
        EXPECT_EQ(toast->FindChild("Label")->Get<Label>()->GetText(), UILanguage::GetText("SAVE_FAILED"));
    }
}

// However broken the scenes of a later version are, the next start asks the server for a better one.
TEST_F(Shipped, ReachesTheServerWhateverWasDownloaded) {
    const PackagePlaces places{m_Folder, PersistentFolder()};
    // Starts from a version that is there, so all packages but the scenes stay whole. at() throws
    // if none is found.
    KnownVersion broken = FindVersions(places).at(0);
    ++broken.m_List.Version;
    for (Archives::Package& package : broken.m_List.Packages) {
        if (package.Name != "Scenes") continue;
        // Both scenes are in the package by name but have no content.
        std::vector<PackedFile> files(2);
        files[0].m_Entry.Name = "Scenes/Main.scene";
        files[1].m_Entry.Name = "Scenes/Splash.scene";
        package.Length = 0;
        const std::string bytes = MakePackage(files, package);
        // Goes to the player's side; the package folder in m_Folder is a link to the real
        // packages.
        WriteFile(places.m_ReadWrite / kPackageFolder / FileNameOf(package), bytes);
    }
    Archives::Signed list;
    // From the inside out: the list has to be in Content before the whole is encoded.
    EncodeRecord(broken.m_List, list.Content.emplace());
    EncodeRecord(list, broken.m_Bytes);
    InstallVersion(places, broken);
    // Makes sure the broken version is the one that opens, or the rest would pass without testing
    // anything.
    ASSERT_EQ(Packages::Open(places)->Read("Scenes/Main.scene"), "");

    // Nobody makes this folder, so the question to the server fails and the game has to say so.
    m_Options.m_Server = m_Folder / "server";
    Game game(m_Options);
    for (int frame = 0; frame < 1200 && !game.GetWorld().Find("ConfirmBtn"); ++frame)
        game.Step(kFrame, kWindow);
    EXPECT_TRUE(GameEntry::Procedure->IsCurrent<ProcedureCheckVersion>());
    EXPECT_TRUE(game.GetWorld().Find("ConfirmBtn")) << "the server does not answer";
}

TEST_F(Start, LooksForUpdatesWhileItRuns) {
    // Ten frames after the question the game must still be where it was, at the title as in a
    // level.
    const auto look = [this] {
        BGEvent.SendEvent(EVENT_UI_CHECKVERSION);
        for (int i = 0; i < 10; ++i) m_Game.Step(kFrame, kWindow);
        return GameEntry::Procedure->IsCurrent<ProcedureMain>();
    };
    ASSERT_TRUE(WaitFor("UITitlePanel"));
    TakeLog();
    ASSERT_TRUE(look());
    BGEvent.SendEvent(EVENT_SCENE_LOADNEXTLEVEL, "ProcedureLevel|1001|0");
    ASSERT_TRUE(WaitFor("UIMainBattlePanel"));
    // Asked twice, so that one look does not spoil the next.
    ASSERT_TRUE(look() && look());
    // Searches from the root, which finds hidden objects too. The same search after the return
    // therefore fails on a panel that was merely hidden.
    EXPECT_TRUE(m_World.GetRoot().Find("UIMainBattlePanel"));  // hidden, as the level begins
    BGEvent.SendEvent(EVENT_SCENE_BackToLogin);
    EXPECT_TRUE(WaitFor("UITitlePanel"));
    EXPECT_FALSE(m_World.GetRoot().Find("UIMainBattlePanel"));
    EXPECT_EQ(TakeLog(), "");
}

TEST_F(Start, LeavesNothingOfALevelBehind) {
    ASSERT_TRUE(WaitFor("UITitlePanel"));
    size_t first = 0, memory = 0;
    for (int round = 0; round < 40; ++round) {
        BGEvent.SendEvent(EVENT_SCENE_LOADNEXTLEVEL, "ProcedureLevel|1001|0");
        ASSERT_TRUE(WaitFor("UIMainBattlePanel"));
        for (int i = 0; i < 30; ++i) m_Game.Step(kFrame, kWindow);
        BGEvent.SendEvent(EVENT_SCENE_BackToLogin);
        ASSERT_TRUE(WaitFor("UITitlePanel"));
        // Lets the title come to rest, so that each round is counted in the same state.
        for (int i = 0; i < 10; ++i) m_Game.Step(kFrame, kWindow);
        // The first round is the measure, since what is loaded once may stay. From then on the
        // count must be exactly the same.
        if (round == 0) first = CountObjects();
        ASSERT_EQ(CountObjects(), first) << round;
        // Memory is measured later than objects, to let it settle. The 34 rounds after this one
        // may add less than 200,000 bytes together, about 5,900 each.
        if (round == 5) memory = mallinfo2().uordblks;
    }
    EXPECT_LT(mallinfo2().uordblks, memory + 200'000);
}

}  // namespace
}  // namespace game
