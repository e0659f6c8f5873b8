/*
 * Turns the labels, numbers and texts by which scripts name fighters, things and points into the
 * objects themselves. Each lookup asks the managers or the present map anew, so a result tells how
 * things stand at that moment and should not be taken for a lasting one. A miss gives null or an
 * empty list; lookups of map points and the two Check functions also report it to the level's
 * maker. GetPlaceBeside works out a new place instead of looking one up.
 */
#include "levelscript/Labels.h"

#include "base/Random.h"
#include "character/kinds/Kinds.h"
#include "common/GameEntry.h"
#include "common/Geometry.h"
#include "common/OtherTool.h"
#include "common/StringUtil.h"
#include "scene/CameraComponent.h"
#include "scene/LevelScriptBase.h"
#include "scene/SceneDataManager.h"
#include "schema/ConfigModel/SceneData.h"
#include "schema/ConfigModel/SceneUnitData.h"

namespace game::Labels {

static Characters GetMonsters(int32_t label) {
    Characters monsters = GameEntry::Character->GetAllMonsters();
    std::erase_if(monsters,
                  [&](const Ref<Character>& one) { return one->GetCharacterData()->Label != label; });
    return monsters;
}

// Before the player exists this gives an empty list rather than one that holds null, so callers
// can loop without a check.
static Characters GetPlayer() {
    const Ptr<Character> player = GameEntry::Character->GetMainPlayer();
    return player ? Characters{player} : Characters();
}

// Kinds.cpp has these numbers.
static constexpr auto kBringFighters = {61, 74, 76}, kBringUnits = {62, 84};

// A label that some script of the kinds 61, 74 or 76 will bring counts as known, so waiting for it
// is not reported. Labels of 0 and below pass without a check.
void CheckFighters(int32_t label) {
    if (label > 0 && !GameEntry::Character->GetCharacterDataByLabel(label) &&
        !LevelScriptBase::IsBrought(label, kBringFighters))
        LevelScriptBase::Report("nobody has the label " + std::to_string(label));
}

void CheckUnits(int32_t label) {
    const auto hasLabel = [&](const Shared<SceneUnitData>& data) { return data->Label == label; };
    if (label > 0 && std::ranges::none_of(GameEntry::SceneData->GetAllSceneUnitData(), hasLabel) &&
        !LevelScriptBase::IsBrought(label, kBringUnits))
        LevelScriptBase::Report("nothing has the label " + std::to_string(label));
}

bool IsMeant(const Character& character, int32_t label) {
    if (label == 0) return character.IsMainPlayer();
    // The cast keeps out characters other than monsters that bear the same label.
    return dynamic_cast<const CharacterMonster*>(&character) && character.GetCharacterData()->Label == label;
}

Characters GetMonsterSet(int32_t label) {
    if (label == -1) return GameEntry::Character->GetAllCharacters();
    if (label == -2) return GameEntry::Character->GetAllMonsters();
    return GetPlayerOrMonsters(label);
}

Characters GetPlayerOrMonsters(int32_t label) { return label == 0 ? GetPlayer() : GetMonsters(label); }

static bool IsAlive(const Ref<Character>& one) { return one && !one->IsInState(CHARACTER_STATE::CS_DIE); }

Ptr<Character> GetReference(int32_t label) {
    const Characters all = GetPlayerOrMonsters(label);
    return all.empty() ? nullptr : all[0].Get();
}

Ptr<Character> Find(int32_t label) {
    if (label >= 0)  // the others mean many
        for (const Ref<Character>& one : GameEntry::Character->GetCharactersByLabel(label))
            if (IsAlive(one)) return one.Get();
    // Reached when nobody alive has the label, or when the label is negative; what comes back may
    // be dead or null.
    return GameEntry::Character->GetCharacterByLabel(label);
}

// Only a label that finds nobody is checked and perhaps reported. Somebody dead gives null in
// silence, since he did exist.
Ptr<Character> FindLiving(int32_t label) {
    const Ptr<Character> found = Find(label);
    if (!found) CheckFighters(label);
    return found && IsAlive(found) ? found : nullptr;
}

Ptr<SceneUnit> FindUnit(int32_t label) {
    for (SceneUnit* unit : GameEntry::SceneData->GetAllSceneUnit())
        if (unit->GetData()->Label == label) return unit;
    return nullptr;
}

const Point* FindPathPoint(int32_t id) {
    const ConfigModel::SceneData* map = GameEntry::SceneData->GetCurrentSceneData();
    if (!map) return nullptr;
    // The map keeps the ID as text, so it is turned into a number before comparing.
    const auto found = std::ranges::find_if(
        map->PathFindPos, [&](const Point& point) { return StringUtil::ToInt(point.ID) == id; });
    if (found != map->PathFindPos.end()) return &*found;
    LevelScriptBase::Report("the map has no path point " + std::to_string(id));
    return nullptr;
}

const Point* FindPoint(const List<Point>& points, std::string_view id) {
    const auto found = std::ranges::find_if(points, [&](const Point& point) { return point.ID == id; });
    if (found != points.end()) return &*found;
    LevelScriptBase::Report("the map has no place " + std::string(id));
    return nullptr;
}

const Point* FindUnitPlace(int32_t id) {
    const ConfigModel::SceneData* map = GameEntry::SceneData->GetCurrentSceneData();
    if (!map) return nullptr;
    const auto found = std::ranges::find(map->SceneUnitList, id, &ConfigModel::SceneUnitData::ID);
    // An entry without BaseInfo has no position to give, so it counts as missing and is reported
    // too.
    if (found != map->SceneUnitList.end() && found->BaseInfo) return &*found->BaseInfo;
    LevelScriptBase::Report("the map has no place " + std::to_string(id) + " for things");
    return nullptr;
}

Vec3 PositionOf(const Point& point) { return {point.Postion_X, point.Postion_Y, point.Postion_Z}; }

CampType GetCampByCode(int32_t code) {
    switch (code) {
        case 0: return CampType::Player;
        case 1: return CampType::Enemy;
        case 2: return CampType::Neutral;
        default: return CampType::Unknown;
    }
}

Point GetPlaceBeside(const Character& fighter, std::string_view offset) {
    Point place = PlaceAt(fighter.GetPosition());
    const Vec3 turn = fighter.GetObject().GetEuler();
    place.Rotation_X = turn.x;
    place.Rotation_Y = turn.y;
    place.Rotation_Z = turn.z;
    const std::vector<std::string> parts = OtherTool::SplitToStringList(offset);
    // With fewer than three parts the fighter's own position and rotation are the answer.
    // "-30&30|2|0.5" goes on: an angle between -30 and 30 from where he looks, 2 away, at height
    // 0.5.
    if (parts.size() < 3) return place;
    const std::vector<float> angles = OtherTool::SplitToFloat(parts[0], "&");
    if (angles.size() < 2) return place;
    const Vec3 way =
        OtherTool::GetDirByAngle(GameRandom.Float(angles[0], angles[1]), fighter.GetObject().GetForward());
    const Vec3 wanted =
        OtherTool::GetPointOnCameraArea(fighter.GetPosition() + way * StringUtil::ToFloat(parts[1]));
    const auto [isGround, point] = OtherTool::GetPointOnGround(wanted.x, wanted.z);
    // Without ground at the wanted point, x and z stay those of the fighter.
    if (isGround) {
        place.Postion_X = point.x;
        place.Postion_Z = point.z;
    }
    // The third part replaces the height outright; it is not added to the fighter's.
    place.Postion_Y = StringUtil::ToFloat(parts[2]);
    return place;
}

}  // namespace game::Labels
