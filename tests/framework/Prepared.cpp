/*
 * Checks assets that worker threads decode before anybody loads them. A test asset holds its
 * worker in the middle of decoding until the shared flag is set, so a test can act on the game
 * thread meanwhile. Counters tell how many have begun and whether one was destroyed while being
 * decoded, and the story tells which thread did the decoding. Each test has to open the flag
 * before it waits for a worker.
 */
#include <atomic>
#include <thread>

#include "Folders.h"
#include "FrameworkTest.h"
#include "engine/Texture.h"

namespace game {
namespace {

// Set before main begins, on the thread that later runs the tests.
const std::thread::id kGame = std::this_thread::get_id();
std::string s_Story;

// Keeps the worker that decodes it until the test lets it go on.
struct Slow : Asset {
    static const ClassOf<Slow, Asset> s_Class;
    static inline std::atomic<int> s_Begun = 0, s_Torn = 0;  // torn: ended in the middle of it
    static inline std::atomic<bool> s_GoesOn = false;

    // Adds 1 if it is destroyed while Decode is still running, else 0.
    ~Slow() override { s_Torn += m_IsBusy; }

private:
    void Decode(const std::string& bytes) override {
        m_Thread = std::this_thread::get_id();
        m_IsBusy = true;
        ++s_Begun;
        s_Begun.notify_all();
        // The game thread must not wait here: it is the one that would have to let itself go on.
        if (m_Thread != kGame) s_GoesOn.wait(false);
        // Cleared before the throw, so a broken asset does not count as torn.
        m_IsBusy = false;
        if (bytes.starts_with("name: [broken")) throw std::runtime_error("it is broken");
    }
    void Read(const std::string&, Assets&) override {
        EXPECT_EQ(std::this_thread::get_id(), kGame);
        s_Story += GetName() + (m_Thread == kGame ? " here, " : " elsewhere, ");
    }

    std::thread::id m_Thread;
    bool m_IsBusy = false;
};
const ClassOf<Slow, Asset> Slow::s_Class{"Slow"};

struct Prepared : FrameworkTest {
    Prepared() {
        Slow::s_Begun = Slow::s_Torn = 0;
        Slow::s_GoesOn = false;
        s_Story.clear();
    }
    // Runs before the base class ends the world, which waits for workers that are still decoding.
    ~Prepared() override { GoOn(); }

    static void GoOn() {
        Slow::s_GoesOn = true;
        Slow::s_GoesOn.notify_all();
    }
    void Prepare(const std::string& file) { m_World->GetAssets().Prepare(Slow::s_Class, file); }
    Shared<Slow> Load(const std::string& file) { return m_World->GetAssets().Load<Slow>(file); }
};

TEST_F(Prepared, LoadsTakeWhatOtherThreadsHaveMade) {
    Prepare("Prefabs/Broken.template");
    Prepare("Prefabs/Imp.template");
    Prepare("Prefabs/Shelf.template");
    // Returns once a worker is inside Decode.
    Slow::s_Begun.wait(0);
    // Nobody has prepared this one, so the game thread decodes it itself while the workers are
    // held.
    EXPECT_TRUE(Load("Scenes/Hill.scene"));
    EXPECT_EQ(std::exchange(s_Story, ""), "Scenes/Hill.scene here, ");
    // Asking to prepare again gives true once the asset is decoded, which the loop below waits
    // for.
    GoOn();
    while (!m_World->GetAssets().Prepare(Slow::s_Class, "Prefabs/Shelf.template")) std::this_thread::yield();
    EXPECT_EQ(TakeLog(), "");
    m_World->GetAssets().Release();  // they may still be on their way to a load
    EXPECT_TRUE(Load("Prefabs/Shelf.template"));
    EXPECT_EQ(std::exchange(s_Story, ""), "Prefabs/Shelf.template elsewhere, ");
    // The error of the worker is logged at the load, and only once for two tries.
    for (int i = 0; i < 2; ++i) EXPECT_FALSE(Load("Prefabs/Broken.template"));
    EXPECT_EQ(TakeLog(), "Prefabs/Broken.template: it is broken\n");
    EXPECT_TRUE(Load("Prefabs/Imp.template"));
}

TEST_F(Prepared, WhatNobodyWantsAnyMoreEndsAfterItsDecoding) {
    const std::function<void()> ways[] = {
        [&] { m_World->GetAssets().SetContent(CONTENT); },
        [&] {
            m_World->GetAssets().Release();
            // The first Release spares what was prepared, the second drops it.
            m_World->GetAssets().Release();
        },
        [&] { m_World.reset(); },
    };
    for (const auto& drop : ways) {
        Slow::s_Begun = 0;
        Slow::s_GoesOn = false;
        Prepare("Prefabs/Imp.template");
        Slow::s_Begun.wait(0);
        // Opens the flag a little later, so that the drop begins while the worker is still held.
        const std::jthread later([] {
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
            GoOn();
        });
        drop();
        // True only if the drop has waited for the worker.
        EXPECT_TRUE(Slow::s_GoesOn);
        if (!m_World) break;
        EXPECT_TRUE(Load("Prefabs/Imp.template"));
        // "here" shows that the prepared asset was really dropped and had to be decoded again.
        EXPECT_EQ(std::exchange(s_Story, ""), "Prefabs/Imp.template here, ");
        // Forgets the loaded asset, so that the next round begins with a new decoding.
        m_World->GetAssets().SetContent(CONTENT);
    }
    EXPECT_EQ(Slow::s_Torn, 0);
}

struct Hearer : Live {
    void OnLoaded(const std::string& key) { s_Story += key.substr(key.rfind('/') + 1) + " "; }
};

TEST_F(Prepared, OnlyWindowsLetLoadsComeLater) {
    const std::string dot = "Assets/Asset/Prefabs/Dot.png";
    const auto load = [&](Hearer& hearer) {
        m_Resources->Load<Texture>(dot, 0, {On(&Hearer::OnLoaded, &hearer)});
        m_Resources->Load(kImp, 0, {On(&Hearer::OnLoaded, &hearer)});
    };
    std::string file = "Imp.template";
    // Every "./" makes another name for the same file, so these are 20 separate jobs that keep all
    // workers busy.
    for (int i = 0; i < 20; ++i) Prepare("Prefabs/" + (file = "./" + file));  // more than there are workers
    Hearer hearer;
    m_Resources->SetTimeBudget(1);
    load(hearer);
    // With time to spare, loads wait for the workers, and none is free.
    Step(5);
    EXPECT_EQ(s_Story, "");
    // Without a budget, the next step finishes both loads, although the workers are still held.
    m_Resources->SetTimeBudget(0);
    Step();
    EXPECT_EQ(std::exchange(s_Story, ""), "Dot.png Imp.template ");

    GoOn();
    m_World->GetAssets().SetContent(CONTENT);
    m_Resources->SetTimeBudget(1);
    load(hearer);
    while (s_Story.empty()) Step();
    EXPECT_EQ(s_Story, "Dot.png Imp.template ");
}

}  // namespace
}  // namespace game
