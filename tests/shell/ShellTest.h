/*
 * Gives shell tests a world whose GameEntry pointers are bound before the test body runs, and a
 * short way to add objects from template text.
 */
#pragma once

#include <gtest/gtest.h>

#include "Folders.h"
#include "app/Classes.h"
#include "common/GameEntry.h"
#include "framework/Module.h"
#include "script/Scripts.h"

namespace game {

// A world in which GameEntry has bound what the helpers ask.
struct ShellTest : testing::Test {
    ShellTest() {
        m_Main = m_World.ReadTemplate(
            "components: [GameEntry, BaseModule, ResourceModule, SettingModule, ObjectPoolModule,"
            " CameraComponent, MovieComponent, Texture2DComponent]",
            "main");
        // m_Main first holds the template and from here on its copy in the world.
        m_Main = &m_Main->Copy(m_World.GetRoot());
        m_World.Step(0);
        // Each test starts with an empty log.
        TakeLog();
    }
    Object& Add(const std::string& text) {
        return m_World.ReadTemplate(text, "test")->Copy(m_World.GetRoot());
    }

    World m_World{AllClasses(), Content({CONTENT, GAME_CONTENT, MADE_CONTENT})};
    Ptr<Object> m_Main;
};

}  // namespace game
