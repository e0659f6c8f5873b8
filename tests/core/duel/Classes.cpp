#include "core/duel/Classes.h"

#include "core/duel/BuffManager.h"
#include "core/duel/Character.h"
#include "core/duel/HudBar.h"

namespace game {

std::span<const ClassInfo* const> GameClasses() {
    static const ClassInfo* const classes[] = {
        &AttackInfo::s_Class,
        &BuffManager::s_Class,
        &Character::s_Class,
        &HudBar::s_Class,
    };
    return classes;
}

}  // namespace game
