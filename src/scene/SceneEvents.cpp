/*
 * Describes the structs that the level's events carry, so that their fields can be reached by name
 * at run time. Each entry pairs a string with a member pointer, so renaming a member in the header
 * does not change the name it is known by here.
 */
#include "scene/SceneEvents.h"

#include "engine/Object.h"
#include "schema/ConfigModel/SceneTriggerData.h"

namespace game {

const ClassOf<StopAIInfo> StopAIInfo::s_Class{
    "StopAIInfo",
    Field("IsStop", &StopAIInfo::IsStop),
    Field("StopType", &StopAIInfo::StopType),
};

const ClassOf<OnTriggerInfo> OnTriggerInfo::s_Class{
    "OnTriggerInfo",
    Field("triggerData", &OnTriggerInfo::triggerData),
    Field("triggerID", &OnTriggerInfo::triggerID),
    Field("triggeredObj", &OnTriggerInfo::triggeredObj),
    Field("triggerObj", &OnTriggerInfo::triggerObj),
};

// eState is a plain int32_t, so it has to be compared with the numbers of State: 1 for PickUp, 2
// for Drop.
const ClassOf<SceneUnitStateChangeInfo> SceneUnitStateChangeInfo::s_Class{
    "SceneUnitStateChangeInfo",
    Field("eState", &SceneUnitStateChangeInfo::eState),
    Field("dwObjectId", &SceneUnitStateChangeInfo::dwObjectId),
    Field("nObjectId", &SceneUnitStateChangeInfo::nObjectId),
    Field("dwNpcId", &SceneUnitStateChangeInfo::dwNpcId),
};

const ClassOf<CameraShakeInfo> CameraShakeInfo::s_Class{
    "CameraShakeInfo",
    Field("nType", &CameraShakeInfo::nType),
    Field("Duration", &CameraShakeInfo::Duration),
};

}  // namespace game
