#include "config/tables/AITables.h"

namespace game {

void DataConfigCharacterStageAIInfoList::Index() {
    List<Row>* rows = GetRows();
    m_Groups.Reset(rows ? rows->size() : 0);
    if (!rows) return;
    for (Row& row : *rows) m_Groups.Add(row.CHARACTER_AI, &row);
}

auto DataConfigCharacterStageAIInfoList::GetCharacterStageAIInfoByAIGroupIdAndStageId(int32_t group,
                                                                                      int32_t stage) const
    -> Row* {
    if (const std::vector<Row*>* rows = m_Groups.Find(group))
        for (Row* row : *rows)
            if (row->CHARACTER_STAGE_AI == stage) return row;
    return nullptr;
}

}  // namespace game
