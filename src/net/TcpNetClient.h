#pragma once

#include <deque>
#include <memory>

#include "core/Callback.h"
#include "net/Packet.h"

namespace game {

enum class BENetState : int32_t {
    ES_UnInit,  // no connection
    ES_Connecting,
    ES_Connected,
    ES_Disconnect,  // it has ended
};
std::span<const EnumName> NamesOf(BENetState);

enum class BEReplyType : int32_t { RT_Connected, RT_Disconnect, RT_DataReply };
std::span<const EnumName> NamesOf(BEReplyType);

// A connection to a server, which sends and receives packets (Packet.h). Nothing in it waits: Update() does
// the work of a frame and tells what has happened, in order. A callback may do anything to the client.
//     m_Client->ReceivePkgHandle = On(&GameLink::OnPacket, this);
//     m_Client->ConnectSocket("127.0.0.1", 7001);
class TcpNetClient final : public Counted {
public:
    static const ClassOf<TcpNetClient> s_Class;

    struct BSReply {
        static const ClassOf<BSReply> s_Class;

        BEReplyType eType = BEReplyType::RT_Connected;
        std::string byData;  // a packet's body
        int32_t nErrorCode = 0;
        std::string strErrorMessage;
        int32_t headerLength = 0;  // of the protocol id at the start of byData
    };

    TcpNetClient() : Counted(&s_Class) {}
    ~TcpNetClient() override { Close(); }

    // To an IPv4 address, or a name that has one. After a refusal it goes on waiting until its time is over:
    // who wants to try again at once calls Stop() first.
    void ConnectSocket(const std::string& strIP, int32_t nPort);
    void Update();  // once a frame
    void Update(float frameTime);
    void Stop();  // without any callback

    void SendMessage(std::string_view wrapData) { PushRequest(wrapData); }  // a whole packet
    void PushRequest(std::string_view wrapData);
    void OnSendSocketMsg(std::string_view bySendBuffer);  // a packet's body

    bool IsConnected() const { return m_eNetState == BENetState::ES_Connected && m_Socket >= 0; }
    BENetState GetNetState() const { return m_eNetState; }
    static int32_t GetPackageHeaderLength() { return kPacketLengthSize; }
    void CloseThread(bool) {}  // scripts still call it

    std::string m_strIP;
    int32_t m_nPort = 0;
    int32_t m_nConnectWaitTime = 0;  // milliseconds
    int32_t m_ConnectMaxWaitTime = 10'000;

    Callback<int32_t, std::string_view> OnConnectEvent;  // code 0: connected; else why not
    Callback<int32_t, std::string_view> OnCloseEvent;    // once for each connection that ended
    Callback<BSReply> ReceivePkgHandle;

private:
    struct Lookup;

    void Connect(uint32_t address);
    void FinishLookup();
    void FinishConnect();
    void OnConnect(int32_t code, const std::string& message);
    void OnDisconnect(int32_t code, const std::string& message);
    void Receive(int blocks);
    void Send(const char* place);
    void Deliver(const BSReply& reply);
    void Clear();
    void Close();

    BENetState m_eNetState = BENetState::ES_UnInit;
    std::shared_ptr<Lookup> m_Lookup;  // while the name's address is not known
    int m_Socket = -1;
    std::deque<std::string> m_RequestList;  // packets, several in each block
    size_t m_SentBytes = 0;                 // of the first block
    int m_AtOnce = 0;                       // packets that did not wait for the next Update()
    std::deque<BSReply> m_ReplyList;
    size_t m_Due = 0;  // the replies that this frame still delivers
    PacketReader m_RecvBuffer;
};

}  // namespace game
