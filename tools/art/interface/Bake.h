#pragma once

#include "art/interface/Picture.h"
#include "art/interface/SpriteText.h"

namespace art {

// Draws a sprite in the light of the game's world.
Picture Bake(const SpriteText& sprite);

}  // namespace art
