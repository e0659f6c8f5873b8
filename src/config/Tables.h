#pragma once

#include <span>
#include <string_view>

namespace game {

class IConfig;
struct RecordType;

struct TableKind {
    std::string_view m_Name;   // of its file
    const RecordType* m_Type;  // what the file holds
    IConfig* (*m_Make)();
};

// Every table, in the order in which they load.
std::span<const TableKind> AllTables();

}  // namespace game
