#pragma once

#include "base/Class.h"

namespace game {

// The classes of this folder, for templates and scripts.
std::span<const ClassInfo* const> ConfigClasses();

}  // namespace game
