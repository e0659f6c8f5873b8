/*
 * Gives scripts byte buffers that are filled or read value by value. PacketStream holds the bytes;
 * numbers, texts and byte runs all pass through its Write() and Read(), which check the mode. The
 * two subclasses differ in how the end of a text or byte run is known: BGNetPacketBuffer takes
 * everything that is left, BGByteBuffer stores a length first. The mode is set by how the buffer
 * is made, and only Close() changes it later.
 */
#include "net/PacketBuffer.h"

#include <bit>
#include <limits>
#include <stdexcept>

namespace game {

template <class T>
static Shared<T> Make() {
    return new T;
}
template <class T>
static Shared<T> MakeOf(std::optional<std::string> bytes) {
    return new T(bytes);
}

const ClassOf<PacketStream> PacketStream::s_Class{
    "PacketStream",
    Method("WriteByte", &PacketStream::WriteByte),
    Method("WriteShort", &PacketStream::WriteShort),
    Method("WriteInt", &PacketStream::WriteInt),
    Method("WriteLong", &PacketStream::WriteLong),
    Method("WriteFloat", &PacketStream::WriteFloat),
    Method("WriteDouble", &PacketStream::WriteDouble),
    Method("ReadByte", &PacketStream::ReadByte),
    Method("ReadShort", &PacketStream::ReadShort),
    Method("ReadInt", &PacketStream::ReadInt),
    Method("ReadLong", &PacketStream::ReadLong),
    Method("ReadFloat", &PacketStream::ReadFloat),
    Method("ReadDouble", &PacketStream::ReadDouble),
    Method("ToBytes", &PacketStream::ToBytes),
    Method("Flush", &PacketStream::Flush),
    Method("Close", &PacketStream::Close),
};

const ClassOf<BGNetPacketBuffer, PacketStream> BGNetPacketBuffer::s_Class{
    "BGNetPacketBuffer",
    Function("BGNetPacketBuffer", &Make<BGNetPacketBuffer>),
    Function("BGNetPacketBuffer", &MakeOf<BGNetPacketBuffer>),
    Method("WriteString", &BGNetPacketBuffer::WriteString),
    Method("WriteBytes", &BGNetPacketBuffer::WriteBytes),
    Method("ReadString", &BGNetPacketBuffer::ReadString),
    Method("ReadBytes", &BGNetPacketBuffer::ReadBytes),
    Method("ReadBuffer", &BGNetPacketBuffer::ReadBytes),
};

const ClassOf<BGByteBuffer, PacketStream> BGByteBuffer::s_Class{
    "BGByteBuffer",
    Function("BGByteBuffer", &Make<BGByteBuffer>),
    Function("BGByteBuffer", &MakeOf<BGByteBuffer>),
    Method("WriteString", &BGByteBuffer::WriteString),
    Method("WriteBytes", &BGByteBuffer::WriteBytes),
    Method("WriteBytesNoLength", &BGByteBuffer::WriteBytesNoLength),
    Method("WriteBuffer", &BGByteBuffer::WriteBytes),
    Method("ReadString", &BGByteBuffer::ReadString),
    Method("ReadBytes", Overload<>(&BGByteBuffer::ReadBytes)),
    Method("ReadBytes", Overload<int32_t>(&BGByteBuffer::ReadBytes)),
    Method("ReadBuffer", Overload<>(&BGByteBuffer::ReadBytes)),
    Method("ReadInt64ToString", &BGByteBuffer::ReadInt64ToString),
    Method("GetByteLength", &BGByteBuffer::GetByteLength),
};

// What counts is whether bytes were given, not how many: an empty text makes a reader that is at
// its end at once, nullopt makes a writer.
PacketStream::PacketStream(const ClassInfo& itsClass, const std::optional<std::string>& bytes)
    : Counted(&itsClass), m_Mode(bytes ? Mode::Reading : Mode::Writing), m_Bytes(bytes.value_or("")) {}

void PacketStream::Write(std::string_view bytes) {
    if (m_Mode != Mode::Writing) throw std::logic_error("this buffer cannot be written");
    m_Bytes += bytes;
}

std::string_view PacketStream::Read(size_t count) {
    if (m_Mode != Mode::Reading) throw std::logic_error("this buffer cannot be read");
    // substr() cuts the count to what is left, and the position moves by what was really taken, so
    // it never passes the end and substr() cannot throw. With 3 bytes left a count of 10 gives 3,
    // and the next call gives none.
    const std::string_view bytes = std::string_view(m_Bytes).substr(m_Position, count);
    m_Position += bytes.size();
    return bytes;
}

void PacketStream::WriteWhole(uint64_t value, int size) {
    char bytes[8];
    // Low byte first: 0x1234 in 2 bytes goes out as 34 12. A negative int32_t arrives
    // sign-extended to 64 bits, but only its low 4 bytes are written.
    for (int i = 0; i < size; ++i) bytes[i] = static_cast<char>(value >> 8 * i);
    Write({bytes, static_cast<size_t>(size)});
}

uint64_t PacketStream::ReadWhole(size_t size) {
    const std::string_view bytes = Read(size);
    if (bytes.size() < size) throw std::out_of_range("the buffer ends before the number does");
    uint64_t value = 0;
    for (size_t i = 0; i < size; ++i) value |= uint64_t{static_cast<uint8_t>(bytes[i])} << 8 * i;
    return value;
}

void PacketStream::WriteFloat(float value) {
    // The swap turns the order of WriteWhole() round: 1.0f is 0x3f800000, becomes 0x0000803f, and
    // goes out low byte first as 3f 80 00 00.
    WriteWhole(__builtin_bswap32(std::bit_cast<uint32_t>(value)), 4);
}
void PacketStream::WriteDouble(double value) {
    WriteWhole(__builtin_bswap64(std::bit_cast<uint64_t>(value)), 8);
}
float PacketStream::ReadFloat() {
    return std::bit_cast<float>(__builtin_bswap32(static_cast<uint32_t>(ReadWhole(4))));
}
double PacketStream::ReadDouble() { return std::bit_cast<double>(__builtin_bswap64(ReadWhole(8))); }

std::string PacketStream::ToBytes() const {
    if (m_Mode == Mode::Closed) throw std::logic_error("this buffer is closed");
    return m_Bytes;
}

void PacketStream::Close() {
    m_Mode = Mode::Closed;
    m_Bytes.clear();
}

void BGByteBuffer::WriteString(std::string_view text) {
    // Checked before anything is written, so a refused text leaves the buffer as it was.
    if (text.size() > std::numeric_limits<uint16_t>::max())
        throw std::length_error("a text of " + std::to_string(text.size()) +
                                " bytes is too long for a buffer");
    WriteShort(static_cast<uint16_t>(text.size()));
    Write(text);
}

void BGByteBuffer::WriteBytes(std::string_view bytes) {
    WriteInt(static_cast<int32_t>(bytes.size()));
    Write(bytes);
}

std::string BGByteBuffer::ReadBytes(int32_t count) {
    // ReadBytes() without an argument takes the count from the stream itself. Cast to size_t, a
    // negative one would become huge, and Read() would give all the rest instead of failing.
    if (count < 0) throw std::out_of_range("the buffer tells of fewer than no bytes");
    return std::string(Read(static_cast<size_t>(count)));
}

}  // namespace game
