#pragma once

#include <span>

#include "core/Class.h"

namespace game {

std::span<const ClassInfo* const> SoundClasses();

}  // namespace game
