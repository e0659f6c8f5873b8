/*
 * Runs a server, eight bots and one real game in a single thread over the local network, and
 * reports the median time of the game's own step.
 */
#include <deque>
#include <stdexcept>

#include "BattleServer.h"
#include "Bot.h"
#include "Folders.h"
#include "Rows.h"
#include "app/Game.h"
#include "app/Options.h"
#include "character/CharacterManager.h"
#include "common/GameEntry.h"
#include "config/tables/SkillTables.h"

using namespace game;

// A battle with eight other players and what they fight, without the picture.
void BenchOnline(Rows& rows) {
    constexpr float kFrame = 1 / 60.0f;
    constexpr size_t kPlayers = 8;
    server::LoadTables(MADE_CONTENT);
    server::BattleServer battle(0);
    Options options;
    options.m_Join = "127.0.0.1:" + std::to_string(battle.GetPort());
    Game game(options);
    // A deque builds each bot in place and does not move it when more are added.
    std::deque<server::Bot> bots;
    std::vector<double> frames;
    for (double now = 0; frames.size() < 600; now += static_cast<double>(kFrame)) {
        battle.Update(now);
        for (server::Bot& bot : bots) bot.Update(now);
        // The updates of the server and the bots are left out of the figure.
        const double seconds = Seconds([&] { game.Step(kFrame, {1280, 720}); });
        const bool isThere = GameEntry::Character && GameEntry::Character->GetMainPlayer();
        // The bots join once the game has its own player.
        if (isThere && bots.empty())
            for (size_t i = 0; i < kPlayers; ++i)
                bots.emplace_back("bot " + std::to_string(i), battle.GetPort());
        if (isThere && GameEntry::Character->GetAllCharacters().size() > kPlayers) frames.push_back(seconds);
        // Simulated seconds, about 7,200 frames; the 600 counted ones must fit in as well.
        if (now > 120) throw std::runtime_error("the players do not come");
    }
    rows.push_back(
        {"online: a frame with eight other players", Median(frames) * 1000, "ms", 2, Row::Bound::AtMost});
}
