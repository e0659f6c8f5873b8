#pragma once

#include <gtest/gtest.h>

#include "common/GameEntry.h"
#include "engine/model/Classes.h"
#include "engine/physics/Classes.h"
#include "engine/picture/Classes.h"
#include "framework/Module.h"
#include "script/Scripts.h"
#include "shell/Classes.h"
#include "widget/Classes.h"

namespace game {

// A world in which GameEntry has bound what the helpers ask.
struct ShellTest : testing::Test {
    ShellTest() {
        m_Main = m_World.ReadTemplate(
            "components: [GameEntry, BaseModule, ResourceModule, SettingModule, ObjectPoolModule,"
            " CameraComponent, MovieComponent, Texture2DComponent]",
            "main");
        m_Main = &m_Main->Copy(m_World.GetRoot());
        m_World.Step(0);
        TakeLog();
    }
    Object& Add(const std::string& text) {
        return m_World.ReadTemplate(text, "test")->Copy(m_World.GetRoot());
    }

    static std::span<const ClassInfo* const> Classes() {
        static const std::vector<const ClassInfo*> all =
            JoinClasses({ModelClasses(), PhysicsClasses(), PictureClasses(), WidgetClasses(),
                         FrameworkClasses(), GameClasses()});
        return all;
    }

    World m_World{Classes(), Content({CONTENT, GAME_CONTENT, MADE_CONTENT})};
    Ptr<Object> m_Main;
};

}  // namespace game
