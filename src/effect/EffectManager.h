#pragma once

#include "framework/Module.h"

namespace game {

// Shows effects. A stand-in until there is such a thing: it answers as in an empty world.
class EffectManager final : public Module {
public:
    static const ClassOf<EffectManager, Module> s_Class;

    void HideAllEffect() {}
};

}  // namespace game
