#pragma once

#include "framework/Module.h"

namespace game {

// Resolves attacks. A stand-in until there is such a thing: it answers as in an empty world.
class BattleManager final : public Module {
public:
    static const ClassOf<BattleManager, Module> s_Class;

    void Init() {}  // hears attacks again after the bus was emptied
};

}  // namespace game
