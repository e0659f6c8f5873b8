#pragma once

#include "character/CharacterManager.h"

namespace game {
class SceneUnit;
}

// How scripts name fighters, things and points. Two more rules stand in CharacterManager:
// GetCharactersByLabel and GetCharacterDataByLabel. "First" is always the order in which they came. What the
// level does not have is told to its maker.
namespace game::Labels {

using Characters = CharacterManager::Characters;
using Point = ConfigModel::SceneTransform;

// 0 the player, -1 everybody, -2 all monsters, else those of the label.
Characters GetMonsterSet(int32_t label);
Characters GetPlayerOrMonsters(int32_t label);  // 0 the player, else the monsters of the label
Ptr<Character> GetReference(int32_t label);     // the first of these, also a fallen one
// The first one of a label, whoever he is; 0 the player. The dead lie there for a while: who lives comes
// first.
Ptr<Character> Find(int32_t label);
Ptr<Character> FindLiving(int32_t label);                 // no dead at all
bool IsMeant(const Character& character, int32_t label);  // 0 the player, else a monster of the label
Ptr<SceneUnit> FindUnit(int32_t label);                   // the first thing of the label

// For who waits for somebody or something that nothing brings: that would be for ever.
void CheckFighters(int32_t label);
void CheckUnits(int32_t label);

// A point of the present map. Paths know theirs by number, spawn points by their text.
const Point* FindPathPoint(int32_t id);
const Point* FindPoint(const List<Point>& points, std::string_view id);
const Point* FindUnitPlace(int32_t id);  // of a thing
Vec3 PositionOf(const Point& point);

CampType GetCampByCode(int32_t code);  // 0 the player's, 1 enemies, 2 neutral

// Where something appears beside a fighter: "from&to|distance|height", by an angle drawn between the two from
// where he looks. Empty: where he stands.
Point GetPlaceBeside(const Character& fighter, std::string_view offset);

}  // namespace game::Labels
