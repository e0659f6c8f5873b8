#pragma once

#include "chat/IMEvent.h"
#include "net/TcpNetClient.h"

namespace game {

enum class IMLoginState : int32_t {
    LS_NotLoginServer,
    LS_ClientConnect,
    LS_ClientLogin,
    LS_LogicConnect,
    LS_LogicLogin,
    LS_InIMServer,
};

struct IMLoginInfo {
    std::string UserId, Password, Token, Ip, Port;
};

// The chat server's answer to a login. A refusal is a message without members, which comes without a record.
int32_t CodeOfLogin(const Value& reply);

// The link to the chat server. Login and chat reach it through their bus.
class ChatSocket final : public Live {
public:
    ChatSocket();
    ~ChatSocket() override { m_Client->Stop(); }
    void SetHears(bool hears);  // the bus
    void Update() { m_Client->Update(); }

private:
    void OnRequestConnect(const Value& address);
    void OnRequestDisconnect() { m_Client->Stop(); }
    void OnRequestSend(const Value& body);
    void OnConnect(int32_t code);
    void OnClose(int32_t, std::string_view why) { IMEvent.SendEvent(IMEVENT_DISCONNECT, why); }
    void OnPacket(const TcpNetClient::BSReply& reply);

    Shared<TcpNetClient> m_Client = new TcpNetClient;
};

// The way into the chat: the login server names the chat server and gives an id for it. What breaks is tried
// again after 15 seconds, until a logout.
class ChatLogin final : public Live {
public:
    void SetHears(bool hears);
    void Update(float seconds);  // once a frame
    bool IsInServer() const { return m_State == IMLoginState::LS_InIMServer; }

private:
    void OnApply(const Value& info);
    void OnLogout();
    void OnConnected();
    void OnFailed() { m_State = IMLoginState::LS_NotLoginServer; }
    void OnDisconnected();
    void OnUserLogin(const Value& reply);
    void OnLogicLogin(const Value& reply);
    void Connect();

    IMLoginState m_State = IMLoginState::LS_NotLoginServer;
    IMLoginInfo m_Info;
    std::string m_LoginGuid;
    bool m_Reconnects = false;
    int m_Waited = 0, m_SinceNotice = 0;  // milliseconds
};

}  // namespace game
