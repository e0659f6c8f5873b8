#pragma once

#include "framework/Module.h"

namespace game {

// Pools atlases for forms. A stand-in until there is such a thing: it answers as in an empty world.
class UIAtlasComponent final : public Module {
public:
    static const ClassOf<UIAtlasComponent, Module> s_Class;
};

}  // namespace game
