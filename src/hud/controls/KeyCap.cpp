#include "hud/controls/KeyCap.h"

#include "common/GameEntry.h"
#include "engine/Input.h"
#include "engine/World.h"
#include "hud/Parts.h"
#include "hud/controls/UIJoysticControl.h"
#include "scene/SceneDataManager.h"
#include "widget/Screen.h"

namespace game {

const ClassOf<KeyCap, Component> KeyCap::s_Class{
    "KeyCap",
    Field("Key", &KeyCap::m_Key),
    Property("Pressed", &KeyCap::IsPressed),
};

void KeyCap::OnCreated() {
    m_Cap = PartOf<Object>(GetObject(), "Cap");
    m_Face = PartOf<Sprite>(GetObject(), "Cap");
    SetText(PartOf<Label>(GetObject(), "Cap/Letter"), m_Key);
}

bool KeyCap::IsPressed() const {
    const Key key = KeyOf(m_Key);
    return GetWorld().GetInput().IsHeld(key) && DoesKeyReachFight(GetWorld(), key);
}

bool KeyCap::DoesKeyReachFight(World& world, Key key) {
    // With their windows open, developers run a script with N.
    if (key == Key::N && GameEntry::SceneData && GameEntry::SceneData->IsEnableF()) return false;
    return DoKeysReachFight(world);
}

// Whether nothing lies over the stick, or over the fist and what surrounds it.
static bool IsFree(const Screen& screen, bool isRight) {
    constexpr float kThumb = 120;  // design pixels from the sides and from below
    const Rect glass = screen.GetSafeArea();
    const float away = kThumb * screen.GetThumbZoom() / screen.ToDesign({0, 1}).y;
    const Ptr<Object> top =
        screen.HitTest({isRight ? glass.m_High.x - away : glass.m_Low.x + away, glass.m_Low.y + away});
    return !top || top->GetAbove<UIJoysticControl>();
}

bool KeyCap::DoKeysReachFight(World& world) {
    return world.GetClock().m_Speed != 0 && IsFree(world.Get<Screen>(), true);
}

bool KeyCap::DoKeysSteer(World& world) {
    return DoKeysReachFight(world) || (world.GetClock().m_Speed != 0 && IsFree(world.Get<Screen>(), false));
}

void KeyCap::OnUpdate() {
    SetShown(m_Cap, GetWorld().GetInput().HasKeys());
    m_Face->SetName(IsPressed() ? "key.down" : "key");
}

}  // namespace game
