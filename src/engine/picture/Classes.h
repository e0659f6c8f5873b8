#pragma once

#include "core/Class.h"

namespace game {

// What templates and scripts know of the picture.
std::span<const ClassInfo* const> PictureClasses();

}  // namespace game
