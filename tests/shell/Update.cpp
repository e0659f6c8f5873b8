/*
 * Plays updates of tables and packages from the version check onwards, with a folder standing in
 * for the server. Offer packs, signs and lists what a folder has to give, Start builds a fresh
 * world that looks at it, and WaitForDialog and Click act as the player. What the player has
 * fetched stays on the disk between calls of Start, so one test can play several launches in a
 * row. Further fixtures put a slow line before the folder or spoil single files in it.
 */
#include "SlowServer.h"
#include "StartTest.h"
#include "base/Digest.h"
#include "base/Files.h"
#include "common/BuiltinDataComponent.h"
#include "common/GameEvent.h"
#include "common/GlobalValueManager.h"
#include "config/ConfigComponent.h"
#include "config/ConfigManager.h"
#include "config/UILanguage.h"
#include "framework/BaseModule.h"
#include "framework/DownloadModule.h"
#include "framework/EventModule.h"
#include "framework/ResourceModule.h"
#include "packages/Pack.h"
#include "shell/InitForm.h"
#include "shell/procedures/FirstSteps.h"
#include "shell/procedures/ProcedureMain.h"
#include "shell/procedures/ProcedureUpdateResource.h"
#include "ui/UITipManager.h"
#include "widget/Button.h"
#include "widget/Label.h"

namespace game {
namespace {

namespace fs = std::filesystem;

// Notes events as words in the order in which they come. Only the last extension is cut, so
// ConfigVersion.xml becomes ConfigVersion and ConfigVersion.xml.sig becomes ConfigVersion.xml.
struct Fetched final : Live {
    void OnStarted(const Download& download) { m_Names += fs::path(download.m_Path).stem().string() + " "; }
    void OnEvent() { m_Names += "heard "; }
    std::string m_Names;
};

// Starts with a server, which is a folder here, and what the game came with in another one.
struct UpdateTest : StartTest {
    // The server offers the same tables and scripts as the game came with, so a first start has
    // nothing to ask the player about.
    UpdateTest() {
        GlobalConst::ResourceAddress = m_Server;
        Put("packed/Lua/Beat.lua", "old");
        Put("packed/Rules", "beside Config/*\n");
        Offer(m_Places.m_ReadOnly, {{"Buff", "buffs"}, {"Tone", "sounds"}});
        Offer(m_Server, {{"Buff", "buffs"}, {"Tone", "sounds"}});
    }
    // The address is global and would otherwise reach the next test. The key lies beside m_Folder,
    // not in it, so the base class does not remove it.
    ~UpdateTest() override {
        GlobalConst::ResourceAddress.clear();
        fs::remove(m_KeyFile);
    }

    // Signs whatever text it gets, broken or not. A test that wants a bad signature has to
    // overwrite the .sig file afterwards.
    void PutList(const fs::path& folder, const std::string& list) {
        WriteFile(folder / "ConfigVersion.xml", list);
        WriteFile(folder / "ConfigVersion.xml.sig", Signer(m_KeyFile).Sign(kForTables, list));
    }

    // Packs everything under packed, so a changed script must be Put there before the call. Tables
    // of an earlier offer stay in the folder but drop out of the new list.
    void Offer(const fs::path& folder, const std::map<std::string, std::string>& tables,
               const std::string& version = "1.0.7") {
        PackContent(Content((m_Folder / "packed").string()), PackageRules(m_Folder / "packed/Rules"),
                    Signer(m_KeyFile), folder);
        // The byte order mark and the XML comment are there for the reader to get past. The sizes
        // are in kilobytes and made up: each table claims 2, however short it is.
        std::string list = "\xEF\xBB\xBF<Root ClientVersion=\"" + version + "\"><!-- tables -->";
        for (const auto& [name, bytes] : tables) {
            WriteFile(folder / ("Config/" + name + ".ZemCfg"), bytes);
            list += "<fileversion name='" + name + "' file='/Config/" + name + ".ZemCfg' md5='" + Md5(bytes) +
                    "' size='2'/>";
        }
        PutList(folder, list + "</Root>");
    }

