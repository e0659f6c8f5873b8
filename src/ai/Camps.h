#pragma once

#include <span>

#include "character/Enumerations.h"

namespace game {

class CharacterData;

// Who is whose friend. Camps are only compared: the same one is friendly, every other one hostile.
namespace AIUtility {

RelationType GetRelation(CampType first, CampType second);
bool CheckCamp(CampType first, CampType second, RelationType relation);
bool CheckCamp(const CharacterData& first, const CharacterData& second, RelationType relation);

// Races that a skill or a picker is meant for; none means all of them.
using TargetTypes = const std::vector<int32_t>*;
bool CheckTargetType(int32_t characterType, TargetTypes types);

}  // namespace AIUtility

}  // namespace game
