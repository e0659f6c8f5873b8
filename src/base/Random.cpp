#include "base/Random.h"

namespace game {

Random GameRandom;

}  // namespace game
