#pragma once

namespace game {

// Hands out what the config tables tune elsewhere: system constants, and the developers' commands. Call it
// when they have been loaded.
void ApplyTables();

}  // namespace game
