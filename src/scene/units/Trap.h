#pragma once

#include "core/Callback.h"
#include "scene/units/SceneUnit.h"

namespace game {

class SceneUnit_TrapData final : public SceneUnitData {
public:
    static const ClassOf<SceneUnit_TrapData, SceneUnitData> s_Class;
    SceneUnit_TrapData(const SceneUnitRow& row, int32_t label);

    bool TriggerToDestory;        // one touch spends it
    float HitRadio, HitInternal;  // the scripts' own
};

// Tells its trap what touches a collider somewhere below the trap's own object.
class SceneUnitTriggerAgent final : public Component {
public:
    static const ClassOf<SceneUnitTriggerAgent, Component> s_Class;

    Callback<Collider*> TriggerEnterResult, TriggerStayResult, TriggerExitResult;

private:
    void OnTriggerEnter(Collider& other) override { TriggerEnterResult(&other); }
    void OnTriggerStay(Collider& other) override { TriggerStayResult(&other); }
    void OnTriggerExit(Collider& other) override { TriggerExitResult(&other); }
};

// A kind that rows can name, but nothing spawns.
struct SceneUnit_Trigger {
    static const ClassOf<SceneUnit_Trigger> s_Class;
};

// Puts its buff on who touches it, at most once a second on each. One that lasts only a moment is a burst,
// which also breaks what stands near.
class SceneUnit_Trap final : public SceneUnit {
public:
    static const ClassOf<SceneUnit_Trap, SceneUnit> s_Class;

private:
    void OnInit(const Value& userData) override;
    void OnShow(const Value& userData) override;
    void OnHide(bool isShutdown, const Value& userData) override;
    void OnTouch(Collider* other);
    Routine BreakThings();

    std::map<int32_t, double> m_HitTimes;  // by the character's entity
};

}  // namespace game
