#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

// Both links of the game cut their stream into packets: a length of 2 bytes that counts itself, a protocol id
// of 2 bytes, and the message's bytes. All numbers begin with their low byte.

namespace game {

inline constexpr size_t kPacketLengthSize = 2;
inline constexpr size_t kLongestPacketBody = 65'535 - kPacketLengthSize;

// A packet's body: the id, then the message, which may be empty.
std::string PacketToBin(uint16_t msgID, std::string_view content);

// What is in a body; nothing when it is too short to have an id.
struct PacketContent {
    uint16_t m_Id;
    std::string_view m_Message;
};
std::optional<PacketContent> ReadBody(std::string_view body);

// The whole packet for a body. Throws when the body is too long for its length to be told.
std::string PacketOf(std::string_view body);

// Cuts what has arrived back into bodies.
//     reader.Add(bytes);
//     for (std::string_view body; reader.Next(body);) ...
class PacketReader {
public:
    void Add(std::string_view bytes);
    bool Next(
        std::string_view& body);  // false: the rest has yet to come; the body lasts until the next Add()
    bool IsBroken() const { return m_Broken; }  // a length that no packet can have: nothing more can be read
    void Clear();

private:
    std::string m_Bytes;
    size_t m_Read = 0;
    bool m_Broken = false;
};

}  // namespace game
