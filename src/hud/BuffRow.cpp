#include "hud/BuffRow.h"

namespace game {

// Buffs tell nothing of themselves yet.
void BuffRow::Show(const BuffManager& /*buffs*/) {}

}  // namespace game
