/*
 * Drives a TcpNetClient frame by frame against a Server on the same machine. Link turns each
 * callback into a line of text, so a test can compare whole conversations, and Take empties the
 * list so that the next comparison starts afresh. A test calls ConnectSocket, lets the server
 * accept and then runs frames, in which the client tells what has happened. Where one side could
 * block the other, the server speaks or listens in a thread of its own while the frames run here.
 * Time is whatever the tests pass to Update, so long waits pass quickly.
 */
#include "net/TcpNetClient.h"

#include "Server.h"
#include "base/Random.h"

namespace game {
namespace {

// Writes down what a client tells.
struct Link : Live {
    Shared<TcpNetClient> m_Client = new TcpNetClient;
    std::vector<std::string> m_Told;
    // Counts the bodies of all packets, also of those that m_Quiet keeps out of m_Told.
    size_t m_Bytes = 0;
    // With this set, only connects and closes become lines, so RunUntilTold(1) waits for one of
    // those and not for a packet.
    bool m_Quiet = false;

    Link() {
        m_Client->OnConnectEvent = On(&Link::OnConnect, this);
        m_Client->OnCloseEvent = On(&Link::OnClose, this);
        m_Client->ReceivePkgHandle = On(&Link::OnPacket, this);
    }
    void OnConnect(int32_t code, std::string_view text) { Tell("connect", code, text); }
    void OnClose(int32_t code, std::string_view text) { Tell("close", code, text); }
    void OnPacket(const TcpNetClient::BSReply& reply) {
        m_Bytes += reply.byData.size();
        if (!m_Quiet) m_Told.push_back("packet " + reply.byData);
    }
    void Tell(const char* what, int32_t code, std::string_view text) {
        // The brackets make a std::string first; two plain literals could not be added. A line
        // looks like "close -1 EndReceive = 0".
        m_Told.push_back(what + (" " + std::to_string(code)) + " " + std::string(text));
    }

