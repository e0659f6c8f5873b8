#pragma once

#include "core/Class.h"

namespace game {

class Lua;

// The classes of all of the game's own folders, for templates and scripts.
std::span<const ClassInfo* const> GameClasses();

// Names that are no classes: events and constants. For each new state of the scripts.
void AddShellNames(Lua& lua);

}  // namespace game
