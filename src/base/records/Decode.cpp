#include <cstring>

#include "base/records/Codec.h"
#include "base/records/FieldTable.h"

namespace game {

namespace {

// Two bytes can stand for a row of a thousand: this bounds what foreign bytes make us build.
constexpr size_t kMaxMemory = 256 << 20;
constexpr int kMaxGroupDepth = 100;

class Decoder {
public:
    explicit Decoder(std::string_view bytes) : m_End(bytes.data() + bytes.size()) {}

    bool ReadRecord(std::string_view bytes, Record& record);

private:
    // Each reads at one place and gives the place behind, or null when the bytes are wrong there. ReadValue
    // is inlined by force: the call would take longer than the work.
    [[gnu::always_inline]] inline const char* ReadValue(const char* at, const char* end,
                                                        const RecordField& field, void* value);
    [[gnu::noinline]] const char* ReadOther(const char* start, const char* at, const char* end, uint64_t key,
                                            Record& record);
    const char* ReadElements(const char* at, const char* end, uint64_t key, const RecordField& field,
                             void* member);
    const char* ReadPacked(const char* at, const char* end, const RecordField& field, void* member);
    const char* ReadRows(const char* at, const char* end, const RecordField& field, void* member);
    const char* SkipValue(const char* at, const char* end, uint64_t key, int depth);
    void* Append(const RecordField& field, void* member);

    // A text at the very end of the bytes has too few behind it to stay there.
    LastingText ToLasting(std::string_view text) const {
        const bool fits = text.size() < LastingText::kLong;
        if (!fits || size_t(m_End - text.data()) < LastingText::kReadable) return LastingText(text);
        return LastingText::InPlace(text);
    }

