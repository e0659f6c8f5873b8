#pragma once

#include "base/Maths.h"
#include "core/Live.h"

namespace game {

class Character;

// Leads a character where the server says.
class CharacterSyncMove final : public Live {
public:
    explicit CharacterSyncMove(Character& owner) : m_Owner(owner) {}

    bool MoveToPos(float seconds);  // whether it moved
    void OnFixedUpdate();

private:
    Character& m_Owner;
};

}  // namespace game
