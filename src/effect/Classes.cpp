#include "common/Classes.h"

#include "effect/EffectManager.h"
#include "effect/TarnSoundComponent.h"

namespace game {

std::span<const ClassInfo* const> EffectClasses() {
    static const ClassInfo* const classes[] = {
        &EffectManager::s_Class,
        &TarnSoundComponent::s_Class,
    };
    return classes;
}

}  // namespace game
