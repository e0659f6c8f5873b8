#pragma once

#include "framework/Module.h"

namespace game {

// The link to the chat servers. A stand-in until there is such a thing: it answers as in an empty world.
class IMTcpComponent final : public Module {
public:
    static const ClassOf<IMTcpComponent, Module> s_Class;
};

}  // namespace game
