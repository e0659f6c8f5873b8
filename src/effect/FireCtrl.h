#pragma once

#include "engine/picture/Light.h"

namespace game {

// Lets the light on its object flicker like fire.
class FireCtrl final : public Component {
public:
    static const ClassOf<FireCtrl, Component> s_Class;

private:
    void OnStart() override;
    void OnUpdate() override;
    void Draw();

    // Between these it draws how long it holds (seconds), how far and how brightly it shines.
    float m_LightBlinkTimeMin = 0.1f, m_LightBlinkTimeMax = 0.3f;
    float m_LightRangeMin = 1, m_LightRangeMax = 1.5f;
    float m_LightIntensityMin = 30, m_LightIntensityMax = 40;

    float m_CurLightBlinkTime = 0, m_CurLightRange = 0, m_CurIntensity = 0;
    double m_CurNextResetLightTime = 0;
    Ref<Light> m_Light;
};

}  // namespace game
