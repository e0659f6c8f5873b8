#include "buff/BuffManager.h"

#include "character/CharacterData.h"

namespace game {

const ClassOf<BuffManager> BuffManager::s_Class{"BuffManager"};

BuffManager::BuffManager(CharacterData& owner) : Counted(&s_Class), m_Owner(&owner) {}
bool BuffManager::AddBuff(int32_t, Ptr<CharacterData>, Ptr<CharacterData>, const Value&) { return false; }
void BuffManager::RemoveBuff(int32_t) {}
void BuffManager::AddBuffNet(const BuffAOIInfo&) {}
void BuffManager::Update(float, float) {}
void BuffManager::Shutdown() {}

}  // namespace game
