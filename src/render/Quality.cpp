#include "render/Quality.h"

namespace game {

Quality Quality::Of(int level, bool hasCard) {
    if (level >= 4 && hasCard) return {2};
    if (level >= 2) return {1, hasCard ? 4 : 1};
    constexpr int kSmallShadow = 512;
    return {level == 1 ? 0.75f : 0.5f, 1, kSmallShadow, level == 1, false};
}

}  // namespace game
