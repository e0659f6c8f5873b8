/*
 * Plays through the update of config files with three temporary folders: what the server offers,
 * what came with the game and what is stored locally. A list names files with their digests;
 * CheckConfigVersion compares the local files with it, and UpdateConfig then fetches what differs.
 * FetchList brings the list itself. Answers arrive through callbacks while the world steps, so the
 * helpers step it and read what the Listener wrote down. The manager is reached through the static
 * GameEntry, which the fixture fills before a test begins.
 */
#include <gtest/gtest.h>
#include <unistd.h>

#include "app/Classes.h"
#include "base/Digest.h"
#include "base/Files.h"
#include "base/Log.h"
#include "base/records/Codec.h"
#include "common/BuiltinDataComponent.h"
#include "common/Classes.h"
#include "common/GameEntry.h"
#include "common/GlobalValueManager.h"
#include "config/ConfigComponent.h"
#include "config/ConfigManager.h"
#include "framework/BaseModule.h"
#include "framework/ResourceModule.h"
#include "schema/ConfigModel.h"

namespace game {
namespace {

namespace fs = std::filesystem;

// A game whose config files come from a server, which here is a folder.
struct Updates : testing::Test {
    const fs::path m_Root = fs::temp_directory_path() / ("sorvendal-updates-" + std::to_string(getpid()));
    // These are built from m_Root, so they must be declared after it.
    const fs::path m_Server = m_Root / "server", m_Shipped = m_Root / "shipped", m_Local = m_Root / "local";

    // Hears what the game would hear.
    struct Listener : Live {
        // Puts the answer into one string, such as "1 2 13312": whether there is something new,
        // how many files, how many bytes. An empty string means no answer.
        void OnChecked(bool isNew, int32_t count, int64_t bytes) {
            m_Checked = std::to_string(isNew) + " " + std::to_string(count) + " " + std::to_string(bytes);
        }
        // Adds to the text instead of replacing it, so that a second answer would show as "whole
        // whole ".
        void OnUpdated(bool isWhole) { m_Updated += isWhole ? "whole " : "failed "; }
        void OnNews(ConfigNews news) { m_News = news; }
        std::string m_Checked, m_Updated;
        std::optional<ConfigNews> m_News;
    };

    Updates() {
        fs::remove_all(m_Root);
        m_World
            .ReadTemplate(
                "components: [GameEntry, BaseModule, EventModule, DownloadModule, ResourceModule,"
                " BuiltinDataComponent: {MainVersion: '1', ChildVersion: '0'}, ConfigComponent]",
                "main")
            ->Copy(m_World.GetRoot());
        m_World.Step(0);
        GlobalValueManager::Open(m_World.Get<Preferences>(), "");
        GameEntry::Resource->SetPlaces({m_Shipped, m_Local});
        GlobalConst::ResourceAddress = m_Server;
        Manager().m_News = On(&Listener::OnNews, &m_Listener);
        TakeLog();
    }
    ~Updates() override {
        // The address is static and would otherwise go on naming a folder that is removed here.
        GlobalConst::ResourceAddress.clear();
        fs::remove_all(m_Root);
    }

    static ConfigManager& Manager() { return GameEntry::Config->GetManager(); }
    // The digest is made from the text given, not from a file, so an entry can promise something
    // other than what the server holds. The size is text, so that a test can pass one that is no
    // number.
    static std::string Entry(const std::string& name, const std::string& text, const char* size = "1") {
        return "<FileVersion name=\"" + name + "\" file=\"/Config/" + name + "\" md5=\"" + Md5(text) +
               "\" size=\"" + size + "\"/>";
    }
    // Puts the list straight into the local folder, as if it had been fetched already. It begins
    // with a UTF-8 byte order mark, which the reader has to accept.
    void PutList(const std::string& entries, const char* version = "1.0.7") {
        WriteFile(m_Local / "ConfigVersion.xml",
                  "\xEF\xBB\xBF<Root ClientVersion=\"" + std::string(version) + "\">" + entries + "</Root>");
    }
    // Asks and then steps the world ten times. The answer stays empty when the list is refused.
    std::string Check() {
        m_Listener.m_Checked.clear();
        Manager().CheckConfigVersion(On(&Listener::OnChecked, &m_Listener));
        EXPECT_EQ(m_Listener.m_Checked, "") << "never inside the call";
        for (int i = 0; i < 10; ++i) m_World.Step(0.02f);
        return m_Listener.m_Checked;
    }
    // Fetches what the last check found, so a check has to come first. The short sleep gives real
    // time to work that goes on outside the steps, and the limit ends the wait when no answer
    // comes.
    std::string Update() {
        m_Listener.m_Updated.clear();
        Manager().UpdateConfig(On(&Listener::OnUpdated, &m_Listener));
        for (int i = 0; i < 1000 && m_Listener.m_Updated.empty(); ++i) {
            m_World.Step(0.02f);
            usleep(1000);
        }
        return m_Listener.m_Updated;
    }