    const char* m_End;
    size_t m_Memory = 0;
};

[[gnu::noinline]] const char* ReadLongVarint(const char* at, const char* end, uint64_t& value) {
    value = 0;
    for (int shift = 0; shift < 70 && at != end; shift += 7) {
        const auto byte = static_cast<uint8_t>(*at++);
        value |= uint64_t(byte & 0x7F) << shift;
        if (byte < 0x80) return at;
    }
    return nullptr;
}

// Nearly all keys, lengths and numbers take one or two bytes.
inline const char* ReadVarint(const char* at, const char* end, uint64_t& value) {
    if (end - at < 2) return ReadLongVarint(at, end, value);
    const uint32_t first = static_cast<uint8_t>(at[0]);
    const uint32_t second = static_cast<uint8_t>(at[1]);
    if (first < 0x80) {
        value = first;
        return at + 1;
    }
    if (second >= 0x80) return ReadLongVarint(at, end, value);
    value = (first & 0x7F) | second << 7;
    return at + 2;
}

inline const char* ReadKey(const char* at, const char* end, uint64_t& key) {
    at = ReadVarint(at, end, key);
    return at && key >> 3 != 0 && key <= UINT32_MAX ? at : nullptr;
}

inline const char* ReadText(const char* at, const char* end, std::string_view& text) {
    uint64_t size = 0;
    at = ReadVarint(at, end, size);
    if (!at || size > size_t(end - at)) return nullptr;
    text = {at, size_t(size)};
    return at + size;
}

template <class T>
inline const char* ReadFixed(const char* at, const char* end, void* value) {
    if (size_t(end - at) < sizeof(T)) return nullptr;
    std::memcpy(value, at, sizeof(T));
    return at + sizeof(T);
}

bool Decoder::ReadRecord(std::string_view bytes, Record& record) {
    const RecordType& type = record.GetType();
    const char* const end = bytes.data() + bytes.size();
    for (const char* at = bytes.data(); at != end;) {
        const char* const start = at;
        uint64_t key = 0;
        at = ReadKey(at, end, key);
        if (!at) return false;
        // Tags count from 1 and few records skip any, so the first look nearly always hits.
        const size_t place = (key >> 3) - 1;
        const RecordField* const field = place < type.m_Fields.size() ? &type.m_Fields[place] : nullptr;
        if (field && field->m_Key == key && !field->m_Container)
            at = ReadValue(at, end, *field, field->In(record));
        else at = ReadOther(start, at, end, key, record);
        if (!at) return false;
    }
    return true;
}

const char* Decoder::ReadOther(const char* start, const char* at, const char* end, uint64_t key,
                               Record& record) {
    const RecordField* const field = record.GetType().FindTag(key >> 3);
    if (!field) {
        at = SkipValue(at, end, key, 0);
        if (at) record.Extension().append(start, at);
        return at;
    }
    if (field->m_Container) return ReadElements(at, end, key, *field, field->In(record));
    return field->m_Key == key ? ReadValue(at, end, *field, field->In(record)) : nullptr;
}

const char* Decoder::ReadElements(const char* at, const char* end, uint64_t key, const RecordField& field,
                                  void* member) {
    if (key != field.m_Key)
        return WireType(key & 7) == WireType::Length ? ReadPacked(at, end, field, member) : nullptr;
    if (field.m_Repeated && field.m_Kind == FieldKind::Record) return ReadRows(at, end, field, member);
    void* const value = field.m_Repeated ? Append(field, member) : field.m_Container->m_Resize(member, 1);
    return value ? ReadValue(at, end, field, value) : nullptr;
}

const char* Decoder::ReadPacked(const char* at, const char* end, const RecordField& field, void* member) {
    std::string_view values;
    at = ReadText(at, end, values);
    if (!at) return nullptr;
    const char* const last = values.data() + values.size();
    for (const char* next = values.data(); next != last;) {
        void* const value = Append(field, member);
        next = value ? ReadValue(next, last, field, value) : nullptr;
        if (!next) return nullptr;
    }
    return at;
}

// Reads all rows that follow each other. They are counted first, so that a table's list grows but once.
const char* Decoder::ReadRows(const char* at, const char* end, const RecordField& field, void* member) {
    size_t count = 0;
    uint64_t key = field.m_Key;
    std::string_view bytes;
    for (const char* next = at; next && key == field.m_Key; ++count) {
        next = ReadText(next, end, bytes);
        if (!next) return nullptr;
        if (next == end) key = 0;
        else next = ReadKey(next, end, key);
    }
    if (count > (kMaxMemory - m_Memory) / field.m_Container->m_Stride) return nullptr;
    if (field.m_Container->m_View(member).m_Count == 0) field.m_Container->m_Reserve(member, count);

    while (true) {
        at = ReadText(at, end, bytes);
        void* const row = Append(field, member);
        if (!row || !ReadRecord(bytes, *static_cast<Record*>(row))) return nullptr;
        if (--count == 0) return at;
        at = ReadKey(at, end, key);
    }
}

const char* Decoder::ReadValue(const char* at, const char* end, const RecordField& field, void* value) {
    uint64_t number = 0;
    std::string_view text;
    switch (field.m_Kind) {
        case FieldKind::Int32:
        case FieldKind::UInt32:
            at = ReadVarint(at, end, number);
            StoreAs(value, uint32_t(number));
            return at;
        case FieldKind::Int64:
        case FieldKind::UInt64:
            at = ReadVarint(at, end, number);
            StoreAs(value, number);
            return at;
        case FieldKind::Bool:
            at = ReadVarint(at, end, number);
            StoreAs(value, number != 0);
            return at;
        case FieldKind::Enum:
            at = ReadVarint(at, end, number);
            if (!field.m_Enumeration->Allows(int32_t(number))) return nullptr;
            StoreAs(value, int32_t(number));
            return at;
        case FieldKind::Float: return ReadFixed<float>(at, end, value);
        case FieldKind::Double: return ReadFixed<double>(at, end, value);
        case FieldKind::LastingText:
            at = ReadText(at, end, text);
            if (at) *static_cast<LastingText*>(value) = ToLasting(text);
            return at;
        case FieldKind::Text:
        case FieldKind::Bytes:
            at = ReadText(at, end, text);
            static_cast<std::string*>(value)->assign(text);
            return at;
        case FieldKind::Record:
            at = ReadText(at, end, text);
            return at && ReadRecord(text, *static_cast<Record*>(value)) ? at : nullptr;
    }
    return nullptr;
}

const char* Decoder::SkipValue(const char* at, const char* end, uint64_t key, int depth) {
    uint64_t number = 0;
    std::string_view text;
    switch (WireType(key & 7)) {
        case WireType::Varint: return ReadVarint(at, end, number);
        case WireType::Fixed64: return ReadFixed<uint64_t>(at, end, &number);
        case WireType::Length: return ReadText(at, end, text);
        case WireType::Fixed32: return ReadFixed<uint32_t>(at, end, &number);
        case WireType::GroupStart: break;
        default: return nullptr;
    }
    if (depth == kMaxGroupDepth) return nullptr;
    while (true) {
        uint64_t inner = 0;
        at = ReadKey(at, end, inner);
        if (!at) return nullptr;
        if (WireType(inner & 7) == WireType::GroupEnd) return inner >> 3 == key >> 3 ? at : nullptr;
        at = SkipValue(at, end, inner, depth + 1);
        if (!at) return nullptr;
    }
}

// Null when the record would take too much memory.
void* Decoder::Append(const RecordField& field, void* member) {
    const FieldContainer& container = *field.m_Container;
    if (container.m_Stride > kMaxMemory - m_Memory) return nullptr;
    m_Memory += container.m_Stride;
    const size_t held = container.m_View(member).m_Count;
    return static_cast<char*>(container.m_Resize(member, held + 1)) + held * container.m_Stride;
}

}  // namespace

bool DecodeRecord(std::string_view bytes, Record& record) {
    return DecodeKeptRecord(record.GetType().m_Lasting ? KeepBytes(std::string(bytes)) : bytes, record);
}

bool DecodeKeptRecord(std::string_view bytes, Record& record) {
    if (Decoder(bytes).ReadRecord(bytes, record)) return true;
    CopyRecord(*CreateRecord(record.GetType()), record);
    return false;
}

}  // namespace game
