#pragma once

#include "core/Class.h"

namespace game {

// A buff that a character has from the start.
struct BuffAOIInfo {
    static const ClassOf<BuffAOIInfo> s_Class;
    int32_t nBuffID = 0, nBuffIndex = 0, nBuffTime = 0, nBuffLevel = 0, nFloor = 0;
    float fExValue = 0;
};

}  // namespace game
