#pragma once

#include "framework/Module.h"

namespace game {

// Keeps fighters in step with the game server. A stand-in until there are online battles.
class GameRealTimeComponent final : public Module {
public:
    static const ClassOf<GameRealTimeComponent, Module> s_Class;

    void ClearAll() {}
};

}  // namespace game
