/*
 * Registers the map, action and level tables with scripts and loads the level scripts. Index()
 * goes through the names in the script table, has each one parsed, and keeps the results by name.
 * Finding a stage then takes two steps: get the script by name, then search its rows for the stage
 * number.
 */
#include "config/tables/SceneTables.h"

#include "config/TableClass.h"

namespace game {

using Maps = DataConfigMapConfigInfoList;

const ClassOf<Maps, IConfig> Maps::s_Class{
    "DataConfigMapConfigInfoList",
    TableMaker<Maps>("DataConfigMapConfigInfoList"),
    TableSingleton<Maps>(),
    TableRows<Maps>("GetAllMapConfigInfo"),
    Property("Data", &Maps::GetData, &Maps::SetData),
    Method("GetInfoById", &Maps::GetInfoById),
};

const ClassOf<DataConfigActionInfoList, IConfig> DataConfigActionInfoList::s_Class{
    "DataConfigActionInfoList",
    TableSingleton<DataConfigActionInfoList>(),
    Method("GetConfigByID", &DataConfigActionInfoList::GetConfigByID),
};

const ClassOf<DataConfigLevelConfigInfoList, IConfig> DataConfigLevelConfigInfoList::s_Class{
    "DataConfigLevelConfigInfoList",
    TableSingleton<DataConfigLevelConfigInfoList>(),
    Method("GetInfoById", &DataConfigLevelConfigInfoList::GetInfoById),
};

void DataConfigLevelScriptInfoList::Index() {
    List<Row>* rows = GetRows();
    // Done before the early return, so the index is reset even when there are no rows.
    m_ScriptInfos.Reset(rows ? rows->size() : 0);
    if (!rows) return;
    // A name already indexed is not parsed again. One that failed to parse is not recorded, so a
    // later row with the same name tries once more.
    for (const Row& row : *rows)
        if (!m_ScriptInfos.Find(row.ScriptName))
            if (Script* script = AnalyConfig<Script>(row.ScriptName))
                m_ScriptInfos.Add(row.ScriptName, script);
}

auto DataConfigLevelScriptInfoList::GetStageInfoById(std::string_view script) const -> Script* {
    return m_ScriptInfos.Find(script);
}

// Works on the rows it is given and needs no table; null means that no row has this stage.
ConfigModel::LevelScriptInfo* DataConfigLevelScriptInfoList::GetStageInfoById(
    List<ConfigModel::LevelScriptInfo>& rows, int32_t stage) {
    for (ConfigModel::LevelScriptInfo& row : rows)
        if (row.ScriptStage == stage) return &row;
    return nullptr;
}

}  // namespace game
