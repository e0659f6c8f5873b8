#pragma once

#include "framework/Module.h"
#include "net/PacketBuffer.h"
#include "net/TcpNetClient.h"

namespace game {

// The link to the IM server. Scripts speak to it in whole packets and get all that it says; files go over it,
// too (FileTransfer).
class IMTcpComponent final : public Module {
public:
    static const ClassOf<IMTcpComponent, Module> s_Class;

    void ConnectServer(const std::string& connectIp, int32_t port) {
        m_Client->ConnectSocket(connectIp, port);
    }
    void Disconnect() { m_Client->Stop(); }
    void SendLuaSocketPacket(uint16_t nProtocolId, std::string_view byteBody);
    bool IsTcpConnect() const { return m_Client->IsConnected(); }

    Callback<int32_t, std::string_view> OnTcpConnectEvent, OnTcpDisconnectedEvent;  // code, text
    Callback<Shared<BGNetPacketBuffer>> OnTcpRecvPkgEvent;                          // its id first

private:
    void OnCreated() override;
    void OnEnabled() override;
    void OnUpdate() override { m_Client->Update(); }
    void OnDisabled() override;
    void OnDestroyed() override { m_Client->Stop(); }

    void OnRequestSend(const Value& body);
    void OnConnect(int32_t code, std::string_view text) { OnTcpConnectEvent(code, text); }
    void OnClose(int32_t code, std::string_view text) { OnTcpDisconnectedEvent(code, text); }
    void OnPacket(const TcpNetClient::BSReply& reply);

    Shared<TcpNetClient> m_Client = new TcpNetClient;
};

}  // namespace game
