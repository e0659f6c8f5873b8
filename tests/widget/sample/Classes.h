#pragma once

#include "core/Class.h"

namespace game {

std::span<const ClassInfo* const> SampleClasses();

}  // namespace game
