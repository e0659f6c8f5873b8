#include "ui/UITipManager.h"

namespace game {

const ClassOf<UITipManager, Component> UITipManager::s_Class{"UITipManager"};
Ref<UITipManager> UITipManager::s_Singleton;

}  // namespace game
