#include "character/CharacterManager.h"

namespace game {

const ClassOf<CharacterManager, Module> CharacterManager::s_Class{"CharacterManager"};

}  // namespace game
