#pragma once

#include "core/Class.h"

namespace game {

// The game's procedures, for the main scene.
std::span<const ClassInfo* const> ProcedureClasses();

}  // namespace game