    std::vector<std::string> Take() { return std::exchange(m_Told, {}); }
    void Frame() { m_Client->Update(0.001f); }
    bool RunUntilTold(size_t count) {
        return RunUntil([&] { Frame(); }, [&] { return m_Told.size() >= count; });
    }
    // Expects m_Told to be empty, as it waits for the first line. A failed ASSERT leaves this
    // method but not the test that called it.
    void Connect(Server& server) {
        m_Client->ConnectSocket("127.0.0.1", server.GetPort());
        server.Accept();
        ASSERT_TRUE(RunUntilTold(1));
        ASSERT_EQ(Take(), std::vector<std::string>{"connect 0 Connect Success"});
    }
};
using Lines = std::vector<std::string>;

TEST(Tcp, PacketsArriveWholeAndInOrderThenTheEnd) {
    Server server;
    Link link;
    link.Connect(server);
    EXPECT_TRUE(link.m_Client->IsConnected());

    const std::string all = PacketOf("first") + PacketOf("second") + PacketOf("third");
    // Keeps back the last three bytes of "third". The twenty frames after the first two packets
    // show that a part is not told as a packet.
    server.Say(all.substr(0, all.size() - 3));
    ASSERT_TRUE(link.RunUntilTold(2));
    for (int i = 0; i < 20; ++i) link.Frame();
    EXPECT_EQ(link.Take(), (Lines{"packet first", "packet second"}));
    // The missing bytes and a whole packet come in one piece, followed by the end. Both packets
    // must be told before the close.
    server.Say(all.substr(all.size() - 3) + PacketOf("last"));
    server.Hang();
    ASSERT_TRUE(link.RunUntilTold(3));
    EXPECT_EQ(link.Take(), (Lines{"packet third", "packet last", "close -1 EndReceive = 0"}));
    for (int i = 0; i < 20; ++i) link.Frame();
    EXPECT_EQ(link.Take(), Lines{});
    EXPECT_EQ(link.m_Client->GetNetState(), BENetState::ES_Disconnect);

    link.Connect(server);  // and once more
}

TEST(Tcp, SendsWholePacketsInOrder) {
    Server server;
    Link link;
    // What is sent without a link is dropped and not kept for later; otherwise the server would
    // hear it first below.
    link.m_Client->SendMessage("nobody hears this");
    link.Connect(server);
    link.m_Client->OnSendSocketMsg(PacketToBin(2009, ""));
    // Two bytes of length, which count themselves, and two of number: 4, then 2009 with its lower
    // byte first.
    EXPECT_EQ(server.Hear(4), std::string("\x04\x00\xD9\x07", 4));

    // More than the system takes at once, to a server that is slow to read.
    const std::string large(kLongestPacketBody, 'x');
    size_t rest = 0;
    for (int i = 0; i < 200; ++i) {
        // The number is followed by an x, so that the text for packet 1 cannot pass for that of
        // packet 10. The ten signs taken away leave room for it within the longest body.
        const std::string body = std::to_string(i) + large.substr(10);
        link.m_Client->OnSendSocketMsg(body);
        rest += PacketOf(body).size();
    }
    // One byte more than the longest body is refused at once and adds nothing to what the server
    // waits for.
    EXPECT_THROW(link.m_Client->OnSendSocketMsg(large + "x"), std::exception);
    int count = 0;
    std::thread slow([&] {
        PacketReader reader;
        std::string_view body;
        while (rest > 0) {
            // Pieces of 50,000 bytes cut through the packets. The reader keeps what is left over
            // until the next piece.
            const std::string bytes = server.Hear(std::min<size_t>(rest, 50'000));
            ASSERT_FALSE(bytes.empty());
            rest -= bytes.size();
            reader.Add(bytes);
            for (; reader.Next(body); ++count) ASSERT_TRUE(body.starts_with(std::to_string(count) + "x"));
        }
        server.Hang();
    });
    // The close is the only line to come, so this keeps frames running, and the client sending,
    // until the server has read everything and hung up.
    EXPECT_TRUE(link.RunUntilTold(1));
    slow.join();
    EXPECT_EQ(count, 200);
}

TEST(Tcp, EachEndIsToldOnce) {
    Server server;
    Link link;
    link.Connect(server);
    server.Cut();
    ASSERT_TRUE(link.RunUntilTold(1));
    for (int i = 0; i < 5; ++i) {
        link.m_Client->SendMessage(PacketOf("too late"));
        link.Frame();
    }
    EXPECT_EQ(
        link.Take(),
        Lines{"close 10054 Thread Recv ReceCallback: ErrorCode = ConnectionReset Connection reset by peer"});

    // What the server said before it left is heard, although sending fails first.
    link.Connect(server);
    server.Say(PacketOf("goodbye"));
    server.Hang();
    // No frame runs in this loop, so the goodbye is still unread when sending begins to fail.
    for (int i = 0; i < 50 && link.m_Client->IsConnected(); ++i) {
        link.m_Client->SendMessage(PacketOf("hello?"));
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    ASSERT_TRUE(link.RunUntilTold(2));
    EXPECT_EQ(link.m_Told.size(), 2u);
    EXPECT_EQ(link.m_Told[0], "packet goodbye");
    // The code may differ with the way the link ended, so only the kind of line is checked.
    EXPECT_TRUE(link.m_Told[1].starts_with("close "));
}

TEST(Tcp, WhoseConnectFailedStopsFirstToTryAgainAtOnce) {
    // The temporary server closes its door at the end of the statement, which leaves a port where
    // nobody listens.
    int unused;
    { unused = Server().GetPort(); }
    const struct {
        const char* m_Address;
        int m_Port;
        const char* m_Told;
    } cases[] = {
        {"127.0.0.1", unused, "connect 10061 ConnectCallBack SocketException:Connection refused"},
        {"localhost", unused, "connect 10061 ConnectCallBack SocketException:Connection refused"},
        {"127.0.0.1", 70'000, "connect -1 70000 is no port"},
        {"", 7001, "connect -1 There is no address"},
    };
    for (const auto& [address, port, told] : cases) {
        Link link;
        link.m_Client->ConnectSocket(address, port);
        ASSERT_TRUE(link.RunUntilTold(1));
        EXPECT_EQ(link.Take(), Lines{told});
        // A failed connect stays in this state until its time is over. Until then ConnectSocket
        // does nothing, unless Stop comes first, as in the second half of this loop.
        EXPECT_EQ(link.m_Client->GetNetState(), BENetState::ES_Connecting);
        Server server;
        link.m_Client->ConnectSocket("127.0.0.1", server.GetPort());  // does nothing yet
        // Each update counts 16 ms, so these are 11.2 seconds, more than the time a connect has.
        for (int i = 0; i < 700; ++i) link.m_Client->Update(0.0169f);
        EXPECT_EQ(link.Take(), Lines{"connect -1 Connect TimeOut"});

        link.m_Client->ConnectSocket(address, port);
        ASSERT_TRUE(link.RunUntilTold(1));
        link.Take();
        link.m_Client->Stop();
        link.m_Client->ConnectSocket("127.0.0.1", server.GetPort());
        // No Accept is needed: the system completes a link while it waits in the queue.
        ASSERT_TRUE(link.RunUntilTold(1));
        EXPECT_EQ(link.Take(), Lines{"connect 0 Connect Success"});
    }
}

TEST(Tcp, AConnectThatHangsEndsWhenItsTimeIsOver) {
    Server server(0);
    // The two clients that wait fill the short queue, so that the third gets no answer at all.
    Link queue[2], link;
    for (Link& waiting : queue) waiting.m_Client->ConnectSocket("127.0.0.1", server.GetPort());
    link.m_Client->ConnectSocket("127.0.0.1", server.GetPort());
    // 625 times 16 ms are exactly 10 seconds, which is still in time. The next update makes it
    // 10.016.
    for (int i = 0; i < 625; ++i) link.m_Client->Update(0.0169f);  // counts 16 ms
    link.m_Client->ConnectSocket("127.0.0.1", 1);                  // does nothing yet
    EXPECT_EQ(link.Take(), Lines{});
    link.m_Client->Update(0.0169f);
    EXPECT_EQ(link.Take(), Lines{"connect -1 Connect TimeOut"});
    EXPECT_EQ(link.m_Client->GetNetState(), BENetState::ES_Disconnect);
}

// Does something rash in the middle of a delivery.
struct Rash : Live {
    Shared<TcpNetClient> m_Client = new TcpNetClient;
    enum { Stop, Reconnect, Drop } m_Deed = Stop;
    int m_Count = 0;

    // Serves for packets and for the connect alike, so m_Count counts both. Drop lets go of the
    // client while its own Update is still running, and must return before m_Client is used again.
    void OnPacket() {
        ++m_Count;
        if (m_Deed == Drop) {
            m_Client = nullptr;
            return;
        }
        m_Client->Stop();
        // Port 0 fails, which is told in the next frame and leads here again: hence a count of 2
        // for this deed.
        if (m_Deed == Reconnect) m_Client->ConnectSocket("127.0.0.1", 0);
    }
};

TEST(Tcp, ACallbackMayEndTheClient) {
    for (const auto deed : {Rash::Stop, Rash::Reconnect, Rash::Drop}) {
        Server server;
        Rash rash;
        rash.m_Deed = deed;
        rash.m_Client->ReceivePkgHandle = On(&Rash::OnPacket, &rash);
        rash.m_Client->OnConnectEvent = On(&Rash::OnPacket, &rash);
        rash.m_Client->ConnectSocket("127.0.0.1", server.GetPort());
        server.Accept();
        server.Say(PacketOf("a") + PacketOf("b") + PacketOf("c"));
        const auto frame = [&] {
            if (rash.m_Client) rash.m_Client->Update(0.001f);
        };
        ASSERT_TRUE(RunUntil(frame, [&] { return rash.m_Count > 0; }));
        EXPECT_EQ(rash.m_Count, 1);
        frame();
        EXPECT_EQ(rash.m_Count, deed == Rash::Reconnect ? 2 : 1);  // once a frame, however eager
    }
}

TEST(Tcp, AFloodComesFrameByFrame) {
    constexpr size_t kPackets = 3000, kMost = 1000;
    Server server;
    Link link;
    link.m_Quiet = true;
    link.Connect(server);
    std::string flood;
    for (size_t i = 0; i < kPackets; ++i) flood += PacketOf("id");
    server.Say(flood);
    size_t most = 0;
    const auto run = [&] {
        const size_t before = link.m_Bytes;
        link.Frame();
        // Each body is two bytes long, so half of the new bytes is the number of packets in this
        // frame.
        most = std::max(most, (link.m_Bytes - before) / 2);
    };
    EXPECT_TRUE(RunUntil(run, [&] { return link.m_Bytes == kPackets * 2; }));
    // Equality says two things: no frame went over the limit, and at least one reached it.
    EXPECT_EQ(most, kMost);
}

// A server that sends anything: packets that are whole, cut, too long or nonsense, in pieces of any size.
TEST(Tcp, BrokenPacketsDoNoHarm) {
    Random random(7);
    Server server;
    Link link;
    link.m_Quiet = true;
    int broken = 0;
    for (int sent = 0; sent < 10'000;) {
        link.Connect(server);
        std::string bytes;
        size_t whole = 0;
        bool isWhole = true;
        for (int i = random.Int(1, 200); i > 0 && isWhole; --i, ++sent) {
            const size_t size =
                static_cast<size_t>(random.Int(0, 8) ? random.Int(1, 200) : random.Int(1, 65'533));
            std::string packet = PacketOf(std::string(size, static_cast<char>(random.Int(0, 256))));
            switch (random.Int(0, 100)) {
                // A broken packet ends the loop and is thus the last one. All packets before it
                // count as whole.
                case 0: packet.resize(packet.size() / 2), isWhole = false; break;
                case 1: packet[0] = packet[1] = '\0', isWhole = false; break;
                case 2: packet[0] = packet[1] = '\xff', isWhole = false; break;
                default: whole += size;
            }
            bytes += packet;
        }
        link.m_Bytes = 0;
        // Say blocks when the client does not read, so it needs a thread while the frames run
        // here.
        std::thread speaker([&] {
            for (size_t at = 0; at < bytes.size();) {
                // Sizes from 1 to 30,000 that are the same in each run: at 0 it is 1, at 1 it is
                // 7,920, at 7,921 it is 26,400.
                const size_t piece = 1 + (at * 7919) % 30'000;
                server.Say(std::string_view(bytes).substr(at, piece));
                at += piece;
            }
            server.Hang();
        });
        EXPECT_TRUE(link.RunUntilTold(1));
        speaker.join();
        broken += !isWhole;
        // A broken packet may still yield some bytes, but those before it must not be lost.
        EXPECT_TRUE(isWhole ? link.m_Bytes == whole : link.m_Bytes >= whole);
        EXPECT_EQ(link.Take().size(), 1u);
    }
    EXPECT_GT(broken, 50);
}

}  // namespace
}  // namespace game
