/*
 * Translates between records on the event bus and packet bodies, in both directions. A record
 * raised under a Sent message's id reaches that message's Sender, is checked and encoded, and is
 * raised again as bytes. A body that arrives is split into id and message, decoded into a fresh
 * record of the type subscribed for the id, and raised under that id. Start() registers both
 * directions and Stop() takes them back.
 */
#include "net/MessageLink.h"

#include "base/Log.h"
#include "base/records/Codec.h"
#include "base/records/Dump.h"
#include "common/GlobalConst.h"
#include "net/Packet.h"
#include "net/TcpNetClient.h"

namespace game {

MessageLink::MessageLink(EventManager& bus, const Events& events, std::span<const Message> messages)
    : m_Bus(bus), m_Events(events), m_Messages(messages) {
    // Each Sender keeps a reference to its row, so the table must outlive the link. Handlers are
    // bound to a Sender's address, which a deque leaves unchanged while more are added at its end.
    for (const Message& message : messages)
        if (message.m_Way == Message::Way::Sent) m_Senders.emplace_back(*this, message);
}

void MessageLink::Start() {
    SetReceives(true);
    for (Sender& sender : m_Senders)
        m_Bus.RegistEvent(Event<Value>{sender.m_Message.m_Id}, On(&Sender::OnRequest, &sender));
}

void MessageLink::Stop() {
    SetReceives(false);
    for (Sender& sender : m_Senders)
        m_Bus.UnRegistEvent(Event<Value>{sender.m_Message.m_Id}, On(&Sender::OnRequest, &sender));
}

void MessageLink::SetReceives(bool receives) {
    if (receives) m_Bus.RegistEvent(m_Events.m_Packet, On(&MessageLink::OnPacket, this));
    else m_Bus.UnRegistEvent(m_Events.m_Packet, On(&MessageLink::OnPacket, this));
    for (const Message& message : m_Messages) {
        if (message.m_Way != Message::Way::Received) continue;
        if (receives) SubscribeEventNotify(message.m_Id, message);
        else UnSubscribeEventNotify(message.m_Id);
    }
}

void MessageLink::Send(const Message& message, const Value& request) {
    if (!request) return;
    const std::string name(message.m_Type->m_Name);
    if (request.GetType()->m_Kind != Kind::Schema)
        return LogError(name + " is not sent: what was given is no message");
    const Record& record = request.As<const Record&>();
    if (&record.GetType() != message.m_Type)
        return LogError(name + " is not sent: a " + std::string(record.GetType().m_Name) + " was given");
    std::string content;
    if (!EncodeRecord(record, content)) LogError(name + " holds what cannot be sent: only its id goes");
    if (GlobalConst::EnableDebugSend) Print(message, &record);
    if (!message.m_IsOften) m_Bus.SendEvent(m_Events.m_SentHeader, message.m_Id);
    // The packed body is a temporary that is gone after this statement, so a handler that needs it
    // later must copy it.
    m_Bus.SendEvent(m_Events.m_Send, Value::Borrow(PacketToBin(message.m_Id, content)));
}

void MessageLink::OnPacket(const Value& reply) {
    const auto* packet = reply.Find<const TcpNetClient::BSReply>();
    const std::optional<PacketContent> body = packet ? ReadBody(packet->byData) : std::nullopt;
    const auto found = body ? m_Received.find(body->m_Id) : m_Received.end();
    if (found == m_Received.end()) return;
    const Message message = found->second;  // whoever hears of it may take it away
    const OwnedRecord record = CreateRecord(*message.m_Type);
    const bool isRead = !body->m_Message.empty() && DecodeRecord(body->m_Message, *record);
    if (GlobalConst::EnableDebugReceive) Print(message, isRead ? record.get() : nullptr);
    if (!message.m_IsOften) m_Bus.SendEvent(m_Events.m_ReceivedHeader, body->m_Id);
    // A decoded message is raised as its record and an empty one as an empty value; bytes that do
    // not decode raise nothing under the id.
    if (isRead) m_Bus.SendValue(body->m_Id, Value::Borrow(*record));
    else if (body->m_Message.empty()) m_Bus.SendValue(body->m_Id, {});
}

void MessageLink::Print(const Message& message, const Record* record) const {
    if (message.m_IsOften && !m_EnableDebugSyncProtocol) return;
    const bool isSent = message.m_Way == Message::Way::Sent;
    std::string_view name = message.m_Type->m_Name;
    // Cuts the part before the first dot: "A.B" prints as "B". Without a dot find() gives npos,
    // and npos + 1 is 0, so the whole name stays.
    name.remove_prefix(name.find('.') + 1);
    std::string text = isSent ? "Send: " : "Receive: ";
    text.append(record ? name : "Packet Content Is Empty!").append(" ");
    text.append(isSent ? "<color=red>" : "<color=lime>").append(" [").append(m_Events.m_Ids);
    text.append(" = ").append(std::to_string(message.m_Id)).append("]</color>\n");
    if (record) text += DumpMembers(*record);
    LogWarning(text);
}

}  // namespace game
