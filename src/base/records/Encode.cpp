#include <algorithm>
#include <bit>
#include <cstring>
#ifdef __SSE2__
#include <emmintrin.h>
#endif

#include "base/records/Codec.h"
#include "base/records/FieldTable.h"

namespace game {

namespace {

constexpr size_t kMaxVarint = 10;
constexpr uint32_t kNegativeZero = 0x80000000;  // a float's

class Encoder {
public:
    explicit Encoder(std::string& bytes) : m_Bytes(bytes), m_End(bytes.data() + bytes.size()) {}

    bool Encode(const Record& record);

private:
    // Each writes at one place of the buffer and gives the place behind; the buffer may move meanwhile.
    char* WriteRecord(char* at, const Record& record);
    char* WriteMember(char* at, const RecordField& field, const void* member);
    char* WriteValue(char* at, const RecordField& field, const void* value);
    char* WriteNested(char* at, const Record& record);
    char* WriteText(char* at, std::string_view text);

    char* Reserve(char* at, size_t size) { return size_t(m_End - at) >= size ? at : Grow(at, size); }
    [[gnu::noinline]] char* Grow(char* at, size_t size);

    std::string& m_Bytes;
    const char* m_End;
    size_t m_LengthSize = 1;
    bool m_IsValid = true;
};

// A bit for each word of 4 bytes, from the first on, that is not zero.
inline uint64_t NonZeroWords(const char* words, size_t count) {
    uint64_t result = 0;
    size_t i = 0;
#ifdef __SSE2__
    for (; i + 16 <= count; i += 16) {
        const auto isZero = [&](size_t k) {
            const __m128i four = _mm_loadu_si128(reinterpret_cast<const __m128i*>(words + 4 * i) + k);
            return _mm_cmpeq_epi32(four, _mm_setzero_si128());
        };
        const __m128i low = _mm_packs_epi32(isZero(0), isZero(1));
        const __m128i high = _mm_packs_epi32(isZero(2), isZero(3));
        result |= uint64_t(uint16_t(~_mm_movemask_epi8(_mm_packs_epi16(low, high)))) << i;
    }
#endif
    for (; i < count; ++i) result |= uint64_t(LoadAs<uint32_t>(words + 4 * i) != 0) << i;
    return result;
}

// For members whose first word does not tell.
inline bool HoldsDefault(const RecordField& field, const void* value) {
    switch (field.m_Kind) {
        case FieldKind::Enum: return LoadAs<int32_t>(value) == field.m_Initial;
        case FieldKind::Int64:
        case FieldKind::UInt64: return LoadAs<uint64_t>(value) == 0;
        case FieldKind::Bool: return !LoadAs<bool>(value);
        case FieldKind::Float: return LoadAs<float>(value) == 0;
        case FieldKind::Double: return LoadAs<double>(value) == 0;
        case FieldKind::Text: return static_cast<const std::string*>(value)->empty();
        default: return false;
    }
}

inline char* PutVarint(char* at, uint64_t number) {
    for (; number >= 0x80; number >>= 7) *at++ = char(number | 0x80);
    *at++ = char(number);
    return at;
}

// A loop over the few bytes that texts mostly have would take longer than all the rest.
inline char* PutLastingText(char* at, std::string_view text) {
    at = PutVarint(at, text.size());
    std::memcpy(at, text.data(), LastingText::kReadable);
    if (text.size() > LastingText::kReadable) text.copy(at, text.size());
    return at + text.size();
}

// Writes the key and the value, eight bytes at once of which the later ones are overwritten. Gives the place
// behind, or null when this value is longer than usual.
inline char* PutShort(char* at, const WordMap::Member& member, uint32_t value) {
    const uint64_t key = member.m_KeyBytes;
    const int keyBits = member.m_KeyBits;
    if (member.m_Way == WordMap::Way::Float) {
        if (value == kNegativeZero) return nullptr;
        StoreAs(at, key | uint64_t(value) << keyBits);
        return at + keyBits / 8 + 4;
    }
    if (value >= 0x4000) return nullptr;
    const uint32_t isTwo = value >= 0x80;
    StoreAs(at, key | uint64_t((value & 0x7F) | isTwo << 7 | value >> 7 << 8) << keyBits);
    return at + keyBits / 8 + 1 + isTwo;
}

bool Encoder::Encode(const Record& record) {
    const char* const end = WriteRecord(m_Bytes.data(), record);
    m_Bytes.resize(m_IsValid ? size_t(end - m_Bytes.data()) : 0);
    return m_IsValid;
}

char* Encoder::WriteRecord(char* at, const Record& record) {
    const RecordType& type = record.GetType();
    const char* words = reinterpret_cast<const char*>(&record);
    size_t left = type.m_Size / 4;
    const size_t room = 8 * type.m_Fields.size();  // for all that takes the short way
    at = Reserve(at, room);
    for (const WordMap& map : type.m_Words) {
        uint64_t set = (NonZeroWords(words, std::min<size_t>(left, 64)) & map.m_Telling) | map.m_Silent;
        for (; set != 0; set &= set - 1) {
            const auto word = size_t(std::countr_zero(set));
            const WordMap::Member& member = map.m_Members[word];
            const char* const value = words + 4 * word;
            if (member.m_Way == WordMap::Way::Text) {
                const std::string_view text = *reinterpret_cast<const LastingText*>(value);
                StoreAs(at, member.m_KeyBytes);
                at = Reserve(at + member.m_KeyBits / 8,
                             kMaxVarint + LastingText::kReadable + text.size() + room);
                at = PutLastingText(at, text);
                continue;
            }
            char* const next =
                member.m_Way == WordMap::Way::Any ? nullptr : PutShort(at, member, LoadAs<uint32_t>(value));
            at = next ? next : Reserve(WriteMember(at, type.m_Fields[member.m_Field], value), room);
        }
        words += 256;
        left -= 64;
    }
    const std::string& extension = record.Extension();
    at = Reserve(at, extension.size());
    return at + extension.copy(at, extension.size());
}

char* Encoder::WriteMember(char* at, const RecordField& field, const void* member) {
    if (!field.m_Container) return HoldsDefault(field, member) ? at : WriteValue(at, field, member);
    const FieldElements elements = field.m_Container->m_View(member);
    for (size_t i = 0; i < elements.m_Count; ++i) at = WriteValue(at, field, elements[i]);
    return at;
}

char* Encoder::WriteValue(char* at, const RecordField& field, const void* value) {
    at = PutVarint(Reserve(at, 2 * kMaxVarint), field.m_Key);
    switch (field.m_Kind) {
        case FieldKind::Enum:
            m_IsValid &= field.m_Enumeration->Allows(LoadAs<int32_t>(value));
            [[fallthrough]];
        case FieldKind::Int32: return PutVarint(at, uint64_t(int64_t(LoadAs<int32_t>(value))));
        case FieldKind::UInt32: return PutVarint(at, LoadAs<uint32_t>(value));
        case FieldKind::Int64:
        case FieldKind::UInt64: return PutVarint(at, LoadAs<uint64_t>(value));
        case FieldKind::Bool: return PutVarint(at, LoadAs<bool>(value));
        case FieldKind::Float: StoreAs(at, LoadAs<uint32_t>(value)); return at + 4;
        case FieldKind::Double: StoreAs(at, LoadAs<uint64_t>(value)); return at + 8;
        case FieldKind::LastingText: return WriteText(at, *static_cast<const LastingText*>(value));
        case FieldKind::Text:
        case FieldKind::Bytes: return WriteText(at, *static_cast<const std::string*>(value));
        case FieldKind::Record: return WriteNested(at, *static_cast<const Record*>(value));
    }
    return at;
}

char* Encoder::WriteText(char* at, std::string_view text) {
    at = PutVarint(Reserve(at, kMaxVarint + text.size()), text.size());
    return at + text.copy(at, text.size());
}

// The length stands in front but is known last. The room left for it is that of the length before, which
// mostly was a row of the same table; otherwise the record moves.
char* Encoder::WriteNested(char* at, const Record& record) {
    const size_t lengthAt = size_t(at - m_Bytes.data());
    const size_t room = m_LengthSize;
    at = Reserve(WriteRecord(at + room, record), kMaxVarint);

    char* const length = m_Bytes.data() + lengthAt;
    const size_t size = size_t(at - length) - room;
    char digits[kMaxVarint];
    m_LengthSize = size_t(PutVarint(digits, size) - digits);
    if (m_LengthSize != room) std::memmove(length + m_LengthSize, length + room, size);
    std::memcpy(length, digits, m_LengthSize);
    return length + m_LengthSize + size;
}

// In small steps, as new bytes are cleared first; the string itself sees to it that it rarely moves.
char* Encoder::Grow(char* at, size_t size) {
    const size_t used = size_t(at - m_Bytes.data());
    m_Bytes.resize(m_Bytes.size() + m_Bytes.size() / 8 + size + 200);
    m_End = m_Bytes.data() + m_Bytes.size();
    return m_Bytes.data() + used;
}

}  // namespace

bool EncodeRecord(const Record& record, std::string& bytes) { return Encoder(bytes).Encode(record); }

}  // namespace game
