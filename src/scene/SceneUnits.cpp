#include "scene/SceneUnits.h"

#include "common/AssetUtility.h"
#include "common/Constant.h"
#include "common/GameEntry.h"
#include "common/Geometry.h"
#include "common/StringUtil.h"
#include "config/tables/SceneTables.h"
#include "framework/EntityModule.h"
#include "scene/SceneDataManager.h"

namespace game {
namespace {

int32_t NewEntityId() {  // far from those of the other entities
    static int32_t last = 1'000'000'000;
    return ++last;
}

}  // namespace

int32_t SceneUnits::Spawn(const ClassInfo& logic, const Place& place, const Shared<SceneUnitData>& data) {
    const SceneUnitRow& row = data->GetRow();
    data->EntityId = NewEntityId();
    std::tie(data->Position, data->Rotation, data->Scale) = OtherTool::GetPosAndRotationAndScale(place);
    data->SceneUnitId = StringUtil::ToInt(place.ID);
    data->CanActiveTarget = row.TARGET;
    data->AutoDestory = row.DestroyTime > 0;
    data->ConstantSpeed = GameEntry::SceneData->GetSceneUnitSpeed(data->Label, 1);
    m_Datas[data->EntityId] = data;
    GameEntry::Entity->Show(data->EntityId, logic, AssetUtility::Scene::GetSceneUnitAsset(row.MODEL_ID),
                            "SceneUnit", Constant::AssetPriority::SceneUnit, true, data);
    return data->EntityId;
}

int32_t SceneUnits::Spawn(int32_t rowId, const Place& place, int32_t label, bool isDropped,
                          int32_t serverId) {
    const SceneUnitRow* row = DataConfigSceneUnitInfoList::Singleton().GetInfoById(rowId);
    if (!row) return 0;
    const auto spawn = [&]<class T>(const Shared<SceneUnitData>& data) {
        data->ServerId = serverId;
        return Spawn<T>(place, data);
    };
    switch (static_cast<SceneUnitType>(row->UNIT_TYPE)) {
        case SceneUnitType::SceneUnit_Crush:
            return spawn.operator()<SceneUnit_Crush>(new SceneUnit_CrushData(*row, label));
        case SceneUnitType::SceneUnit_Interactive:
            return spawn.operator()<SceneUnit_Interactive>(new SceneUnit_InteractiveData(*row, label));
        case SceneUnitType::SceneUnit_Pickup:
            return spawn.operator()<SceneUnit_Pickup>(new SceneUnit_PickupData(*row, label, isDropped, 0));
        default: return 0;
    }
}

void SceneUnits::Hide(int32_t entityId, const Value& userData) {
    GameEntry::Entity->Hide(entityId, userData);
    m_Datas.erase(entityId);
}

void SceneUnits::Clear() {
    std::vector<int32_t> ids;
    for (const auto& [id, data] : m_Datas) ids.push_back(id);
    for (const int32_t id : ids) GameEntry::Entity->Hide(id);
    m_Datas.clear();
}

std::vector<SceneUnit*> SceneUnits::GetAll() const {
    std::vector<SceneUnit*> all;
    for (const auto& [id, data] : m_Datas)
        if (SceneUnit* unit =
                dynamic_cast<SceneUnit*>(static_cast<EntityLogic*>(GameEntry::Entity->Find(id))))
            all.push_back(unit);
    return all;
}

std::vector<Shared<SceneUnitData>> SceneUnits::GetAllData() const {
    std::vector<Shared<SceneUnitData>> all;
    for (const auto& [id, data] : m_Datas) all.push_back(data);
    return all;
}

}  // namespace game
