#include "ai/Camps.h"

#include <algorithm>

#include "character/CharacterData.h"

namespace game {

RelationType AIUtility::GetRelation(CampType first, CampType second) {
    return first == second ? RelationType::Friendly : RelationType::Hostile;
}

bool AIUtility::CheckCamp(CampType first, CampType second, RelationType relation) {
    return relation == RelationType::All || relation == GetRelation(first, second);
}

bool AIUtility::CheckCamp(const CharacterData& first, const CharacterData& second, RelationType relation) {
    const bool isSame = first.CharacterID == second.CharacterID;
    switch (relation) {
        case RelationType::Neutral: return !isSame && first.CampType == second.CampType;
        case RelationType::Me: return isSame;
        case RelationType::Other: return !isSame;
        default: return CheckCamp(first.CampType, second.CampType, relation);
    }
}

bool AIUtility::CheckTargetType(int32_t characterType, TargetTypes types) {
    return !types || std::ranges::count(*types, characterType) > 0;
}

}  // namespace game
