#include "common/Classes.h"

#include "scene/CameraComponent.h"
#include "scene/SceneDataManager.h"

namespace game {

std::span<const ClassInfo* const> SceneClasses() {
    static const ClassInfo* const classes[] = {
        &CameraComponent::s_Class,
        &SceneDataManager::s_Class,
    };
    return classes;
}

}  // namespace game
