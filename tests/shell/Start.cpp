/*
 * Runs the game's start from the first procedure to the main one, with good files and with broken
 * ones, and tests the start screen, its carousel and the script component on the way. Put places
 * files in the test's folder, Begin builds the world, and Step or RunTo moves it on frame by
 * frame. Files and settings have to be in place before the procedure that reads them. StartFault
 * repeats one test over a table of faults, and StartScreen holds the procedures still to look at
 * the form alone.
 */
#include "Folders.h"
#include "StartTest.h"
#include "base/Files.h"
#include "common/BuiltinDataComponent.h"
#include "common/GameEvent.h"
#include "engine/picture/Picture.h"
#include "framework/BaseModule.h"
#include "framework/SettingModule.h"
#include "shell/InitForm.h"
#include "shell/PictureCarousel.h"
#include "shell/lua/LuaComponent.h"
#include "shell/platform/MovieComponent.h"
#include "shell/procedures/FirstSteps.h"
#include "shell/procedures/ProcedureCheckVersion.h"
#include "shell/procedures/ProcedureMain.h"
#include "widget/Button.h"
#include "widget/Controls.h"
#include "widget/Label.h"
#include "widget/Sprite.h"
#include "widget/Tween.h"

namespace game {
namespace {

TEST_F(StartTest, GroupsTheStartPathsAndRunsTheScripts) {
    // Lines with the same key add up, so B gets b1 and b2. A keeps only a3: "A " with a blank is
    // another key, and a line with more than one value is passed over, as is the empty one.
    Put("Config/PathCollection.txt",
        "Assets/Asset/Lua/|Assets/Asset/Lua/GameMain.lua\r\nB|b1\r\nA |a0\r\nA|a1|a2\r\n\r\nA|a3\r\nB|b2\r\n"
        "Assets/Asset/Shader/CharacterShader/Mat|Assets/Asset/Other.mat\r\n");
    Begin();
    ASSERT_TRUE(RunTo<ProcedureMain>());
    EXPECT_EQ(GameEntry::Builtin->GetAllAsset("B"), (std::vector<std::string>{"b1", "b2"}));
    EXPECT_EQ(GameEntry::Builtin->GetAllAsset("A"), (std::vector<std::string>{"a3"}));
    EXPECT_TRUE(GameEntry::Builtin->GetAllAsset("C").empty());
    // Scripts get nil for an unknown group, where C++ gets an empty list.
    EXPECT_EQ(
        Run("return #GameEntry.Builtin:GetAllAsset('B') .. tostring(GameEntry.Builtin:GetAllAsset('C'))"),
        "2nil");
    // One of the three is the line above.
    EXPECT_EQ(GameEntry::Builtin->GetAllAsset("Assets/Asset/Shader/CharacterShader/Mat").size(), 3u)
        << "with those of the scenes";
    EXPECT_EQ(TakeScriptLog(), "start login+ ");
    EXPECT_EQ(TakeLog(), "");

    BGEvent.SendEvent(EVENT_UI_CHECKVERSION);  // an update is looked for: the scripts go on
    ASSERT_TRUE(RunTo<ProcedureMain>());
    EXPECT_EQ(GameEntry::Procedure->GetData("NextLevelId").ToInt(), -1);
    EXPECT_EQ(TakeScriptLog(), "login- ");
}

TEST_F(StartTest, AppliesThePlayersOptions) {
    struct Case {
        bool m_IsSet;
        int m_Level, m_Refreshes;
        float m_Volume;
    };
    // The first round sets nothing and expects the defaults. In the second the stored level 1
    // becomes the picture's level 0, and Frame switched off gives two refreshes instead of one.
    for (const Case& one : {Case{false, 2, 1, 0.8f}, {true, 0, 2, 0.3f}}) {
        // Starting in a procedure that does nothing leaves time to write the settings before
        // ProcedureLaunch reads them.
        Begin(false, "ProcedureNone");
        Step();
        SettingModule& settings = *GameEntry::Setting;
        if (one.m_IsSet) {
            settings.SetInt("Setting.QualityLevel", 1);
            settings.SetBool("Setting.Frame", false);
            settings.SetFloat("Setting.UISoundVolume", 0.3f);
        }
        GameEntry::Procedure->ChangeTo<ProcedureLaunch>();
        const Picture& picture = m_World->Get<Picture>();
        EXPECT_EQ(picture.GetQualityLevel(), one.m_Level);
        EXPECT_EQ(picture.GetRefreshes(), one.m_Refreshes);
        // In the first round nobody has set this value, so 0.8 can only be there because the
        // launch wrote its default back.
        EXPECT_EQ(settings.GetFloat("Setting.UISoundVolume"), one.m_Volume) << "it is stored";
        Step();
        EXPECT_TRUE(GameEntry::Procedure->IsCurrent<ProcedureSplash>());
        // The event changes the procedure within the call; no step is needed.
        BGEvent.SendEvent(EVENT_UI_CHECKVERSION);
        EXPECT_TRUE(GameEntry::Procedure->IsCurrent<ProcedureInItSDK>());
    }
}

// One way for the start to fail: the file that is replaced, its broken text, and a piece of the
// message that the player has to see.
struct Fault {
    const char* m_File;
    const char* m_Text;
    const char* m_Told;
};

struct StartFault : StartTest, testing::WithParamInterface<Fault> {};

TEST_P(StartFault, IsToldToThePlayerWhoMayTryAgain) {
    // The good text has to be read before Put writes over it. It comes from the test's folder if
    // the file is there, otherwise from the game's content.
    const std::string good = ReadFile(std::filesystem::exists(m_Folder / GetParam().m_File)
                                          ? m_Folder / GetParam().m_File
                                          : std::filesystem::path(GAME_CONTENT) / GetParam().m_File);
    Put(GetParam().m_File, GetParam().m_Text);
    Begin(true);
    // Looks the label up anew each time, since the dialog appears only once the start has failed.
    const auto label = [&] { return m_World->Find("IntrolLabel"); };
    for (int frame = 0; frame < 300 && !label(); ++frame) Step();
    ASSERT_TRUE(label());
    EXPECT_NE(label()->Get<Label>()->GetText().find(GetParam().m_Told), std::string::npos)
        << label()->Get<Label>()->GetText();
    Step(20);

    // The file has to be good again before the click, because the retry reads it anew.
    Put(GetParam().m_File, good);
    Object& retry = *m_World->Find("ConfirmBtn");
    Button::Of(retry).m_Click(retry);
    EXPECT_TRUE(GameEntry::Procedure->IsCurrent<ProcedureCheckVersion>()) << "it may be mended there";
    EXPECT_TRUE(RunTo<ProcedureMain>());
    // The last fault spawns this scene before it fails. The retry must clear it away, or the
    // second start would run beside what is left of the first.
    EXPECT_FALSE(m_World->Find("First")) << "the scripts that failed had made it";
    EXPECT_FALSE(InitForm::Instance());
    EXPECT_FALSE(GameEntry::Base->HasQuit());
}

// The faults come ever later in the start: a listed script that is missing, a template that can't
// be read, a script that doesn't compile, one without its Start function, and one whose Start runs
// but leads to no login. The names, Fault0 and so on, follow the order here.
INSTANTIATE_TEST_SUITE_P(
    All, StartFault,
    testing::Values(
        Fault{"Config/PathCollection.txt", "Assets/Asset/Lua/|Assets/Asset/Lua/None.lua\r\n", "None.lua"},
        Fault{"UI/OtherUI.template", "name: [", "OtherUI"},
        Fault{"Lua/GameMain.lua", "GameMain = ", "GameMain"},
        Fault{"Lua/GameMain.lua", "GameMain = {}", "GameMain.Start"},
        Fault{"Lua/GameMain.lua", "GameMain = {Start = function() World:Spawn('Scenes/First.scene') end}",
              "ProcedureLogin"}),
    [](const auto& fault) { return "Fault" + std::to_string(fault.index); });

// Begins with the procedure that does nothing, so that no step of the start changes the form while
// a test uses it.
struct StartScreen : StartTest {
    StartScreen() {
        Begin(true, "ProcedureNone");
        Step();
    }
    InitForm& Form() { return *InitForm::Instance(); }
};

struct Answers : Live {
    void Confirm() {
        m_Log += "confirm ";
        // Opens the second dialog from inside the answer to the first. m_Next is cleared
        // afterwards, so the second answer opens no third.
        if (m_Next) m_Next->OpenDialog("again", "", On(&Answers::Confirm, this), {});
        m_Next = nullptr;
    }
    void Cancel() { m_Log += "cancel "; }
    InitForm* m_Next = nullptr;
    std::string m_Log;
};

TEST_F(StartScreen, AnswersADialogOnce) {
    Answers answers;
    answers.m_Next = &Form();
    Form().OpenDialog("title", "text", On(&Answers::Confirm, &answers), On(&Answers::Cancel, &answers));
    Object &confirm = *m_World->Find("ConfirmBtn"), &cancel = *m_World->Find("CancelBtn");
    Step(20);
    Button::Of(confirm).m_Click(confirm);
    // The dialog has its answer already, so this click must not reach Cancel.
    Button::Of(cancel).m_Click(cancel);
    EXPECT_EQ(answers.m_Log, "confirm ");
    Step(20);
    EXPECT_TRUE(confirm.IsActive()) << "the answer opened another dialog";
    // The second dialog was opened without a function for Cancel, and so has no such button.
    EXPECT_FALSE(cancel.IsActive());
    // Clicked twice in the same frame, yet the log grows by one "confirm ".
    Button::Of(confirm).m_Click(confirm);
    Button::Of(confirm).m_Click(confirm);
    EXPECT_EQ(answers.m_Log, "confirm confirm ");
    Step(20);
    EXPECT_FALSE(confirm.IsActive());
}

TEST_F(StartScreen, HidesTheThumbOfAFullBar) {
    // 102 is more than full and hides the thumb as well; going back to 20 shows it again.
    for (const auto& [percent, seen] : {std::pair(99, true), {102, false}, {20, true}}) {
        Form().SetProgress("a", "b", percent);
        EXPECT_EQ(Form().GetObject().FindChild("BottomAnchor/Progress Bar/Thumb")->IsActive(), seen);
    }
}

TEST_F(StartScreen, LeafsThroughPictures) {
    PictureCarousel& pictures = *Form().GetObject().GetBelow<PictureCarousel>();
    Step(5);
    // Goes by the name of the texture in the middle, so pictures are told apart without looking at
    // their content.
    const auto shown = [&] { return m_World->Find("Now")->GetBelow<TextureView>()->GetTexture()->GetName(); };
    const std::string first = shown();
    std::set<std::string> seen;
    // Of the three clicks in a round only the first counts. Four rounds therefore pass four
    // pictures and end at the first again; had the others counted, fewer names would be seen.
    for (int i = 0; i < 4; ++i) {
        pictures.OnClickRight();
        pictures.OnClickRight();  // nothing happens while one slides
        pictures.OnClickLeft();
        Step(40);
        seen.insert(shown());
    }
    EXPECT_EQ(seen.size(), 4u);
    EXPECT_EQ(shown(), first);
    // From the first picture to the left leads round to the last, and to the right back again.
    pictures.OnClickLeft();
    Step(40);
    pictures.OnClickRight();
    Step(40);
    EXPECT_EQ(shown(), first);
}

TEST_F(StartScreen, LeafsThroughMovies) {
    Object& object = m_World->GetRoot().AddChild("Movies");
    // Kept inactive while the component is added and its fields are set, so that it doesn't start
    // without its Grid.
    object.SetActive(false);
    object.AddChild("Grid").Add<TweenPosition>();
    PictureCarousel& movies = object.Add<PictureCarousel>();
    const auto set = [&](const char* field, const Value& value) {
        // Sets the field through the class description, by its name.
        PictureCarousel::s_Class.Find(field)->Set(&movies, value);
    };
    set("Grid", object.GetChild(0));
    set("UseMovie", true);
    object.SetActive(true);
    movies.Begin();
    // With an empty list the click has to be harmless: there is no index to move to.
    movies.OnClickRight();  // there is none
    set("Movies", std::vector<std::string>{"a.webm", "b.webm"});
    // The volume is read from the settings when a film starts, so a change shows after the next
    // click. Muting wins over the stored volume and gives 0.
    GameEntry::Setting->SetFloat("Setting.MusicVolume", 0.25f);
    movies.OnClickRight();
    EXPECT_EQ(GameEntry::Movie->GetMediaPlayer()->GetVolume(), 0.25f);
    GameEntry::Setting->SetBool("Setting.MusicMuted", true);
    movies.OnClickLeft();
    EXPECT_EQ(GameEntry::Movie->GetMediaPlayer()->GetVolume(), 0);
    // With films the grid of pictures is not needed and stays hidden.
    EXPECT_FALSE(object.GetChild(0)->IsActive());
}

TEST_F(StartTest, ScriptsMayDoWithoutSockets) {
    Begin();
    ASSERT_TRUE(RunTo<ProcedureMain>());
    EXPECT_EQ(Run("return tostring(GameEntry.Lua.LuaLooper.UpdateBeat == UpdateBeat)"), "true");
    for (const bool isOpen : {false, true}) {
        // The flag is set through the old state but takes effect in the one that ClearLuaVM opens,
        // so it has to live outside of both.
        Run("LuaConst.openLuaSocket = " + std::string(isOpen ? "true" : "false"));
        GameEntry::Lua->ClearLuaVM();
        // The inner brackets cut the results of pcall down to the first, whether it succeeded.
        EXPECT_EQ(Run("return tostring((pcall(require, 'socket.core')))"), isOpen ? "true" : "false");
        EXPECT_EQ(Run("return tostring(GameEntry.Lua.LuaLooper)"), "nil") << "no beat runs yet";
    }
}

TEST_F(StartTest, KeepsScriptsInACache) {
    Begin();
    ASSERT_TRUE(RunTo<ProcedureMain>());
    LuaComponent& lua = *GameEntry::Lua;
    // select(2, ...) skips the false of pcall and leaves the message, which has to name the file
    // looked for.
    EXPECT_EQ(Run(R"(return select(2, pcall(require, "Nobody")))").find("File 'Nobody.lua' not loaded.") !=
                  std::string::npos,
              true);
    // The folder doesn't exist, but the script was loaded during the start and is found by its
    // name. The function is called before LoadFile returns, or told would still be empty.
    EXPECT_EQ(Run(R"(told = "" GameEntry.Lua:LoadFile("Assets/Asset/None", "GameMain.lua",
                  function(file) told = told .. file end) return told)"),
              "GameMain.lua")
        << "at once";
    // All values that the code returns come back, not just the first.
    const Results sum = lua.DoString("return 1 + 2, 'x'", "");
    ASSERT_EQ(sum.size(), 2u);
    EXPECT_EQ(sum[0].ToInt(), 3);
    Run("function Add(a, b) return a + b end");
    EXPECT_EQ(lua.CallFunction("Add", {2, 5})[0].ToInt(), 7);
    // A function that doesn't exist gives an empty list and no exception, so callers have to look
    // at the size before they take a result.
    EXPECT_TRUE(lua.CallFunction("Nobody", {}).empty());
    // Takes away the stored texts as well as the state, so both GameMain.lua and the global Add
    // are gone.
    lua.ClearLuaVM();
    EXPECT_FALSE(lua.GetScriptContent("GameMain.lua"));
    EXPECT_TRUE(lua.CallFunction("Add", {2, 5}).empty());
}

}  // namespace
}  // namespace game
