// Takes the place of the game's own servers on this machine.
#include <chrono>
#include <cstdio>
#include <stdexcept>
#include <thread>

#include "ChatServer.h"

namespace game::server {
namespace {

constexpr const char* kHelp = R"(game-server lets games on this machine meet.

  --chat PORT   7002: texts, rooms and voice messages; 0 takes any port that is free
)";

struct Settings {
    int m_ChatPort = 7002;
};

Settings ReadSettings(int count, char** words) {
    Settings settings;
    for (int i = 1; i < count; i += 2) {
        const std::string_view word = words[i];
        const char* value = i + 1 < count ? words[i + 1] : nullptr;
        if (word == "--chat" && value) settings.m_ChatPort = std::stoi(value);
        else throw std::invalid_argument(kHelp);
    }
    return settings;
}

[[noreturn]] void Serve(const Settings& settings) {
    ChatServer chat(settings.m_ChatPort);
    std::printf("chat: 127.0.0.1 %d\n", chat.GetPort());
    std::fflush(stdout);
    const auto begin = std::chrono::steady_clock::now();
    for (;;) {
        chat.Update(std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count());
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
