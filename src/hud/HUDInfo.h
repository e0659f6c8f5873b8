#pragma once

#include "core/Class.h"

namespace game {

class EntityLogic;

// What stands over a character: whose it is, and whether it is to be seen.
class HUDInfo final : public Counted {
public:
    static const ClassOf<HUDInfo> s_Class;
    HUDInfo() : Counted(&s_Class) {}

    Ref<EntityLogic> Owner;  // once it is shown
    bool IsShow = true;
    bool enable = true;
};

}  // namespace game
