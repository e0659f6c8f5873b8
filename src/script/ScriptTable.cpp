#include "script/ScriptTable.h"

namespace game {

const ClassOf<ScriptTable, Component> ScriptTable::s_Class{
    "ScriptTable",
    Property("Table", &ScriptTable::GetTable),
    Method("SetTable", &ScriptTable::SetTable),
};

void ScriptTable::SetTable(const ScriptRef& table) {
    m_Table = table;
    if (IsRunning()) Forward("OnEnable");
}

void ScriptTable::Forward(const char* function) {
    if (const ScriptRef table = m_Table) table->CallOwn(function);
}

}  // namespace game
