#include "hud/Parts.h"

#include "widget/Tween.h"

namespace game {

void PlayTweens(Object& effect) {
    effect.SetActive(true);
    for (Tween* tween : effect.GetAllBelow<Tween>()) {
        tween->Reset();
        tween->PlayForward();
    }
}

}  // namespace game
