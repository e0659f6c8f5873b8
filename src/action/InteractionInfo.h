#pragma once

#include "core/Class.h"

namespace game {

class Character;

// Who has worked at a thing, and for how long in all.
struct InteractionInfo {
    static const ClassOf<InteractionInfo> s_Class;
    Ref<Character> Owner;
    int32_t Label = 0;
    float TriggerTime = 0;
};

}  // namespace game
