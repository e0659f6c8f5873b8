#pragma once

#include "action/State.h"
#include "character/Character.h"

namespace game {

void ReturnToIdle(CharacterAI& ai);

// Shows one appearance and goes back to idling when that is over.
template <CHARACTER_STATE State_, auto Appearance>
class PlainState : public State {
public:
    static constexpr CHARACTER_STATE kState = State_;

    void Enter(CharacterAI& ai) override {
        ai.SetCharacterState(kState);
        ai.GetOwner().ChangeAppear(*(ai.GetOwner().*Appearance), true);
    }
    void Execute(CharacterAI& ai) override {
        if (!(ai.GetOwner().*Appearance)->IsActive()) ReturnToIdle(ai);
    }
};

}  // namespace game
