/*
 * Plays whole updates of a packaged game against a real server process and checks what the player
 * can read afterwards. Client drives them: the version file leads to a new version list or
 * straight to the check, the check leads to the update, and whichever step comes last calls End.
 * Update steps the world until then. The handlers write down what happens in m_Story, which tests
 * compare as one string, so the order of events counts as well as their result.
 */
#include <chrono>
#include <thread>

#include "PackagesTest.h"
#include "ServerProcess.h"
#include "base/Files.h"
#include "base/Random.h"
#include "framework/DownloadModule.h"
#include "framework/EventModule.h"
#include "framework/ResourceModule.h"
#include "framework/SceneModule.h"
#include "framework/WebRequestModule.h"

namespace game {
namespace {

namespace fs = std::filesystem;

struct VersionFile {};  // the data of its download

// A game that updates itself as its start does: version file, version list, check, update.
class Client final : public Live {
public:
    explicit Client(const PackagePlaces& places)
        : m_World(FrameworkClasses(), Content(Packages::Open(places))) {
        Object& main = m_World.GetRoot().AddChild("Main");
        m_Events = &main.Add<EventModule>();
        m_Downloads = &main.Add<DownloadModule>();
        m_Requests = &main.Add<WebRequestModule>();
        m_Resources = &main.Add<ResourceModule>();
        m_Events->Subscribe(kDownloadSucceeded, On(&Client::OnDownloaded, this));
        m_Events->Subscribe(kDownloadFailed, On(&Client::OnDownloadFailed, this));
        m_Events->Subscribe(kResourceUpdateStarted, On(&Client::OnStarted, this));
        m_Events->Subscribe(kResourceUpdateSucceeded, On(&Client::OnSucceeded, this));
        m_Events->Subscribe(kResourceUpdateFailed, On(&Client::OnFailed, this));
    }

    // True when the newest version is in use at the end.
    bool Update(const std::string& server) {
        // Story and flags start afresh, so a client can update several times and each story tells
        // of one run.
        m_Story.clear();
        m_HasEnded = m_IsWhole = false;
        // Set before the download is added, since the address of the version file is asked back
        // from the module.
        m_Resources->SetUpdateAddress(server + "/" + kPackageFolder);
        m_Downloads->Add(fs::path(m_Resources->GetReadWritePath()) / "ResourceVersion.txt",
                         m_Resources->GetUpdateAddress() + "/ResourceVersion.txt", VersionFile());
        StepUntil([&] { return m_HasEnded; });
        return m_IsWhole;
    }

