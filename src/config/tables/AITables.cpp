/*
 * Groups the stages by CHARACTER_AI, then finds one by walking its group.
 */
#include "config/tables/AITables.h"

namespace game {

void DataConfigCharacterStageAIInfoList::Index() { m_Groups.Fill(GetRows(), &Row::CHARACTER_AI); }

auto DataConfigCharacterStageAIInfoList::GetCharacterStageAIInfoByAIGroupIdAndStageId(int32_t group,
                                                                                      int32_t stage) const
    -> Row* {
    // An unknown group gives nullptr; of equal stages the first in the table wins.
    if (const Group* rows = m_Groups.Find(group))
        for (Row* row : *rows)
            if (row->CHARACTER_STAGE_AI == stage) return row;
    return nullptr;
}

}  // namespace game
