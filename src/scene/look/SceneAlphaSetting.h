#pragma once

#include "engine/Object.h"
#include "engine/picture/Renderer.h"

namespace game {

// Scenery that lets the fighter shine through while it stands before him. The camera says so in each frame.
class SceneAlphaSetting final : public Component {
public:
    static const ClassOf<SceneAlphaSetting, Component> s_Class;

    void SetAlpha();

private:
    void OnCreated() override;
    void OnEnabled() override { Apply(1); }
    void OnDisabled() override { Apply(1); }
    void OnUpdate() override;
    void Apply(float alpha);

    std::vector<Shared<Material>> m_Materials;  // its own
    float m_AlphaTime = 1;                      // seconds since it was last in the way
    float m_Alpha = 0;
};

}  // namespace game
