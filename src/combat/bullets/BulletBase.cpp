#include "combat/bullets/BulletBase.h"

namespace game {

const ClassOf<BulletBase, Entity> BulletBase::s_Class{"BulletBase"};

}  // namespace game
