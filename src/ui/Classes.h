#pragma once

#include "base/Class.h"

namespace game {

std::span<const ClassInfo* const> UiClasses();

}  // namespace game
