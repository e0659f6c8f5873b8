// Takes the place of the game's own servers on this machine.
#include <chrono>
#include <cmath>
#include <cstdio>
#include <deque>
#include <stdexcept>
#include <system_error>
#include <thread>

#include "BattleServer.h"
#include "Bot.h"
#include "ChatServer.h"
#include "base/Text.h"

namespace game::server {
namespace {

constexpr const char* kHelp = R"(game-server lets games meet: in a fight, and behind the next port in a chat.

  --battle PORT   7001: where games look for it
  --at ADDRESS    127.0.0.1: this machine only; 0.0.0.0 also lets in others that know its address
  --bots NUMBER   0: players who fight along, for whoever is alone
  --delay MS      0: how long what the fight's server says is on its way; the line then also stalls now and then
)";

constexpr const char* kAllAddresses = "0.0.0.0";

struct Settings {
    int m_Port = 7001, m_Bots = 0;
    std::string m_Address = kThisMachine;
    // Without --delay nothing is held up. --delay 250 gives 0.25 seconds of delay and a stall of
    // 0.2 seconds every 10; --delay 0 still brings the stalls.
    Line m_Line;
};

int ReadNumber(const std::string& option, const char* text, int lowest, int highest) {
    const std::optional<double> number = TextToNumber(text);
    // Infinity would pass as whole but fails the range, and NaN equals nothing, itself included;
    // so Truncate gets only a whole number within the bounds.
    if (!number || *number != std::floor(*number) || *number < lowest || *number > highest)
        throw std::invalid_argument(option + " takes a number from " + std::to_string(lowest) + " to " +
                                    std::to_string(highest) + ", not '" + text + "'");
    return Truncate(*number);
}

Settings ReadSettings(int count, char** words) {
    Settings settings;
    // Options come in pairs. One at the end without its value has a null value, fits no branch and
    // ends in the help, as an unknown word does; an option given twice keeps the last.
    for (int i = 1; i < count; i += 2) {
        const std::string word = words[i];
        const char* value = i + 1 < count ? words[i + 1] : nullptr;
        // The chat takes the next port, so 65,534 is the highest that leaves it one.
        if (word == "--battle" && value) settings.m_Port = ReadNumber(word, value, 1, 65'534);
        else if (word == "--at" && value) settings.m_Address = value;
        else if (word == "--bots" && value) settings.m_Bots = ReadNumber(word, value, 0, 30);
        else if (word == "--delay" && value)
            settings.m_Line = {ReadNumber(word, value, 0, 5'000) / 1000.0, 10, 0.2};
        else throw std::invalid_argument(kHelp);
    }
    return settings;
}

// Both ports have to be free.
template <class T, class... Arguments>
void Open(std::optional<T>& server, const char* what, const Arguments&... arguments) {
    try {
        server.emplace(arguments...);
    } catch (const std::system_error& error) {
        throw std::runtime_error("no place for the " + std::string(what) + ": " + error.what());
    }
}

[[noreturn]] void Serve(const Settings& settings) {
    LoadTables(MADE_CONTENT);
    // The chat is given a pointer to the battle server, so that one is declared first and thus
    // destroyed last.
    std::optional<BattleServer> battle;
    std::optional<ChatServer> chat;
    Open(battle, "fight", settings.m_Port, settings.m_Line, settings.m_Address);
    Open(chat, "chat", settings.m_Port + 1, settings.m_Address, &*battle);
    std::deque<Bot> bots;
    const std::string door = settings.m_Address == kAllAddresses ? kThisMachine : settings.m_Address;
    for (int i = 1; i <= settings.m_Bots; ++i)
        bots.emplace_back("Bot " + std::to_string(i), settings.m_Port, door);
    std::printf("battle: %s %d\nchat: %s %d\n", settings.m_Address.c_str(), battle->GetPort(),
                settings.m_Address.c_str(), chat->GetPort());
    // Serve never returns, so in a pipe or a file the two lines would otherwise stay in the
    // buffer.
    std::fflush(stdout);
    const auto begin = std::chrono::steady_clock::now();
    for (;;) {
        const double now = std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count();
        battle->Update(now);
        chat->Update(now);
        for (Bot& bot : bots) bot.Update(now);
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
}

}  // namespace
}  // namespace game::server

int main(int count, char** words) {
    using namespace game::server;
    try {
        // Serve ends only by throwing, so the way out is the catch with status 1, also for the
        // help.
        Serve(ReadSettings(count, words));
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
