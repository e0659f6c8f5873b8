/*
 * Adds up the time from creating the graphics context to the first frame after which the title
 * panel exists.
 */
#include <stdexcept>

#include "Rows.h"
#include "app/Game.h"
#include "app/Options.h"
#include "render/Offscreen.h"
#include "render/Painter.h"

using namespace game;

// The way to the title as a player sees it: no picture comes sooner than the display asks for it.
void BenchStart(Rows& rows) {
    constexpr int kWidth = 1280, kHeight = 720;
    constexpr double kRefresh = 1 / 60.0;
    // Destroyed in reverse order, so the painter goes while its context is still there.
    std::optional<Game> game;
    std::optional<Offscreen> context;
    std::optional<Painter> painter;
    double seconds = Seconds([&] {
        context.emplace();
        painter.emplace();
        game.emplace(Options{});
    });
    double frame = kRefresh;
    while (!game->GetWorld().Find("UITitlePanel")) {
        const double work = Seconds([&] {
            game->Step(static_cast<float>(frame), {kWidth, kHeight});
            painter->Draw(game->GetWorld(), kWidth, kHeight);
            painter->Read();
        });
        // Work of 5 ms counts as 16.7 ms, work of 40 ms as 40. The next step gets the same value,
        // so game time keeps up with the sum.
        frame = std::max(work, kRefresh);
        seconds += frame;
        if (seconds > 60) throw std::runtime_error("the title does not come");
    }
    rows.push_back({"start: until the title is seen", seconds, "seconds", 4, Row::Bound::AtMost});
}
