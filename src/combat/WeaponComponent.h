#pragma once

#include "framework/Module.h"

namespace game {

// Holds the weapons of the world. A stand-in until there is such a thing: it answers as in an empty world.
class WeaponComponent final : public Module {
public:
    static const ClassOf<WeaponComponent, Module> s_Class;
};

}  // namespace game
