/*
 * Builds a small world from the content folder, hangs the framework's modules on one object named
 * Main and keeps plain pointers to those the tests talk to. Open can be called again with another
 * list of classes to start over, and Step moves the world on by frames of 0.02 seconds.
 */
#pragma once

#include <gtest/gtest.h>

#include "Folders.h"
#include "framework/BaseModule.h"
#include "framework/EntityModule.h"
#include "framework/EventModule.h"
#include "framework/Events.h"
#include "framework/ObjectPoolModule.h"
#include "framework/ProcedureModule.h"
#include "framework/ResourceModule.h"
#include "framework/SceneModule.h"

namespace game {

const std::string kImp = "Assets/Asset/Prefabs/Imp.template";
const std::string kCourt = "Assets/Asset/Scenes/Court.scene";

// A world with the framework's modules in it.
struct FrameworkTest : testing::Test {
    FrameworkTest() {
        Open();
        // Drops whatever opening has logged, so that a test reads only its own lines.
        TakeLog();
    }
    void Open(std::span<const ClassInfo* const> classes = FrameworkClasses()) {
        // Ends the old world before the new one begins. The module pointers below belong to it and
        // are stale until they are set again.
        m_World.reset();
        m_World = std::make_unique<World>(classes, CONTENT);
        Object& main = m_World->GetRoot().AddChild("Main");
        main.Add<BaseModule>();
        m_Entities = &main.Add<EntityModule>();
        m_Events = &main.Add<EventModule>();
        m_Pools = &main.Add<ObjectPoolModule>();
        m_Resources = &main.Add<ResourceModule>();
        m_Scenes = &main.Add<SceneModule>();
    }
    void Step(int frames = 1) {
        while (frames-- > 0) m_World->Step(0.02f);
    }

    std::unique_ptr<World> m_World;
    EntityModule* m_Entities = nullptr;
    EventModule* m_Events = nullptr;
    ObjectPoolModule* m_Pools = nullptr;
    ResourceModule* m_Resources = nullptr;
    SceneModule* m_Scenes = nullptr;
};

}  // namespace game
