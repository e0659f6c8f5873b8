/*
 * Finds skill stages by group and works out their damage for scripts. Index() sorts the rows into
 * groups, and the lookups by group and stage or by row id both search those groups. The damage
 * methods copy two numbers out of the row found and turn them into a percentage for a level.
 * Index() must have run on the current rows, because the groups hold pointers to them.
 */
#include "config/tables/SkillTables.h"

#include "common/AssetUtility.h"
#include "common/OtherTool.h"
#include "config/TableClass.h"
#include "core/PlainMembers.h"

namespace game {

using Stages = DataConfigSkillStageInfoInfoList;

const ClassOf<SkillStageInfo> SkillStageInfo::s_Class{
    "SkillStageInfo",
    Field("PCTBASE", &SkillStageInfo::PCTBASE),
    Field("PCTBASEGROWTH", &SkillStageInfo::PCTBASEGROWTH),
};

const ClassOf<DataConfigSkillInfoInfoList, IConfig> DataConfigSkillInfoInfoList::s_Class{
    "DataConfigSkillInfoInfoList",
    TableSingleton<DataConfigSkillInfoInfoList>(),
    Method("GetInfoById", &DataConfigSkillInfoInfoList::GetInfoById),
};

// Gives scripts a list of their own in place of a pointer to the group. The list is empty for an
// unknown group, and there is no list at all without data.
static std::optional<std::vector<const Stages::Row*>> ListGroup(const Stages& stages, int32_t group) {
    const Stages::Group* rows = stages.GetSkillStageDataConfigByID(group);
    if (!rows) return std::nullopt;
    return std::vector<const Stages::Row*>(rows->begin(), rows->end());
}

const ClassOf<Stages, IConfig> Stages::s_Class{
    "DataConfigSkillStageInfoInfoList",
    TableMaker<Stages>("DataConfigSkillStageInfoInfoList"),
    TableSingleton<Stages>(),
    TableRows<Stages>("GetAllSkillStageInfoInfo"),
    Property("Data", &Stages::GetData, &Stages::SetData),
    Method("GetSkillStageDataConfigByID", &ListGroup),
    Method("GetSkillStageDataConfigByID", Overload<int32_t, int32_t>(&Stages::GetSkillStageDataConfigByID)),
    Method("GetSkillStageDamageValues", &Stages::GetSkillStageDamageValues),
    Method("GetSkillStageConfigByMainID", &Stages::GetSkillStageConfigByMainID),
    Method("CalculateSkillStageDamageValue", &Stages::CalculateSkillStageDamageValue),
    Method("CalculateSkillStageDamageValueByMainId", &Stages::CalculateSkillStageDamageValueByMainId),
    Method("GetLightingSkillEffectPath", &Stages::GetLightingSkillEffectPath),
};

namespace {

SkillStageInfo DamageOf(const ConfigModel::SkillStageInfoInfo& row) {
    return {row.PCTBASE, row.PCTBASEGROWTH};
}

// The growth is multiplied by the level and added to the base: 1.2 and 0.05 at level 4 give 140.
// Level 0 gives the base alone, and a missing stage gives 0.
float PercentAt(const std::optional<SkillStageInfo>& stage, float level) {
    return stage ? (stage->PCTBASE + stage->PCTBASEGROWTH * level) * 100.0f : 0;
}

}  // namespace

void Stages::Index() { m_Groups.Fill(GetRows(), &Row::SKILL_GROUP); }

auto Stages::GetSkillStageDataConfigByID(int32_t group) const -> const Group* {
    // Shared by all calls, so that a pointer to the empty group stays valid after the return.
    static const Group none;
    if (!m_Data) return nullptr;
    const Group* rows = m_Groups.Find(group);
    return rows ? rows : &none;
}

auto Stages::GetSkillStageDataConfigByID(int32_t group, int32_t stage) const -> Row* {
    // Null is possible here only without data; an unknown group is empty and simply runs through
    // the loop.
    if (const Group* rows = GetSkillStageDataConfigByID(group))
        for (Row* row : *rows)
            if (row->SKILL_STAGE_ID == stage) return row;
    return nullptr;
}

std::optional<SkillStageInfo> Stages::GetSkillStageDamageValues(int32_t group, int32_t stage) const {
    const Row* row = GetSkillStageDataConfigByID(group, stage);
    return row ? std::optional(DamageOf(*row)) : std::nullopt;
}

// The id belongs to a single row, not to a group, so every group may have to be searched. The cost
// grows with the whole table, unlike a lookup by group.
std::optional<SkillStageInfo> Stages::GetSkillStageConfigByMainID(int32_t id) const {
    if (!m_Data) return std::nullopt;
    for (const Group& group : m_Groups.GetAll())
        for (const Row* row : group)
            if (row->ID == id) return DamageOf(*row);
    return std::nullopt;
}

float Stages::CalculateSkillStageDamageValue(int32_t group, int32_t stage, float level) const {
    return PercentAt(GetSkillStageDamageValues(group, stage), level);
}

float Stages::CalculateSkillStageDamageValueByMainId(int32_t id, float level) const {
    return PercentAt(GetSkillStageConfigByMainID(id), level);
}

std::string Stages::GetLightingSkillEffectPath(int32_t group, int32_t stage) const {
    const Row* row = GetSkillStageDataConfigByID(group, stage);
    if (!row) return {};
    std::vector<std::string> points = OtherTool::SplitToString(row->LINEEFFECT_POINT, "|");
    // Makes exactly two points, adding empty texts or dropping extras, so both reads below stay in
    // range. A single point A without an effect gives "|A|".
    points.resize(2);
    // An empty effect id stays empty and is not turned into a path.
    const std::string effect =
        row->LINEEFFECT_ID.empty() ? "" : AssetUtility::Effect::GetEffectPrefabPath(row->LINEEFFECT_ID);
    return effect + "|" + points[0] + "|" + points[1];
}

}  // namespace game
