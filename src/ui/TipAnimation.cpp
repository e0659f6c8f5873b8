/*
 * Shows an object for a clip and hides it at once or after a delay. Showing and closing both stop
 * a delay under way, so an earlier one can't hide what has been shown again since.
 */
#include "ui/TipAnimation.h"

namespace game {

const ClassOf<TipAnimation, Component> TipAnimation::s_Class{"TipAnimation"};

Animation& TipAnimation::Show() {
    m_Closing.Stop();
    GetObject().SetActive(true);
    Animation& player = *GetObject().Get<Animation>();
    player.StopAll();
    return player;
}

void TipAnimation::CloseLater(float seconds) {
    m_Closing.Stop();
    if (seconds > 0) m_Closing = StartRoutine(CloseAfter(seconds));
    else Close();
}

Routine TipAnimation::CloseAfter(float seconds) {
    co_await Seconds(seconds);
    Close();
}

void TipAnimation::Close() {
    m_Closing.Stop();
    GetObject().Get<Animation>()->StopAll();
    GetObject().SetActive(false);
}

}  // namespace game