    // Begin does not step the world, so the preferences, the places and the subscription are all
    // ready before the first frame. They belong to the new world and must be set each time, and
    // the names are cleared so that each start is judged by its own downloads.
    void Start() {
        Begin(true, "ProcedureCheckVersion");
        m_World->Get<Preferences>().Open(m_Folder / "Preferences.txt");
        GlobalValueManager::Open(m_World->Get<Preferences>(), "");
        FindModule<ResourceModule>(*m_World)->SetPlaces(m_Places);
        m_Fetched.m_Names.clear();
        FindModule<EventModule>(*m_World)->Subscribe(kDownloadStarted, On(&Fetched::OnStarted, &m_Fetched));
    }
    // The dialog's text, once one has opened; empty when the start goes on to the end.
    std::string WaitForDialog() {
        // Gives up after 2000 frames, 40 seconds of game time. A dialog that is still closing
        // would be found again, which is why Click steps on before it returns.
        for (int frame = 0; frame < 2000; ++frame) {
            Step();
            if (GameEntry::Procedure->IsCurrent<ProcedureLoadHotFix>()) return "";
            if (m_World->Find("ConfirmBtn")) return m_World->Find("IntrolLabel")->Get<Label>()->GetText();
        }
        ADD_FAILURE() << "a still screen";
        return "";
    }
    // The button must be there, since the result of Find is used unchecked. Wait for the dialog
    // first.
    void Click(const char* name) {
        Object& button = *m_World->Find(name);
        Button::Of(button).m_Click(button);
        Step(20);  // it closes
    }

