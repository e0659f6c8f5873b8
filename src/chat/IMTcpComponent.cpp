/*
 * Joins a TCP client to the game: connection changes go on to script callbacks, requests from the
 * event bus go out to the server, and arriving packets are given to both the bus and scripts. The
 * client's handlers are set once at creation, and OnUpdate drives it from then on.
 */
#include "chat/IMTcpComponent.h"

#include "chat/IMEvent.h"

namespace game {

const ClassOf<IMTcpComponent, Module> IMTcpComponent::s_Class{
    "IMTcpComponent",
    Method("ConnectServer", &IMTcpComponent::ConnectServer),
    Method("Disconnect", &IMTcpComponent::Disconnect),
    Method("SendLuaSocketPacket", &IMTcpComponent::SendLuaSocketPacket),
    Method("IsTcpConnect", &IMTcpComponent::IsTcpConnect),
    CallbackField("OnTcpConnectEvent", &IMTcpComponent::OnTcpConnectEvent),
    CallbackField("OnTcpDisconnectedEvent", &IMTcpComponent::OnTcpDisconnectedEvent),
    CallbackField("OnTcpRecvPkgEvent", &IMTcpComponent::OnTcpRecvPkgEvent),
};

void IMTcpComponent::OnCreated() {
    m_Client->OnConnectEvent = On(&IMTcpComponent::OnConnect, this);
    m_Client->OnCloseEvent = On(&IMTcpComponent::OnClose, this);
    m_Client->ReceivePkgHandle = On(&IMTcpComponent::OnPacket, this);
}

void IMTcpComponent::OnEnabled() {
    // Heard only while enabled; OnDisabled has to name the same method and object to take it off
    // again.
    IMEvent.RegistEvent(IMEVENT_REQUEST_SEND, On(&IMTcpComponent::OnRequestSend, this));
}

void IMTcpComponent::OnDisabled() {
    IMEvent.UnRegistEvent(IMEVENT_REQUEST_SEND, On(&IMTcpComponent::OnRequestSend, this));
}

void IMTcpComponent::SendLuaSocketPacket(uint16_t nProtocolId, std::string_view byteBody) {
    m_Client->OnSendSocketMsg(PacketToBin(nProtocolId, byteBody));
}

void IMTcpComponent::OnRequestSend(const Value& body) {
    // Requests whose text belongs to another server than IM are passed over.
    if (ServerOf(body.ToText()) == ChatServer::IM) m_Client->OnSendSocketMsg(body.ToText());
}

void IMTcpComponent::OnPacket(const TcpNetClient::BSReply& reply) {
    // A packet whose body cannot be read reaches nobody. Else the event is sent first, and scripts
    // get a new buffer after it.
    if (!ReadBody(reply.byData)) return;
    IMEvent.SendEvent(IMEVENT_DATAREPLAY, Value::Borrow(reply));
    OnTcpRecvPkgEvent(new BGNetPacketBuffer(reply.byData));
}

}  // namespace game