    template <class F>
    void StepUntil(const F& isDone) {
        // Up to 20000 turns, each sleeping a millisecond or more, give the server at least 20
        // seconds of real time, and the game 400 seconds of its own, before the wait counts as
        // failed.
        for (int i = 0; i < 20000 && !isDone(); ++i) {
            m_World.Step(0.02f);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        // The assertion leaves this function but not its caller; after a wait in vain Update goes
        // on and returns the false it set at its start.
        ASSERT_TRUE(isDone());
    }
    std::string Read(const std::string& name) { return m_World.GetAssets().GetContent().Read(name); }

    World m_World;
    EventModule* m_Events;
    DownloadModule* m_Downloads;
    WebRequestModule* m_Requests;
    ResourceModule* m_Resources;
    std::string m_Story;

private:
    void End(bool isWhole) {
        m_HasEnded = true;
        m_IsWhole = isWhole;
    }
    void OnDownloaded(const Download& download) {
        // The event tells of downloads in general; the type of the data picks out the version
        // file.
        if (!download.m_Data.Find<const VersionFile>()) return;
        int version = 0;
        VersionListInfo info;
        // The order in the file is version, length, hash, packed length and packed hash. A text
        // that does not begin with a number leaves the version at 0.
        std::sscanf(ReadFile(download.m_Path).c_str(), "%d|%d|%d|%d|%d", &version, &info.m_Length,
                    &info.m_HashCode, &info.m_ZipLength, &info.m_ZipHashCode);
        // A list that is still current is not fetched again, but the check runs all the same,
        // because package files can be damaged while the version stays.
        if (!m_Resources->IsVersionListOld(version)) return OnList();
        m_Story += "list ";
        m_Resources->UpdateVersionList(info, {On(&Client::OnList, this), On(&Client::OnNoList, this)});
    }
    void OnDownloadFailed(const Download& download) {
        if (download.m_Data.Find<const VersionFile>()) End(false);
    }
    void OnList() { m_Resources->CheckResources(On(&Client::OnChecked, this)); }
    void OnNoList() { End(false); }
    void OnChecked(int32_t removed, int32_t missing, int64_t length, int64_t packed) {
        m_Story += "-" + std::to_string(removed) + " +" + std::to_string(missing) + " ";
        // Both sizes must be above zero exactly when something is missing.
        EXPECT_EQ(length > 0, missing > 0);
        EXPECT_EQ(packed > 0, missing > 0);
        // With nothing missing the run ends here as a success, without asking for an update.
        if (missing == 0) End(true);
        else m_Resources->UpdateResources(On(&Client::OnUpdated, this));
    }
    void OnUpdated(const std::string& group, bool isWhole) {
        EXPECT_EQ(group, "");
        End(isWhole);
    }
    void OnStarted(const ResourceUpdate& update) { m_Story += update.m_Name + " "; }
    void OnSucceeded(const ResourceUpdate& update) {
        EXPECT_EQ(update.m_Length, update.m_ZipLength);
        m_Story += "done ";
    }
    void OnFailed(const ResourceUpdate& update) {
        EXPECT_NE(update.m_Message, "");
        // The count is 0 at the first failure of a file, so "failed0" is the first attempt and not
        // a retry.
        m_Story += "failed" + std::to_string(update.m_RetryCount) + " ";
    }

    bool m_HasEnded = false, m_IsWhole = false;
};

// Newer content is packed here and not into the shipped place, so a client starts from the older
// version.
struct UpdateTest : PackagesTest {
    const fs::path m_Server = m_Folder / "server";
};

// One package gets new text and another loses its source, which the story shows as +1 and -1.
TEST_F(UpdateTest, FetchesWhatChanged) {
    Write("Lua/Beat.lua", "new");
    Write("Sounds/title.ogg", "");
    fs::remove(m_Folder / "content/Sounds/title.ogg");
    Pack(m_Server);
    const ServerProcess server(m_Server);
    {
        Client client(m_Places);
        // Held across the update: what is already loaded keeps its old text, while a new read
        // finds the new one.
        const Shared<TextAsset> loaded = client.m_World.GetAssets().Load<TextAsset>("Lua/Beat.lua");
        EXPECT_TRUE(client.Update(server.GetAddress()));
        EXPECT_EQ(client.m_Story, "list -1 +1 Lua done ");
        EXPECT_EQ(client.Read("Lua/Beat.lua"), "new");
        EXPECT_EQ(loaded->GetText(), std::string(5000, '-'));
        EXPECT_FALSE(client.m_Resources->Has("Assets/Asset/Sounds/title.ogg"));
    }
    // The first client is gone by now, so the new text must come from what it left on the player's
    // disk.
    Client again(m_Places);
    const auto packages = again.m_World.GetAssets().GetContent().GetPackages();
    EXPECT_EQ(packages->Read("Lua/Beat.lua"), "new");
    EXPECT_TRUE(again.Update(server.GetAddress()));
    EXPECT_EQ(again.m_Story, "-0 +0 ");
    EXPECT_EQ(again.m_World.GetAssets().GetContent().GetPackages(), packages);  // nothing was opened again

    // What breaks on the player's disk is mended.
    const fs::path lua = FindFile(m_Places.m_ReadWrite, "Lua");
    std::string bytes = ReadFile(lua);
    // One bit changes and the length stays, so a comparison of sizes would not notice the damage.
    bytes.back() ^= 1;
    WriteFile(lua, bytes);
    EXPECT_TRUE(again.Update(server.GetAddress()));
    // No "list" in the story: the version is still current, and the check alone finds the broken
    // package.
    EXPECT_EQ(again.m_Story, "-0 +1 Lua done ");
    EXPECT_EQ(again.Read("Lua/Beat.lua"), "new");
}

// A client is killed while a package is half downloaded. The next one must still open the old
// version as a whole, then update fully and leave no partial files.
TEST_F(UpdateTest, KilledInTheMiddleEndsWhole) {
    std::string noise;
    Random random(3);
    // Noise can hardly be packed smaller, so the download stays big enough to be caught half way.
    // The fixed seed gives the same bytes in each run.
    for (int i = 0; i < 3'000'000; ++i) noise += static_cast<char>(random.Next());
    Write("Sounds/storm.ogg", noise);
    Write("Lua/Beat.lua", "new");
    Pack(m_Server);
    {
        const ServerProcess slow(m_Server, "0", "3000000");
        // The client gets a process of its own, so that the kill ends it at once, without
        // destructors or any other tidying up.
        const pid_t child = fork();
        if (child == 0) {
            Client(m_Places).Update(slow.GetAddress());
            // Without _exit the child would run on into the rest of the test and remove the folder
            // it shares with the parent.
            _exit(0);
        }
        const auto isHalfThere = [&] {
            const fs::path folder = m_Places.m_ReadWrite / kPackageFolder;
            // The client may not have made the folder yet, and the iterator would throw on a
            // missing one.
            if (!fs::exists(folder)) return false;
            // More than 500,000 of some 3,000,000 bytes: well begun and far from finished.
            for (const auto& entry : fs::directory_iterator(folder))
                if (entry.path().extension() == ".part" && entry.file_size() > 500'000) return true;
            return false;
        };
        for (int i = 0; i < 10000 && !isHalfThere(); ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        kill(child, SIGKILL);
        int status = 0;
        waitpid(child, &status, 0);
        // Proves that the kill came in time; a child that had finished its update would have
        // exited by itself.
        ASSERT_TRUE(WIFSIGNALED(status));
    }
    Client client(m_Places);
    EXPECT_EQ(client.Read("Lua/Beat.lua"), std::string(5000, '-'));  // all of the old version
    const ServerProcess server(m_Server);
    EXPECT_TRUE(client.Update(server.GetAddress()));
    // Compared with == inside EXPECT_TRUE, so that a failure does not print three million bytes.
    EXPECT_TRUE(client.Read("Sounds/storm.ogg") == noise);
    EXPECT_EQ(client.Read("Lua/Beat.lua"), "new");
    for (const auto& entry : fs::directory_iterator(m_Places.m_ReadWrite / kPackageFolder))
        EXPECT_NE(entry.path().extension(), ".part");
}

TEST_F(UpdateTest, GoesOnWhenTheServerComesBack) {
    Write("Lua/Beat.lua", "new");
    Pack(m_Server);
    const fs::path lua = FindFile(m_Server, "Lua");
    const std::string bytes = ReadFile(lua);
    // The lists were made from the real package, so this file fails the client's check at each
    // attempt.
    WriteFile(lua, "something else");
    const ServerProcess server(m_Server);
    Client client(m_Places);
    EXPECT_FALSE(client.Update(server.GetAddress()));
    // Six attempts in all: the first and five retries.
    EXPECT_EQ(client.m_Story,
              "list -0 +1 Lua failed0 Lua failed1 Lua failed2 Lua failed3 Lua failed4 Lua failed5 ");
    EXPECT_EQ(client.Read("Lua/Beat.lua"), std::string(5000, '-'));
    // With the right bytes back, the same client must succeed without being opened anew.
    WriteFile(lua, bytes);
    EXPECT_TRUE(client.Update(server.GetAddress()));
    EXPECT_EQ(client.Read("Lua/Beat.lua"), "new");
}

// A retry asks for the list again while the first answer is still on its way: that one comes too late.
TEST_F(UpdateTest, TheListThatWasAskedForLastCounts) {
    Write("Lua/Beat.lua", "new");
    Pack(m_Server);
    // The second server sends so slowly that its answer is still on the way when the quick one has
    // served a whole update.
    const ServerProcess server(m_Server), slow(m_Server, "0", "3000");
    Client client(m_Places);
    int version = 0;
    VersionListInfo info;
    // Read straight from the server's folder, because the first request is made by hand and not
    // through Update.
    std::sscanf(ReadFile(m_Server / kPackageFolder / "ResourceVersion.txt").c_str(), "%d|%d|%d|%d|%d",
                &version, &info.m_Length, &info.m_HashCode, &info.m_ZipLength, &info.m_ZipHashCode);
    struct Counter final : Live {
        void OnList() { ++m_Lists; }
        int m_Lists = 0;
    } first;
    client.m_Resources->SetUpdateAddress(slow.GetAddress() + "/" + kPackageFolder);
    // Success and failure both count, so 0 at the end means that the overtaken request reports
    // neither.
    client.m_Resources->UpdateVersionList(info, {On(&Counter::OnList, &first), On(&Counter::OnList, &first)});
    // A step between the two requests lets the first one get under way.
    client.m_World.Step(0.02f);
    EXPECT_TRUE(client.Update(server.GetAddress()));
    // At least 0.6 seconds of real time and 12 of the game's, in which the late answer could still
    // do harm.
    for (int i = 0; i < 600; ++i) {
        client.m_World.Step(0.02f);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    EXPECT_EQ(first.m_Lists, 0);
    EXPECT_EQ(client.Read("Lua/Beat.lua"), "new");
    // Opened afresh from disk, to show that the late list did not overwrite the files there
    // either.
    EXPECT_EQ(Packages::Open(m_Places)->Read("Lua/Beat.lua"), "new");
}

TEST_F(UpdateTest, RefusesForeignLists) {
    Write("Lua/Beat.lua", "evil");
    // The client knows the public key of m_Signer, so lists signed with this other key must be
    // refused, however well they are formed.
    Pack(m_Server, Signer(m_Folder / "stranger.pem"));
    Client client(m_Places);
    EXPECT_FALSE(client.Update(m_Server));  // a folder serves as well
    EXPECT_NE(TakeLog().find("not signed"), std::string::npos);
    // Nothing is expected to listen on port 1, so already the version file fails and the run ends
    // in OnDownloadFailed.
    EXPECT_FALSE(client.Update("http://127.0.0.1:1"));
    EXPECT_EQ(client.Read("Lua/Beat.lua"), std::string(5000, '-'));
}

TEST_F(UpdateTest, WebRequestsBringBytes) {
    Write("page.txt", "hello");
    const ServerProcess server(m_Folder / "content");
    Client client(m_Places);
    std::string story;
    struct Reader final : Live {
        explicit Reader(std::string& story) : m_Story(story) {}
        void OnAnswer(const WebAnswer& answer) {
            // Number, colon, then body and error text together: "1:hello " is an answer without an
            // error. The number is the one the request was given, so it shows whose answer came.
            m_Story += std::to_string(answer.m_Data.ToInt()) + ":" + answer.m_Bytes + answer.m_Message + " ";
        }
        std::string& m_Story;
    } reader(story);
    client.m_Events->Subscribe(kWebRequestSucceeded, On(&Reader::OnAnswer, &reader));
    client.m_Events->Subscribe(kWebRequestFailed, On(&Reader::OnAnswer, &reader));
    const auto ask = [&](const std::string& address, int data) {
        story.clear();
        client.m_Requests->Add(address, data);
        client.StepUntil([&] { return !story.empty(); });
        return story;
    };
    EXPECT_EQ(ask(server.GetAddress() + "/page.txt", 1), "1:hello ");
    EXPECT_EQ(ask(m_Folder / "content/page.txt", 2), "2:hello ");
    EXPECT_EQ(ask(server.GetAddress() + "/../Packages.txt", 3), "3:the server answered 404 ");
    // Asks just for some text after the number; how the error is worded is left open.
    EXPECT_NE(ask("gopher://127.0.0.1", 4), "4: ");
}

TEST_F(UpdateTest, DownloadsKeepToTheirRules) {
    Write("page.txt", std::string(1000, '-'));
    // The slow server exists for the two time rules at the end, the quick one for the rules on
    // length and content.
    const ServerProcess quick(m_Folder / "content"), slow(m_Folder / "content", "0", "1");
    Client client(m_Places);
    struct Hearer final : Live {
        void OnEnd(const Download& download) {
            m_End = download.m_Message.empty() ? "good" : download.m_Message;
        }
        std::string m_End;
    } hearer;
    client.m_Events->Subscribe(kDownloadSucceeded, On(&Hearer::OnEnd, &hearer));
    client.m_Events->Subscribe(kDownloadFailed, On(&Hearer::OnEnd, &hearer));
    const fs::path file = m_Folder / "page";
    const auto fetch = [&](const ServerProcess& server, const DownloadRules& rules) {
        hearer.m_End.clear();
        WriteFile(file, "old");
        client.m_Downloads->Add(file, server.GetAddress() + "/page.txt", {}, rules);
        client.StepUntil([&] { return !hearer.m_End.empty(); });
        // Checks both directions: after a failure the old file must still be there, and after a
        // success it must be replaced.
        EXPECT_EQ(ReadFile(file) == "old", hearer.m_End != "good");
        return hearer.m_End;
    };
    // The page has exactly 1000 bytes, so the limit itself is still allowed and one less is
    // refused.
    EXPECT_EQ(fetch(quick, {.m_Longest = 1000}), "good");
    EXPECT_EQ(fetch(quick, {.m_Longest = 999}), "the answer is too long");
    DownloadRules checked;
    // A check refuses a file by throwing, and its text becomes the message of the failed download.
    checked.m_Check = [](const fs::path&) { throw std::runtime_error("not this one"); };
    EXPECT_EQ(fetch(quick, checked), "not this one");
    // At 20 bytes a second the page would take 50 seconds, so this rule and the next must strike
    // long before its end.
    EXPECT_NE(fetch(slow, {.m_Patience = 1}), "good") << "20 bytes a second";
    EXPECT_NE(fetch(slow, {.m_TimeLimit = 0.1f}).find("timed out"), std::string::npos);
}

TEST_F(UpdateTest, ScenesLoadPieceByPiece) {
    Write("Scenes/Yard.scene", "children: [{from: UI/Bag.template}, {from: UI/Cell.template}]");
    // Packs into the shipped place, so it has to come before the client opens its packages.
    Pack();
    Client client(m_Places);
    struct Loading final : Live {
        void OnNeed(const SceneLoadDependency& need) { m_Story += need.m_Dependency + " "; }
        void OnProgress(const SceneLoadProgress& progress) {
            m_Story += std::to_string(static_cast<int>(progress.m_Progress * 100)) + " ";
        }
        std::string m_Story;
    } loading;
    client.m_Events->Subscribe(kSceneLoadDependency, On(&Loading::OnNeed, &loading));
    client.m_Events->Subscribe(kSceneLoadProgress, On(&Loading::OnProgress, &loading));
    client.m_Resources->SetTimeBudget(1e-9f);  // one piece a frame
    SceneModule& scenes = client.m_Resources->GetObject().Add<SceneModule>();
    scenes.Load("Assets/Asset/Scenes/Yard.scene");
    int frames = 0;
    // The comma counts a frame each time the condition is asked, then gives the answer.
    client.StepUntil([&] { return ++frames, scenes.IsLoaded("Assets/Asset/Scenes/Yard.scene"); });
    // Progress moves in thirds, and the cast cuts off the rest: 33.3 becomes 33 and 66.7 becomes
    // 66.
    EXPECT_EQ(loading.m_Story, "UI/Bag.template 33 UI/Cell.template 66 100 ");
    EXPECT_GE(frames, 3);
}

}  // namespace
}  // namespace game
