/*
 * Hands out ids and generations to Live objects, so that a handle kept after its object's end no
 * longer matches when the id is used again.
 */
#include "core/Live.h"

#include <stdexcept>
#include <vector>

#include "base/Log.h"

namespace game {
namespace {

struct Table {
    std::vector<uint32_t> m_Generations{1};  // id 0 names nothing
    std::vector<uint32_t> m_Free;
};

// Never destroyed: static things may outlive every other static thing.
Table& GetTable() {
    static Table& table = *new Table;
    return table;
}

uint32_t s_None = 1;

}  // namespace

uint32_t* Handle::s_Generations = &s_None;

Live::Live(const ClassInfo* itsClass) : m_Class(itsClass) {
    Table& table = GetTable();
    if (table.m_Free.empty()) {
        table.m_Free.push_back(static_cast<uint32_t>(table.m_Generations.size()));
        table.m_Generations.push_back(0);
        // The push_back may have moved the array, so the shared pointer is taken again.
        Handle::s_Generations = table.m_Generations.data();
    }
    m_Handle.m_Id = table.m_Free.back();
    table.m_Free.pop_back();
    // Generations are odd during a life and even after it: a fresh slot goes from 0 to 1, Expire
    // makes it 2, the next owner 3.
    m_Handle.m_Generation = ++table.m_Generations[m_Handle.m_Id];
}

Live::~Live() { Expire(); }

void Live::Expire() {
    if (!IsAlive()) return;
    Table& table = GetTable();
    ++table.m_Generations[m_Handle.m_Id];
    table.m_Free.push_back(m_Handle.m_Id);
}

void ThrowMissing(const std::type_info& what) { throw std::runtime_error(PlainName(what) + " is missing"); }

}  // namespace game
