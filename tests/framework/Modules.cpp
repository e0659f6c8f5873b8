/*
 * Tries the modules through their public calls: procedures, loads, scenes, events, pools,
 * preferences, the developer overlay and access from scripts. Callbacks append short words to one
 * shared story, which is then compared as a whole, so that order, number and content are checked
 * together. The usual course is to ask for something, step the world and read the story. The
 * preferences tests work on real files in the temporary folder and remove leftovers of earlier
 * runs before they begin.
 */
#include "FrameworkTest.h"
#include "base/Files.h"
#include "engine/Preferences.h"
#include "engine/StepTimes.h"
#include "framework/DebuggerModule.h"
#include "framework/SettingModule.h"
#include "script/Lua.h"

namespace game {
namespace {

std::string s_Story;

// Leaves the story empty, so each check covers only what came since the last one.
std::string TakeStory() { return std::exchange(s_Story, {}); }

// Procedures

struct ProcedureMain : Procedure {
    static const ClassOf<ProcedureMain, Procedure> s_Class;
    void OnEnter(ProcedureModule& machine) override {
        // ProcedureSplash sets this before it asks for the change, so "main(Login)" shows that
        // data outlives the procedure that stored it.
        s_Story += "main(" + std::string(machine.GetData("Next").ToText()) + ") ";
    }
    void OnUpdate(ProcedureModule&, float seconds, float) override {
        // The first number follows the game speed: at speed 0 it is 0 and the word is "still",
        // though the update itself goes on.
        s_Story += seconds > 0 ? "tick " : "still ";
    }
    void OnLeave(ProcedureModule& machine, bool isShutdown) override {
        s_Story += isShutdown ? "quit " : "left ";
        if (isShutdown) machine.ChangeToNamed("ProcedureSplash");  // too late
    }
};
struct ProcedureSplash : Procedure {
    static const ClassOf<ProcedureSplash, Procedure> s_Class;
    void OnEnter(ProcedureModule& machine) override {
        s_Story += "splash ";
        machine.SetData("Next", "Login");
        // Asks for a change while still being entered; OnLeave must follow all the same, which
        // puts "unsplash" right after "splash".
        machine.ChangeTo<ProcedureMain>();
    }
    void OnLeave(ProcedureModule&, bool) override { s_Story += "unsplash "; }
};
struct ProcedureLaunch : Procedure {
    static const ClassOf<ProcedureLaunch, Procedure> s_Class;
    void OnInit(ProcedureModule&) override { s_Story += "init "; }
    void OnUpdate(ProcedureModule& machine, float, float) override { machine.ChangeTo<ProcedureSplash>(); }
    void OnLeave(ProcedureModule&, bool) override { s_Story += "unlaunch "; }
};
const ClassOf<ProcedureMain, Procedure> ProcedureMain::s_Class{"ProcedureMain"};
const ClassOf<ProcedureSplash, Procedure> ProcedureSplash::s_Class{"ProcedureSplash"};
const ClassOf<ProcedureLaunch, Procedure> ProcedureLaunch::s_Class{"ProcedureLaunch"};

TEST(Procedures, ChangeInsideTheirCallbacks) {
    const ClassInfo* const classes[] = {&BaseModule::s_Class, &ProcedureModule::s_Class,
                                        &ProcedureMain::s_Class, &ProcedureSplash::s_Class,
                                        &ProcedureLaunch::s_Class};
    auto world = std::make_unique<World>(classes);
    // The components are read from text, which names the procedures and the entrance; all the
    // classes it names are in the list above.
    world
        ->ReadTemplate(
            "components:\n"
            "  - ProcedureModule: {Procedures: [ProcedureMain, ProcedureSplash, ProcedureLaunch],"
            " Entrance: ProcedureLaunch}\n"
            "  - BaseModule",
            "test")
        ->Copy(world->GetRoot());
    const Ptr<ProcedureModule> machine = FindModule<ProcedureModule>(*world);
    world->Step(0.02f);
    // The launch procedure is still current after one step. By the end of the second the chain has
    // run through splash to main, which has not ticked yet.
    EXPECT_TRUE(machine->IsCurrent<ProcedureLaunch>());
    world->Step(0.02f);
    EXPECT_EQ(TakeStory(), "init unlaunch splash unsplash main(Login) ");
    FindModule<BaseModule>(*world)->SetGameSpeed(0);
    world->Step(0.02f);
    EXPECT_EQ(TakeStory(), "still ");
    // Ends the world with main still current. The story is just "quit ", so the change that main
    // asks for while quitting enters nothing.
    world.reset();
    EXPECT_EQ(TakeStory(), "quit ");
}

// Loads

struct Loader : Live {
    // Writes the file name, six characters of the text and the number given to Load: Paths.txt,
    // "Base|a" and 1 become "Paths.txt=Base|a1 ".
    void OnLoaded(const std::string& key, const TextAsset& text, float, int number) {
        s_Story +=
            key.substr(key.rfind('/') + 1) + "=" + text.GetText().substr(0, 6) + std::to_string(number) + " ";
    }
    void OnTemplate(std::string_view, Object& original) { s_Story += original.GetName() + " "; }
    void OnFailed(const std::string&, LoadStatus status) { s_Story += NameOf(status) + " "; }
};

struct Modules : FrameworkTest {
    Modules() { s_Story.clear(); }
};

TEST_F(Modules, LoadsAnswerLaterInTheirOrder) {
    Loader loader;
    // Dies before the step. Its load of the imp leaves no word in the story, so a callback is
    // dropped together with its target.
    auto gone = std::make_unique<Loader>();
    const LoadCallbacks text{On(&Loader::OnLoaded, &loader), On(&Loader::OnFailed, &loader)};
    const LoadCallbacks object{On(&Loader::OnTemplate, &loader), On(&Loader::OnFailed, &loader)};
    const std::string paths = "Assets/Asset/Config/Paths.txt";
    EXPECT_TRUE(m_Resources->Has(paths));
    // A key is the whole path from Assets on; the shorter path is not found.
    EXPECT_FALSE(m_Resources->Has("Config/Paths.txt"));
    m_Resources->Load(paths, 0, text, 1);
    // The 99 does not move this load ahead of the one before it: answers come in the order of the
    // calls.
    m_Resources->Load<Object>(kImp, 99, object);
    m_Resources->Load(kImp, 0, {On(&Loader::OnTemplate, gone.get())});
    // The file exists but holds text, so asking for an Object is answered with WrongKind.
    m_Resources->Load<Object>(paths, 0, object);
    // A key that climbs with ".." is answered with NotExist, while the template after it is found
    // but cannot be read and gives Damaged. Neither failure stops the loads behind it.
    m_Resources->Load("Assets/Asset/../Secret.txt", 0, text);
    m_Resources->Load("Assets/Asset/Prefabs/Broken.template", 0, object);
    m_Resources->Load(paths, 0, text, 2);
    gone.reset();
    // Even a load that is bound to fail calls nothing before the step.
    EXPECT_EQ(TakeStory(), "");
    Step();
    EXPECT_EQ(TakeStory(), "Paths.txt=Base|a1 Imp WrongKind NotExist Damaged Paths.txt=Base|a2 ");

    // So small a budget is used up by the first load. Each step still finishes one, or the queue
    // would never get shorter.
    m_Resources->SetTimeBudget(1e-9f);
    m_Resources->Load(paths, 0, text, 3);
    m_Resources->Load(kImp, 99, object);
    Step();
    EXPECT_EQ(TakeStory(), "Paths.txt=Base|a3 ");
    Step();
    EXPECT_EQ(TakeStory(), "Imp ");
}

struct Keeper : Live {
    Shared<TextAsset> m_First;
    // Only watches the asset: it turns false once the asset is gone and does not keep it alive.
    Ref<TextAsset> m_Asset;
    void OnLoaded(std::string_view, TextAsset* text) { m_Asset = text; }
};

TEST_F(Modules, AnAssetStaysUntilItsLastUseIsGivenBack) {
    Keeper keeper;
    // Two loads of one file give one asset with two uses, and each of them has to be given back by
    // an Unload of its own.
    for (int i = 0; i < 2; ++i)
        m_Resources->Load<TextAsset>("Assets/Asset/Config/Paths.txt", 0, {On(&Keeper::OnLoaded, &keeper)});
    Step();
    m_Resources->Unload(keeper.m_Asset);
    m_Resources->ReleaseUnused();
    Step();
    // One use is left, so the release had to spare the asset.
    EXPECT_TRUE(keeper.m_Asset);
    m_Resources->Unload(keeper.m_Asset);
    m_Resources->ReleaseUnused();
    Step();
    EXPECT_FALSE(keeper.m_Asset);
}

// Holds references to objects in a field, so that a template with this component can name other
// templates.
struct Shelf : Component {
    static const ClassOf<Shelf, Component> s_Class;
    std::vector<Ref<Object>> m_Things;
};
// Ties the name Things to the member, so that templates can fill it.
const ClassOf<Shelf, Component> Shelf::s_Class{"Shelf", Field("Things", &Shelf::m_Things)};

TEST_F(Modules, TemplatesStayWhileSomethingNeedsThem) {
    const ClassInfo* const classes[] = {&Shelf::s_Class};
    // The fixture's first world does not know Shelf, so another is opened with it. The module
    // pointers now belong to the new world.
    Open(classes);
    Loader loader;
    const Ref<Object> imp = m_World->LoadTemplate("Prefabs/Imp.template");
    const Ref<Object> shelf = m_World->LoadTemplate("Prefabs/Shelf.template");  // names the imp
    m_Resources->Load(kImp, 0, {On(&Loader::OnTemplate, &loader)});
    // The copy takes over the list that names the imp and so needs it, too.
    const Ref<Object> copy = &shelf->Copy(m_World->GetRoot());
    Step();
    m_Resources->ReleaseUnused();
    // The imp has two reasons to stay: a load that was not given back and the copy that names it.
    // The shelf has none, since having been copied does not count.
    EXPECT_TRUE(imp);
    EXPECT_FALSE(shelf);
    m_Resources->Unload(imp);
    m_Resources->ReleaseUnused();
    // With the load given back, the copy alone still holds the imp.
    EXPECT_TRUE(imp);
    // Takes the last reason away; the next release drops the imp without a step in between.
    copy->Destroy();
    m_Resources->ReleaseUnused();
    EXPECT_FALSE(imp);
    // A template that was released is read again when it is needed.
    EXPECT_TRUE(m_World->Spawn("Prefabs/Imp.template"));
}

// Scenes

struct SceneWatcher : Live {
    SceneModule& m_Scenes;
    explicit SceneWatcher(SceneModule& scenes, EventModule& events) : m_Scenes(scenes) {
        events.Subscribe(kSceneLoaded, On(&SceneWatcher::OnLoaded, this));
        events.Subscribe(kSceneLoadFailed, On(&SceneWatcher::OnFailed, this));
        events.Subscribe(kSceneUnloaded, On(&SceneWatcher::OnUnloaded, this));
    }
    void OnLoaded(const SceneLoaded& loaded) {
        // A "?" would mean that the event came before the scene counted as loaded.
        s_Story += "+" + SceneModule::NameOf(loaded.m_Key) + (m_Scenes.IsLoaded(loaded.m_Key) ? " " : "? ");
    }
    void OnFailed(const SceneLoadFailed& failed) { s_Story += "!" + SceneModule::NameOf(failed.m_Key) + " "; }
    void OnUnloaded(const SceneUnloaded& gone) { s_Story += "-" + SceneModule::NameOf(gone.m_Key) + " "; }
};

TEST_F(Modules, ScenesComeAndGo) {
    const std::string hill = "Assets/Asset/Scenes/Hill.scene", none = "Assets/Asset/Scenes/None.scene";
    SceneWatcher watcher(*m_Scenes, *m_Events);
    m_Scenes->Load(kCourt);
    m_Scenes->Load(none);
    m_Scenes->Load(hill);
    // Asks again for a scene that is already on its way; the story has "+Court" only once.
    m_Scenes->Load(kCourt);
    EXPECT_TRUE(m_Scenes->IsLoading(kCourt));
    Step();
    // One step answers all three, and the scene that fails does not hold up the one behind it.
    EXPECT_EQ(TakeStory(), "+Court !None +Hill ");
    EXPECT_EQ(m_Scenes->GetLoaded(), (std::vector{kCourt, hill}));
    EXPECT_TRUE(m_Scenes->Find("Court")->FindChild("Well"));

    m_Scenes->Unload(kCourt);
    EXPECT_TRUE(m_Scenes->IsUnloading(kCourt));
    // A scene cannot be found any more as soon as its unload is asked for, before the step that
    // carries it out.
    EXPECT_FALSE(m_Scenes->Find("Court"));
    m_Scenes->Load(kCourt);  // comes back after the unload
    // The unload takes this step and the load the next, so the two never share a frame.
    Step();
    EXPECT_EQ(TakeStory(), "-Court ");
    Step();
    EXPECT_EQ(TakeStory(), "+Court ");

    m_Scenes->Unload(hill);
    m_Scenes->Load(hill);
    // Takes back the load that waits behind the unload, but not the unload itself.
    m_Scenes->CancelLoads();
    EXPECT_FALSE(m_Scenes->IsLoading(hill));
    // Three steps give a load that was wrongly kept time to show itself.
    Step(3);
    EXPECT_EQ(TakeStory(), "-Hill ");
}

TEST_F(Modules, TheFirstSceneLoadsTheMainOneInTwoSteps) {
    FirstLoad load(*m_World, kCourt);
    // Asking moves the load on: the first call gives false and the second true, with no step of
    // the world between them.
    EXPECT_FALSE(load.IsReady());
    EXPECT_TRUE(load.IsReady());
    // Being ready puts nothing into the world yet; that is left to Activate.
    EXPECT_FALSE(m_World->Find("Well"));
    EXPECT_TRUE(load.Activate());
    EXPECT_TRUE(m_World->Find("Well"));
}

// Events

struct Echo : Live {
    EventModule& m_Events;
    explicit Echo(EventModule& events) : m_Events(events) {}
    void OnEvent(int value) {
        s_Story += std::to_string(value) + " ";
        // Fired from inside a callback, this waits for the next step and is not added to the round
        // that is running.
        if (value == 1) m_Events.Fire(Event<int>{500}, 3);
        // Leaves while its own event is being handed out; the other subscriber must still get the
        // 3. The handler built here equals the one subscribed, since it has the same target and
        // method.
        if (value == 3) m_Events.Unsubscribe(Event<int>{500}, On(&Echo::OnEvent, this));
        if (value == 2) throw std::runtime_error("two");
    }
};

TEST_F(Modules, EventsWaitForTheModules) {
    constexpr Event<int> event{500};
    Echo echo(*m_Events);
    struct Other : Live {
        void OnEvent(int value) { s_Story += "other" + std::to_string(value) + " "; }
    } other;
    m_Events->Subscribe(event, On(&Echo::OnEvent, &echo));
    m_Events->Subscribe(event, On(&Other::OnEvent, &other));
    m_Events->Fire(event, 2);
    m_Events->Fire(event, 1);
    // FireNow does not queue: the 0 overtakes the 2 and the 1, which were fired earlier and wait
    // for the step.
    m_Events->FireNow(event, 0);
    EXPECT_EQ(TakeStory(), "0 other0 ");
    Step();
    EXPECT_EQ(TakeStory(), "2 other2 1 other1 ") << "one that throws leaves the others alone";
    // What a subscriber throws ends up in the log with the number of the event.
    EXPECT_EQ(TakeLog(), "event 500: two\n");
    Step();
    m_Events->FireNow(event, 4);
    // The 3 was fired during the step before. Echo left on hearing it, so the 4 reaches only the
    // other.
    EXPECT_EQ(TakeStory(), "3 other3 other4 ");
}

// Pools

struct PooledThing : PooledObject {
    explicit PooledThing(const std::string& name, const Value& target = {}) : PooledObject(name, target) {}
    void Release(bool isShutdown) override { s_Story += (isShutdown ? "quit:" : "") + GetName() + " "; }
};

TEST_F(Modules, PoolsKeepWhatIsInUse) {
    // Room for two, an expiry of 3 seconds for what is unused, and a look for such objects once a
    // second.
    ObjectPool& pool = m_Pools->Create("Pool", {.m_AutoRelease = 1, .m_Capacity = 2, .m_Expiry = 3});
    EXPECT_THROW(m_Pools->Create("Pool", {}), std::logic_error);
    Object& target = m_World->GetRoot().AddChild("Target");
    // True registers the object as already in use. The Spawn below is its second use, so it takes
    // two Unspawns to free it.
    pool.Register(new PooledThing("a", target), true);
    EXPECT_TRUE(pool.Spawn("a"));
    EXPECT_FALSE(pool.Spawn("b"));
    pool.Register(new PooledThing("b"), true);
    // The pool now has three objects and room for two. The others are in use, so the new one goes
    // at once.
    pool.Register(new PooledThing("c"), false);  // over capacity
    EXPECT_EQ(TakeStory(), "c ");

    pool.Unspawn(&target);
    // 50 steps of 0.1 make 5 seconds, longer than the expiry, but one use of "a" is left and keeps
    // it.
    for (int i = 0; i < 50; ++i) m_World->Step(0.1f);
    EXPECT_EQ(TakeStory(), "");
    pool.Unspawn(&target);  // its second spawn: unused from now on
    // 2.8 seconds are short of the expiry of 3. The 15 steps after that bring it to 4.3, past 3
    // plus the second that may pass until the next look.
    for (int i = 0; i < 28; ++i) m_World->Step(0.1f);
    EXPECT_EQ(TakeStory(), "");
    for (int i = 0; i < 15; ++i) m_World->Step(0.1f);
    EXPECT_EQ(TakeStory(), "a ");
    // Only "b" is left and it is in use, so there is nothing to release.
    m_Pools->ReleaseUnused();
    EXPECT_EQ(TakeStory(), "");
    // The end of the world releases objects even while they are in use, and tells them that it is
    // a shutdown.
    m_World.reset();
    EXPECT_EQ(TakeStory(), "quit:b ");
}

// Preferences and settings

TEST_F(Modules, PreferencesAreWrittenOnceTheDiskHasRoomAgain) {
    const std::filesystem::path folder = testing::TempDir() + "full", file = folder / "Preferences.txt";
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(file);  // in the file's place: nothing can be written there
    Preferences& preferences = m_World->Get<Preferences>();
    preferences.Open(file);
    preferences.SetInt("Gold", 5);
    preferences.Save();
    // The write fails here and is logged; the value stays waiting in memory.
    Step();
    EXPECT_NE(TakeLog(), "");
    std::filesystem::remove_all(file);
    // 11 seconds without another Save: the write is tried again by itself. Each line of the file
    // has the kind, the name and the value, with tabs between them.
    for (int i = 0; i < 110; ++i) m_World->Step(0.1f);
    EXPECT_EQ(ReadFile(file), "int\tGold\t5\n");
    // Stands for a write that broke off halfway; opening the preferences clears it away.
    WriteFile(folder / "Preferences.txt.77.new", "half");
    preferences.Open(file);
    EXPECT_FALSE(std::filesystem::exists(folder / "Preferences.txt.77.new"));
}

TEST_F(Modules, PreferencesThatCannotBeReadAreKept) {
    const std::filesystem::path folder = testing::TempDir() + "locked", file = folder / "Preferences.txt";
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder);
    Preferences& preferences = m_World->Get<Preferences>();
    // In the first round the unreadable file moves to ".old". In the second that name is taken, so
    // it moves to ".old.old" and the first one is left alone.
    for (const char* end : {".old", ".old.old"}) {  // an earlier one stays
        const std::string old = file.string() + end;
        // Clears away the good file that the round before has written, to make room for the link.
        std::filesystem::remove(file);
        std::filesystem::create_symlink("/proc/self/mem", file);  // not even root can read it
        preferences.Open(file);
        preferences.SetInt("Gold", 5);
        preferences.Save();
        Step();
        EXPECT_EQ(ReadFile(file), "int\tGold\t5\n");
        // The link itself was moved; its content could not have been copied.
        EXPECT_TRUE(std::filesystem::is_symlink(old));
        EXPECT_NE(TakeLog().find("is kept as " + old + "\n"), std::string::npos);
    }
    std::filesystem::remove_all(folder);
}

TEST_F(Modules, PreferencesInAFolderThatIsClosedAreOnlyLost) {
    const std::filesystem::path folder = testing::TempDir() + "closed";
    std::filesystem::remove_all(folder);
    std::filesystem::create_symlink(folder, folder);  // whoever looks below it gets an error
    {
        // A world of its own, so that it ends inside this block, while the folder is still closed.
        World world;
        Preferences& preferences = world.Get<Preferences>();
        preferences.Open(folder / "Preferences.txt");
        preferences.SetInt("Gold", 5);
        preferences.Save();
        TakeLog();
        for (int i = 0; i < 50; ++i) world.Step(0.1f);
        EXPECT_TRUE(preferences.IsLost());
        // Values go on working from memory although they can no longer be written.
        EXPECT_EQ(preferences.GetInt("Gold"), 5);
        const std::string log = TakeLog();
        // Five seconds of failing writes leave one line in the log, not one for each try.
        EXPECT_EQ(std::ranges::count(log, '\n'), 1) << log;
    }
    TakeLog();
    std::filesystem::remove(folder);
}

TEST_F(Modules, PreferencesOutliveTheRun) {
    const std::filesystem::path file = testing::TempDir() + "preferences-test.txt";
    std::filesystem::remove(file);
    m_World->Get<Preferences>().Open(file);
    SettingModule& settings = m_World->GetRoot().AddChild("Settings").Add<SettingModule>();
    EXPECT_EQ(settings.GetFloat("Setting.MusicVolume", 0.8f), 0.8f);
    settings.SetFloat("Setting.MusicVolume", 0.1f);
    settings.SetBool("Setting.Frame", true);
    settings.SetText("开启A*", "tab\tline\nback\\slash");
    // The name exists, but as a float; asked for as an int it counts as missing and the default 7
    // comes back.
    EXPECT_EQ(settings.GetInt("Setting.MusicVolume", 7), 7);  // of another kind
    Step();
    // Without a Save the write is put off: one step is not enough, but the 3 seconds below are.
    EXPECT_FALSE(std::filesystem::exists(file));
    for (int i = 0; i < 30; ++i) m_World->Step(0.1f);
    EXPECT_TRUE(std::filesystem::exists(file));
    // Set just before Open ends this world, so it reaches the file only if the shutdown writes
    // what is still waiting.
    settings.SetInt("Setting.Shadow", -3);
    Open();

    WriteFile(file, ReadFile(file) + "int\tno number\tx\nnonsense\n");
    Preferences& preferences = m_World->Get<Preferences>();
    preferences.Open(file);
    EXPECT_EQ(TakeLog(), file.string() + ":5: left out a damaged line\n" + file.string() +
                             ":6: left out a damaged line\n");
    EXPECT_EQ(preferences.GetFloat("Setting.MusicVolume"), 0.1f);
    // A bool is kept as an int, with 1 for true.
    EXPECT_EQ(preferences.GetInt("Setting.Frame"), 1);
    EXPECT_EQ(preferences.GetInt("Setting.Shadow"), -3);
    EXPECT_EQ(preferences.GetText("开启A*"), "tab\tline\nback\\slash");
    // Looking for a text finds nothing under a name that holds an int.
    EXPECT_FALSE(preferences.FindText("Setting.Frame"));
    std::filesystem::remove(file);
}

TEST_F(Modules, TwoGamesKeepEachOthersPreferences) {
    const std::filesystem::path file = testing::TempDir() + "shared-preferences.txt";
    WriteFile(file, "int\tGold\t5\nint\tOld\t1\ntext\tLanguage\tEN\n");
    Preferences& one = m_World->Get<Preferences>();
    one.Open(file);
    World second;
    Preferences& other = second.Get<Preferences>();
    // Both games have now read the same file, and each keeps its own copy in memory.
    other.Open(file);
    one.SetText("Language", "CN");
    one.Remove("Old");
    one.Save();
    Step();
    other.SetInt("Gold", 6);
    // Opening again first writes what is waiting. Only the changed Gold goes into the file, so the
    // other game's CN stays and Old does not return, though this game still had both the old way.
    other.Open(file);
    EXPECT_EQ(ReadFile(file), "int\tGold\t6\ntext\tLanguage\tCN\n");
    EXPECT_EQ(other.GetText("Language"), "CN");

    // Who asks learns what the other has won; what he has not written yet stays his own.
    other.SetInt("Stars1", 3);
    other.SetInt("Stars2", 2);
    other.SetText("Language", "EN");
    other.Save();
    second.Step(0.02f);
    // Not yet written, so the 2 in the file must not replace it.
    one.SetInt("Stars2", 1);
    // Takes over only names that begin with "Stars": Stars1 arrives, while the language stays CN
    // although the file says EN.
    one.Refresh("Stars");
    EXPECT_EQ(one.GetInt("Stars1"), 3);
    EXPECT_EQ(one.GetInt("Stars2"), 1);
    EXPECT_EQ(one.GetText("Language"), "CN");
    one.Refresh("");
    EXPECT_EQ(one.GetText("Language"), "EN");
    std::filesystem::remove(file);
}

TEST(Files, NamesFromListsStayInTheirFolder) {
    // A leading slash does not make the name absolute; it is still put below the folder.
    EXPECT_EQ(FileBelow("/data", "/Config/a.bin"), "/data/Config/a.bin");
    // The last one goes down one folder and up two, which would end at "/a", outside "/data".
    for (const char* bad : {"", "/", "/../a", "b/../../a"})
        EXPECT_THROW(FileBelow("/data", bad), std::exception) << bad;
}

// The developer overlay

struct WrittenGui : DeveloperGui {
    std::string m_Click;
    void BeginWindow(std::string_view) override {}
    void EndWindow() override {}
    void BeginRow() override {}
    void EndRow() override { s_Story += "/ "; }
    void BeginColumn() override {}
    void EndColumn() override {}
    void BeginBox() override {}
    void EndBox() override {}
    Vec2 BeginScroll(Vec2 position, float) override { return position; }
    void EndScroll() override {}
    void Label(std::string_view text, float) override { s_Story += std::string(text) + " "; }
    bool Button(std::string_view text, const ButtonLook& look) override {
        s_Story += (look.m_Active ? "*" : "") + std::string(text) + " ";
        return text == m_Click;
    }
    std::string TextField(std::string_view text, float) override { return std::string(text); }
};
struct NetWindow : ITarnNetWindowHelper {
    void OnDrawScrollableWindow(DeveloperGui& gui) override { gui.Label("commands"); }
};

TEST_F(Modules, TheDebuggerShowsTheChosenWindow) {
    DebuggerModule& debugger = m_World->GetRoot().AddChild("Debugger").Add<DebuggerModule>();
    debugger.GetNetWindow().SetHelper(std::make_shared<NetWindow>());
    WrittenGui gui;
    debugger.SetGui(&gui);
    Step();
    // While it is closed, the overlay draws nothing at all.
    EXPECT_EQ(TakeStory(), "");
    debugger.SetOpen(true);
    debugger.Register("Log", new DebuggerWindow);
    gui.m_Click = "NetCommandWindow";
    Step();
    // The click comes while the row is being drawn. The star is therefore still at Custom, but the
    // content below already belongs to the chosen window.
    EXPECT_EQ(TakeStory(), "*Other Profiler Log / *Custom NetCommandWindow / commands ");
    gui.m_Click = "Log";
    Step(2);
    // Two frames: the first still draws the second row but no commands any more, and the next has
    // only the first row, with the star at Log.
    EXPECT_EQ(TakeStory(), "*Other Profiler Log / Custom *NetCommandWindow / Other Profiler *Log / ");
    gui.m_Click = "Profiler";
    // One step more than the number of frames that StepTimes names; the story of these steps is
    // thrown away and only the next frame is read.
    Step(StepTimes::kFrames + 1);
    TakeStory();
    Step();
    EXPECT_NE(TakeStory().find(" / Start 0.0"), std::string::npos);
}

// Scripts

TEST_F(Modules, AreOpenToScripts) {
    Lua lua(FrameworkClasses());
    lua.Set("Base", FindModule<BaseModule>(*m_World));
    lua.Set("Resource", m_Resources);
    // The script sets properties of one module and gives another a function as its callback; nil
    // stands in the place of the second callback.
    lua.Run(
        "Base.GameSpeed = 0.5; Base.IsNeedInitStart = false\n"
        "Resource:Load('Assets/Asset/Config/Paths.txt', 0, function(key, asset) text = asset.Text end, nil)",
        "test");
    // The function runs within this step, so the global text is read only afterwards.
    Step();
    EXPECT_EQ(m_World->GetClock().m_Speed, 0.5f);
    EXPECT_FALSE(FindModule<BaseModule>(*m_World)->IsNeedInitStart());
    EXPECT_EQ(lua.Run("return text", "test").ToText(), "Base|a\r\nMusic|b\r\n");
}

}  // namespace
}  // namespace game
