#include "buff/PassiveSkillManager.h"

#include "character/Character.h"

namespace game {

const ClassOf<PassiveSkillManager> PassiveSkillManager::s_Class{"PassiveSkillManager"};

PassiveSkillManager::PassiveSkillManager(Character& owner) : Counted(&s_Class), m_Owner(&owner) {}
void PassiveSkillManager::TriggerPassiveSkill(PassiveSkillTriggerType, Ptr<SkillDamageInfo>, Ptr<Character>,
                                              const Value&) {}

}  // namespace game
