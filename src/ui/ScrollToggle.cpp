/*
 * Carries the state of a toggle over to a sprite's name and to two lists of objects that show in
 * turn. SetValue only hands its value to the toggle; the objects follow through OnChange, which is
 * the one place that switches them.
 */
#include "ui/ScrollToggle.h"

namespace game {

const ClassOf<ScrollToggle, Component> ScrollToggle::s_Class{
    "ScrollToggle",
    Field("m_Sprite", &ScrollToggle::m_Sprite),
    Field("m_OpenSpriteName", &ScrollToggle::m_OpenSpriteName),
    Field("m_CloseSpriteName", &ScrollToggle::m_CloseSpriteName),
    Field("m_OpenGameObjects", &ScrollToggle::m_OpenGameObjects),
    Field("m_CloseGameObjects", &ScrollToggle::m_CloseGameObjects),
    Method("SetValue", &ScrollToggle::SetValue),
};

void ScrollToggle::OnCreated() {
    m_UIToggle = GetObject().Get<Toggle>();
    if (!m_UIToggle) return;
    m_UIToggle->AddChanged(On(&ScrollToggle::OnChange, this));
    // The handler is told of changes only, so the state that the toggle starts with is applied
    // here by hand. Empty places in the lists are passed over.
    OnChange(*m_UIToggle);
}

void ScrollToggle::SetValue(bool value, bool useAnimation) {
    m_UseAnimation = useAnimation;
    if (const Ptr<Toggle> toggle = GetObject().Get<Toggle>())
        toggle->SetValue(value);  // also before it is shown
}

void ScrollToggle::OnChange(Toggle& toggle) {
    const bool isOn = toggle.GetValue();
    if (m_Sprite) m_Sprite->SetName(isOn ? m_OpenSpriteName : m_CloseSpriteName);
    for (Object* object : m_OpenGameObjects)
        if (object) object->SetActive(isOn);
    for (Object* object : m_CloseGameObjects)
        if (object) object->SetActive(!isOn);
}

}  // namespace game
