#include "scene/units/Crush.h"

#include "common/GameEvent.h"

namespace game {

const ClassOf<SceneUnit_CrushData, SceneUnitData> SceneUnit_CrushData::s_Class{
    "SceneUnit_CrushData",
    Field("Radius", &SceneUnit_CrushData::Radius),
    Field("High", &SceneUnit_CrushData::High),
    Field("HighPostion", &SceneUnit_CrushData::HighPostion),
};
const ClassOf<SceneUnit_Crush, SceneUnit> SceneUnit_Crush::s_Class{"SceneUnit_Crush"};

SceneUnit_CrushData::SceneUnit_CrushData(const SceneUnitRow& row, int32_t label)
    : SceneUnitData(s_Class, SceneUnitType::SceneUnit_Crush, row, label),
      Radius(row.MODEL_RADIUS),
      High(row.MODEL_HIGH),
      HighPostion(row.MODEL_POSTION) {
    IsActive = true;
}

bool SceneUnit_Crush::CanActivation() const { return m_BeAttackCount >= m_SceneUnitData->GetRow().Param1; }

void SceneUnit_Crush::BeAttack(EntityLogic&) {
    ++m_BeAttackCount;
    if (!CanActivation()) return;
    m_SceneUnitData->IsActive = false;
    BGEvent.SendEvent(EVENT_FIGHT_BROKENSCENEUNIT, m_SceneUnitData->Label);
}

}  // namespace game
