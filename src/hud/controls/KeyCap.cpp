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

bool KeyCap::DoKeysReachFight(World& world) {
    constexpr float kStick = 0.2f;  // of the window's height, from the left and from below
    if (world.GetClock().m_Speed == 0) return false;
    const Screen& screen = world.Get<Screen>();
    const float away = kStick * screen.GetSize().y;
    const Ptr<Object> top = screen.HitTest(screen.GetSafeArea().m_Low + Vec2{away, away});
    return !top || top->GetAbove<UIJoysticControl>();
}

void KeyCap::OnUpdate() {
    SetShown(m_Cap, GetWorld().GetInput().HasKeys());
    m_Face->SetName(IsPressed() ? "key.down" : "key");
}

}  // namespace game
