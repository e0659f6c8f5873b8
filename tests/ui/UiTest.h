#pragma once

#include "common/GameEvent.h"
#include "shell/ShellTest.h"
#include "widget/Button.h"
#include "widget/Label.h"

namespace game {

// A world with the layers of the interface and scripts, and a click on whatever lies at a path.
struct UiTest : ShellTest {
    Lua& m_Lua = m_World.Get<Scripts>().Open();

    UiTest() { m_Lua.Set("World", m_World); }
    ~UiTest() override {
        EXPECT_EQ(TakeLog(), "");
        BGEvent.Init();
    }

    void Step(int frames = 1) {
        while (frames-- > 0) m_World.Step(0.05f);
    }
    Value Run(const std::string& code) { return m_Lua.Run(code, "test"); }

    static void Click(const Object& form, const char* path) {
        Object& button = *form.FindChild(path);
        ASSERT_TRUE(button.IsActive()) << path;
        button.Get<Button>()->m_Click(button);
    }
    static std::string TextOf(const Object& form, const char* path) {
        return form.FindChild(path)->Get<Label>()->GetText();
    }
};

}  // namespace game
