#pragma once

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

#include <chrono>
#include <thread>

namespace game {

// The other end of a link: a server on this machine that says what a test wants.
class Server {
public:
    explicit Server(int queue = 8) {  // who may wait at the door
        sockaddr_in address = Local(0);
        EXPECT_EQ(bind(m_Door, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
        EXPECT_EQ(listen(m_Door, queue), 0);
        socklen_t size = sizeof address;
        getsockname(m_Door, reinterpret_cast<sockaddr*>(&address), &size);
        m_Port = ntohs(address.sin_port);
    }
    ~Server() {
        Hang();
        close(m_Door);
    }

    int GetPort() const { return m_Port; }
    void Accept() {
        Hang();
        m_Guest = accept(m_Door, nullptr, nullptr);
        const timeval limit{5, 0};
        setsockopt(m_Guest, SOL_SOCKET, SO_RCVTIMEO, &limit, sizeof limit);
    }
    void Say(std::string_view bytes) {
        while (!bytes.empty()) {
            const ssize_t size = send(m_Guest, bytes.data(), bytes.size(), MSG_NOSIGNAL);
            if (size <= 0) return;
            bytes.remove_prefix(static_cast<size_t>(size));
        }
    }
    std::string Hear(size_t size) {  // waits for so many bytes, or the end
        std::string bytes(size, '\0');
        size_t count = 0;
        for (ssize_t part = 1; count < size && part > 0; count += part > 0 ? static_cast<size_t>(part) : 0)
            part = recv(m_Guest, bytes.data() + count, size - count, 0);
        bytes.resize(count);
        return bytes;
    }
    std::string HearRequest() {  // of a browser: up to the empty line
        std::string text;
        while (text.find("\r\n\r\n") == text.npos) {
            const std::string letter = Hear(1);
            if (letter.empty()) break;
            text += letter;
        }
        return text;
    }
    void Hang() {
        if (m_Guest >= 0) close(m_Guest);
        m_Guest = -1;
    }
    void Cut() {  // without a goodbye, as a lost link ends
        const linger atOnce{1, 0};
        setsockopt(m_Guest, SOL_SOCKET, SO_LINGER, &atOnce, sizeof atOnce);
        Hang();
    }

private:
    static sockaddr_in Local(uint16_t port) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_port = htons(port);
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        return address;
    }

    int m_Door = socket(AF_INET, SOCK_STREAM, 0);
    int m_Guest = -1;
    int m_Port = 0;
};

// Runs frames until something has happened, for some seconds at most.
template <class Step, class Done>
bool RunUntil(const Step& step, const Done& done) {
    for (int i = 0; i < 5'000 && !done(); ++i) {
        step();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return done();
}

}  // namespace game
