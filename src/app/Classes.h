#pragma once

#include "core/Class.h"

namespace game {

// Every class that templates and scripts know, from all folders.
std::span<const ClassInfo* const> AllClasses();

}  // namespace game
