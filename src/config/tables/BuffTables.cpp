/*
 * Registers the buff and passive skill tables with the script side and answers their lookups.
 * Buffs are found by id through the keyed base, while passive skills go through an index filled by
 * Index(), whose key joins id and level. Index() has to run before a passive skill can be found.
 * Methods meant for scripts return copies of texts in optionals, so a missing row or argument
 * comes out as no value.
 */
#include "config/tables/BuffTables.h"

#include "config/TableClass.h"

namespace game {

using Buffs = DataConfigBuffConfigInfoList;
using PassiveSkills = DataConfigPassiveSkillInfoList;

const ClassOf<Buffs, IConfig> Buffs::s_Class{
    "DataConfigBuffConfigInfoList",
    TableMaker<Buffs>("DataConfigBuffConfigInfoList"),
    TableSingleton<Buffs>(),
    TableRows<Buffs>("GetAllBuffConfigInfo"),
    Property("Data", &Buffs::GetData, &Buffs::SetData),
    Method("GetInfoById", &Buffs::GetInfoById),
    Method("GetBuffArgumentIndex", &Buffs::GetBuffArgumentIndex),
};

const ClassOf<PassiveSkillInfoToLua> PassiveSkillInfoToLua::s_Class{
    "PassiveSkillInfoToLua",
    Field("Desc_Param", &PassiveSkillInfoToLua::Desc_Param),
};

const ClassOf<PassiveSkills, IConfig> PassiveSkills::s_Class{
    "DataConfigPassiveSkillInfoList",
    TableMaker<PassiveSkills>("DataConfigPassiveSkillInfoList"),
    TableSingleton<PassiveSkills>(),
    TableRows<PassiveSkills>("GetAllPassiveSkillInfo"),
    Property("Data", &PassiveSkills::GetData, &PassiveSkills::SetData),
    Method("GetInfoByIdAndLevel", &PassiveSkills::GetInfoByIdAndLevel),
    Method("GetPassiveSkillInfoByIdAndLevel", &PassiveSkills::GetPassiveSkillInfoByIdAndLevel),
};

std::optional<std::string> Buffs::GetBuffArgumentIndex(int32_t id, int32_t index) const {
    const Row* buff = GetInfoById(id);
    // Index 0 needs its own test: it would pass the size check and then wrap round in the
    // subtraction. With three arguments, 1 to 3 are valid and 3 reads element 2.
    if (!buff || index < 1 || static_cast<size_t>(index) > buff->Argument.size()) return std::nullopt;
    return std::string(buff->Argument[static_cast<size_t>(index - 1)]);
}

namespace {

// The id fills the upper 32 bits and the level the lower. The unsigned cast stops a negative level
// from spreading its sign over the id. Id 2 at level 3 gives 8589934595.
int64_t KeyOf(int32_t id, int32_t level) { return int64_t{id} << 32 | static_cast<uint32_t>(level); }

}  // namespace

// A script may load the table once more; what it knows already stays.
void PassiveSkills::Index() {
    List<Row>* rows = GetRows();
    if (!rows) return;
    // Entries are dropped only when m_IsWritten is set; otherwise the new rows are added to those
    // already indexed.
    if (m_IsWritten) m_Infos.Clear();
    m_Infos.Grow(rows->size());
    // The index holds the address of each row, so the rows must not move while it is in use.
    for (Row& row : *rows) m_Infos.Add(KeyOf(row.PassiveSkill_ID, row.PassiveSkill_Lv), &row);
}

auto PassiveSkills::GetInfoByIdAndLevel(int32_t id, int32_t level) const -> Row* {
    return m_Infos.Find(KeyOf(id, level));
}

std::optional<PassiveSkillInfoToLua> PassiveSkills::GetPassiveSkillInfoByIdAndLevel(int32_t id,
                                                                                    int32_t level) const {
    const Row* row = GetInfoByIdAndLevel(id, level);
    return row ? std::optional(PassiveSkillInfoToLua{std::string(row->Desc_Param)}) : std::nullopt;
}

}  // namespace game
