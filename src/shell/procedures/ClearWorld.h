#pragma once

#include <cstdint>

namespace game {

enum class ClearFor : uint8_t { NextLevel, Login };

// Takes away all of the present level: sounds, effects, fighters, entities and scenes. Scenes are gone when
// the modules have run next. An error in one step is logged, and the others follow all the same.
void ClearWorld(ClearFor next);

}  // namespace game
