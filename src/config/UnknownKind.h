#pragma once

#include <cstdint>
#include <string_view>

namespace game {

// For a row whose number names nothing that there is: the log tells it, once.
//     LogUnknownKind("BuffConfig", row.Buff_ID, "BUFF_Type", row.BUFF_Type);
void LogUnknownKind(std::string_view table, int64_t row, std::string_view column, int64_t number);

}  // namespace game
