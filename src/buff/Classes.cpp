#include "common/Classes.h"

#include "buff/BuffManager.h"

namespace game {

std::span<const ClassInfo* const> BuffClasses() {
    static const ClassInfo* const classes[] = {
        &BuffAOIInfo::s_Class,
        &BuffManager::s_Class,
    };
    return classes;
}

}  // namespace game
