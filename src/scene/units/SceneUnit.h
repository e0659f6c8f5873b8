#pragma once

#include "engine/motion/Animation.h"
#include "framework/EntityLogic.h"
#include "schema/ConfigModel.h"

namespace game {

class Character;

// The kinds, as the column UNIT_TYPE names them.
enum class SceneUnitType : int32_t {
    SceneUnit_OnlyShow = 1,
    SceneUnit_Crush,
    SceneUnit_Interactive,
    SceneUnit_AutoPickup,
    SceneUnit_Pickup,
    SceneUnit_Trap,
    SceneUnit_Vehicle,
    SceneUnit_Trigger,  // nothing spawns it
    SceneUnit_Occupy,
};
std::span<const EnumName> NamesOf(SceneUnitType);

using SceneUnitRow = ConfigModel::SceneUnitInfo;

// What is known of a unit, from its spawning on. SceneUnits, the unit and scripts share it.
class SceneUnitData : public Counted {
public:
    static const ClassOf<SceneUnitData> s_Class;

    const SceneUnitRow& GetRow() const { return m_Row; }

    const game::SceneUnitType SceneUnitType;
    int32_t SceneUnitId = 0;  // that of the place where it was spawned
    int32_t EntityId = 0;
    Vec3 Position, Rotation, Scale{1, 1, 1};
    bool IsActive = false;        // it can be hit, taken or used
    int32_t CanActiveTarget = 0;  // by whom: 0 anybody, 1 the heroes, 2 monsters
    bool AutoDestory = false;     // it goes after its row's time
    int32_t Label = 0;
    int32_t SoundId = 0, SoundLabel = 0;
    int32_t ServerId = 0;     // online: the server decides what comes of it
    float ConstantSpeed = 0;  // it drifts along x

protected:
    SceneUnitData(const ClassInfo& itsClass, game::SceneUnitType type, const SceneUnitRow& row, int32_t label)
        : Counted(&itsClass), SceneUnitType(type), Label(label), m_Row(row) {}

private:
    const SceneUnitRow& m_Row;
};

// A thing of the running level that is neither a fighter nor an effect. Each kind derives from it.
class SceneUnit : public EntityLogic {
public:
    static const ClassOf<SceneUnit, EntityLogic> s_Class;

    const Shared<SceneUnitData>& GetData() const { return m_SceneUnitData; }  // none when shown without
    bool IsTargetCanActive(Ptr<Character> character) const;
    void OnActivation(Ptr<Character> character);  // what comes of using it; nobody may have done so

protected:
    void OnInit(const Value& userData) override;
    void OnShow(const Value& userData) override;
    void OnHide(bool isShutdown, const Value& userData) override;
    void OnUpdate(float seconds, float unscaledSeconds) override;

    Shared<SceneUnitData> m_SceneUnitData;
    Ref<Animation> m_Animation;  // that of the child "Model"
};

}  // namespace game
