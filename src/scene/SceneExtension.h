#pragma once

#include "core/Class.h"

namespace game {

extern const ClassInfo kSceneExtension;  // for scripts

}  // namespace game
