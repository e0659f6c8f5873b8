#include "buff/PassiveSkillManager.h"

// What the fight asks of passive skills, as long as they have no answer of their own.

namespace game {

void PassiveSkillManager::AddPassiveSkill(int32_t, int32_t, PassiveSkillType) {}
void PassiveSkillManager::AddPassiveSkill(const OrderedMap<int32_t, int32_t>&, PassiveSkillType) {}
void PassiveSkillManager::RemoveSkill(const OrderedMap<int32_t, int32_t>&) {}
void PassiveSkillManager::RemoveAllSkillBySkillType(PassiveSkillType) {}
void PassiveSkillManager::RemovePassiveSkill(PassiveSkillResultType) {}

}  // namespace game
