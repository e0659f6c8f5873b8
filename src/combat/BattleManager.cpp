#include "combat/BattleManager.h"

namespace game {

const ClassOf<BattleManager, Module> BattleManager::s_Class{"BattleManager"};

}  // namespace game
