#pragma once

#include "character/Entity.h"

namespace game {

// Whatever flies and hits.
class BulletBase : public Entity {
public:
    static const ClassOf<BulletBase, Entity> s_Class;
};

}  // namespace game
