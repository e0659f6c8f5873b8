#pragma once

#include <deque>
#include <map>

#include "common/GlobalValueManager.h"
#include "core/Event.h"
#include "net/MessageTable.h"

namespace game {

// Joins a bus and the links to servers. On the bus a message is a record under its id: one that the game
// raises becomes a packet's body, one that a server sent is raised for all who hear it.
//     BGEvent.SendValue(PTC_C2S_EXITACCOUNT, BGLogin::BGGSExitAccountReq());
class MessageLink final : public Live {
public:
    struct Events {
        Event<Value> m_Packet;            // a TcpNetClient::BSReply has come
        Event<Value> m_Send;              // a packet's body is to go
        Event<int32_t> m_SentHeader;      // the id of what goes
        Event<int32_t> m_ReceivedHeader;  // the id of what is raised next
        const char* m_Ids;                // the ids' enumeration
    };
    MessageLink(EventManager& bus, const Events& events, std::span<const Message> messages);

    void Start();  // hears the bus
    void Stop();

    // Whether what comes is raised; scripts get its packets all the same. It begins with all that the game
    // knows. Of several for one id the first one counts.
    void SetReceives(bool receives);
    void SubscribeEventNotify(uint16_t protocol, const Message& message) {
        m_Received.emplace(protocol, message);
    }
    void UnSubscribeEventNotify(uint16_t protocol) { m_Received.erase(protocol); }

    bool m_EnableDebugSyncProtocol = false;  // prints what comes often, too

    // A simulation on this machine may take the server's place when the stored switch "connect" is off,
    // unless this is forbidden.
    void ForceUseLocalSimulate(bool force) { m_ForceUseLocalSimulate = force; }
    bool UseServer() const { return !m_ForceUseLocalSimulate || GlobalValueManager::GetConnect(); }

private:
    struct Sender : Live {
        Sender(MessageLink& link, const Message& message) : m_Link(link), m_Message(message) {}
        void OnRequest(const Value& request) { m_Link.Send(m_Message, request); }
        MessageLink& m_Link;
        const Message& m_Message;
    };

    void Send(const Message& message, const Value& request);
    void OnPacket(const Value& reply);
    void Print(const Message& message, const Record* record) const;

    EventManager& m_Bus;
    const Events m_Events;
    const std::span<const Message> m_Messages;
    std::deque<Sender> m_Senders;
    std::map<uint16_t, Message> m_Received;  // what comes under an id
    bool m_ForceUseLocalSimulate = true;
};

}  // namespace game
