#pragma once

#include "core/Value.h"

// An enumeration whose constants scripts know by name. Its list is told once:
//     #define CAMP_TYPES(X) X(Unknown, 0) X(Player, 1) X(Enemy, 2)
//     NAMED_ENUM(CampType, CAMP_TYPES)
#define NAMED_ENUM_CONSTANT(name, value) name = value,
#define NAMED_ENUM_NAME(name, value) {#name, value},
#define NAMED_ENUM(type, list)                                       \
    enum class type : int32_t { list(NAMED_ENUM_CONSTANT) };         \
    inline std::span<const EnumName> NamesOf(type) {                 \
        static constexpr EnumName names[] = {list(NAMED_ENUM_NAME)}; \
        return names;                                                \
    }
