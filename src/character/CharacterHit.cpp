#include "character/Character.h"

namespace game {

void Character::BeHitBackHitFlyHitBroken(Character&, const SkillStageRow&, CharacterHitState, float,
                                         int32_t) {}

}  // namespace game
