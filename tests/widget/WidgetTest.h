#pragma once

#include <gtest/gtest.h>

#include "Folders.h"
#include "base/Log.h"
#include "engine/World.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Picture.h"
#include "widget/Root.h"
#include "widget/Screen.h"
#include "widget/sample/Classes.h"

namespace game {

// A window of 1280 x 720, so that a window pixel is a design pixel.
struct WidgetTest : testing::Test {
    World m_World{SampleClasses(), Content({CONTENT, GAME_CONTENT, MADE_CONTENT})};
    Screen& m_Screen = m_World.Get<Screen>();

    WidgetTest() { TakeLog(); }
    // A layout's children, below a root and a camera.
    Object& Show(const std::string& children) {
        const Ptr<Object> layout = m_World.ReadTemplate(
            "name: Test\ncomponents: [WidgetRoot, WidgetCamera]\nchildren:\n" + children, "test");
        return layout->Copy(m_World.GetRoot());
    }
    void Step(int frames = 1) {
        while (frames-- > 0) m_World.Step(0.02f);
    }
    void Tap(Vec2 at) {
        m_Screen.Press(0, at);
        m_Screen.Release(0, at);
    }
    void Drag(Vec2 from, Vec2 by, int frames, int finger = 0) {
        m_Screen.Press(finger, from);
        for (int i = 1; i <= frames; ++i) {
            m_Screen.Move(finger, from + by * (static_cast<float>(i) / static_cast<float>(frames)));
            Step();
        }
    }
};

}  // namespace game
