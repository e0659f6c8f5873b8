#include "scene/units/Pickup.h"

namespace game {

const ClassOf<SceneUnit_PickupData, SceneUnitData> SceneUnit_PickupData::s_Class{
    "SceneUnit_PickupData",
    Field("Durability", &SceneUnit_PickupData::Durability),
    Field("IsDrop", &SceneUnit_PickupData::IsDrop),
};
const ClassOf<SceneUnit_Pickup, SceneUnit> SceneUnit_Pickup::s_Class{
    "SceneUnit_Pickup",
};

SceneUnit_PickupData::SceneUnit_PickupData(const SceneUnitRow& row, int32_t label, bool isDropped,
                                           int32_t durability)
    : SceneUnitData(s_Class, SceneUnitType::SceneUnit_Pickup, row, label),
      Durability(durability > 0 ? durability : row.Durability),
      IsDrop(isDropped) {}

void SceneUnit_Pickup::PickUp(Character&) {}
void SceneUnit_Pickup::OnShow(const Value& userData) { SceneUnit::OnShow(userData); }
void SceneUnit_Pickup::OnHide(bool isShutdown, const Value& userData) {
    SceneUnit::OnHide(isShutdown, userData);
}
void SceneUnit_Pickup::OnUpdate(float seconds, float unscaledSeconds) {
    SceneUnit::OnUpdate(seconds, unscaledSeconds);
}
void SceneUnit_Pickup::OnTriggerStay(Collider&) {}
void SceneUnit_Pickup::OnTriggerExit(Collider&) {}

}  // namespace game
