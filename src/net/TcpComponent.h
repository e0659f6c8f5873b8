#pragma once

#include "framework/Module.h"

namespace game {

// The link to the game server. A stand-in until there are online battles; TcpNetClient is what it will use.
class TcpComponent final : public Module {
public:
    static const ClassOf<TcpComponent, Module> s_Class;
};

}  // namespace game
