#include "common/Classes.h"

#include "action/states/Ground.h"

namespace game {

std::span<const ClassInfo* const> ActionClasses() {
    static const ClassInfo* const classes[] = {
        &Appear::s_Class,
        &CharacterAI::s_Class,
        &MoveAppear::s_Class,
        &State::s_Class,
    };
    return classes;
}

}  // namespace game
