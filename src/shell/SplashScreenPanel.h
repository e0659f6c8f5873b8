#pragma once

#include "engine/Routine.h"

namespace game {

// The first thing that is seen: a logo, then two lines of text, while the main scene is read.
class SplashScreenPanel final : public Component {
public:
    static const ClassOf<SplashScreenPanel, Component> s_Class;

private:
    void OnCreated() override;
    void OnStart() override { StartRoutine(Show()); }
    Routine Show();

    float m_Delay = 2;  // seconds for each of the two
    std::string m_MainScene;
    Ref<game::Object> m_LogoTexture;
    std::vector<Ref<class Label>> m_UILabelList;
};

}  // namespace game
