#pragma once

#include "core/Class.h"

namespace game {

class Character;

// A character's mind: stages, one at a time.
class AIFSM final : public Counted {
public:
    static const ClassOf<AIFSM> s_Class;
    explicit AIFSM(Character& owner);

    void Update(float seconds);
    void Clear();
    bool IsInPetStage() const { return false; }
};

}  // namespace game
