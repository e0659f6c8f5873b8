#include "common/Classes.h"

#include "action/AnimationEventCallBack.h"
#include "action/InteractionInfo.h"
#include "action/appears/Move.h"

namespace game {

std::span<const ClassInfo* const> ActionClasses() {
    static const ClassInfo* const classes[] = {
        &AnimationEventCallBack::s_Class,
        &Appear::s_Class,
        &CharacterAI::s_Class,
        &CommonStateMachine::s_Class,
        &InteractionInfo::s_Class,
        &MoveAppear::s_Class,
        &State::s_Class,
        &StateEvent::s_Class,
    };
    return classes;
}

}  // namespace game
