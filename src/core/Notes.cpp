/*
 * Keeps named values for Live objects outside the objects themselves, in one map by address.
 */
#include <unordered_map>

#include "core/PlainMembers.h"

namespace game {

Value& NoteOf(const Live& owner, const char* name) {
    struct Notes {
        Handle m_Owner;
        std::map<std::string_view, Value> m_Values;
    };
    static auto& all = *new std::unordered_map<const Live*, Notes>;
    const auto known = all.find(&owner);
    if (known != all.end() && known->second.m_Owner == owner.GetHandle()) return known->second.m_Values[name];
    // A new object may lie at a dead one's address; this drops the dead one's notes, so the new
    // one starts empty.
    std::erase_if(all, [](const auto& entry) { return !entry.second.m_Owner.IsAlive(); });
    Notes& notes = all[&owner];
    notes.m_Owner = owner.GetHandle();
    return notes.m_Values[name];
}

}  // namespace game
