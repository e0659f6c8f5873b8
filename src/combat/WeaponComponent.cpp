#include "combat/WeaponComponent.h"

namespace game {

const ClassOf<WeaponComponent, Module> WeaponComponent::s_Class{"WeaponComponent"};

}  // namespace game
