#include "config/UnknownKind.h"

#include <set>
#include <string>

#include "base/Log.h"

namespace game {

void LogUnknownKind(std::string_view table, int64_t row, std::string_view column, int64_t number) {
    static std::set<std::string> told;
    const std::string text = std::string(table) + " " + std::to_string(row) + ": there is no " +
                             std::string(column) + " " + std::to_string(number);
    if (told.insert(text).second) LogError(text);
}

}  // namespace game
