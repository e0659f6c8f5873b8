#pragma once

#include <span>

#include "base/Class.h"

namespace game {

std::span<const ClassInfo* const> SoundClasses();

}  // namespace game
