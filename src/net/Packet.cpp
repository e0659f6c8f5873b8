/*
 * Builds and cuts the packets of a byte stream. PacketToBin() puts an id before a message, and
 * PacketOf() puts a length before that body. PacketReader collects incoming bytes and undoes the
 * second step; ReadBody() undoes the first.
 */
#include "net/Packet.h"

#include <stdexcept>

namespace game {

static void AddShort(std::string& bytes, size_t value) {
    bytes += static_cast<char>(value & 0xff);
    bytes += static_cast<char>(value >> 8);
}

static uint16_t ShortAt(std::string_view bytes) {
    return static_cast<uint16_t>(static_cast<uint8_t>(bytes[0]) | static_cast<uint8_t>(bytes[1]) << 8);
}

std::string PacketToBin(uint16_t msgID, std::string_view content) {
    std::string body;
    body.reserve(2 + content.size());
    AddShort(body, msgID);
    return body += content;
}

std::optional<PacketContent> ReadBody(std::string_view body) {
    if (body.size() < 2) return {};
    return PacketContent{ShortAt(body), body.substr(2)};
}

std::string PacketOf(std::string_view body) {
    if (body.size() > kLongestPacketBody)
        throw std::length_error("a packet of " + std::to_string(body.size()) +
                                " bytes is too long to be sent");
    std::string packet;
    packet.reserve(kPacketLengthSize + body.size());
    // A body of 5 bytes gets the length 7, sent as 07 00.
    AddShort(packet, kPacketLengthSize + body.size());
    return packet += body;
}

void PacketReader::Add(std::string_view bytes) {
    // Bytes already read are dropped here and not in Next(), so the bodies it handed out stay
    // valid until now.
    m_Bytes.erase(0, m_Read);
    m_Read = 0;
    m_Bytes += bytes;
}

bool PacketReader::Next(std::string_view& body) {
    const std::string_view rest = std::string_view(m_Bytes).substr(m_Read);
    if (m_Broken || rest.size() <= kPacketLengthSize) return false;
    const size_t length = ShortAt(rest);
    // A length of 0 or 1 does not even cover itself. The start of the next packet is then unknown,
    // so reading stops until Clear().
    m_Broken = length < kPacketLengthSize;
    if (m_Broken || rest.size() < length) return false;
    body = rest.substr(kPacketLengthSize, length - kPacketLengthSize);
    m_Read += length;
    return true;
}

void PacketReader::Clear() { *this = {}; }

}  // namespace game
