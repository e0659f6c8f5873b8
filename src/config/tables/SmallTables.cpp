/*
 * Indexes UI stories, masks forbidden words and lists developer commands. Each Index() prepares
 * what the lookups of its class use, so it must run again when the rows change. The word filter
 * relies on its patterns and rows having the same order.
 */
#include "config/tables/SmallTables.h"

#include "common/StringUtil.h"
#include "config/TableClass.h"

namespace game {

const ClassOf<DataConfigSystemConstantInfoList, IConfig> DataConfigSystemConstantInfoList::s_Class{
    "DataConfigSystemConstantInfoList",
    TableSingleton<DataConfigSystemConstantInfoList>(),
    Method("GetInfoById", &DataConfigSystemConstantInfoList::GetInfoById),
};

const ClassOf<DataConfigUIStoryInfoList, IConfig> DataConfigUIStoryInfoList::s_Class{
    "DataConfigUIStoryInfoList",
    TableSingleton<DataConfigUIStoryInfoList>(),
    Method("GetConfigByIDAndStage", &DataConfigUIStoryInfoList::GetConfigByIDAndStage),
};

void DataConfigUIStoryInfoList::Index() { m_Stories.Fill(GetRows(), &Row::STORY_ID); }

// The first row with the stage wins; an unknown story or stage gives null.
auto DataConfigUIStoryInfoList::GetConfigByIDAndStage(int32_t story, int32_t stage) const -> Row* {
    if (const Group* rows = m_Stories.Find(story))
        for (Row* row : *rows)
            if (row->STORY_STAGE == stage) return row;
    return nullptr;
}

void DataConfigForbiddenStrList::Index() {
    m_Patterns.clear();
    // Plain words get an empty slot, which keeps pattern i beside row i.
    if (const List<Row>* rows = GetRows())
        for (const Row& row : *rows)
            m_Patterns.push_back(StringUtil::Contains(row.STR, "*") ? std::optional<Regex>(row.STR)
                                                                    : std::nullopt);
}

std::tuple<bool, std::string> DataConfigForbiddenStrList::ContainForbiddenWords(
    const std::string& text) const {
    std::string masked = text;
    bool found = false;
    const List<Row>* rows = GetRows();
    for (size_t i = 0; rows && i < rows->size() && i < m_Patterns.size(); ++i) {
        const Row& row = (*rows)[i];
        // Rows without a word are passed over but still count in the numbering.
        if (row.STR.empty()) continue;
        if (m_Patterns[i]) {
            // Patterns work on the text as masked so far, whereas plain words are looked for in
            // the original.
            found |= m_Patterns[i]->Replace(masked, row.STRREPLACE);
        } else if (StringUtil::Contains(text, row.STR)) {
            masked = StringUtil::Replace(std::move(masked), row.STR, row.STRREPLACE);
            found = true;
        }
    }
    return {found, masked};
}

void DataConfigGMTableInfo::Index() {
    // Must come first, since GetInfoById below reads the index that it builds.
    KeyedConfig::Index();
    m_Commands.clear();
    // A row is listed only if its id leads back to that very row, which drops repeats.
    if (List<Row>* rows = GetRows())
        for (Row& row : *rows)
            if (GetInfoById(row.ID) == &row) m_Commands.push_back(&row);
}

}  // namespace game
