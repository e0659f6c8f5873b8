#pragma once

#include "framework/Module.h"

namespace game {

// Scripts expect these two to be there; nothing calls them.
class FsmModule final : public Module {
public:
    static const ClassOf<FsmModule, Module> s_Class;
};
class NetworkModule final : public Module {
public:
    static const ClassOf<NetworkModule, Module> s_Class;
};

}  // namespace game
