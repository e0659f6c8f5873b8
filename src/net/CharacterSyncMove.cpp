#include "net/CharacterSyncMove.h"

namespace game {

bool CharacterSyncMove::MoveToPos(float) { return false; }
void CharacterSyncMove::OnFixedUpdate() {}

}  // namespace game
