// Takes the place of the game's own servers on this machine.
#include <chrono>
#include <cstdio>
#include <deque>
#include <stdexcept>
#include <thread>

#include "BattleServer.h"
#include "Bot.h"
#include "ChatServer.h"

namespace game::server {
namespace {

constexpr const char* kHelp = R"(game-server lets games on this machine meet.

  --battle PORT   7001: a shared fight; 0 takes any port that is free
  --chat PORT     texts, rooms and voice messages; games look for it behind the port after the battle's
  --bots NUMBER   0: players who fight along, for whoever is alone
  --delay MS      0: how long what the fight's server says is on its way; it then also stalls now and then
)";

struct Settings {
    int m_BattlePort = 7001, m_ChatPort = -1, m_Bots = 0;
    Line m_Line;
};

Settings ReadSettings(int count, char** words) {
    Settings settings;
    for (int i = 1; i < count; i += 2) {
        const std::string_view word = words[i];
        const char* value = i + 1 < count ? words[i + 1] : nullptr;
        if (word == "--battle" && value) settings.m_BattlePort = std::stoi(value);
        else if (word == "--chat" && value) settings.m_ChatPort = std::stoi(value);
        else if (word == "--bots" && value) settings.m_Bots = std::stoi(value);
        else if (word == "--delay" && value) settings.m_Line = {std::stod(value) / 1000, 10, 0.2};
        else throw std::invalid_argument(kHelp);
    }
    return settings;
}

[[noreturn]] void Serve(const Settings& settings) {
    LoadTables(MADE_CONTENT);
    BattleServer battle(settings.m_BattlePort, settings.m_Line);
    ChatServer chat(settings.m_ChatPort < 0 ? battle.GetPort() + 1 : settings.m_ChatPort);
    std::deque<Bot> bots;
    for (int i = 1; i <= settings.m_Bots; ++i)
        bots.emplace_back("Bot " + std::to_string(i), battle.GetPort());
    std::printf("battle: 127.0.0.1 %d\nchat: 127.0.0.1 %d\n", battle.GetPort(), chat.GetPort());
    std::fflush(stdout);
    const auto begin = std::chrono::steady_clock::now();
    for (;;) {
        const double now = std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count();
        battle.Update(now);
        chat.Update(now);
        for (Bot& bot : bots) bot.Update(now);
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
}

}  // namespace
}  // namespace game::server

int main(int count, char** words) {
    using namespace game::server;
    try {
        Serve(ReadSettings(count, words));
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
