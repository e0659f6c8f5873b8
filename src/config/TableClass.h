#pragma once

#include "config/ConfigBase.h"

// Members that every table which scripts know has in its class table.

namespace game {

// DataConfigMapConfigInfoList(): an empty table, which is the current one from now on.
template <class Table>
Member TableMaker(const char* name) {
    return Function(
        name, +[]() -> Table* { return new Table; });
}

template <class Table>
Member TableSingleton() {
    return Function(
        "Singleton", +[]() -> Table* { return &Table::Singleton(); });
}

// The list of all rows itself; nil without a file.
template <class Table>
Member TableRows(const char* name) {
    Member rows = Property(name, &Table::GetData);
    rows.m_Sort = Member::Sort::Method;
    return rows;
}

}  // namespace game
