#pragma once

#include "core/Class.h"

namespace game {

// Models and their clips, as templates and scripts know them by name.
std::span<const ClassInfo* const> ModelClasses();

}  // namespace game
