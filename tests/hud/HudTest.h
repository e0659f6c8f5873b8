#pragma once

#include "common/GameEvent.h"
#include "shell/ShellTest.h"
#include "widget/Screen.h"

namespace game {

// The battle screen in a window of 1280 x 720, whose pixels are those of the design.
struct HudTest : ShellTest {
    Screen& m_Screen = m_World.Get<Screen>();

    Object& Open(const std::string& layout) {
        const Ptr<Object> original = m_World.LoadTemplate("UI/UIPrefab/UIHUD/" + layout + ".template");
        Object& screen = original->Copy(m_World.GetRoot());
        Step();
        return screen;
    }
    void Step(int frames = 1) {
        while (frames-- > 0) m_World.Step(0.02f);
    }
};

}  // namespace game
