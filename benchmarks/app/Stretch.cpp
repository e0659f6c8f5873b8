#include <GLES3/gl3.h>

#include <cstdio>

#include "Rows.h"
#include "app/Game.h"
#include "app/Options.h"
#include "base/Random.h"
#include "character/Character.h"
#include "character/CharacterManager.h"
#include "common/AssetUtility.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "effect/EffectManager.h"
#include "engine/picture/Picture.h"
#include "framework/ProcedureModule.h"
#include "render/Offscreen.h"
#include "render/Painter.h"
#include "shell/procedures/ProcedureMain.h"
#include "ui/UIPanelComponent.h"

using namespace game;

namespace {

constexpr int kWidth = 320, kHeight = 180, kFrames = 800;
constexpr float kFrame = 1 / 50.0f;

void Draw(Game& game, Painter& painter) {
    if (const auto shaders = game.GetWorld().Get<Picture>().TakeRehearsal())
        painter.Rehearse(game.GetWorld(), *shaders, kWidth, kHeight);
    painter.Draw(game.GetWorld(), kWidth, kHeight);
    glFinish();
}

// What a player sees late: a boss marks the floor, somebody presses pause, the level is won.
void ShowLateThings(int frame) {
    const Ptr<Character> player = GameEntry::Character->GetMainPlayer();
    if (frame == 700 && player)
        for (const char* mark : {"01", "02", "03"})
            GameEntry::Effect->ShowCommonEffect(AssetUtility::Effect::GetEffectPrefabPath(
                                                    std::string("CommonEffect/Effect_Area_Warning") + mark),
                                                0.5f, player->GetPosition(), {}, {2, 1, 2});
    if (frame == 740 || frame == 750) BGEvent.SendEvent(EVENT_SYS_KEYCODE_ESCAPE, {});
    if (frame == 760) GameEntry::UI->CallLuaShowUI("UIBattleEndWinPanel", {});
}

// The level's first frames, fought by the fighter himself: the same each time.
std::vector<double> Play(Game& game, Painter& painter) {
    GameRandom.Seed(7);
    BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_AUTO_BATTLE, true);
    Draw(game, painter);
    std::vector<double> frames;
    for (int i = 0; i < kFrames; ++i)
        frames.push_back(ThreadSeconds([&] {
            ShowLateThings(i);
            game.Step(kFrame, {kWidth, kHeight});
            Draw(game, painter);
        }));
    return frames;
}

}  // namespace

// What is read, sent or compiled in the middle of play makes a frame of the first time longer than the same
// frame of the second. Each round starts a game anew, with nothing at hand; the median leaves out what only
// the machine did.
void BenchStretch(Rows& rows) {
    constexpr int kRounds = 3;
    setenv("MESA_SHADER_CACHE_DISABLE", "true", 1);  // like a player's first start
    setenv("LP_NUM_THREADS", "0", 1);                // this thread draws alone
    std::vector<std::vector<double>> first, second;
    for (int round = 0; round < kRounds; ++round) {
        const Offscreen context;
        Painter painter;
        Options options;
        options.m_Level = 1001;
        Game game(options);
        first.push_back(Play(game, painter));
        const Ptr<ProcedureModule> machine = FindModule<ProcedureModule>(game.GetWorld());
        BGEvent.SendEvent(EVENT_SCENE_LOADNEXTLEVEL, std::string("ProcedureLevel|1001|0"));
        while (!machine->IsCurrent<ProcedureMain>()) game.Step(kFrame, {kWidth, kHeight});
        second.push_back(Play(game, painter));
    }
    unsetenv("MESA_SHADER_CACHE_DISABLE");
    unsetenv("LP_NUM_THREADS");
    const auto at = [](const std::vector<std::vector<double>>& runs, size_t frame) {
        std::vector<double> times;
        for (const std::vector<double>& run : runs) times.push_back(run[frame] * 1000);
        return Median(std::move(times));
    };
    constexpr double kMost = 20;
    double longest = 0;
    for (size_t i = 0; i < static_cast<size_t>(kFrames); ++i) {
        const double more = at(first, i) - at(second, i);
        longest = std::max(longest, more);
        if (more > kMost)
            std::printf("frame %zu of a level takes %.1f ms, the second time %.1f\n", i, at(first, i),
                        at(second, i));
    }
    rows.push_back({"a level's first time: its worst frame, to the second time", longest, "ms more", kMost,
                    Row::Bound::AtMost});
}
