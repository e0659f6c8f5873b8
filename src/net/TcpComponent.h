#pragma once

#include "common/GameEvent.h"
#include "framework/Module.h"
#include "net/MessageLink.h"
#include "net/PacketBuffer.h"
#include "net/TcpNetClient.h"

namespace game {

// What a login needs, for scripts.
struct LoginInfo {
    static const ClassOf<LoginInfo> s_Class;
    std::string Account, Password, Ip, Port;
};

// The link to the game server. The game speaks to it through events alone (EVENT_WEB_..., and each message
// under its id, see MessageLink); scripts send and get whole packets here, also of messages that the game
// knows.
//     GameEntry.TcpComp:ConnectServer("127.0.0.1", "7001")
class TcpComponent final : public Module {
public:
    static const ClassOf<TcpComponent, Module> s_Class;

    void ConnectServer(const std::string& szConnectIp, const std::string& szConnectPort);
    void Disconnect();
    void SendLuaSocketPacket(uint16_t nProtocolId, std::string_view byteBody);
    void SendExitAccountRequest();

    Callback<int32_t> OnTcpConnectSuccessEvent, OnTcpConnectFailedEvent, OnTcpDisconnectedEvent,
        OnTcpTimeoutEvent;
    Callback<Shared<BGNetPacketBuffer>> OnTcpRecvPkgEvent;  // its id first
    bool m_IsEnableReceiveLog = false;
    bool m_IsEnableSendLog = false;
    bool IsTcpConnect() const { return m_Client->IsConnected(); }
    MessageLink& GetMessages() { return m_Messages; }
    bool UseServer() const { return m_Messages.UseServer(); }
    void ForceUseLocalSimulate(bool force) { m_Messages.ForceUseLocalSimulate(force); }
    bool PrintsClock() const { return m_Messages.m_EnableDebugSyncProtocol; }  // with these logs
    void SetPrintsClock(bool prints) { m_Messages.m_EnableDebugSyncProtocol = prints; }

    struct Traffic {
        int m_Count = 0;
        size_t m_Bytes = 0;
    };
    std::vector<std::pair<uint16_t, Traffic>> ListTraffic() const;  // by message id, the rarest first
    int32_t m_TcpStatTotalCount = 0;                                // bytes of all of them

private:
    void OnCreated() override;
    void OnEnabled() override;
    void OnStart() override;
    void OnUpdate() override { m_Client->Update(); }
    void OnDisabled() override;
    void OnDestroyed() override { m_Client->Stop(); }

    void OnRequestConnect(const Value& address);
    void OnRequestSend(const Value& body);
    void OnRequestDisconnect() { m_Client->Stop(); }

    void OnClientConnect(int32_t code);
    void OnClientClose(int32_t code);
    void OnClientPacket(const TcpNetClient::BSReply& reply);

    void OnConnected() { OnTcpConnectSuccessEvent(0); }
    void OnConnectFailed(int32_t code) { OnTcpConnectFailedEvent(code); }
    void OnDisconnected(int32_t code) { OnTcpDisconnectedEvent(code); }
    void OnTimeout() { OnTcpTimeoutEvent(0); }
    void OnPacket(const TcpNetClient::BSReply& reply);

    void Count(const TcpNetClient::BSReply& reply);
    void ClearTraffic();
    void ShowTraffic();

    Shared<TcpNetClient> m_Client = new TcpNetClient;
    MessageLink m_Messages{BGEvent,
                           {EVENT_WEB_DATAREPLAY, EVENT_WEB_REQUEST_SEND, EVENT_WEB_REQ_SEND_HEADER,
                            EVENT_WEB_REP_RECV_HEADER, "ProtocolID"},
                           GameMessages()};
    std::map<uint16_t, Traffic> m_Traffic;  // by message id
};

}  // namespace game
