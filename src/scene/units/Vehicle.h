#pragma once

#include "scene/units/SceneUnit.h"

namespace game {

class TriggerPassiveSkill;

class SceneUnit_VehicleData final : public SceneUnitData {
public:
    static const ClassOf<SceneUnit_VehicleData, SceneUnitData> s_Class;
    SceneUnit_VehicleData(const SceneUnitRow& row, int32_t label)
        : SceneUnitData(s_Class, SceneUnitType::SceneUnit_Vehicle, row, label) {}
};

// What the player rides: it hangs on him and lifts his figure to its seat, the child "Point_Top".
// SOUND_ACTION is heard while it rolls.
class SceneUnit_Vehicle final : public SceneUnit {
public:
    static const ClassOf<SceneUnit_Vehicle, SceneUnit> s_Class;

private:
    void OnShow(const Value& userData) override;
    void OnHide(bool isShutdown, const Value& userData) override;
    void OnUpdate(float seconds, float unscaledSeconds) override;
    void SetRolling(bool isRolling);
    void Ram(float seconds);

    Ref<TriggerPassiveSkill> m_Box;  // on who drives
    float m_RamTime = 0;             // until its next blow at things
    int32_t m_Sound = 0;             // while it rolls
    Vec3 m_LastPlace;
    float m_StillTime = 0;
};

class SceneUnit_OnlyShowData final : public SceneUnitData {
public:
    static const ClassOf<SceneUnit_OnlyShowData, SceneUnitData> s_Class;
    SceneUnit_OnlyShowData(const SceneUnitRow& row, int32_t label)
        : SceneUnitData(s_Class, SceneUnitType::SceneUnit_OnlyShow, row, label) {}
};

// Only stands there. Level scripts let fighters ride on it.
class SceneUnit_OnlyShow final : public SceneUnit {
public:
    static const ClassOf<SceneUnit_OnlyShow, SceneUnit> s_Class;
};

// Marks an object of a map whose clips level scripts play.
class SceneUnitAnimation final : public Component {
public:
    static const ClassOf<SceneUnitAnimation, Component> s_Class;
    int32_t m_ID = 0;
};

}  // namespace game
