#pragma once

#include <span>

#include "base/records/FieldTable.h"

namespace game {

// The messages that the game itself speaks. All others pass between scripts and servers as bytes.
struct Message {
    enum class Way : uint8_t { Sent, Received };

    uint16_t m_Id;
    Way m_Way;
    const RecordType* m_Type;
    bool m_IsOften;  // the clock's: neither announced nor printed
};

template <class T>
Message Sent(int32_t id, bool isOften = false) {
    return {static_cast<uint16_t>(id), Message::Way::Sent, &T::s_Type, isOften};
}
template <class T>
Message Received(int32_t id, bool isOften = false) {
    return {static_cast<uint16_t>(id), Message::Way::Received, &T::s_Type, isOften};
}

std::span<const Message> GameMessages();  // ids of BGProtoBase::ProtocolID

// Whoever hears a message that is not in the table would wait for ever. Says so in the log.
void CheckIsReceived(int32_t id);

}  // namespace game
