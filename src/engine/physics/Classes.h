#pragma once

#include "core/Class.h"

namespace game {

// The components for collisions and paths that templates and scripts know by name.
std::span<const ClassInfo* const> PhysicsClasses();

}  // namespace game
