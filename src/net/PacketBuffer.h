#pragma once

#include "base/Text.h"
#include "core/Class.h"

namespace game {

// Bytes that are either written or read. Made without bytes it is written, made with some it reads them.
// Whole numbers begin with their low byte, float and double with their high one. Reading a number past the
// end throws, reading more bytes than there are gives what is left.
class PacketStream : public Counted {
public:
    static const ClassOf<PacketStream> s_Class;

    void WriteByte(uint8_t value) { WriteWhole(value, 1); }
    void WriteShort(uint16_t value) { WriteWhole(value, 2); }
    void WriteInt(int32_t value) { WriteWhole(static_cast<uint64_t>(value), 4); }
    void WriteLong(int64_t value) { WriteWhole(static_cast<uint64_t>(value), 8); }
    void WriteFloat(float value);
    void WriteDouble(double value);

    uint8_t ReadByte() { return static_cast<uint8_t>(ReadWhole(1)); }
    uint16_t ReadShort() { return static_cast<uint16_t>(ReadWhole(2)); }
    int32_t ReadInt() { return static_cast<int32_t>(ReadWhole(4)); }
    int64_t ReadLong() { return static_cast<int64_t>(ReadWhole(8)); }
    float ReadFloat();
    double ReadDouble();

    std::string ToBytes() const;  // all that was written
    void Flush() {}               // scripts still call it
    void Close();                 // from now on it can be neither written nor read

protected:
    PacketStream(const ClassInfo& itsClass, const std::optional<std::string>& bytes);

    void Write(std::string_view bytes);
    std::string_view Read(size_t count);  // at most
    std::string_view ReadRest() { return Read(m_Bytes.size()); }
    size_t GetLength() const { return m_Bytes.size(); }

private:
    enum class Mode : uint8_t { Writing, Reading, Closed };

    void WriteWhole(uint64_t value, int size);
    uint64_t ReadWhole(size_t size);

    Mode m_Mode;
    std::string m_Bytes;
    size_t m_Position = 0;
};

// Texts and bytes lie in it without their length, so each takes all the rest.
class BGNetPacketBuffer final : public PacketStream {
public:
    static const ClassOf<BGNetPacketBuffer, PacketStream> s_Class;

    explicit BGNetPacketBuffer(const std::optional<std::string>& bytes = {}) : PacketStream(s_Class, bytes) {}

    void WriteString(std::string_view text) { Write(text); }
    void WriteBytes(std::string_view bytes) { Write(bytes); }
    std::string ReadString() { return MendText(ReadRest()); }
    std::string ReadBytes() { return std::string(ReadRest()); }
};

// A text has its length before it in 2 bytes, other bytes in 4.
class BGByteBuffer final : public PacketStream {
public:
    static const ClassOf<BGByteBuffer, PacketStream> s_Class;

    explicit BGByteBuffer(const std::optional<std::string>& bytes = {}) : PacketStream(s_Class, bytes) {}

    void WriteString(std::string_view text);  // throws for one of more than 65,535 bytes
    void WriteBytes(std::string_view bytes);
    void WriteBytesNoLength(std::string_view bytes) { Write(bytes); }
    std::string ReadString() { return MendText(Read(ReadShort())); }
    std::string ReadBytes() { return ReadBytes(ReadInt()); }
    std::string ReadBytes(int32_t count);
    std::string ReadInt64ToString() { return std::to_string(ReadLong()); }
    int32_t GetByteLength() const { return static_cast<int32_t>(GetLength()); }  // 0 when closed
};

}  // namespace game
