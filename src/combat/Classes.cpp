#include "common/Classes.h"

#include "combat/BattleManager.h"
#include "combat/BulletComponent.h"
#include "combat/WeaponComponent.h"

namespace game {

std::span<const ClassInfo* const> CombatClasses() {
    static const ClassInfo* const classes[] = {
        &BattleManager::s_Class,
        &BulletComponent::s_Class,
        &WeaponComponent::s_Class,
    };
    return classes;
}

}  // namespace game
