#include <malloc.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <random>
#include <thread>

#include "app/Game.h"
#include "app/LetterStock.h"
#include "app/Options.h"
#include "app/Window.h"
#include "base/Files.h"
#include "base/Log.h"
#include "base/Random.h"
#include "common/GameEvent.h"
#include "engine/device/Notifications.h"
#include "engine/device/ProtectedStore.h"
#include "engine/picture/Picture.h"
#include "engine/sound/Microphone.h"
#include "framework/DebuggerModule.h"
#include "framework/ResourceModule.h"
#include "render/Offscreen.h"
#include "render/Painter.h"
#include "render/sound/Speaker.h"
#include "render/sound/SystemMicrophone.h"
#include "widget/Screen.h"

namespace game {
namespace {

using Clock = std::chrono::steady_clock;

// With --dev, F1 opens the developer windows and closes them, also while one types into them, and F2 opens
// the panel of commands.
void UpdateDebugger(Game& game, DeveloperWindows& windows, const Options& options) {
    const Ptr<DebuggerModule> debugger = FindModule<DebuggerModule>(game.GetWorld());
    if (!debugger) return;
    debugger->SetGui(&windows);
    const Input& input = game.GetWorld().GetInput();
    const bool isTyped =
        input.GetTypingPlace() && std::ranges::count(input.GetTyped(), Key::F1, &Typed::m_Key) > 0;
    if (options.m_Developer && (isTyped || input.WentDown(Key::F1))) debugger->SetOpen(!debugger->IsOpen());
    if (options.m_Developer && input.WentDown(Key::F2))
        LogErrors("the commands", [] { BGEvent.SendEvent(EVENT_UI_SHOWT_GM_PANEL, {}); });
}

void TakePicture(const Options& options) {
    constexpr float kFrame = 1 / 60.0f;
    const bool isPaced = !options.m_Server.empty() || !options.m_Join.empty();  // servers take their time
    const Offscreen context;
    Painter painter;
    Game game(options);
    const Vec2 window{static_cast<float>(options.m_Width), static_cast<float>(options.m_Height)};
    DeveloperWindows developerWindows(game.GetWorld());
    do {
        game.Step(kFrame, window);
        UpdateDebugger(game, developerWindows, options);
        if (isPaced) std::this_thread::sleep_for(std::chrono::duration<float>(kFrame));
    } while (game.GetTime() < options.m_At && !game.HasEnded());
    painter.Draw(game.GetWorld(), options.m_Width, options.m_Height, {2});
    // What was closed before the picture has still drawn a frame that nobody took.
    const Ptr<DebuggerModule> debugger = FindModule<DebuggerModule>(game.GetWorld());
    if (debugger && debugger->IsOpen()) painter.Draw(developerWindows);
    painter.Save(options.m_Shot);
}

// What the machine has, for the game.
void ConnectDevices(World& world, const Window& window, SystemMicrophone& microphone) {
    constexpr float kReach = 2.6f;  // inches of a thumb
    world.Get<Microphone>().SetDevice(&microphone);
    world.Get<Picture>().SetDensity(window.GetDensity());
    if (Window::HasTouch()) world.Get<Screen>().SetReach(kReach * window.GetDensity());
    world.Get<ProtectedStore>().OpenKeyring();
    world.Get<Notifications>().m_Show = ShowOnDesktop;
}

// Gives the seconds since the last frame. It waits where the display does not slow us down; nobody sees the
// pictures of a hidden window.
float AwaitFrame(const Window& window, int frameRate, Clock::time_point& last) {
    const std::chrono::microseconds shortest(frameRate > 0 ? 1'000'000 / frameRate : 2000);
    std::this_thread::sleep_until(last + (window.IsHidden() ? std::chrono::milliseconds(100) : shortest));
    const Clock::time_point now = Clock::now();
    return std::chrono::duration<float>(now - std::exchange(last, now)).count();
}

void DrawFrame(Painter& painter, World& world, DeveloperWindows& windows, Vec2 size) {
    static const bool s_HasCard = Painter::HasGraphicsCard();
    const int width = static_cast<int>(size.x), height = static_cast<int>(size.y);
    Picture& picture = world.Get<Picture>();
    const Quality quality = Quality::Of(picture.GetQualityLevel(), s_HasCard);
    if (const auto shaders = picture.TakeRehearsal())
        painter.Rehearse(world, *shaders, width, height, quality);
    painter.Draw(world, width, height, quality);
    painter.Draw(windows);
    painter.Show();
}

void PlayInWindow(Options options) {
    options.m_Preferences = PersistentFolder() / "Preferences.txt";
    GameRandom.Seed(std::random_device{}());  // no two evenings are the same
    Window window("Sorvendal", options.m_Width, options.m_Height);
    Painter painter;
    SystemMicrophone microphone;
    Game game(options);
    World& world = game.GetWorld();
    ConnectDevices(world, window, microphone);
    DeveloperWindows developerWindows(world);
    LetterStock letters(world);
    std::optional<Speaker> speaker;
    if (!options.m_Mute) speaker.emplace();

    constexpr float kLoading = 0.01f;  // seconds of a frame: longer, and the loading screen would stutter
    Clock::time_point last = Clock::now();
    while (window.Poll(world.GetInput()) && !game.HasEnded()) {
        const float seconds = AwaitFrame(window, world.Get<Picture>().GetFrameRate(), last);
        if (window.TakeFocusLoss())
            LogErrors("another window", [] { BGEvent.SendEvent(EVENT_SYS_KEYCODE_HOME, {}); });
        const Vec2 size = window.GetSize();
        game.Step(seconds, size);
        if (const Ptr<ResourceModule> resources = FindModule<ResourceModule>(world))
            resources->SetTimeBudget(kLoading);
        UpdateDebugger(game, developerWindows, options);
        if (speaker) speaker->Update(world);
        letters.Work();
        const bool isSeen = !window.IsHidden();
        if (isSeen) DrawFrame(painter, world, developerWindows, size);
        Picture& picture = world.Get<Picture>();
        window.SetRefreshes(picture.GetRefreshes());
        if (const auto wish = picture.TakeWindowWish()) window.SetSize(wish->m_Size, wish->m_IsFullScreen);
        if (isSeen) window.Show();
    }
}

}  // namespace
}  // namespace game

int main(int count, char** words) {
    using namespace game;
    // Textures and sounds have memory of their own, which goes back to the system when a level ends.
    mallopt(M_MMAP_THRESHOLD, 256 * 1024);
    try {
        const std::optional<Options> options = ReadOptions(count, words);
        if (!options) return 0;
        ShowDebug(options->m_Developer);
        if (options->m_Shot.empty()) PlayInWindow(*options);
        else TakePicture(*options);
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "sorvendal: %s\n", error.what());
        return 1;
    }
}
