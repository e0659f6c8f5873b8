#pragma once

#include <gtest/gtest.h>

#include "base/Log.h"
#include "engine/World.h"
#include "engine/model/Classes.h"
#include "engine/motion/Animation.h"

namespace game {

// A world with the game's own figures.
struct ModelTest : testing::Test {
    World m_World{ModelClasses(), Content(std::vector<std::filesystem::path>{GAME_CONTENT, MADE_CONTENT})};

    ModelTest() { TakeLog(); }
    Object& Spawn(const std::string& figure) { return *m_World.Spawn("Figures/" + figure + ".glb"); }
    void Step(int frames) {  // of 1/60 s, as the clips count them
        while (frames-- > 0) m_World.Step(1 / 60.0f);
    }
};

}  // namespace game
