#pragma once

#include "framework/Module.h"

namespace game {

// Holds what flies. A stand-in until there is such a thing: it answers as in an empty world.
class BulletComponent final : public Module {
public:
    static const ClassOf<BulletComponent, Module> s_Class;
};

}  // namespace game
