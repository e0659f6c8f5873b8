#include "scene/units/Interactive.h"

#include "config/tables/SceneTables.h"

namespace game {

const ClassOf<SceneUnit_InteractiveData, SceneUnitData> SceneUnit_InteractiveData::s_Class{
    "SceneUnit_InteractiveData"};
const ClassOf<SceneUnit_Interactive, SceneUnit> SceneUnit_Interactive::s_Class{
    "SceneUnit_Interactive",
    Method("GetActionConfigInfo", &SceneUnit_Interactive::GetActionConfigInfo),
};

void SceneUnit_Interactive::OnShow(const Value& userData) {
    SceneUnit::OnShow(userData);
    if (!m_SceneUnitData) return;
    m_Action = DataConfigActionInfoList::Singleton().GetConfigByID(m_SceneUnitData->GetRow().Param1);
}

bool SceneUnit_Interactive::IsCanInteraction(Ptr<Character>) const { return false; }

}  // namespace game
