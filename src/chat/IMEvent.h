#pragma once

#include "core/Event.h"
#include "net/MessageTable.h"

namespace game {

// The chat's own bus. The messages of both chat servers travel on it under their ids (MessageLink), and what
// the chat's parts tell each other. IMManager empties it when it is made, so it stands before all others that
// use the bus.
extern EventManager IMEvent;

inline constexpr Event<Value> IMEVENT_REQUEST_CONNECT{0x600000};  // address and port, a list of two texts
inline constexpr Event<int32_t> IMEVENT_CONNECTED{0x600001};      // always 0
inline constexpr Event<std::string_view> IMEVENT_DISCONNECT{0x600002};  // why
inline constexpr Event<Value> IMEVENT_DATAREPLAY{0x600003};             // a TcpNetClient::BSReply
inline constexpr Event<> IMEVENT_CONNECT_TIME_OUT{0x600004};
inline constexpr Event<Value> IMEVENT_REQUEST_SEND{0x600005};  // a packet's body
inline constexpr Event<> IMEVENT_REQUEST_DISCONNECT{0x600006};
inline constexpr Event<> IMEVENT_REQUEST_TIME_OUT{0xE600007};
inline constexpr Event<int32_t> IMEVENT_REQ_SEND_HEADER{0x600008};
inline constexpr Event<int32_t> IMEVENT_REP_RECV_HEADER{0x600009};
inline constexpr Event<> IMEVENT_ENABLE_NETWORK_CONDITION_CHECK{0x60000A};
inline constexpr Event<> IMEVENT_LOGIC_LOGIN_SUCCESS{0x60000B};
inline constexpr Event<Value> IMEVENT_APPLY_LOGIN_SERVER{0x60000C};  // an IMLoginInfo
inline constexpr Event<int32_t> IMEVENT_CONNECTED_FAILED{0x60000D};  // the code

// For who hears the bus only while he is enabled.
template <class E, class H>
void HearChat(bool hears, E event, const H& handler) {
    hears ? IMEvent.RegistEvent(event, handler) : IMEvent.UnRegistEvent(event, handler);
}
template <class E, class H>
void ListenToChat(bool hears, E event, const H& handler) {
    hears ? IMEvent.RegistListen(event, handler) : IMEvent.UnRegistListen(event, handler);
}

// Texts and rooms go through the chat server (BEChatProtocol_ID), friends and files through the IM server
// (IMTcpProtocolId). Each has a link of its own.
std::span<const Message> ChatMessages();
enum class ChatServer : uint8_t { Chat, IM };
ChatServer ServerOf(std::string_view body);  // of a packet that is to go

}  // namespace game
