/*
 * Puts a key's letter on its cap, shows the cap once the input has keys, and swaps its sprite
 * while the key is pressed.
 */
#include "hud/controls/KeyCap.h"

#include "engine/Input.h"
#include "engine/World.h"
#include "hud/Parts.h"
#include "hud/controls/FightKeys.h"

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
    // Holding is not enough: where FightKeys keeps the key from the fight, the cap stays up too.
    return GetWorld().GetInput().IsHeld(key) && FightKeys::Reaches(GetWorld(), key);
}

void KeyCap::OnUpdate() {
    SetShown(m_Cap, GetWorld().GetInput().HasKeys());
    m_Face->SetName(IsPressed() ? "key.down" : "key");
}

}  // namespace game
