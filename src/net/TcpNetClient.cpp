/*
 * Runs one non-blocking IPv4 connection from Update(), frame by frame. ConnectSocket() starts an
 * attempt; later updates pick up the address, see whether the socket has connected, read, write
 * and then run the callbacks. Outgoing packets are joined into blocks in m_RequestList, and what
 * happens is queued in m_ReplyList, so packets that came before a disconnect are delivered before
 * it. Only the time-out skips that queue. A lookup's thread touches nothing but its own Lookup;
 * the other state has no lock, so calls must come from one thread.
 */
#include "net/TcpNetClient.h"

#include <arpa/inet.h>
#include <netdb.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <limits>
#include <thread>

#include "core/PlainMembers.h"
#include "engine/World.h"
#include "net/SocketError.h"

namespace game {
namespace {

constexpr size_t kBlockSize = 65'536;
constexpr int kBlocksPerFrame = 4;         // a flood must not hold up the picture,
constexpr size_t kPacketsPerFrame = 1000;  // of however small packets
constexpr int kAtOnce = 10;                // packets in a frame; more of them are cheaper together
constexpr int kAllBlocks = std::numeric_limits<int>::max();

}  // namespace

std::span<const EnumName> NamesOf(BENetState) {
    static constexpr EnumName names[] = {
        {"ES_UnInit", 0}, {"ES_Connecting", 1}, {"ES_Connected", 2}, {"ES_Disconnect", 3}};
    return names;
}

std::span<const EnumName> NamesOf(BEReplyType) {
    static constexpr EnumName names[] = {{"RT_Connected", 0}, {"RT_Disconnect", 1}, {"RT_DataReply", 2}};
    return names;
}

const ClassOf<TcpNetClient::BSReply> TcpNetClient::BSReply::s_Class{
    "BSReply",
    Field("eType", &BSReply::eType),
    Field("byData", &BSReply::byData),
    Field("nErrorCode", &BSReply::nErrorCode),
    Field("strErrorMessage", &BSReply::strErrorMessage),
    Field("headerLength", &BSReply::headerLength),
};

const ClassOf<TcpNetClient> TcpNetClient::s_Class{
    "TcpNetClient",
    Method("ConnectSocket", &TcpNetClient::ConnectSocket),
    Method("Update", Overload<>(&TcpNetClient::Update)),
    Method("Stop", &TcpNetClient::Stop),
    Method("SendMessage", &TcpNetClient::SendMessage),
    Method(
        "PushRequest",
        +[](TcpNetClient& self, std::optional<std::string> packet) {
            if (packet) self.PushRequest(*packet);
        }),
    Method(
        "OnSendSocketMsg",
        +[](TcpNetClient& self, std::optional<std::string> packet) {
            if (packet) self.OnSendSocketMsg(*packet);
        }),
    Method("CloseThread", &TcpNetClient::CloseThread),
    Function("GetPackageHeaderLength", &TcpNetClient::GetPackageHeaderLength),
    Property("IsConnected", &TcpNetClient::IsConnected),
    Property("NetState", &TcpNetClient::GetNetState),
    Field("m_strIP", &TcpNetClient::m_strIP),
    Field("m_nPort", &TcpNetClient::m_nPort),
    Field("m_nConnectWaitTime", &TcpNetClient::m_nConnectWaitTime),
    Field("m_ConnectMaxWaitTime", &TcpNetClient::m_ConnectMaxWaitTime),
    CallbackField("OnConnectEvent", &TcpNetClient::OnConnectEvent),
    CallbackField("OnCloseEvent", &TcpNetClient::OnCloseEvent),
    CallbackField("ReceivePkgHandle", &TcpNetClient::ReceivePkgHandle),
};

// Names are looked up on a thread of their own: an answer may take seconds.
struct TcpNetClient::Lookup {
    const std::string m_Name;
    uint32_t m_Address = 0;  // in the order of the network
    int m_Error = 0;
    std::atomic<bool> m_IsDone = false;

