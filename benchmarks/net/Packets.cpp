/*
 * Moves the same packets to a local server and back, once with plain blocking sockets and once
 * with the game's TcpNetClient, which is driven frame by frame. The server runs in its own thread,
 * serves one guest and sends nothing until it has received everything. Both clients build a new
 * Server for each round.
 */
#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include <ctime>
#include <stdexcept>
#include <thread>

#include "Rows.h"
#include "net/TcpNetClient.h"

using namespace game;

namespace {

constexpr int kPackets = 50'000;  // each way
constexpr size_t kPacketSize = 1'000;
// 50,000 packets of 1,000 bytes make 50 MB each way, 100 MB in all.
constexpr size_t kAllBytes = kPackets * kPacketSize;
constexpr int kPacketsPerFrame = 100;

// Returns what has arrived, from 1 byte up to size. The end of the stream counts as an error too.
size_t Read(int socket, char* bytes, size_t size) {
    const ssize_t count = recv(socket, bytes, size, 0);
    if (count <= 0) throw std::runtime_error("the link broke");
    return static_cast<size_t>(count);
}

// send may take only a part, so the rest is tried again. MSG_NOSIGNAL makes a closed link an error
// instead of a signal that ends the process.
void Write(int socket, std::string_view bytes) {
    while (!bytes.empty()) {
        const ssize_t count = send(socket, bytes.data(), bytes.size(), MSG_NOSIGNAL);
        if (count <= 0) throw std::runtime_error("the link broke");
        bytes.remove_prefix(static_cast<size_t>(count));
    }
}

// Takes all packets of a guest, then sends as many back.
class Server {
public:
    Server() {
        m_Address.sin_family = AF_INET;
        m_Address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof m_Address;
        // The port is still 0 here, so the system picks a free one and getsockname writes it back.
        // Listening starts before the thread does, so a guest may connect before accept is
        // reached.
        if (bind(m_Door, reinterpret_cast<sockaddr*>(&m_Address), size) || listen(m_Door, 1) ||
            getsockname(m_Door, reinterpret_cast<sockaddr*>(&m_Address), &size))
            throw std::runtime_error("no server on this machine");
        m_Work = std::thread([this] { Serve(); });
    }
    ~Server() {
        // Waits until Serve has sent its last byte, so the guest has to be served before the
        // Server goes.
        m_Work.join();
        close(m_Door);
    }
    const sockaddr_in& GetAddress() const { return m_Address; }

private:
    void Serve() {
        const int guest = accept(m_Door, nullptr, nullptr);
        std::string bytes(1 << 18, '\0');
        for (size_t count = 0; count < kAllBytes;) count += Read(guest, bytes.data(), bytes.size());
        std::string packets;
        // One block holds 100 whole packets and is written 500 times; kPackets must stay a
        // multiple of 100.
        for (int i = 0; i < 100; ++i) packets += PacketOf(std::string(kPacketSize - kPacketLengthSize, 'x'));
        for (int i = 0; i < kPackets; i += 100) Write(guest, packets);
        close(guest);
    }

    sockaddr_in m_Address{};
    int m_Door = socket(AF_INET, SOCK_STREAM, 0);
    std::thread m_Work;
};

// What one would write without frames to serve: it waits for every packet.
void RunPlain() {
    const Server server;
    const int link = socket(AF_INET, SOCK_STREAM, 0);
    if (connect(link, reinterpret_cast<const sockaddr*>(&server.GetAddress()), sizeof(sockaddr_in)))
        throw std::runtime_error("no link to the server");
    const std::string body(kPacketSize - kPacketLengthSize, 'x');
    // Sending everything before the first read does not lock up, because the server reads all of
    // it before it answers.
    for (int i = 0; i < kPackets; ++i) Write(link, PacketOf(body));
    std::string bytes(65'536, '\0');
    PacketReader reader;
    std::string_view received;
    for (int count = 0; count < kPackets;) {
        // A read can end inside a packet, so the reader collects the bytes and the inner loop
        // takes out whatever is complete.
        reader.Add({bytes.data(), Read(link, bytes.data(), bytes.size())});
        while (reader.Next(received)) ++count;
    }
    close(link);
}

double ProcessorTime() {
    timespec now;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    return static_cast<double>(now.tv_sec) + static_cast<double>(now.tv_nsec) * 1e-9;
}

struct Client : Live {
    Shared<TcpNetClient> m_Link = new TcpNetClient;
    int m_Received = 0;
    // Not reset by Run, so it covers all rounds.
    double m_LongestFrame = 0;

    void OnPacket() { ++m_Received; }
    void Run() {
        const Server server;
        m_Received = 0;
        m_Link->ReceivePkgHandle = On(&Client::OnPacket, this);
        m_Link->ConnectSocket("127.0.0.1", ntohs(server.GetAddress().sin_port));
        const std::string body(kPacketSize - kPacketLengthSize, 'x');
        for (int sent = 0; m_Received < kPackets;) {
            const double start = ProcessorTime();
            // Until the link is up nothing is sent, but Update still runs each time.
            for (int i = 0; i < kPacketsPerFrame && sent < kPackets && m_Link->IsConnected(); ++i, ++sent)
                m_Link->OnSendSocketMsg(body);
            m_Link->Update(0.001f);
            m_LongestFrame = std::max(m_LongestFrame, ProcessorTime() - start);
        }
        m_Link->Stop();
    }
};

}  // namespace

void BenchPackets(Rows& rows) {
    Client client;
    const double ratio = Ratio(7, RunPlain, [&] { client.Run(); });
    rows.push_back({"100 MB in packets of 1 KB, against blocking sockets", ratio, "times as fast", 0.7});
    // Read after Ratio, whose rounds fill it in.
    rows.push_back(
        {"  the longest frame that serves them", client.m_LongestFrame * 1000, "ms", 4, Row::Bound::AtMost});
}
