#pragma once

#include <gtest/gtest.h>

#include "Folders.h"
#include "base/Log.h"
#include "engine/World.h"
#include "engine/model/Classes.h"
#include "engine/motion/Animation.h"
#include "engine/physics/Classes.h"
#include "engine/picture/Classes.h"

namespace game {

// Models and what their templates stand on.
inline std::vector<const ClassInfo*> ListModelClasses() {
    return JoinClasses({ModelClasses(), PhysicsClasses(), PictureClasses()});
}

// A world with the game's own figures.
struct ModelTest : testing::Test {
    const std::vector<const ClassInfo*> m_Classes = ListModelClasses();
    World m_World{m_Classes, Content(std::vector<std::string>{GAME_CONTENT, MADE_CONTENT})};

    ModelTest() { TakeLog(); }
    Object& Spawn(const std::string& figure) { return *m_World.Spawn("Figures/" + figure + ".glb"); }
    void Step(int frames) {  // of 1/60 s, as the clips count them
        while (frames-- > 0) m_World.Step(1 / 60.0f);
    }
};

}  // namespace game
