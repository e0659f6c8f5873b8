#pragma once

#include "widget/Controls.h"

namespace game {

// Shows one set of objects while the toggle beside it is on, and another while it is off.
class ScrollToggle : public Component {
public:
    static const ClassOf<ScrollToggle, Component> s_Class;

    void SetValue(bool value, bool useAnimation);  // looks the same either way

private:
    void OnCreated() override;
    void OnChange(Toggle& toggle);

    Ref<Toggle> m_UIToggle;
    Ref<Sprite> m_Sprite;
    std::string m_OpenSpriteName, m_CloseSpriteName;
    std::vector<Ref<Object>> m_OpenGameObjects, m_CloseGameObjects;
    bool m_UseAnimation = false;
};

}  // namespace game
