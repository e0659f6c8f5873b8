/*
 * Describes config tables to the scripts, which create, fill and read them, and answers lookups
 * that need more than a row's id. A table enters one shared list when it is built, so ClearAll
 * reaches them in one call. The class tables tie script names to C++ methods.
 */
#include "config/LuaTables.h"

#include <stdexcept>

#include "common/StringUtil.h"

namespace game {

static std::vector<LuaTable*>& AllTables() {
    // Made on first use, so that tables built during static initialisation can register in any
    // order, and not deleted, so that the list outlasts them.
    static auto& all = *new std::vector<LuaTable*>;
    return all;
}

LuaTable::LuaTable() { AllTables().push_back(this); }

void LuaTable::ClearAll() {
    for (LuaTable* table : AllTables()) table->Clear();
}

// The class name doubles as the script name. The commas yield several members at once, so this
// belongs inside an initialiser list.
#define TABLE_MEMBERS(table)                                               \
    Function(                                                              \
        #table, +[]() -> table* { return new table; }),                    \
        Function(                                                          \
            "Singleton", +[]() -> table* { return &table::Singleton(); }), \
        Method("AddInfo", &table::AddInfo), table::ListForScripts(),       \
        Method("GetInfoById", &table::GetInfoById), Method("Clear", &table::Clear)

#define TABLE_CLASS(table) const ClassOf<table> table::s_Class{#table, TABLE_MEMBERS(table)};

TABLE_CLASS(DataConfigMonsterInformationInfoList)
TABLE_CLASS(DataConfigNpcInformationInfoList)
TABLE_CLASS(DataConfigPetInformationInfoList)
TABLE_CLASS(DataConfigPropertyTransformInfoList)
TABLE_CLASS(DataConfigRoleLevelConfigInfoList)

const ClassOf<DataConfigPropertyConfigInfoList> DataConfigPropertyConfigInfoList::s_Class{
    "DataConfigPropertyConfigInfoList",
    TABLE_MEMBERS(DataConfigPropertyConfigInfoList),
    Method("GetPropertyPercentage", &DataConfigPropertyConfigInfoList::GetPropertyPercentage),
    Method("GetPropertyRelationId", &DataConfigPropertyConfigInfoList::GetPropertyRelationId),
};

// The relation is stored as text, so the id is compared as text: 3 finds "3" but not "03". With
// row 5 related to "3", this gives 5 for 3, and GetPropertyRelationId gives 3 for 5.
int32_t DataConfigPropertyConfigInfoList::GetPropertyPercentage(int32_t id) const {
    const std::string text = std::to_string(id);
    for (const Shared<PropertyConfigInfo>& row : GetAllInfo())
        if (row->PropertyRelation == text) return row->PropertyID;
    return -1;
}

int32_t DataConfigPropertyConfigInfoList::GetPropertyRelationId(int32_t id) const {
    // A row with an empty relation does not end the search.
    for (const Shared<PropertyConfigInfo>& row : GetAllInfo())
        if (row->PropertyID == id && !row->PropertyRelation.empty())
            return StringUtil::Find<int32_t>(row->PropertyRelation).value_or(-1);
    return -1;
}

void DataConfigRoleLevelPropertyInfoList::AddInfo(int32_t job, int32_t level, RoleLevelPropertyInfo& row) {
    // emplace leaves an existing row alone, so the first one stays when this throws.
    if (!m_AllInfo[job].emplace(level, &row).second)
        throw std::logic_error("level " + std::to_string(level) + " of job " + std::to_string(job) +
                               " is there already");
}

RoleLevelPropertyInfo* DataConfigRoleLevelPropertyInfoList::GetInfoByJobAndLevel(int32_t job,
                                                                                 int32_t level) const {
    const auto levels = m_AllInfo.find(job);
    if (levels == m_AllInfo.end()) return nullptr;
    const auto row = levels->second.find(level);
    return row == levels->second.end() ? nullptr : row->second.Get();
}

}  // namespace game
