#pragma once

#include <span>

#include "base/Class.h"

namespace game {

std::span<const ClassInfo* const> VideoClasses();

}  // namespace game
