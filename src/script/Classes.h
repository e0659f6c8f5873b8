#pragma once

#include "core/Class.h"

namespace game {

// The classes of this folder, for templates and scripts.
std::span<const ClassInfo* const> ScriptClasses();

}  // namespace game
