#pragma once

#include "core/duel/Events.h"
#include "engine/Object.h"

namespace game {

// A bar that shows the life of one character, and stays when he is gone.
class HudBar : public Component {
public:
    static const ClassOf<HudBar, Component> s_Class;

    void Follow(EntityId character);

private:
    void OnCreated() override;
    void OnHpChange(EntityId character);

    EntityId m_Character{};
    Ref<Object> m_Fill;
    float m_Width = 100;
};

}  // namespace game
