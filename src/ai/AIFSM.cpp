#include "ai/AIFSM.h"

namespace game {

const ClassOf<AIFSM> AIFSM::s_Class{"AIFSM"};

AIFSM::AIFSM(Character&) : Counted(&s_Class) {}
void AIFSM::Update(float) {}
void AIFSM::Clear() {}

}  // namespace game
