#include "effect/EffectManager.h"

namespace game {

const ClassOf<EffectManager, Module> EffectManager::s_Class{"EffectManager"};

}  // namespace game
