// Offers a folder to games on this machine, over HTTP.
#include <arpa/inet.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <chrono>
#include <cstdio>
#include <stdexcept>
#include <thread>

#include "base/Files.h"
#include "base/Log.h"

namespace game {
namespace {

constexpr const char* kHelp = R"(resource-server offers the packed content to games on this machine.

  --port NUMBER     8008; 0 takes any that is free
  --folder FOLDER   what the build has packed
  --at PATH         where games look for it: /devops/game/1.0
  --speed BYTES     no more than so many a second, to try a slow line
)";

struct Settings {
    uint16_t m_Port = 8008;
    std::filesystem::path m_Folder = MADE_PACKAGES;
    std::string m_At = "/devops/game/1.0";
    size_t m_Speed = 0;
};

bool Send(int socket, std::string_view bytes, size_t speed) {
    while (!bytes.empty()) {
        const size_t count = speed > 0 ? std::min(bytes.size(), speed / 20 + 1) : bytes.size();
        const ssize_t sent = send(socket, bytes.data(), count, MSG_NOSIGNAL);
        if (sent <= 0) return false;
        bytes.remove_prefix(static_cast<size_t>(sent));
        if (speed > 0) std::this_thread::sleep_for(std::chrono::milliseconds(50));
    }
    return true;
}

// The file that "GET /devops/game/1.0/ConfigVersion.xml HTTP/1.1" asks for; none when it lies elsewhere.
std::filesystem::path FindFile(const Settings& settings, std::string_view request) {
    request = request.substr(0, request.find("\r\n"));
    if (!request.starts_with("GET ")) return {};
    std::string_view path = request.substr(4, request.rfind(' ') - 4);
    if (!path.starts_with(settings.m_At + "/")) return {};
    path.remove_prefix(settings.m_At.size() + 1);
    return StaysInside(path) ? settings.m_Folder / path : "";
}

void Serve(int socket, const Settings& settings) {
    std::string received;
    char piece[4096];
    for (;;) {
        const size_t end = received.find("\r\n\r\n");
        if (end == received.npos) {
            const ssize_t count = recv(socket, piece, sizeof piece, 0);
            if (count <= 0 || received.size() > 65536) break;
            received.append(piece, static_cast<size_t>(count));
            continue;
        }
        const std::filesystem::path file = FindFile(settings, received);
        const bool isThere = std::filesystem::is_regular_file(file);
        std::printf("%s %s\n", isThere ? "200" : "404", received.substr(0, received.find("\r\n")).c_str());
        std::fflush(stdout);
        received.erase(0, end + 4);
        const std::string body = isThere ? ReadFile(file) : "";
        const std::string head = std::string("HTTP/1.1 ") + (isThere ? "200 OK" : "404 Not Found") +
                                 "\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n";
        if (!Send(socket, head, 0) || !Send(socket, body, settings.m_Speed)) break;
    }
}

int Listen(const Settings& settings) {
    const int listener = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    const int yes = 1;
    setsockopt(listener, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(settings.m_Port);
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t length = sizeof address;
    if (bind(listener, reinterpret_cast<sockaddr*>(&address), length) != 0 || listen(listener, 64) != 0)
        throw std::runtime_error("port " + std::to_string(settings.m_Port) + " is taken");
    getsockname(listener, reinterpret_cast<sockaddr*>(&address), &length);
    std::printf("http://127.0.0.1:%d%s\n", ntohs(address.sin_port), settings.m_At.c_str());
    std::fflush(stdout);
    return listener;
}

Settings ReadSettings(int count, char** words) {
    Settings settings;
    for (int i = 1; i < count; i += 2) {
        const std::string_view word = words[i];
        const char* value = i + 1 < count ? words[i + 1] : nullptr;
        if (word == "--port" && value) settings.m_Port = static_cast<uint16_t>(std::stoul(value));
        else if (word == "--folder" && value) settings.m_Folder = value;
        else if (word == "--at" && value) settings.m_At = value;
        else if (word == "--speed" && value) settings.m_Speed = std::stoul(value);
        else throw std::invalid_argument(kHelp);
    }
    return settings;
}

}  // namespace
}  // namespace game

int main(int count, char** words) {
    using namespace game;
    try {
        const Settings settings = ReadSettings(count, words);
        const int listener = Listen(settings);
        for (;;) {
            const int socket = accept4(listener, nullptr, nullptr, SOCK_CLOEXEC);
            if (socket >= 0)
                std::thread([&settings, socket] {
                    LogErrors("a visitor", [&] { Serve(socket, settings); });
                    close(socket);
                }).detach();
        }
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