    void Run() {
        addrinfo wanted{};
        wanted.ai_family = AF_INET;
        wanted.ai_socktype = SOCK_STREAM;
        addrinfo* found = nullptr;
        m_Error = getaddrinfo(m_Name.c_str(), nullptr, &wanted, &found);
        if (m_Error == 0) m_Address = reinterpret_cast<const sockaddr_in*>(found->ai_addr)->sin_addr.s_addr;
        if (found) freeaddrinfo(found);
        // Comes last: the atomic flag hands m_Address and m_Error over to the other thread, which
        // reads them only once it is set.
        m_IsDone = true;
    }
};

// Ignored while an attempt is running; otherwise the old connection and its queues are dropped
// first. Failures found here are queued too, so OnConnectEvent does not run inside this call.
void TcpNetClient::ConnectSocket(const std::string& strIP, int32_t nPort) {
    if (m_eNetState == BENetState::ES_Connecting) return;
    Stop();
    m_strIP = strIP;
    m_nPort = nPort;
    m_nConnectWaitTime = 0;
    m_eNetState = BENetState::ES_Connecting;

    if (strIP.empty()) return OnConnect(-1, "There is no address");
    if (nPort <= 0 || nPort > 65'535) return OnConnect(-1, std::to_string(nPort) + " is no port");
    in_addr address{};
    if (inet_pton(AF_INET, strIP.c_str(), &address) == 1) return Connect(address.s_addr);
    m_Lookup = std::make_shared<Lookup>(strIP);
    // The thread holds its own share of the Lookup, so Stop() or the client's end can drop
    // m_Lookup while getaddrinfo() still runs.
    std::thread([lookup = m_Lookup] { lookup->Run(); }).detach();
}

void TcpNetClient::FinishLookup() {
    if (!m_Lookup || !m_Lookup->m_IsDone) return;
    const std::shared_ptr<Lookup> found = std::exchange(m_Lookup, nullptr);
    if (found->m_Error == 0) return Connect(found->m_Address);
    OnConnect(-1, "'" + found->m_Name + "' has no address: " + gai_strerror(found->m_Error));
}

void TcpNetClient::Connect(uint32_t ip) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(static_cast<uint16_t>(m_nPort));
    address.sin_addr.s_addr = ip;
    m_Socket = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    if (m_Socket < 0) return OnConnect(-1, SocketError::Of(errno).m_Message);
    const int atOnce = 1;
    setsockopt(m_Socket, IPPROTO_TCP, TCP_NODELAY, &atOnce, sizeof atOnce);
    // Whether it connects at once or goes on in the background, the state stays ES_Connecting and
    // FinishConnect() reports the outcome.
    if (connect(m_Socket, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0) return;
    if (errno == EINPROGRESS || errno == EINTR) return;
    const SocketError error = SocketError::Of(errno);
    Close();
    OnConnect(error.m_Code, "ConnectCallBack SocketException:" + error.m_Message);
}

// A socket turns writable when the attempt has ended, well or badly, so SO_ERROR has to tell
// which. The poll does not wait; without an outcome the next Update() asks again.
void TcpNetClient::FinishConnect() {
    if (m_eNetState != BENetState::ES_Connecting || m_Socket < 0) return;
    pollfd state{m_Socket, POLLOUT, 0};
    if (poll(&state, 1, 0) <= 0) return;
    int failure = 0;
    socklen_t size = sizeof failure;
    getsockopt(m_Socket, SOL_SOCKET, SO_ERROR, &failure, &size);
    if (failure == 0) {
        m_eNetState = BENetState::ES_Connected;
        return OnConnect(0, "Connect Success");
    }
    const SocketError error = SocketError::Of(failure);
    Close();
    OnConnect(error.m_Code, "ConnectCallBack SocketException:" + error.m_Message);
}

void TcpNetClient::OnConnect(int32_t code, const std::string& message) {
    m_ReplyList.push_back({BEReplyType::RT_Connected, {}, code, message});
}

// The first reason wins: a second call for the same connection returns at the guard, so one
// RT_Disconnect is queued. Replies already waiting stay in front of it.
void TcpNetClient::OnDisconnect(int32_t code, const std::string& message) {
    if (m_eNetState == BENetState::ES_Disconnect) return;
    m_eNetState = BENetState::ES_Disconnect;
    Close();
    m_ReplyList.push_back({BEReplyType::RT_Disconnect, {}, code, message});
}

void TcpNetClient::Update() {
    const World* world = World::GetRunning();
    Update(world ? world->GetClock().m_FrameTime : 0);
}

void TcpNetClient::Update(float frameTime) {
    // A callback may release the client; self is tested after each one, before a member is used
    // again.
    const Ref<TcpNetClient> self(this);
    FinishLookup();
    FinishConnect();
    if (m_eNetState == BENetState::ES_Connecting) {
        m_nConnectWaitTime += static_cast<int32_t>(frameTime * 1000);
        if (m_nConnectWaitTime > m_ConnectMaxWaitTime) {
            // Set before the callback, so that a ConnectSocket() from there is not ignored as one
            // during an attempt.
            m_eNetState = BENetState::ES_Disconnect;
            Close();
            OnConnectEvent(-1, "Connect TimeOut");
            if (!self) return;
        }
    }
    // With 1000 replies waiting nothing more is read here; the data stays with the system, and TCP
    // slows the server down.
    if (m_ReplyList.size() < kPacketsPerFrame) Receive(kBlocksPerFrame);
    m_AtOnce = 0;
    Send("SendCallBack SocketException:");
    // What a callback adds comes in the next frame, or one that tries again at once would never return.
    for (m_Due = std::min(m_ReplyList.size(), kPacketsPerFrame); m_Due > 0; --m_Due) {
        const BSReply reply = std::move(m_ReplyList.front());
        m_ReplyList.pop_front();
        Deliver(reply);
        if (!self) return;
        // Clear() has set m_Due to 0, and --m_Due would wrap round to a huge number.
        if (m_Due == 0) break;  // the callback has stopped the client
    }
    // Drops unsent packets and a half-received one, but only after the last reply is out: with
    // 2,500 waiting that takes three frames.
    if (m_eNetState == BENetState::ES_Disconnect && m_ReplyList.empty()) Clear();
}

void TcpNetClient::Deliver(const BSReply& reply) {
    switch (reply.eType) {
        case BEReplyType::RT_Connected: return OnConnectEvent(reply.nErrorCode, reply.strErrorMessage);
        case BEReplyType::RT_Disconnect: return OnCloseEvent(reply.nErrorCode, reply.strErrorMessage);
        case BEReplyType::RT_DataReply: return ReceivePkgHandle(reply);
    }
}

void TcpNetClient::Receive(int blocks) {
    static char bytes[kBlockSize];
    for (; blocks > 0 && IsConnected(); --blocks) {
        const ssize_t size = recv(m_Socket, bytes, sizeof bytes, 0);
        if (size == 0) return OnDisconnect(-1, "EndReceive = 0");
        if (size < 0) {
            if (errno == EWOULDBLOCK || errno == EINTR) return;
            const SocketError error = SocketError::Of(errno);
            return OnDisconnect(error.m_Code, std::string("Thread Recv ReceCallback: ErrorCode = ") +
                                                  error.m_Name + " " + error.m_Message);
        }
        m_RecvBuffer.Add({bytes, static_cast<size_t>(size)});
        std::string_view body;
        while (m_RecvBuffer.Next(body))
            m_ReplyList.push_back({BEReplyType::RT_DataReply, std::string(body), 0, {}, kPacketLengthSize});
        // Tested after the loop, so whole packets ahead of the damaged one are still delivered.
        if (m_RecvBuffer.IsBroken()) return OnDisconnect(-1, "The server sent a packet without a length");
    }
}

// Does nothing without a connection. A packet that finds the queue empty is sent at once, up to
// ten times between two updates; the eleventh stays queued and later ones join its block. If the
// system takes each at once, 300 packets of 100 bytes make ten sends and one block of 29,000
// bytes. A packet longer than kBlockSize gets a block of its own.
void TcpNetClient::PushRequest(std::string_view wrapData) {
    if (!IsConnected() || wrapData.empty()) return;
    const bool isIdle = m_RequestList.empty();
    if (isIdle || m_RequestList.back().size() + wrapData.size() > kBlockSize) m_RequestList.emplace_back();
    m_RequestList.back() += wrapData;
    if (isIdle && ++m_AtOnce <= kAtOnce) Send("Send SocketException:");
}

void TcpNetClient::OnSendSocketMsg(std::string_view bySendBuffer) {
    if (!bySendBuffer.empty()) SendMessage(PacketOf(bySendBuffer));
}

void TcpNetClient::Send(const char* place) {
    for (int blocks = kBlocksPerFrame; blocks > 0 && IsConnected() && !m_RequestList.empty(); --blocks) {
        // Built anew each time, since PushRequest() may have lengthened the block. If 40,000 of
        // 65,536 bytes went out, the next call sends the remaining 25,536.
        const std::string_view rest = std::string_view(m_RequestList.front()).substr(m_SentBytes);
        // Without MSG_NOSIGNAL, writing to a connection that the server has closed would raise
        // SIGPIPE, which ends the process by default.
        const ssize_t size = send(m_Socket, rest.data(), rest.size(), MSG_NOSIGNAL);
        if (size < 0) {
            if (errno == EWOULDBLOCK || errno == EINTR) return;
            const SocketError error = SocketError::Of(errno);
            // If this read finds the end itself, its OnDisconnect() counts and the one below does
            // nothing.
            Receive(kAllBlocks);  // what the server said before it left
            return OnDisconnect(error.m_Code, place + error.m_Message);
        }
        m_SentBytes += static_cast<size_t>(size);
        if (static_cast<size_t>(size) < rest.size()) return;
        m_RequestList.pop_front();
        m_SentBytes = 0;
    }
}

void TcpNetClient::Stop() {
    Clear();
    Close();
    m_eNetState = BENetState::ES_UnInit;
}

void TcpNetClient::Clear() {
    m_RequestList.clear();
    m_SentBytes = 0;
    m_ReplyList.clear();
    m_Due = 0;
    m_RecvBuffer.Clear();
}

// Leaves the state and the queues to the caller. The -1 keeps a second call from closing whatever
// the system has since given that number.
void TcpNetClient::Close() {
    m_Lookup = nullptr;
    if (m_Socket < 0) return;
    shutdown(m_Socket, SHUT_RDWR);
    close(m_Socket);
    m_Socket = -1;
}

}  // namespace game
