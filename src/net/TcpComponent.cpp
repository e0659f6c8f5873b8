/*
 * Puts the game's server connection on the event bus and opens it to scripts. Requests to connect,
 * send or disconnect are raised as events, and handlers here pass addresses and bodies on to the
 * client; what the client reports is raised as events in turn. An arriving packet serves both
 * m_Messages, for the messages that native code knows, and OnPacket(), which hands the raw body to
 * the script callback. Both hear the bus from OnEnabled() until OnDisabled(). Packets can also be
 * counted by id for a report in the log.
 */
#include "net/TcpComponent.h"

#include <algorithm>

#include "common/GameEntry.h"
#include "common/GlobalCacheValueManager.h"
#include "common/GlobalConst.h"
#include "common/StringUtil.h"
#include "net/TrafficWindow.h"
#include "schema/BGLogin.h"
#include "schema/BGProtoBase.h"

namespace game {

const ClassOf<LoginInfo> LoginInfo::s_Class{
    "LoginInfo",
    Field("Account", &LoginInfo::Account),
    Field("Password", &LoginInfo::Password),
    Field("Ip", &LoginInfo::Ip),
    Field("Port", &LoginInfo::Port),
};
const ClassOf<TcpComponent, Module> TcpComponent::s_Class{
    "TcpComponent",
    Method("ConnectServer", &TcpComponent::ConnectServer),
    Method("Disconnect", &TcpComponent::Disconnect),
    Method("SendLuaSocketPacket", &TcpComponent::SendLuaSocketPacket),
    Method("SendExitAccountRequest", &TcpComponent::SendExitAccountRequest),
    Method("IsTcpConnect", &TcpComponent::IsTcpConnect),
    Field("m_TcpStatTotalCount", &TcpComponent::m_TcpStatTotalCount),
    Property("UseServer", &TcpComponent::UseServer),
    Method("ForceUseLocalSimulate", &TcpComponent::ForceUseLocalSimulate),
    CallbackField("OnTcpConnectSuccessEvent", &TcpComponent::OnTcpConnectSuccessEvent),
    CallbackField("OnTcpConnectFailedEvent", &TcpComponent::OnTcpConnectFailedEvent),
    CallbackField("OnTcpDisconnectedEvent", &TcpComponent::OnTcpDisconnectedEvent),
    CallbackField("OnTcpTimeoutEvent", &TcpComponent::OnTcpTimeoutEvent),
    CallbackField("OnTcpRecvPkgEvent", &TcpComponent::OnTcpRecvPkgEvent),
    Field("m_IsEnableReceiveLog", &TcpComponent::m_IsEnableReceiveLog),
    Field("m_IsEnableSendLog", &TcpComponent::m_IsEnableSendLog),
    Property("m_EnableDebugSyncProtocol", &TcpComponent::PrintsClock, &TcpComponent::SetPrintsClock),
};

void TcpComponent::OnCreated() {
    // The client's callbacks are set first, so a connect request heard later has somewhere to
    // deliver its result. The connected, failed and disconnect events are raised by these client
    // handlers and come back to this component over the bus.
    m_Client->OnConnectEvent = On(&TcpComponent::OnClientConnect, this);
    m_Client->OnCloseEvent = On(&TcpComponent::OnClientClose, this);
    m_Client->ReceivePkgHandle = On(&TcpComponent::OnClientPacket, this);
    Hear(EVENT_WEB_REQUEST_CONNECT, &TcpComponent::OnRequestConnect);
    Hear(EVENT_WEB_REQUEST_SEND, &TcpComponent::OnRequestSend);
    Hear(EVENT_WEB_REQUEST_DISCONNECT, &TcpComponent::OnRequestDisconnect);
    Hear(EVENT_WEB_CONNECTED, &TcpComponent::OnConnected);
    Hear(EVENT_WEB_CONNECTED_FAILED, &TcpComponent::OnConnectFailed);
    Hear(EVENT_WEB_DISCONNECT, &TcpComponent::OnDisconnected);
    Hear(EVENT_WEB_CONNECT_TIME_OUT, &TcpComponent::OnTimeout);
    Hear(EVENT_WEB_CLEAR_TCP_STAT, &TcpComponent::ClearTraffic);
    Hear(EVENT_WEB_SHOW_TCP_STAT, &TcpComponent::ShowTraffic);
}

void TcpComponent::OnEnabled() {
    m_Messages.Start();
    // As a listener it comes after all handlers: the game has dealt with a message before scripts see it.
    BGEvent.RegistListen(EVENT_WEB_DATAREPLAY, On(&TcpComponent::OnPacket, this));
}

void TcpComponent::OnDisabled() {
    m_Messages.Stop();
    BGEvent.UnRegistListen(EVENT_WEB_DATAREPLAY, On(&TcpComponent::OnPacket, this));
}

void TcpComponent::OnStart() {
    // The fields are copied into the global switches at start; setting a field later does not by
    // itself change what is logged.
    GlobalConst::EnableDebugReceive = m_IsEnableReceiveLog;
    GlobalConst::EnableDebugSend = m_IsEnableSendLog;
    if (GameEntry::Debugger) GameEntry::Debugger->Register("Profiler/Network", new TrafficWindow(*this));
}

void TcpComponent::ConnectServer(const std::string& szConnectIp, const std::string& szConnectPort) {
    // The port travels as text because both parts share one list of strings; OnRequestConnect()
    // parses it.
    BGEvent.SendEvent(EVENT_WEB_REQUEST_CONNECT, std::vector{szConnectIp, szConnectPort});
}

void TcpComponent::Disconnect() { BGEvent.SendEvent(EVENT_WEB_REQUEST_DISCONNECT); }

void TcpComponent::SendLuaSocketPacket(uint16_t nProtocolId, std::string_view byteBody) {
    BGEvent.SendEvent(EVENT_WEB_REQUEST_SEND, Value::Borrow(PacketToBin(nProtocolId, byteBody)));
}

void TcpComponent::SendExitAccountRequest() {
    // Raised under the message's id, not as a send request: the link's sender for that id encodes
    // it, so it goes out only while the link is started.
    BGEvent.SendValue(BGProtoBase::PTC_C2S_EXITACCOUNT, BGLogin::BGGSExitAccountReq());
}

// Address and port. A script's own list comes as it is.
static std::vector<std::string> ReadTexts(const Value& list) {
    if (const auto* texts = list.Find<const std::vector<std::string>>()) return *texts;
    if (!list || list.GetType() != &kTypeOf<ScriptValue*>) return {};
    std::vector<std::string> texts;
    // A missing or non-text entry is skipped, which leaves the list short: {"host", 80}, with a
    // number as the port, gives one text, and OnRequestConnect() then refuses it.
    for (const char* index : {"1", "2"})
        if (const Value text = list.As<ScriptRef>()->Get(index); text && text.GetType()->m_Kind == Kind::Text)
            texts.emplace_back(text.ToText());
    return texts;
}

void TcpComponent::OnRequestConnect(const Value& address) {
    const std::vector<std::string> parts = ReadTexts(address);
    if (parts.size() < 2) return LogError("no server is asked: an address and a port are needed, as texts");
    m_Client->ConnectSocket(parts[0], StringUtil::Parse<int32_t>(parts[1]));
}

void TcpComponent::OnRequestSend(const Value& body) {
    if (body && body.GetType()->m_Kind == Kind::Text) m_Client->OnSendSocketMsg(body.ToText());
}

void TcpComponent::OnClientConnect(int32_t code) {
    // 0 means success; any other code goes along with the failure event.
    if (code == 0) BGEvent.SendEvent(EVENT_WEB_CONNECTED);
    else BGEvent.SendEvent(EVENT_WEB_CONNECTED_FAILED, code);
}

void TcpComponent::OnClientClose(int32_t code) {
    GlobalCacheValueManager::m_CanSync = false;  // who hears the event is offline already
    BGEvent.SendEvent(EVENT_WEB_DISCONNECT, code);
}

void TcpComponent::OnClientPacket(const TcpNetClient::BSReply& reply) {
    BGEvent.SendEvent(EVENT_WEB_DATAREPLAY, Value::Borrow(reply));
    if (GlobalConst::EnableTcpStat) Count(reply);
}

void TcpComponent::OnPacket(const TcpNetClient::BSReply& reply) {
    // The buffer gets the whole body, id included, so a script's first ReadShort() gives the
    // protocol id. A body of under 2 bytes has no id and is not passed on.
    if (ReadBody(reply.byData)) OnTcpRecvPkgEvent(new BGNetPacketBuffer(reply.byData));
}

void TcpComponent::Count(const TcpNetClient::BSReply& reply) {
    const std::optional<PacketContent> body = ReadBody(reply.byData);
    if (!body) return;
    Traffic& traffic = m_Traffic[body->m_Id];
    ++traffic.m_Count;
    // Both sums include the id's 2 bytes: a message of 10 bytes counts as 12. Ids that the message
    // table lacks are counted as well.
    traffic.m_Bytes += reply.byData.size();
    m_TcpStatTotalCount += static_cast<int32_t>(reply.byData.size());
}

void TcpComponent::ClearTraffic() {
    m_Traffic.clear();
    m_TcpStatTotalCount = 0;
}

std::vector<std::pair<uint16_t, TcpComponent::Traffic>> TcpComponent::ListTraffic() const {
    std::vector<std::pair<uint16_t, Traffic>> all(m_Traffic.begin(), m_Traffic.end());
    // Ascending, so the id with the most packets comes last: counts of 5, 2 and 5 come out as 2,
    // 5, 5. The stable sort leaves equal counts in the order of m_Traffic, which itself is not
    // touched.
    std::ranges::stable_sort(all, {}, [](const auto& one) { return one.second.m_Count; });
    return all;
}

void TcpComponent::ShowTraffic() {
    // With counting off the sums stand still, so nothing is printed.
    if (!GlobalConst::EnableTcpStat) return;
    std::string text = "Received so far:";
    for (const auto& [id, traffic] : ListTraffic())
        text += "\n" + std::to_string(id) + ": " + std::to_string(traffic.m_Count) + " packets, " +
                std::to_string(traffic.m_Bytes) + " bytes";
    LogWarning(text);
}

}  // namespace game
