#pragma once

#include <array>
#include <bit>

#include "base/records/FieldTable.h"

// What the generated sources build their field tables from.

namespace game {

static_assert(std::endian::native == std::endian::little);

template <class T>
constexpr FieldContainer kListOf = {
    sizeof(T),
    [](const void* member) -> FieldElements {
        const auto& list = *static_cast<const List<T>*>(member);
        return {list.data(), list.size(), sizeof(T)};
    },
    [](void* member, size_t count) { static_cast<List<T>*>(member)->reserve(count); },
    [](void* member, size_t count) -> void* {
        auto& list = *static_cast<List<T>*>(member);
        list.resize(count);
        return list.data();
    },
    [](void* member, void* other) { static_cast<List<T>*>(member)->swap(*static_cast<List<T>*>(other)); },
};

template <class T>
constexpr FieldContainer kOptionalOf = {
    sizeof(T),
    [](const void* member) -> FieldElements {
        const auto& optional = *static_cast<const std::optional<T>*>(member);
        return {optional ? &*optional : nullptr, optional ? size_t(1) : 0, sizeof(T)};
    },
    [](void*, size_t) {},
    [](void* member, size_t count) -> void* {
        auto& optional = *static_cast<std::optional<T>*>(member);
        if (count == 0) {
            optional.reset();
            return nullptr;
        }
        return optional ? &*optional : &optional.emplace();
    },
    [](void* member, void* other) {
        static_cast<std::optional<T>*>(member)->swap(*static_cast<std::optional<T>*>(other));
    },
};

// Whether the first word of a member is zero exactly when it holds its default. Lasting texts begin
// with their length.
constexpr bool IsTelling(const RecordField& field) {
    if (field.m_Repeated || field.m_Initial != 0) return false;
    switch (field.m_Kind) {
        case FieldKind::Int32:
        case FieldKind::UInt32:
        case FieldKind::Enum:
        case FieldKind::Float:
        case FieldKind::LastingText: return true;
        default: return false;
    }
}

constexpr WordMap::Way WayOf(const RecordField& field) {
    if (!IsTelling(field)) return WordMap::Way::Any;
    switch (field.m_Kind) {
        case FieldKind::Int32:
        case FieldKind::UInt32: return WordMap::Way::Whole;
        case FieldKind::Float: return WordMap::Way::Float;
        case FieldKind::LastingText: return WordMap::Way::Text;
        default: return WordMap::Way::Any;
    }
}

constexpr uint8_t KeyBits(uint32_t key) { return key < 0x80 ? 8 : key < 0x4000 ? 16 : 24; }

// A key as it is written, the first byte lowest.
constexpr uint32_t KeyBytes(uint32_t key) {
    if (key < 0x80) return key;
    if (key < 0x4000) return (key & 0x7F) | 0x80 | key >> 7 << 8;
    return (key & 0x7F) | 0x80 | ((key >> 7 & 0x7F) | 0x80) << 8 | key >> 14 << 16;
}

template <const auto& Fields, size_t Size>
constexpr auto kWordMapsOf = [] {
    std::array<WordMap, (Size + 255) / 256> maps{};
    for (size_t i = 0; i < std::size(Fields); ++i) {
        const size_t word = Fields[i].m_Offset / 4;
        WordMap& map = maps[word / 64];
        (IsTelling(Fields[i]) ? map.m_Telling : map.m_Silent) |= uint64_t(1) << word % 64;
        map.m_Members[word % 64] = {KeyBytes(Fields[i].m_Key), KeyBits(Fields[i].m_Key), WayOf(Fields[i]),
                                    uint16_t(i)};
    }
    return maps;
}();

constexpr std::array<RecordField, 0> kNoFields;

template <class T, const auto& Fields>
constexpr RecordType Describe(std::string_view name, bool lasting) {
    return {
        name,
        Fields,
        kWordMapsOf<Fields, sizeof(T)>,
        sizeof(T),
        lasting,
        []() -> Record* { return new T; },
        [](Record* record) { delete static_cast<T*>(record); },
    };
}

}  // namespace game