    // The order counts: m_Places reads the public key by way of m_KeyFile, which therefore has to
    // be declared before it.
    const fs::path m_Server = m_Folder / "server", m_KeyFile = m_Folder.string() + "-key.pem";
    const PackagePlaces m_Places{m_Folder / "shipped", m_Folder / "player", Signer(m_KeyFile).GetPublicKey()};
    Fetched m_Fetched;
};

TEST_F(UpdateTest, FetchesOnlyWhatChangedAndAsksOnce) {
    const fs::path own = m_Places.m_ReadWrite / "Config";
    Start();
    ASSERT_TRUE(RunTo<ProcedureMain>());
    EXPECT_EQ(ReadFile(own / "Buff.ZemCfg"), "buffs") << "copied from what came with the game";
    // No table is named, because both already match the ones that came with the game.
    EXPECT_EQ(m_Fetched.m_Names, "ConfigVersion ResourceVersion ConfigVersion.xml Packages.list ");

    Put("packed/Lua/Beat.lua", std::string("new"));
    Offer(m_Server, {{"Buff", "new buffs"}, {"Tone", "sounds"}});
    Start();
    const std::string question = WaitForDialog();
    // Only Buff has a new sum, so only its 2 KB count. With Tone as well the text would start at
    // 4.
    EXPECT_NE(question.find("又有2."), question.npos) << question;  // 2 KB of tables and a small package
    EXPECT_NE(question.find(" KB的"), question.npos) << question;
    // Nothing is replaced before the player has agreed.
    EXPECT_EQ(ReadFile(own / "Buff.ZemCfg"), "buffs");
    Click("ConfirmBtn");
    ASSERT_TRUE(RunTo<ProcedureMain>());
    EXPECT_EQ(ReadFile(own / "Buff.ZemCfg"), "new buffs");
    EXPECT_EQ(Packages::Open(m_Places)->Read("Lua/Beat.lua"), "new");

    Start();
    EXPECT_EQ(WaitForDialog(), "");
    // With nothing new there is no dialog, and neither a table nor the list of packages is
    // fetched.
    EXPECT_EQ(m_Fetched.m_Names, "ConfigVersion ResourceVersion ConfigVersion.xml ");
    EXPECT_EQ(TakeLog(), "");
}

TEST_F(UpdateTest, QuitsWhenThePlayerCancels) {
    Offer(m_Server, {{"Buff", "new"}});
    Start();
    EXPECT_NE(WaitForDialog(), "");
    Click("CancelBtn");
    EXPECT_TRUE(GameEntry::Base->HasQuit());
}

// Either side may break off. A retry goes on without asking for leave again.
TEST_F(UpdateTest, FinishesAfterARetry) {
    // The first round loses one table, the second the whole folder with the packages. Both use the
    // same player's folder, so the name goes into the contents to make the second offer new again.
    for (const char* broken : {"Config/Buff.ZemCfg", "Android"}) {
        Put("packed/Lua/Beat.lua", std::string("new ") + broken);
        Offer(m_Server, {{"Buff", broken}, {"Tone", broken}});
        Start();
        ASSERT_NE(WaitForDialog().find("又有"), std::string::npos);
        // Taken away only after the question, when the lists have been read, so that it is the
        // downloads that fail.
        fs::rename(m_Server / broken, m_Folder / "away");
        Click("ConfirmBtn");
        EXPECT_NE(WaitForDialog().find("broke off"), std::string::npos);
        fs::rename(m_Folder / "away", m_Server / broken);
        Click("ConfirmBtn");
        // RunTo answers no dialogs, so a second question would keep it from getting there.
        ASSERT_TRUE(RunTo<ProcedureMain>());
        EXPECT_EQ(ReadFile(m_Places.m_ReadWrite / "Config/Buff.ZemCfg"), broken);
        EXPECT_EQ(Packages::Open(m_Places)->Read("Lua/Beat.lua"), std::string("new ") + broken);
    }
}

// What has come already lies on the disk: only the rest needs room.
TEST_F(UpdateTest, ABrokenDownloadIsNoFullDisk) {
    // Each table claims six tenths of the free space. With 1000 KB free that is 600 each: both
    // together are too much, but once Buff has come the 600 of Tone fit, so the message must speak
    // of the line and not of the disk.
    const std::string size = std::to_string(fs::space(m_Folder).available / 1024 * 6 / 10);
    std::string list = "<Root ClientVersion='1.0'>";
    for (const std::string name : {"Buff", "Tone"})
        list += "<FileVersion name='" + name + "' file='/Config/" + name + ".ZemCfg' md5='" + Md5("new") +
                "' size='" + size + "'/>";
    PutList(m_Server, list + "</Root>");
    // Tone still holds "sounds", which does not match the sum of "new" in the list, and so its
    // download fails.
    WriteFile(m_Server / "Config/Buff.ZemCfg", "new");  // the other one is still the old
    Start();
    ASSERT_NE(WaitForDialog().find("又有"), std::string::npos);
    Click("ConfirmBtn");
    EXPECT_NE(WaitForDialog().find("broke off"), std::string::npos);
}

// A dozen tables and a dozen packages, each of which keeps the player waiting, over four lanes.
struct SlowLineTest : UpdateTest {
    // Brings the game to where the player has just agreed to the update. Click steps the world
    // without calling Serve, so a test can still set how m_Line behaves before its first Wait.
    SlowLineTest() {
        std::map<std::string, std::string> tables;
        for (int i = 0; i < 12; ++i) {
            const std::string name = "Row" + std::to_string(i);
            tables[name] = "new " + name;
            Put("packed/" + name + "/Beat.lua", name);
        }
        Offer(m_Server, tables);
        // Files are still offered in the folder. Only the address that the game asks now leads to
        // m_Line.
        GlobalConst::ResourceAddress = m_Line.GetAddress();
        Start();
        EXPECT_NE(Wait().find("又有"), std::string::npos);
        Click("ConfirmBtn");
    }
    // Does the work of WaitForDialog while also serving the line, which would give no answers
    // under a bare Step. It is given the world's clock, so both sides measure time alike, and 3000
    // frames of 0.1 seconds allow 300 seconds.
    std::string Wait() {  // for the next dialog, or the end of the update
        for (int frame = 0; frame < 3000; ++frame) {
            m_Line.Serve(m_World->GetClock().m_RealTime);
            m_World->Step(0.1f);
            if (GameEntry::Procedure->IsCurrent<ProcedureLoadHotFix>()) return "";
            if (m_World->Find("ConfirmBtn")) return m_World->Find("IntrolLabel")->Get<Label>()->GetText();
        }
        ADD_FAILURE() << "a still screen";
        return "";
    }

