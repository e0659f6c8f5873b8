#include "common/Classes.h"

#include "hud/UIHUDManager.h"

namespace game {

std::span<const ClassInfo* const> HudClasses() {
    static const ClassInfo* const classes[] = {
        &UIHUDManager::s_Class,
    };
    return classes;
}

}  // namespace game
