#include "hud/UIHUDManager.h"

namespace game {

const ClassOf<UIHUDManager, Component> UIHUDManager::s_Class{"UIHUDManager"};
Ref<UIHUDManager> UIHUDManager::s_Singleton;

}  // namespace game
