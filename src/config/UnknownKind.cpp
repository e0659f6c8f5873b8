/*
 * Turns a row's unknown number into a log line such as "BuffConfig 12: there is no BUFF_Type 99".
 */
#include "config/UnknownKind.h"

#include <string>

#include "base/Log.h"

namespace game {

void LogUnknownKind(std::string_view table, int64_t row, std::string_view column, int64_t number) {
    LogErrorOnce(std::string(table) + " " + std::to_string(row) + ": there is no " + std::string(column) +
                 " " + std::to_string(number));
}

}  // namespace game
