#include "hud/controls/KeyCap.h"

#include "engine/Input.h"
#include "engine/World.h"
#include "hud/Parts.h"

namespace game {

const ClassOf<KeyCap, Component> KeyCap::s_Class{
    "KeyCap",
    Field("Key", &KeyCap::m_Key),
};

void KeyCap::OnCreated() {
    m_Cap = PartOf<Object>(GetObject(), "Cap");
    m_Face = PartOf<Sprite>(GetObject(), "Cap");
    SetText(PartOf<Label>(GetObject(), "Cap/Letter"), m_Key);
}

void KeyCap::OnUpdate() {
    const Input& input = GetWorld().GetInput();
    SetShown(m_Cap, input.HasKeys());
    m_Face->SetName(input.IsHeld(KeyOf(m_Key)) ? "key.down" : "key");
}

}  // namespace game
