#pragma once

#include <array>
#include <cstddef>
#include <cstring>
#include <memory>
#include <span>
#include <string_view>

#include "base/records/Record.h"

// The field tables that the build makes from schema/. Everything that handles records in general (encoding,
// dump, JSON, scripts) is written over them.

namespace game {

enum class FieldKind : uint8_t {
    Int32,
    Int64,
    UInt32,
    UInt64,
    Float,
    Double,
    Bool,
    Enum,
    LastingText,  // in config rows
    Text,         // std::string, in messages
    Bytes,        // std::string, never in a member itself but in its container
    Record,
};

// How a value lies in the bytes: the low three bits of the key in front of it.
enum class WireType : uint8_t {
    Varint = 0,
    Fixed64 = 1,
    Length = 2,
    GroupStart = 3,
    GroupEnd = 4,
    Fixed32 = 5
};

constexpr WireType WireOf(FieldKind kind) {
    switch (kind) {
        case FieldKind::Float: return WireType::Fixed32;
        case FieldKind::Double: return WireType::Fixed64;
        case FieldKind::LastingText:
        case FieldKind::Text:
        case FieldKind::Bytes:
        case FieldKind::Record: return WireType::Length;
        default: return WireType::Varint;
    }
}

struct Enumeration {
    struct Entry {
        int32_t m_Value;
        std::string_view m_Name;
    };

    std::string_view m_Name;           // with its package
    std::span<const Entry> m_Entries;  // by ascending value
    bool m_Closed;                     // messages refuse undeclared values, config rows take them

    const Entry* Find(int32_t value) const;
    bool Allows(int32_t value) const { return !m_Closed || Find(value); }
};

// What a member holds that may hold any number of values: a List, or a std::optional with one at most.
struct FieldElements {
    const void* m_First;
    size_t m_Count;
    size_t m_Stride;

    const void* operator[](size_t index) const {
        return static_cast<const char*>(m_First) + index * m_Stride;
    }
};

struct FieldContainer {
    size_t m_Stride;
    FieldElements (*m_View)(const void* member);
    void (*m_Reserve)(void* member, size_t count);
    void* (*m_Resize)(void* member, size_t count);  // gives the first element
    void (*m_Swap)(void* member, void* other);
};

struct RecordField {
    std::string_view m_Name;
    uint16_t m_Tag;
    FieldKind m_Kind;
    bool m_Repeated = false;
    uint32_t m_Offset;
    int32_t m_Initial = 0;  // an enumeration's; every other member starts as zero or empty
    uint32_t m_Key = uint32_t(m_Tag) << 3 | uint32_t(WireOf(m_Kind));  // stands in front of each value
    const FieldContainer* m_Container = nullptr;  // of repeated members, nested records and bytes
    const RecordType* m_Record = nullptr;
    const Enumeration* m_Enumeration = nullptr;

    const void* In(const Record& owner) const { return reinterpret_cast<const char*>(&owner) + m_Offset; }
    void* In(Record& owner) const { return reinterpret_cast<char*>(&owner) + m_Offset; }
};

// Leads the encoder to the members that are set without a look at the others, which are the most. Each of
// these maps stands for 64 words, of 4 bytes, of a record.
struct WordMap {
    // The member that begins at a word. What config rows are full of has a short way, for which this is all
    // that the encoder needs to know.
    enum class Way : uint8_t { Any, Whole, Float, Text };
    struct Member {
        uint32_t m_KeyBytes;  // its key as it is written, the first byte lowest
        uint8_t m_KeyBits;
        Way m_Way;
        uint16_t m_Field;
    };

    uint64_t m_Telling;  // a bit for each word: a member begins there that is set when the word is not zero
    uint64_t m_Silent;   // a member begins there that must be looked at
    std::array<Member, 64> m_Members;
};

// Values are read and written as bytes: to the compiler an enumeration is no int32_t.
template <class T>
T LoadAs(const void* from) {
    T value;
    std::memcpy(&value, from, sizeof value);
    return value;
}

template <class T>
void StoreAs(void* to, T value) {
    std::memcpy(to, &value, sizeof value);
}

struct RecordType {
    std::string_view m_Name;                // with its package
    std::span<const RecordField> m_Fields;  // by ascending tag
    std::span<const WordMap> m_Words;
    uint32_t m_Size;
    bool m_Lasting;  // a config row, whose texts are views into lasting bytes
    Record* (*m_Create)();
    void (*m_Destroy)(Record* record);

    const RecordField* FindTag(uint64_t tag) const;
    const RecordField* FindName(std::string_view name) const;  // slow: scripts look a name up once
};

struct RecordDeleter {
    void operator()(Record* record) const { record->GetType().m_Destroy(record); }
};
using OwnedRecord = std::unique_ptr<Record, RecordDeleter>;

// All types of the schema, by name.
std::span<const RecordType* const> AllRecordTypes();
std::span<const Enumeration* const> AllEnumerations();

// By full name, such as "BGLogin.BGRoleListResp"; none when the schema lacks it.
const RecordType* FindRecordType(std::string_view fullName);
const Enumeration* FindEnumeration(std::string_view fullName);
OwnedRecord CreateRecord(const RecordType& type);

// For records whose type is known only at run time; both are of the same. Others are copied with "=".
void CopyRecord(const Record& from, Record& to);
void CopyMember(const RecordField& field, const Record& from, Record& to);

}  // namespace game
