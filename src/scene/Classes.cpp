#include "common/Classes.h"

#include "scene/CameraComponent.h"
#include "scene/SceneDataManager.h"

namespace game {

std::span<const ClassInfo* const> SceneClasses() {
    static const ClassInfo* const classes[] = {
        &CameraComponent::s_Class,
        &CameraShakeInfo::s_Class,
        &LevelScriptBase::s_Class,
        &LevelScriptTable::s_Class,
        &OnTriggerInfo::s_Class,
        &SceneDataManager::s_Class,
        &SceneNodeTrigger::s_Class,
        &SceneTrigger::s_Class,
        &SceneUnit::s_Class,
        &SceneUnitData::s_Class,
        &SceneUnitStateChangeInfo::s_Class,
        &SceneUnit_Crush::s_Class,
        &SceneUnit_CrushData::s_Class,
        &SceneUnit_Interactive::s_Class,
        &SceneUnit_InteractiveData::s_Class,
        &SceneUnit_Pickup::s_Class,
        &SceneUnit_PickupData::s_Class,
        &StopAIInfo::s_Class,
        &TriggerTag::s_Class,
    };
    return classes;
}

}  // namespace game
