#include "common/Classes.h"

#include "net/GameRealTimeComponent.h"
#include "net/HttpComponent.h"
#include "net/PacketBuffer.h"
#include "net/TcpComponent.h"
#include "net/TcpNetClient.h"

namespace game {

std::span<const ClassInfo* const> NetClasses() {
    static const ClassInfo* const classes[] = {
        &BGByteBuffer::s_Class,
        &BGNetPacketBuffer::s_Class,
        &GameRealTimeComponent::s_Class,
        &HttpComponent::s_Class,
        &LoginInfo::s_Class,
        &TcpComponent::s_Class,
        &TcpNetClient::s_Class,
        &TcpNetClient::BSReply::s_Class,
    };
    return classes;
}

}  // namespace game
