/*
 * Reads and writes members of objects and records by their tables, and searches the tables from a
 * class up through its parents. Fields are reached by their offset from the owner's address, other
 * members through a type-erased call.
 */
#include "core/Class.h"

#include <stdexcept>

namespace game {

Value Member::Get(const void* owner) const {
    if (m_Sort == Sort::Field) return m_Load(static_cast<const char*>(owner) + m_Offset);
    Value value;
    m_Get.Call(static_cast<Live*>(const_cast<void*>(owner)), nullptr, value);
    return value;
}

void Member::Set(void* owner, const Value& value) const {
    Value none;
    // A static property is refused even when it has a setter, because IsWritable admits only
    // fields and properties of an object.
    if (!IsWritable()) throw std::invalid_argument(std::string(m_Name) + " cannot be written");
    if (m_Sort == Sort::Field) m_Store(static_cast<char*>(owner) + m_Offset, value);
    else m_Set.Call(static_cast<Live*>(owner), &value, none);
}

bool ClassInfo::Is(const ClassInfo& other) const {
    for (const ClassInfo* c = this; c; c = c->m_Parent)
        if (c == &other) return true;
    return false;
}

const Member* ClassInfo::Find(std::string_view name) const {
    for (const ClassInfo* c = this; c; c = c->m_Parent)
        for (const Member& member : c->m_Members)
            if (name == member.m_Name) return &member;
    return nullptr;
}

std::vector<const ClassInfo*> JoinClasses(std::initializer_list<std::span<const ClassInfo* const>> lists) {
    std::vector<const ClassInfo*> all;
    for (const auto list : lists) all.insert(all.end(), list.begin(), list.end());
    return all;
}

}  // namespace game
