#pragma once

#include "scene/units/SceneUnit.h"

namespace game {

class SceneUnit_PickupData final : public SceneUnitData {
public:
    static const ClassOf<SceneUnit_PickupData, SceneUnitData> s_Class;
    // Without a durability of its own it has that of its row.
    SceneUnit_PickupData(const SceneUnitRow& row, int32_t label, bool isDropped = false,
                         int32_t durability = 0);

    int32_t Durability;  // of the weapon that it gives
    bool IsDrop;         // it first falls to the ground, which is its default clip
};

// Lies about until somebody who stands in it takes it.
class SceneUnit_Pickup : public SceneUnit {
public:
    static const ClassOf<SceneUnit_Pickup, SceneUnit> s_Class;

    void PickUp(Character& character);  // whether it is active or not

protected:
    void OnShow(const Value& userData) override;
    void OnHide(bool isShutdown, const Value& userData) override;
    void OnUpdate(float seconds, float unscaledSeconds) override;

private:
    void OnTriggerStay(Collider& other) override;
    void OnTriggerExit(Collider& other) override;

    bool m_IsFalling = false;
};

// After a while it flies to somebody near, or to a place of the interface, and is his when it arrives.
class SceneUnit_AutoPickup final : public SceneUnit_Pickup {
public:
    static const ClassOf<SceneUnit_AutoPickup, SceneUnit_Pickup> s_Class;

private:
    enum class FlyTarget : int32_t { MainPlayer, RightTopScore };  // any other: it stays

    void OnUpdate(float seconds, float unscaledSeconds) override;
    FlyTarget GetFlyTarget() const { return static_cast<FlyTarget>(GetRow().Param1); }
    void Wait(float seconds);
    void FlyToCollector(float seconds);
    void FlyToScore();
    void OnScoreReached();

    float m_Timer = 0;
    bool m_IsFly = false, m_IsFlyToScore = false;
    Ref<Character> m_FlyToTarget;
};

}  // namespace game
