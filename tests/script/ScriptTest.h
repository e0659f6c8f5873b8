/*
 * Gives each test a fresh world with an open script state, and short ways to run Lua and read its
 * result or its error.
 */
#pragma once

#include <gtest/gtest.h>

#include "ErrorOf.h"
#include "Folders.h"
#include "base/Log.h"
#include "script/Scripts.h"
#include "script/Shop.h"

namespace game {

// A world with scripts and one shop, which they know as `shop`.
struct ScriptTest : testing::Test {
    World m_World{ShopClasses(), CONTENT};
    Scripts& m_Scripts = m_World.Get<Scripts>();
    Shop& m_Shop = m_World.GetRoot().AddChild("Shop").Add<Shop>();

    ScriptTest() {
        BGEvent.Init();
        TakeLog();
        // Must come before Open. What is prepared here also reaches a state that is opened later,
        // so Camp is there again after a Close.
        m_Scripts.Prepare([](Lua& lua) { lua.AddEnum<Camp>("Camp"); });
        m_Scripts.Open();
        m_Scripts.GetLua()->Set("shop", m_Shop);
        m_Scripts.Start();
    }
    Value Run(std::string_view code) { return m_Scripts.GetLua()->Run(code, "test"); }
    std::string Text(std::string_view code) { return std::string(Run(code).ToText()); }
    std::string ErrorOf(std::string_view code) {
        return game::ErrorOf([&] { Run(code); });
    }
};

}  // namespace game