    SlowServer m_Line{m_Server};
};

TEST_F(SlowLineTest, BringsAllInTheEndThoughEachIsRefusedTwice) {
    m_Line.m_Seconds = 4;
    m_Line.m_Refusals = 2;
    // An empty text means that no dialog came up: the refused files were asked for again without
    // troubling the player.
    EXPECT_EQ(Wait(), "");
    EXPECT_EQ(ReadFile(m_Places.m_ReadWrite / "Config/Row11.ZemCfg"), "new Row11");
    EXPECT_EQ(Packages::Open(m_Places)->Read("Row11/Beat.lua"), "Row11");
}

TEST_F(SlowLineTest, AsksAgainForTheOneThatGotStuck) {
    m_Line.m_Lost = "Config/Row11.ZemCfg";
    EXPECT_EQ(Wait(), "");
    // The lost table was left without an answer once and came at the next try.
    EXPECT_EQ(m_Line.m_Silences, 1);
    EXPECT_EQ(ReadFile(m_Places.m_ReadWrite / "Config/Row11.ZemCfg"), "new Row11");

    // A single package on a dead line, which rests before it is tried again.
    Put("packed/Lua/Beat.lua", std::string("new"));
    // No tables this time, so the changed script's package is all there is to fetch.
    Offer(m_Server, {});
    Start();
    ASSERT_NE(Wait().find("又有"), std::string::npos);
    Click("ConfirmBtn");
    // Only now, because the lists before the question had to get through.
    m_Line.m_IsSilent = true;
    EXPECT_NE(Wait().find("broke off"), std::string::npos);
    // The count runs on from the lost table: the package is tried twice before the player is told.
    EXPECT_EQ(m_Line.m_Silences, 1 + 2);
}

TEST_F(SlowLineTest, IsGivenUpSoonOnceItIsDead) {
    m_Line.m_IsSilent = true;
    EXPECT_NE(Wait().find("broke off"), std::string::npos);
    // Without giving up early, all two dozen files would have to run out of time one after
    // another.
    EXPECT_LE(m_Line.m_Silences, 8) << "four tables and four packages were under way";
    // The dialog is still open here, so the line stops counting as dead before the player answers.
    Step(20);
    EXPECT_FALSE(GameEntry::Download->IsDead()) << "who tries again has all his patience";
}

// A file on the server, the text that replaces it, and a piece of what the log must then say.
struct BadList {
    const char* m_File;
    const char* m_Text;
    const char* m_Told;
};
struct BadListTest : UpdateTest, testing::WithParamInterface<BadList> {};

TEST_P(BadListTest, IsToldAndReadAnew) {
    const auto& [file, text, told] = GetParam();
    const std::string good = ReadFile(m_Server / file);
    // A broken table list is signed like a good one, so that its contents are what gets refused
    // and not its signature. The names are compared as std::string because two char pointers would
    // compare by address.
    if (file == std::string("ConfigVersion.xml")) PutList(m_Server, text);
    else WriteFile(m_Server / file, text);
    Start();
    EXPECT_EQ(WaitForDialog(), UILanguage::GetText("Cannot look for updates."));
    const std::string log = TakeLog();
    EXPECT_NE(log.find(told), log.npos) << log;
    if (file == std::string("ConfigVersion.xml")) PutList(m_Server, good);
    else WriteFile(m_Server / file, good);
    Step(20);
    Click("ConfirmBtn");
    EXPECT_TRUE(RunTo<ProcedureMain>());
}

// ClientVersion='1' lacks the second number and is refused like a wrong root element. Test names
// may hold only letters and digits, so the cases are called List0 to List5.
INSTANTIATE_TEST_SUITE_P(All, BadListTest,
                         testing::Values(BadList{"ConfigVersion.xml", "<Root", "解析配置文件出错"},
                                         BadList{"ConfigVersion.xml", "<Root ClientVersion='1'/>", "no Root"},
                                         BadList{"ConfigVersion.xml", "<A ClientVersion='1.0'/>", "no Root"},
                                         BadList{"ConfigVersion.xml.sig", "forged", "not signed"},
                                         BadList{"Android/ResourceVersion.txt", "9|10|11|12", "4 fields"},
                                         BadList{"Android/ResourceVersion.txt", "9|10|11|12|13",
                                                 "announced"}),
                         [](const auto& list) { return "List" + std::to_string(list.index); });

// Begin makes the client 1.0, so 1.1 is too new for it while the usual 1.0.7 is not. Without a
// cancel button the one way on is to quit.
TEST_F(UpdateTest, SendsOldClientsAway) {
    Offer(m_Server, {}, "1.1");
    Start();
    EXPECT_NE(WaitForDialog().find("客户端版本过旧"), std::string::npos);
    EXPECT_FALSE(m_World->Find("CancelBtn"));
    Click("ConfirmBtn");
    EXPECT_TRUE(GameEntry::Base->HasQuit());
}

TEST_F(UpdateTest, TellsOfADeadLineUntilSomethingComes) {
    Offer(m_Server, {{"Buff", "new"}, {"Tone", "sounds"}});
    Start();
    ASSERT_NE(WaitForDialog(), "");
    // Fires the failures in one go and then lets 151 frames pass, just over three seconds, before
    // it reads the dialog. 99 failures leave the question standing, and 100 replace it.
    const auto fail = [&](int times) {
        while (times-- > 0)
            GameEntry::Event->FireNow(kResourceUpdateFailed, {"Lua", 0, 9, 1, 5, "no answer"});
        Step(3 * 50 + 1);
        return m_World->Find("IntrolLabel")->Get<Label>()->GetText();
    };
    EXPECT_NE(fail(99).find("又有"), std::string::npos);
    EXPECT_EQ(fail(100), "网络连接断开，请重启游戏。");
    // One success is enough to take the notice away, without a click.
    GameEntry::Event->FireNow(kDownloadSucceeded, {"", ""});
    Step(20);
    EXPECT_FALSE(m_World->Find("ConfirmBtn"));
}

// A game that runs already does without the server, and without updates of which nobody can tell the player.
TEST_F(UpdateTest, LeavesARunningGameAlone) {
    Start();
    ASSERT_TRUE(RunTo<ProcedureMain>());
    // Asks for a version check in the running game and expects to be back in ProcedureMain with no
    // next level set. The assertion leaves only the lambda, so the later cases still run.
    const auto check = [&](const char* what) {
        BGEvent.SendEvent(EVENT_UI_CHECKVERSION);
        ASSERT_TRUE(RunTo<ProcedureMain>()) << what;
        EXPECT_EQ(GameEntry::Procedure->GetData("NextLevelId").ToInt(), -1) << what;
        EXPECT_FALSE(GameEntry::Base->HasQuit()) << what;
    };
    PutList(m_Server, "<Root");
    check("a broken list");
    Offer(m_Server, {{"Buff", "new"}});
    check("a new version");
    // Comes last because the other cases write to this folder.
    fs::remove_all(m_Server);
    check("no server");
}

// While the game runs it is only told of updates, until somebody brings the start-up screen back.
TEST_F(UpdateTest, StartsAnewForAnUpdateInTheGame) {
    Start();
    ASSERT_TRUE(RunTo<ProcedureMain>());
    UITipManager& tips = m_World->GetRoot().AddChild("Tips").Add<UITipManager>();
    Offer(m_Server, {{"Buff", "new"}, {"Tone", "sounds"}});
    GameEntry::Config->GetManager().OnCheckUpdateDisconnection();
    Step(20);
    EXPECT_TRUE(tips.ForceQuit);
    EXPECT_NE(TakeLog().find("UPDATE_TEXT_NEW"), std::string::npos);
    GameEntry::Config->GetManager().m_News(ConfigNews::Nothing);
    EXPECT_TRUE(tips.ForceQuit) << "another look that finds nothing takes nothing back";

    // Registered before the restart, to show at the end that listeners outlive it.
    Fetched others;
    BGEvent.RegistEvent(EVENT_SCENE_STARTLOADED, On(&Fetched::OnEvent, &others));
    BGEvent.SendEvent(EVENT_UI_CHECKVERSION);
    // The update now waits in this procedure. InstantiateInitForm below brings the screen back and
    // lets it go on, and the cast there relies on this procedure still being the current one.
    ASSERT_TRUE(RunTo<ProcedureUpdateResource>());
    Step(10);
    EXPECT_TRUE(GameEntry::Base->IsNeedInitStart());
    EXPECT_TRUE(tips.ForceQuit) << "nothing but its button closes that dialog";
    TakeScriptLog();
    static_cast<ProcedureUpdateResource&>(*GameEntry::Procedure->GetCurrent()).InstantiateInitForm();
    ASSERT_TRUE(RunTo<ProcedureMain>());
    EXPECT_EQ(ReadFile(m_Places.m_ReadWrite / "Config/Buff.ZemCfg"), "new");
    // The log was emptied before the screen came back, so this shows that the scripts started anew
    // and entered the login once.
    EXPECT_EQ(TakeScriptLog(), "start login+ ");
    BGEvent.SendEvent(EVENT_SCENE_STARTLOADED, {});
    EXPECT_EQ(others.m_Names, "heard ");
}

TEST_F(UpdateTest, TheShownVersionIsANumber) {
    Start();
    Step();
    // The first field of the file is the third number shown, so 27 gives 1.0.27, and a web page in
    // its place counts as 0. The file changes under a running world, so the version has to be read
    // afresh for each call.
    for (const auto& [file, version] :
         {std::pair<const char*, const char*>{"27|1|2|3|4", "1.0.27.1."}, {"<!DOCTYPE html>", "1.0.0.1."}}) {
        WriteFile(m_Places.m_ReadWrite / "ResourceVersion.txt", file);
        EXPECT_EQ(GameEntry::Builtin->GetVersionFormat(), version);
    }
}

TEST_F(UpdateTest, AddressesOfServers) {
    Start();
    BuiltinDataComponent& builtin = *FindModule<BuiltinDataComponent>(*m_World);
    GlobalConst::ResourceAddress.clear();
    EXPECT_FALSE(builtin.HasServer());
    GlobalConst::ResourceHost = "game.example";
    builtin.ResourceVersion = "2.5";
    builtin.ResourceType = ConfigResPath::Formal;
    EXPECT_EQ(builtin.RealyResourceVersion(), "https://game.example/resource/2.5");
    // A value outside the enumeration falls back to the development address instead of failing.
    builtin.ResourceType = static_cast<ConfigResPath>(77);
    EXPECT_EQ(builtin.RealyResourceVersion(), "http://game.example:8008/devops/game/2.5");
    // The destructor clears only ResourceAddress, so the host has to be reset here. The address
    // set next is used as it stands, less its closing slash.
    GlobalConst::ResourceHost.clear();
    GlobalConst::ResourceAddress = "http://game.example/updates/";  // as one may type it
    EXPECT_EQ(builtin.RealyResourceVersion(), "http://game.example/updates");
    GlobalConst::ResourceAddress.clear();
}

// Steps of 1024 with two decimals: 1536 / 1024 = 1.50. The last length needs 64 bits, since 5 <<
// 29 is 2684354560 and does not fit into an int.
TEST(Lengths, AreReadable) {
    for (const auto& [length, text] : {std::pair<int64_t, const char*>{1023, "1023 Bytes"},
                                       {1536, "1.50 KB"},
                                       {1 << 20, "1.00 MB"},
                                       {int64_t{5} << 29, "2.50 GB"}})
        EXPECT_EQ(ProcedureUpdateResource::GetLengthString(length), text);
}

}  // namespace
}  // namespace game
