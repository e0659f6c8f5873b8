/*
 * Gathers free functions under the names by which scripts call them, in the one table at the end.
 * Each takes the scene module or the running level as its first argument, even where it has no use
 * for it. The functions hold no state: they filter lists that the level hands out, or pack their
 * arguments into a UnitQuery or a call to LevelVolumes.
 */
#include "scene/SceneExtension.h"

#include "character/Character.h"
#include "engine/Layers.h"
#include "framework/SceneModule.h"
#include "scene/SceneDataManager.h"
#include "scene/UnitQueries.h"
#include "schema/ConfigModel.h"

// What only scripts ask of the scenes and of the running level.

namespace game {
namespace {

Ptr<Object> InitNewTrigger(SceneDataManager& level, std::optional<ConfigModel::SceneTransform> place,
                           Object& parent, bool isTrigger, bool isAirWall) {
    // Without a place there is no box and the result is null. The LevelVolumes is a temporary made
    // for this one call, apart from the level's own m_Volumes.
    return place ? LevelVolumes(level).AddBox(*place, parent, isTrigger, isAirWall) : nullptr;
}

std::string GetNodeLockLayer(SceneDataManager&, int32_t type) {
    return std::string(layers::NameOf(LevelVolumes::GetLayer(type)));
}
int32_t GetNodeLockLayerID(SceneDataManager&, int32_t type) { return LevelVolumes::GetLayer(type); }

// By the class's own name, such as "SceneUnit_Pickup": classes derived from it do not count.
std::vector<SceneUnit*> GetAllSceneUnitByType(SceneDataManager& level, const std::string& name) {
    std::vector<SceneUnit*> units = level.GetAllSceneUnit();
    // The list is this function's own copy, so erasing from it takes no unit out of the level. A
    // name that fits no class gives an empty list.
    std::erase_if(units, [&](const SceneUnit* unit) { return unit->GetClass()->m_Name != name; });
    return units;
}
std::vector<Shared<SceneUnitData>> GetAllSceneUnitDataByType(SceneDataManager& level,
                                                             const std::string& name) {
    std::vector<Shared<SceneUnitData>> datas = level.GetAllSceneUnitData();
    // The name is that of the data's class, not of the unit's. Pickups and automatic pickups are
    // both made with SceneUnit_PickupData, so a name cannot tell them apart here.
    std::erase_if(datas, [&](const Shared<SceneUnitData>& data) { return data->GetClass()->m_Name != name; });
    return datas;
}

UnitQuery::Units GetSceneUnitInSectorArea(SceneDataManager&, const Character& owner, const Object& from,
                                          Vec3 offset, float radius, float angle, float high,
                                          float offsetAngle, const SkillStageRow* stage) {
    // The braces fill UnitQuery by position, in another order than that of the script's arguments;
    // swapping two of the floats would still compile.
    return UnitQuery{owner, stage, offset, high, offsetAngle}.InSector(from, radius, angle);
}
UnitQuery::Units GetSceneUnitInRectArea(SceneDataManager&, const Character& owner, Vec3 offset, float width,
                                        float length, float high, float offsetAngle,
                                        const SkillStageRow* stage, int32_t /*most*/) {
    return UnitQuery{owner, stage, offset, high, offsetAngle}.InRect(width, length);
}
UnitQuery::Units GetSceneUnitInCircleArea(SceneDataManager&, const Character& owner, Vec3 center, Vec3 offset,
                                          float radius, float high, const SkillStageRow* stage) {
    return UnitQuery{owner, stage, offset, high}.InCircle(center, radius);
}

}  // namespace

// The unary plus turns a lambda without captures into a plain function pointer, the same form as
// the entries given by address.
const ClassInfo kSceneExtension{
    "SceneExtension",
    nullptr,
    {
        Function(
            "StartLoadLevel",
            +[](SceneModule&, const std::string& procedure, int32_t levelId, int32_t mapIndex) {
                SceneExtension::StartLoadLevel(procedure, levelId, mapIndex);
            }),
        Function(
            "BackToLogin", +[](SceneModule&) { SceneExtension::BackToLogin(); }),
        Function("InitNewTrigger", &InitNewTrigger),
        Function("GetNodeLockLayer", &GetNodeLockLayer),
        Function("GetNodeLockLayerID", &GetNodeLockLayerID),
        Function("GetAllSceneUnitByType", &GetAllSceneUnitByType),
        Function("GetAllSceneUnitDataByType", &GetAllSceneUnitDataByType),
        Function("GetSceneUnitInSectorArea", &GetSceneUnitInSectorArea),
        Function("GetSceneUnitInRectArea", &GetSceneUnitInRectArea),
        Function("GetSceneUnitInCircleArea", &GetSceneUnitInCircleArea),
    }};

}  // namespace game
