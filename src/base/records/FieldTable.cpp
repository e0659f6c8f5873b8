#include "base/records/FieldTable.h"

#include <algorithm>

namespace game {

const Enumeration::Entry* Enumeration::Find(int32_t value) const {
    const auto entry = std::ranges::lower_bound(m_Entries, value, {}, &Entry::m_Value);
    return entry != m_Entries.end() && entry->m_Value == value ? &*entry : nullptr;
}

const RecordField* RecordType::FindTag(uint64_t tag) const {
    const auto field = std::ranges::lower_bound(m_Fields, tag, {}, &RecordField::m_Tag);
    return field != m_Fields.end() && field->m_Tag == tag ? &*field : nullptr;
}

const RecordField* RecordType::FindName(std::string_view wanted) const {
    const auto field = std::ranges::find(m_Fields, wanted, &RecordField::m_Name);
    return field != m_Fields.end() ? &*field : nullptr;
}

namespace {

template <class T>
const T* FindByName(std::span<const T* const> types, std::string_view name) {
    const auto type = std::ranges::lower_bound(types, name, {}, &T::m_Name);
    return type != types.end() && (*type)->m_Name == name ? *type : nullptr;
}

}  // namespace

const RecordType* FindRecordType(std::string_view fullName) { return FindByName(AllRecordTypes(), fullName); }
const Enumeration* FindEnumeration(std::string_view fullName) {
    return FindByName(AllEnumerations(), fullName);
}

OwnedRecord CreateRecord(const RecordType& type) { return OwnedRecord(type.m_Create()); }

}  // namespace game
