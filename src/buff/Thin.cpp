#include "buff/BuffManager.h"
#include "buff/PassiveSkillManager.h"

// What the fight asks of buffs and passive skills, as long as they have no answer of their own.

namespace game {

void BuffManager::RemoveBeHitBuff() {}
bool BuffManager::IsHaveBuff(int32_t) const { return false; }
bool BuffManager::IsHaveBuffType(int32_t) const { return false; }
void PassiveSkillManager::AddPassiveSkill(int32_t, int32_t, PassiveSkillType) {}
void PassiveSkillManager::AddPassiveSkill(const OrderedMap<int32_t, int32_t>&, PassiveSkillType) {}
void PassiveSkillManager::RemoveSkill(const OrderedMap<int32_t, int32_t>&) {}
void PassiveSkillManager::RemoveAllSkillBySkillType(PassiveSkillType) {}
void PassiveSkillManager::RemovePassiveSkill(PassiveSkillResultType) {}

}  // namespace game
