#include "common/Classes.h"

#include "ai/AIFSM.h"

namespace game {

std::span<const ClassInfo* const> AIClasses() {
    static const ClassInfo* const classes[] = {
        &AIFSM::s_Class,
        &AIFSMState::s_Class,
        &AIConditionManager::s_Class,
    };
    return classes;
}

}  // namespace game
