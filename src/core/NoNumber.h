#pragma once

#include <stdexcept>

namespace game {

class Value;

// An empty value was read as a number or truth value. Who has called with too few arguments may mend it.
struct NoNumber final : std::invalid_argument {
    explicit NoNumber(const Value& value)
        : std::invalid_argument("expected a number or truth value, got nothing"), m_Value(&value) {}
    const Value* m_Value;
};

}  // namespace game
