#include "combat/BulletComponent.h"

namespace game {

const ClassOf<BulletComponent, Module> BulletComponent::s_Class{"BulletComponent"};

}  // namespace game
