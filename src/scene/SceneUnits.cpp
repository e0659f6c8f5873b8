/*
 * Spawns, tracks and removes the units of a level. The ways to spawn all narrow down to the
 * overload that takes a model name, which files the data in m_Datas under a fresh entity id and
 * then has the entity module show it. Hide goes the other way and drops the entry. Clear() without
 * a type also sets m_IsClearing, and from then on every spawn gives 0 until EndClearing is called.
 */
#include "scene/SceneUnits.h"

#include "base/Log.h"
#include "character/Character.h"
#include "common/AssetUtility.h"
#include "common/Constant.h"
#include "common/GameEntry.h"
#include "common/Geometry.h"
#include "common/StringUtil.h"
#include "config/tables/SceneTables.h"
#include "framework/EntityModule.h"
#include "levelscript/Vehicles.h"
#include "scene/SceneDataManager.h"
#include "scene/units/Occupy.h"
#include "scene/units/Trap.h"
#include "scene/units/Vehicle.h"

namespace game {
namespace {

template <class T>
Shared<SceneUnitData> Make(const SceneUnitRow& row, int32_t label, bool /*isDropped*/) {
    return new T(row, label);
}
Shared<SceneUnitData> MakePickup(const SceneUnitRow& row, int32_t label, bool isDropped) {
    return new SceneUnit_PickupData(row, label, isDropped, 0);
}
Shared<SceneUnitData> MakeAutoPickup(const SceneUnitRow& row, int32_t label, bool) {
    return MakePickup(row, label, true);  // it always falls out of something
}

using Maker = Shared<SceneUnitData> (*)(const SceneUnitRow& row, int32_t label, bool isDropped);
// One kind of unit: the class that acts, the class of its data, and the function that makes such
// data. m_Make has to give an m_Data, or the check in Spawn throws.
struct UnitKind {
    SceneUnitType m_Type;
    const ClassInfo *m_Logic, *m_Data;
    Maker m_Make;
};
// The default maker is instantiated only where it is used, so a data class that needs more than a
// row and a label can pass its own instead.
template <class Unit, class Data>
UnitKind KindOf(SceneUnitType type, Maker make = Make<Data>) {
    return {type, &Unit::s_Class, &Data::s_Class, make};
}
// SpawnAs searches this table by type and Spawn by logic class. A type without an entry cannot be
// spawned from a row: SpawnAs gives 0 for it.
const UnitKind kKinds[] = {
    KindOf<SceneUnit_OnlyShow, SceneUnit_OnlyShowData>(SceneUnitType::SceneUnit_OnlyShow),
    KindOf<SceneUnit_Crush, SceneUnit_CrushData>(SceneUnitType::SceneUnit_Crush),
    KindOf<SceneUnit_Interactive, SceneUnit_InteractiveData>(SceneUnitType::SceneUnit_Interactive),
    KindOf<SceneUnit_AutoPickup, SceneUnit_PickupData>(SceneUnitType::SceneUnit_AutoPickup, MakeAutoPickup),
    KindOf<SceneUnit_Pickup, SceneUnit_PickupData>(SceneUnitType::SceneUnit_Pickup, MakePickup),
    KindOf<SceneUnit_Trap, SceneUnit_TrapData>(SceneUnitType::SceneUnit_Trap),
    KindOf<SceneUnit_Vehicle, SceneUnit_VehicleData>(SceneUnitType::SceneUnit_Vehicle),
    KindOf<SceneUnit_Occupy, SceneUnit_OccupyData>(SceneUnitType::SceneUnit_Occupy),
};

// Those that stand in one place drift only with the speed of label 0.
bool StandsStill(SceneUnitType type) {
    return type == SceneUnitType::SceneUnit_Interactive || type == SceneUnitType::SceneUnit_Vehicle ||
           type == SceneUnitType::SceneUnit_Occupy;
}

}  // namespace

ConfigModel::SceneTransform PlaceAt(Vec3 position) {
    ConfigModel::SceneTransform place;
    place.Postion_X = position.x, place.Postion_Y = position.y, place.Postion_Z = position.z;
    place.Scale_X = place.Scale_Y = place.Scale_Z = 1;
    return place;
}

int32_t SceneUnits::Spawn(int32_t rowId, const Place& place, int32_t label, bool isDropped,
                          int32_t serverId) {
    const SceneUnitRow* row = DataConfigSceneUnitInfoList::Singleton().GetInfoById(rowId);
    // 0 comes back for an unknown row id, and also for a UNIT_TYPE that SpawnAs does not find
    // among the kinds.
    return row ? SpawnAs(SceneUnitType{row->UNIT_TYPE}, *row, place, label, isDropped, serverId) : 0;
}

int32_t SceneUnits::SpawnAs(SceneUnitType type, const SceneUnitRow& row, const Place& place, int32_t label,
                            bool isDropped, int32_t serverId) {
    const auto kind = std::ranges::find(kKinds, type, &UnitKind::m_Type);
    if (kind == std::end(kKinds)) return 0;
    const Shared<SceneUnitData> data = kind->m_Make(row, label, isDropped);
    // An automatic pickup keeps the ServerId its data was made with; the caller's number is
    // dropped.
    if (type != SceneUnitType::SceneUnit_AutoPickup) data->ServerId = serverId;
    return Spawn(*kind->m_Logic, place, data);
}

int32_t SceneUnits::Spawn(const ClassInfo& logic, const Place& place, const Shared<SceneUnitData>& data) {
    // A vehicle with label 3 takes the speed of label 0, a trap with label 3 that of label 3. The
    // data's own Label stays 3 in both cases.
    return Spawn(data->SceneUnitInfo.MODEL_ID, logic, place, data,
                 StandsStill(data->SceneUnitType) ? 0 : data->Label);
}

int32_t SceneUnits::Spawn(std::string_view model, const ClassInfo& logic, const Place& place,
                          const Shared<SceneUnitData>& data, int32_t speedLabel) {
    // Refused before an id is drawn or the data is touched.
    if (m_IsClearing) return 0;
    // Kinds are compared by the address of their class. A logic class outside the table skips the
    // check of its data.
    const auto kind = std::ranges::find(kKinds, &logic, &UnitKind::m_Logic);
    if (kind != std::end(kKinds) && !data->GetClass()->Is(*kind->m_Data))  // it would write past its end
        throw std::invalid_argument(std::string(logic.m_Name) + " takes a " + kind->m_Data->m_Name);
    const SceneUnitRow& row = data->SceneUnitInfo;
    // The caller's data object is written to and kept, so each spawn needs one of its own: a
    // second spawn with the same object would overwrite the id and place of the first.
    data->EntityId = EntityExtension::GenerateSerialId();
    std::tie(data->Position, data->Rotation, data->Scale) = OtherTool::GetPosAndRotationAndScale(place);
    // One flat axis is enough: a scale of (1, 0, 1) multiplies to 0. It is only logged, and the
    // spawn goes on.
    if (data->Scale.x * data->Scale.y * data->Scale.z == 0)
        LogErrorOnce("thing " + std::to_string(row.ID) +
                     (place.ID.empty() ? "" : " at the place " + std::string(place.ID)) +
                     " has the scale 0: nobody sees it");
    data->SceneUnitId = StringUtil::ToInt(place.ID);
    data->CanActiveTarget = row.TARGET;
    data->AutoDestory = row.DestroyTime > 0;
    data->ConstantSpeed = GameEntry::SceneData->GetSceneUnitSpeed(speedLabel, 1);
    // Filed before Show is called, so that whatever Show sets off, such as a failure that leads to
    // Hide, already finds the entry.
    m_Datas[data->EntityId] = data;
    GameEntry::Entity->Show(data->EntityId, logic, AssetUtility::Scene::GetSceneUnitAsset(model), "SceneUnit",
                            Constant::AssetPriority::SceneUnit, true, data);
    return data->EntityId;
}

void SceneUnits::Hide(int32_t entityId, const Value& userData) {
    if (const Ptr<EntityLogic> unit = GameEntry::Entity->Find(entityId)) {  // who rides on it stays
        // This has to come before the entity is hidden, while the riders still hang below it.
        for (const Character* rider : unit->GetObject().GetAllBelow<Character>())
            GameEntry::Entity->Detach(rider->GetId());
        // Skipped only while the whole level is cleared; Clear with a type still runs it.
        if (!m_IsClearing) GetUpFrom(*unit);
    }
    EntityExtension::TryHideEntity(entityId, userData);
    // Runs also when no entity was found above; erasing an id that is not in the map does nothing.
    m_Datas.erase(entityId);
}

// What a unit leaves behind when it goes is not meant.
template <class F>
void SceneUnits::HideIf(const F& isMeant) {
    // The ids are collected first because Hide erases from m_Datas, which would invalidate the
    // iterator of a loop running over it.
    std::vector<int32_t> ids;
    for (const auto& [id, data] : m_Datas)
        if (isMeant(*data)) ids.push_back(id);
    for (const int32_t id : ids) Hide(id);
}

void SceneUnits::Clear(SceneUnitType type) {
    HideIf([&](const SceneUnitData& data) { return data.SceneUnitType == type; });
}

void SceneUnits::Clear() {
    // Set before the first unit goes, so that nothing set off by the hiding can spawn. It stays
    // set after this returns.
    m_IsClearing = true;
    HideIf([](const SceneUnitData&) { return true; });
}

std::vector<SceneUnit*> SceneUnits::GetAll() const {
    std::vector<SceneUnit*> all;
    // Entries whose entity is not found, or is no SceneUnit, are left out, so this list can be
    // shorter than that of GetAllData. The order is that of the ids, by which the map is sorted.
    for (const auto& [id, data] : m_Datas)
        if (const auto unit = GameEntry::Entity->Find(id).As<SceneUnit>()) all.push_back(unit);
    return all;
}

std::vector<Shared<SceneUnitData>> SceneUnits::GetAllData() const {
    std::vector<Shared<SceneUnitData>> all;
    for (const auto& [id, data] : m_Datas) all.push_back(data);
    return all;
}

}  // namespace game
