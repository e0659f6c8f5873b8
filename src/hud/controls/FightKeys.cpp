#include "hud/controls/FightKeys.h"

#include "common/GameEntry.h"
#include "engine/Input.h"
#include "engine/World.h"
#include "hud/controls/UIJoysticControl.h"
#include "scene/SceneDataManager.h"
#include "widget/Screen.h"

namespace game {

// Whether nothing lies over the stick, or over the fist and what surrounds it.
static bool IsFree(const Screen& screen, bool isRight) {
    constexpr float kThumb = 120;  // design pixels from the sides and from below
    const Rect glass = screen.GetSafeArea();
    const float away = kThumb * screen.GetThumbZoom() / screen.ToDesign({0, 1}).y;
    const Ptr<Object> top =
        screen.HitTest({isRight ? glass.m_High.x - away : glass.m_Low.x + away, glass.m_Low.y + away});
    return !top || top->GetAbove<UIJoysticControl>();
}

static bool AreButtonsFree(World& world) {
    return world.GetClock().m_Speed != 0 && IsFree(world.Get<Screen>(), true);
}

bool FightKeys::Reaches(World& world, Key key) {
    // With their windows open, developers run a script with N.
    if (key == Key::N && GameEntry::SceneData && GameEntry::SceneData->IsEnableF()) return false;
    return AreButtonsFree(world);
}

bool FightKeys::DoesStick(World& world) {
    return AreButtonsFree(world) || (world.GetClock().m_Speed != 0 && IsFree(world.Get<Screen>(), false));
}

}  // namespace game
