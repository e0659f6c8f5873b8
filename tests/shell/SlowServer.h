/*
 * A small HTTP server on the loopback address that runs on the test's thread and clock. Serve has
 * to be called every frame with the current time: it takes in new connections, collects their
 * requests and answers each once its delay has passed in that time. The public fields let a test
 * slow it down, make it refuse files, lose one request or fall silent.
 */
#pragma once

#include <arpa/inet.h>
#include <fcntl.h>
#include <sys/socket.h>
#include <unistd.h>

#include <map>
#include <string>
#include <vector>

#include "base/Files.h"

namespace game {

// A resource server that lives in the game's own time, so that a test need not wait for a slow line.
class SlowServer {
public:
    explicit SlowServer(const std::filesystem::path& folder) : m_Folder(folder) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof address;
        // The port is still 0, so the system picks a free one, and getsockname below reads which.
        bind(m_Door, reinterpret_cast<sockaddr*>(&address), size);
        listen(m_Door, 32);
        // Without this, accept4 would halt the whole test when nobody is waiting.
        fcntl(m_Door, F_SETFL, O_NONBLOCK);
        getsockname(m_Door, reinterpret_cast<sockaddr*>(&address), &size);
        m_Address = "http://127.0.0.1:" + std::to_string(ntohs(address.sin_port));
    }
    ~SlowServer() {
        for (const Guest& guest : m_Guests) close(guest.m_Socket);
        close(m_Door);
    }
    SlowServer(const SlowServer&) = delete;
    SlowServer& operator=(const SlowServer&) = delete;

    const std::string& GetAddress() const { return m_Address; }

    // Once a frame.
    void Serve(double now) {
        // Takes all who wait, until accept4 fails. Their delay counts from this frame.
        for (int guest; (guest = accept4(m_Door, nullptr, nullptr, SOCK_NONBLOCK)) >= 0;)
            m_Guests.push_back({guest, now, ""});
        std::erase_if(m_Guests, [&](Guest& guest) {
            char bytes[1000];
            for (ssize_t size; (size = recv(guest.m_Socket, bytes, sizeof bytes, 0)) > 0;)
                guest.m_Request.append(bytes, static_cast<size_t>(size));
            // A GET has no body, so the blank line ends the request. Until it has come, the guest
            // is kept.
            const bool isAsked = guest.m_Request.ends_with("\r\n\r\n");
            const bool isLost = !m_Lost.empty() && guest.m_Request.starts_with("GET /" + m_Lost + " ");
            const bool isSilent = m_IsSilent || isLost;
            // One who gets no answer is held for the full patience, not for m_Seconds.
            if (!isAsked || now < guest.m_Since + (isSilent ? kPatience : m_Seconds)) return false;
            const std::string answer = isSilent ? "" : Answer(guest.m_Request);
            // Only one request is lost; the next for the same file is served.
            if (isLost) m_Lost.clear();
            m_Silences += isSilent;
            // The other side may have hung up already; the flag keeps that from ending the process
            // with a signal. For a silent guest nothing is sent, only the connection closed.
            send(guest.m_Socket, answer.data(), answer.size(), MSG_NOSIGNAL);
            close(guest.m_Socket);
            return true;
        });
    }

    double m_Seconds = 0;     // before each answer
    int m_Refusals = 0;       // of each file, before it comes
    std::string m_Lost;       // the file whose next request gets no answer
    bool m_IsSilent = false;  // it says nothing any more
    int m_Silences = 0;       // requests that went without an answer

private:
    static constexpr double kPatience = 15;  // of who asks

    struct Guest {
        int m_Socket;
        double m_Since;
        std::string m_Request;
    };

    std::string Answer(const std::string& request) {
        // "GET /a/b HTTP/1.1" gives "a/b".
        const std::string name = request.substr(5, request.find(' ', 5) - 5);  // behind "GET /"
        // Counted per file: with m_Refusals at 2, the first two requests get 503 and the third
        // gets the file.
        if (m_Asked[name]++ < m_Refusals)
            return "HTTP/1.1 503 Busy\r\nContent-Length: 0\r\nConnection: close\r\n\r\n";
        const std::string bytes = ReadFile(m_Folder / name);
        return "HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(bytes.size()) +
               "\r\nConnection: close\r\n\r\n" + bytes;
    }

    std::filesystem::path m_Folder;
    // Opened before the constructor body runs, which binds it.
    int m_Door = socket(AF_INET, SOCK_STREAM, 0);
    std::string m_Address;
    std::vector<Guest> m_Guests;
    std::map<std::string, int> m_Asked;
};

}  // namespace game
