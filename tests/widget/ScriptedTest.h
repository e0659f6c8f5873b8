#pragma once

#include "script/Lua.h"
#include "script/Routines.h"
#include "widget/WidgetTest.h"

namespace game {

// With the game's scripts and their screens. Nothing may go wrong unseen.
struct ScriptedTest : WidgetTest {
    Lua m_Lua{SampleClasses()};

    ScriptedTest() {
        m_Lua.Set("World", m_World);
        AddRoutines(m_Lua, m_World.GetRoot());
        m_Lua.SetReader([this](const std::string& name) {
            return m_World.GetAssets().GetContent().Read("Lua/" + name + ".lua");
        });
        Run("UILanguage = {GetText = function(key) return key end}");  // the game's tables are not here
        Run("GameEntry = {Sound = {PlaySound = function() end}} "
            "AssetUtility = {Sound = {GetSoundAsset = function(name) return name end}}");
        Run("function MakeItems(count) "
            "  local items = {} "
            "  for i = 1, count do items[i] = {icon = 'it.red', rim = 'fine', count = i + 1, name = 'Item ' "
            ".. i} end "
            "  return items "
            "end");
    }
    ~ScriptedTest() override { EXPECT_EQ(TakeLog(), ""); }

    Value Run(const std::string& code) { return m_Lua.Run(code, "test"); }
};

}  // namespace game
