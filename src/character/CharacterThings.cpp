#include "character/Character.h"
#include "character/kinds/Kinds.h"

namespace game {

void Character::SetPet(Ptr<CharacterPet> pet) { m_CurrentPet = pet; }

}  // namespace game