    World m_World{AllClasses()};
    Listener m_Listener;
};

// A was shipped as listed, B was shipped with other contents, and C is in neither folder, so two
// files have to be fetched.
TEST_F(Updates, FetchWhatIsMissingOrDiffers) {
    WriteFile(m_Shipped / "Config/A", "a");
    WriteFile(m_Shipped / "Config/B", "old");
    WriteFile(m_Server / "Config/B", "b");
    WriteFile(m_Server / "Config/C", "c");
    // C is listed twice, and the first entry counts: the server's "c" fits its digest and not that
    // of "second".
    PutList("<!-- tables -->" + Entry("A", "a") + Entry("B", "b", "12") + Entry("C", "c", "x") +
            Entry("C", "second"));
    // Sizes are in units of 1024 bytes. B has 12, and C counts as 1 because "x" is no number: 13
    // times 1024 is 13312.
    EXPECT_EQ(Check(), "1 2 13312");
    // The check itself has copied A to the local folder, without any update.
    EXPECT_EQ(ReadFile(m_Local / "Config/A"), "a") << "it came with the game";
    EXPECT_EQ(Update(), "whole ");
    EXPECT_EQ(ReadFile(m_Local / "Config/B") + ReadFile(m_Local / "Config/C"), "bc");
    EXPECT_EQ(Check(), "0 0 0");
    EXPECT_EQ(Update(), "whole ") << "there is nothing to fetch";

    // A still lies in the shipped folder, but now it counts as missing and has to come from the
    // server.
    fs::remove(m_Local / "Config/A");
    EXPECT_EQ(Check(), "1 1 1024") << "only the first run takes what came with the game";
}

// The server lacks A at first. The second update runs without a new check, so what is still to be
// fetched must survive the failure.
TEST_F(Updates, GoOnAfterAFailure) {
    PutList(Entry("A", "a"));
    EXPECT_EQ(Check(), "1 1 1024");
    EXPECT_EQ(Update(), "failed ");
    WriteFile(m_Server / "Config/A", "a");
    EXPECT_EQ(Update(), "whole ");
    EXPECT_EQ(ReadFile(m_Local / "Config/A"), "a");
}

TEST_F(Updates, AnswerEverybodyWhoAsksMeanwhile) {
    for (const char* name : {"A", "B"}) WriteFile(m_Server / "Config" / name, name);
    Listener second;
    PutList(Entry("A", "A"));
    // Asked twice before the world steps; both askers must get the full answer.
    Manager().CheckConfigVersion(On(&Listener::OnChecked, &second));
    EXPECT_EQ(Check(), "1 1 1024");
    EXPECT_EQ(second.m_Checked, "1 1 1024");

    // A newer list comes while the files of the old one are on their way.
    Manager().UpdateConfig(On(&Listener::OnUpdated, &second));
    PutList(Entry("A", "A") + Entry("B", "B"));
    // Called directly, because Check would step the world and let the first update go on before
    // the new list is in.
    Manager().CheckConfigVersion(On(&Listener::OnChecked, &m_Listener));
    for (int i = 0; i < 1000 && second.m_Updated.empty(); ++i) {
        m_World.Step(0.02f);
        usleep(1000);
    }
    // The one who asked for the update hears a single answer, and by then B from the newer list is
    // there too.
    EXPECT_EQ(second.m_Updated, "whole ");
    EXPECT_EQ(ReadFile(m_Local / "Config/A") + ReadFile(m_Local / "Config/B"), "AB");

    // The same with the lists themselves.
    struct Hearer : Live {
        void OnList(const std::string& problem) { m_Heard += problem.empty() ? "list " : "none "; }
        std::string m_Heard;
    } one, other;
    WriteFile(m_Server / "ConfigVersion.xml", "<Root ClientVersion=\"1.0\"/>");
    Manager().FetchList(On(&Hearer::OnList, &one));
    m_World.Step(0.02f);
    // Comes one frame after the first call; both askers must hear of a list exactly once.
    Manager().FetchList(On(&Hearer::OnList, &other));
    for (int i = 0; i < 1000 && other.m_Heard.empty(); ++i) {
        m_World.Step(0.02f);
        usleep(1000);
    }
    EXPECT_EQ(one.m_Heard + other.m_Heard, "list list ");
}

// One entry climbs out of the local folder and one names a file outside Config. Both are logged
// and passed over, while the good entry beside them still counts.
TEST_F(Updates, StayInTheirFolder) {
    PutList(
        "<FileVersion file=\"/../secret\" md5=\"\" size=\"1\"/>"
        "<FileVersion file=\"/Preferences.txt\" md5=\"\" size=\"1\"/>" +
        Entry("A", "a"));
    EXPECT_EQ(Check(), "1 1 1024");
    const std::string log = TakeLog();
    EXPECT_NE(log.find("leaves its folder"), std::string::npos);
    EXPECT_NE(log.find("/Preferences.txt is no config file"), std::string::npos);
}

// What the server sends takes the old file's place only when it is what the list means, and a table.
TEST_F(Updates, KeepTheOldFileUntilTheNewOneIsWhole) {
    ConfigModel::BuffConfigInfoList buffs;
    buffs.listInfo.emplace_back().Buff_ID = 7;
    std::string table;
    ASSERT_TRUE(EncodeRecord(buffs, table));
    // The last byte is missing, so this can no longer be read as a table.
    const std::string file = "BuffConfig.ZemCfg", cut = table.substr(0, table.size() - 1);
    const std::string other = table + table;  // a table as well
    WriteFile(m_Local / "Config" / file, "old");
    // The first case fails by its digest. In the second the digest fits but the bytes are no
    // table, and in the third they are a table but not the listed one. The good case has to stand
    // last, since it replaces the "old" that the others expect to find.
    for (const auto& [listed, sent, result] : {std::tuple(table, cut, "failed "),  // cut on the way
                                               {cut, cut, "failed "},  // ... or before it was listed
                                               {table, other, "failed "},
                                               {table, table, "whole "}}) {
        PutList(Entry(file, listed));
        WriteFile(m_Server / "Config" / file, sent);
        // A failed round leaves the old file, so the next check finds one file to fetch again.
        EXPECT_EQ(Check(), "1 1 1024");
        EXPECT_EQ(Update(), result);
        EXPECT_EQ(ReadFile(m_Local / "Config" / file), result == std::string("whole ") ? table : "old");
    }
    // Digests in capitals and attributes in single quotes must mean the same, or the file would be
    // fetched again.
    std::string digest = Md5(table);
    std::ranges::transform(digest, digest.begin(), [](char digit) { return std::toupper(digit); });
    PutList("<FileVersion file='/Config/" + file + "' md5='" + digest + "' size='1'/>");
    EXPECT_EQ(Check(), "0 0 0");
}

TEST_F(Updates, RefuseListsOfOtherVersionsAndWhatIsNone) {
    PutList(Entry("A", "a"), "1.1");
    EXPECT_EQ(Check(), "");
    EXPECT_EQ(m_Listener.m_News, ConfigNews::OldClient);
    EXPECT_EQ(Manager().UpdateRetryCount, 5);

    // Nothing at all, a tag that is not finished, a version of one part and a wrong root element:
    // each must throw inside the call, not answer later.
    for (const char* text : {"", "<Root", "<Root ClientVersion='1'/>", "<List ClientVersion='1.0'/>"}) {
        WriteFile(m_Local / "ConfigVersion.xml", text);
        EXPECT_THROW(Manager().CheckConfigVersion({}), std::invalid_argument) << text;
    }
    // A missing list throws as well; the type of the exception is left open.
    fs::remove(m_Local / "ConfigVersion.xml");
    EXPECT_ANY_THROW(Manager().CheckConfigVersion({}));
}

TEST_F(Updates, AreAnnouncedWhileTheGameRuns) {
    // The news is emptied first and is optional, so that no answer within 500 steps can be told
    // from the answer Nothing.
    const auto ask = [&] {
        m_Listener.m_News.reset();
        GameEntry::Config->OnCheckUpdateDisconnection();
        for (int i = 0; i < 500 && !m_Listener.m_News; ++i) {
            m_World.Step(0.02f);
            usleep(1000);
        }
        return m_Listener.m_News;
    };
    EXPECT_EQ(ask(), ConfigNews::Nothing) << "there is no list";
    const auto offer = [&](const std::string& entries) {
        WriteFile(m_Server / "ConfigVersion.xml", "<Root ClientVersion=\"1.0\">" + entries + "</Root>");
    };
    offer("");
    EXPECT_EQ(ask(), ConfigNews::Nothing);
    // The list alone decides: the file A is not on the server, but it is listed and missing
    // locally, so there is news.
    offer(Entry("A", "a"));
    EXPECT_EQ(ask(), ConfigNews::NewFiles);
}

}  // namespace
}  // namespace game
