#include "chat/ChatLogin.h"

#include "common/GameEvent.h"
#include "common/StringUtil.h"
#include "schema/BChatServerProtocol.h"

namespace game {
namespace {

using namespace BChatServerProtocol;

constexpr int kReconnectTime = 15'000;
constexpr int kNoticeTime = 1'000;

}  // namespace

int32_t CodeOfLogin(const Value& reply) {
    const auto* answer = reply.Find<const BGChatReturnLogicLoginResp>();
    return answer ? answer->eErrorCode : BIM_ERROR_CODE_FAILED;
}

ChatSocket::ChatSocket() {
    m_Client->OnConnectEvent = On(&ChatSocket::OnConnect, this);
    m_Client->OnCloseEvent = On(&ChatSocket::OnClose, this);
    m_Client->ReceivePkgHandle = On(&ChatSocket::OnPacket, this);
}

void ChatSocket::SetHears(bool hears) {
    HearChat(hears, IMEVENT_REQUEST_CONNECT, On(&ChatSocket::OnRequestConnect, this));
    HearChat(hears, IMEVENT_REQUEST_DISCONNECT, On(&ChatSocket::OnRequestDisconnect, this));
    HearChat(hears, IMEVENT_REQUEST_SEND, On(&ChatSocket::OnRequestSend, this));
}

void ChatSocket::OnRequestConnect(const Value& address) {
    const auto parts = address.As<std::vector<std::string>>();
    m_Client->ConnectSocket(parts.at(0), StringUtil::Parse<int32_t>(parts.at(1)));
}

void ChatSocket::OnRequestSend(const Value& body) {
    if (ServerOf(body.ToText()) == ChatServer::Chat) m_Client->OnSendSocketMsg(body.ToText());
}

void ChatSocket::OnConnect(int32_t code) {
    if (code == 0) IMEvent.SendEvent(IMEVENT_CONNECTED, 0);
    else IMEvent.SendEvent(IMEVENT_CONNECTED_FAILED, code);
}

void ChatSocket::OnPacket(const TcpNetClient::BSReply& reply) {
    IMEvent.SendEvent(IMEVENT_DATAREPLAY, Value::Borrow(reply));
}

void ChatLogin::SetHears(bool hears) {
    ListenToChat(hears, IMEVENT_CONNECTED, On(&ChatLogin::OnConnected, this));
    ListenToChat(hears, IMEVENT_CONNECTED_FAILED, On(&ChatLogin::OnFailed, this));
    ListenToChat(hears, IMEVENT_CONNECT_TIME_OUT, On(&ChatLogin::OnFailed, this));
    ListenToChat(hears, IMEVENT_DISCONNECT, On(&ChatLogin::OnDisconnected, this));
    HearChat(hears, IMEVENT_REQUEST_DISCONNECT, On(&ChatLogin::OnLogout, this));
    HearChat(hears, IMEVENT_APPLY_LOGIN_SERVER, On(&ChatLogin::OnApply, this));
    HearChat(hears, Event<Value>{CHAT_PTC_S2C_RETURN_USER_LOGIN}, On(&ChatLogin::OnUserLogin, this));
    HearChat(hears, Event<Value>{CHAT_PTC_S2C_RETURN_LOGIC_LOGIN}, On(&ChatLogin::OnLogicLogin, this));
}

void ChatLogin::Update(float seconds) {
    if (m_State != IMLoginState::LS_NotLoginServer || !m_Reconnects) return;
    const int time = static_cast<int>(seconds * 1000);
    m_Waited += time;
    m_SinceNotice += time;
    if (m_Waited >= kReconnectTime) return Connect();
    if (m_SinceNotice < kNoticeTime) return;
    m_SinceNotice = 0;
    BGEvent.SendEvent(EVENT_UI_IM_RECONNECT_TIME, m_Waited);
}

void ChatLogin::OnApply(const Value& info) {
    const auto* login = info.Find<const IMLoginInfo>();
    if (!login) return;
    m_Info = *login;
    m_Reconnects = true;
    Connect();
}

void ChatLogin::OnLogout() {
    m_Reconnects = false;
    m_Info = {};
    m_LoginGuid.clear();
    m_State = IMLoginState::LS_NotLoginServer;
}

void ChatLogin::Connect() {
    m_Waited = m_SinceNotice = 0;
    if (m_Info.Ip.empty() || m_Info.Port.empty()) return;
    IMEvent.SendEvent(IMEVENT_REQUEST_CONNECT, std::vector{m_Info.Ip, m_Info.Port});
    m_State = IMLoginState::LS_ClientConnect;  // a wrong port has raised its error, and the old line stands
}

void ChatLogin::OnConnected() {
    if (m_State == IMLoginState::LS_ClientConnect) {
        m_State = IMLoginState::LS_ClientLogin;
        BGChatApplyUserLoginReq request;
        request.szUserId = m_Info.UserId;
        request.szPassword = m_Info.Password;
        request.szToken = m_Info.Token;
        IMEvent.SendValue(CHAT_PTC_C2S_APPLY_USER_LOGIN, request);
    } else if (m_State == IMLoginState::LS_LogicConnect) {
        m_State = IMLoginState::LS_LogicLogin;
        BGChatApplyLogicLoginReq request;
        request.szUserId = m_Info.UserId;
        request.szLoginGuid = m_LoginGuid;
        IMEvent.SendValue(CHAT_PTC_C2S_APPLY_LOGIC_LOGIN, request);
    }
    BGEvent.SendEvent(EVENT_UI_IM_CONNECT, static_cast<int32_t>(m_State));
}

void ChatLogin::OnDisconnected() {
    m_State = IMLoginState::LS_NotLoginServer;
    BGEvent.SendEvent(EVENT_UI_IM_DISCONNECT);
}

void ChatLogin::OnUserLogin(const Value& reply) {
    const auto* answer = reply.Find<const BGChatReturnUserLoginResp>();
    if (!answer || answer->eErrorCode != BIM_ERROR_CODE_SUCCESS) return;
    m_LoginGuid = answer->szLoginGuid;
    m_State = IMLoginState::LS_LogicConnect;
    // A server that names no address or port is where it was found.
    const std::string address =
        answer->szNewConnectId.empty() ? m_Info.Ip : std::string(answer->szNewConnectId);
    const std::string port =
        answer->nNewConnectPort == 0 ? m_Info.Port : std::to_string(answer->nNewConnectPort);
    IMEvent.SendEvent(IMEVENT_REQUEST_CONNECT, std::vector{address, port});
}

void ChatLogin::OnLogicLogin(const Value& reply) {
    m_State = CodeOfLogin(reply) == BIM_ERROR_CODE_SUCCESS ? IMLoginState::LS_InIMServer
                                                           : IMLoginState::LS_NotLoginServer;
}

}  // namespace game
