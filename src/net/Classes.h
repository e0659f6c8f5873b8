#pragma once

#include "base/Class.h"

namespace game {

// What scripts know of the network.
std::span<const ClassInfo* const> NetClasses();

}  // namespace game
