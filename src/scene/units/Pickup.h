#pragma once

#include "scene/units/SceneUnit.h"

namespace game {

class SceneUnit_PickupData final : public SceneUnitData {
public:
    static const ClassOf<SceneUnit_PickupData, SceneUnitData> s_Class;
    // Without a durability of its own it has that of its row.
    SceneUnit_PickupData(const SceneUnitRow& row, int32_t label, bool isDropped, int32_t durability);

    int32_t Durability;  // of the weapon that it gives
    bool IsDrop;         // it first falls to the ground
};

// Lies about until somebody who stands in it takes it.
class SceneUnit_Pickup : public SceneUnit {
public:
    static const ClassOf<SceneUnit_Pickup, SceneUnit> s_Class;

    void PickUp(Character& character);

protected:
    void OnShow(const Value& userData) override;
    void OnHide(bool isShutdown, const Value& userData) override;
    void OnUpdate(float seconds, float unscaledSeconds) override;

private:
    void OnTriggerStay(Collider& other) override;
    void OnTriggerExit(Collider& other) override;
};

}  // namespace game
