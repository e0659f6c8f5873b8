#include "common/Classes.h"

#include "scene/CameraComponent.h"
#include "scene/SceneDataManager.h"
#include "scene/SceneExtension.h"
#include "scene/look/Delays.h"
#include "scene/look/SceneAlphaSetting.h"
#include "scene/look/SceneClips.h"
#include "scene/look/SceneLight.h"
#include "scene/look/SceneSettings.h"
#include "scene/look/StaticBatch.h"
#include "scene/units/Occupy.h"
#include "scene/units/Trap.h"
#include "scene/units/Vehicle.h"

namespace game {

std::span<const ClassInfo* const> SceneClasses() {
    static const ClassInfo* const classes[] = {
        &CameraAnimEventCallback::s_Class,
        &CameraComponent::s_Class,
        &CameraShakeInfo::s_Class,
        &DelayTODisable::s_Class,
        &DelayToEnable::s_Class,
        &LevelScriptBase::s_Class,
        &LevelScriptTable::s_Class,
        &LockPlayerCheck::s_Class,
        &OnTriggerInfo::s_Class,
        &PlayAnimationEnterPlayLeave::s_Class,
        &RendererLightMapSetting::s_Class,
        &SceneAlphaSetting::s_Class,
        &SceneDataManager::s_Class,
        &SceneEffectPlayAnimationOnTrigger::s_Class,
        &SceneEffectSetting::s_Class,
        &SceneLightMapSetting::s_Class,
        &SceneNodeTrigger::s_Class,
        &ScenePlantSetting::s_Class,
        &ScenePlayObjAnimation::s_Class,
        &ScenePrefabMgr::s_Class,
        &SceneTrigger::s_Class,
        &SceneUnit::s_Class,
        &SceneUnitAnimation::s_Class,
        &SceneUnitData::s_Class,
        &SceneUnitStateChangeInfo::s_Class,
        &SceneUnitTriggerAgent::s_Class,
        &SceneUnit_AutoPickup::s_Class,
        &SceneUnit_Crush::s_Class,
        &SceneUnit_CrushData::s_Class,
        &SceneUnit_DropAndDestory::s_Class,
        &SceneUnit_DropAndDestoryData::s_Class,
        &SceneUnit_Interactive::s_Class,
        &SceneUnit_InteractiveData::s_Class,
        &SceneUnit_Occupy::s_Class,
        &SceneUnit_OccupyData::s_Class,
        &SceneUnit_OnlyShow::s_Class,
        &SceneUnit_OnlyShowData::s_Class,
        &SceneUnit_Pickup::s_Class,
        &SceneUnit_PickupData::s_Class,
        &SceneUnit_Trap::s_Class,
        &SceneUnit_TrapData::s_Class,
        &SceneUnit_Trigger::s_Class,
        &SceneUnit_Vehicle::s_Class,
        &SceneUnit_VehicleData::s_Class,
        &SpotLightController::s_Class,
        &StaticBatch::s_Class,
        &StopAIInfo::s_Class,
        &TriggerTag::s_Class,
        &kSceneExtension,
    };
    return classes;
}

}  // namespace game
