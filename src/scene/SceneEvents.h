#pragma once

#include "core/Class.h"

namespace ConfigModel {
struct SceneTriggerData;
}

// What the events of a level carry.
namespace game {

class Object;

// Stops groups of fighters from acting by themselves, or lets them go on.
struct StopAIInfo {
    static const ClassOf<StopAIInfo> s_Class;
    bool IsStop = false;
    int32_t StopType = 0;  // 0 players, -1 everybody, -2 monsters, -3 while a close-up shows
};

// Somebody has entered or left a trigger volume of the map, or the box of a node lock.
struct OnTriggerInfo {
    static const ClassOf<OnTriggerInfo> s_Class;
    const ConfigModel::SceneTriggerData* triggerData = nullptr;  // none for a node lock
    int32_t triggerID = 0;                                       // the node lock's id
    Ref<Object> triggeredObj;                                    // who
    Ref<Object> triggerObj;                                      // the volume; none for a node lock
};

// The server says that a character has taken a scene unit, or has lost its weapon.
struct SceneUnitStateChangeInfo {
    static const ClassOf<SceneUnitStateChangeInfo> s_Class;
    enum State : int32_t { PickUp = 1, Drop = 2 };
    int32_t eState = 0;
    uint64_t dwObjectId = 0;  // the server's id of the unit
    int32_t nObjectId = 0;    // its row
    int64_t dwNpcId = 0;      // the character
};

enum class CameraAnimationType : int32_t {
    None,  // ends the shake that runs
    ForcedSlightShake,
    ForcedMediumShake,
    ForcedViolentShake,
    ForcedSuperViolentShake,
    HitSlightShake,
    HitMediumShake,
    HitViolentShake,
    HitSuperViolentShake,
    HitSlightToMediumShake,
    HitMediumToViolentShake,
};

// A shake that lasts for another time than its kind's own.
struct CameraShakeInfo {
    static const ClassOf<CameraShakeInfo> s_Class;
    int32_t nType = 0;
    float Duration = 0;  // seconds
};

}  // namespace game
