#pragma once

namespace game {

// Paints how each kind of surface throws light back, by the direction it looks to: a texture with a layer for
// each kind.
unsigned MakeSpheres();

}  // namespace game
