#include <gtest/gtest.h>

#include "app/Game.h"
#include "app/Options.h"
#include "base/Log.h"
#include "common/GameEntry.h"
#include "script/Scripts.h"
#include "ui/UIPanelComponent.h"

namespace game {
namespace {

// Every form opens by its name with what the game tells it, and goes again.
TEST(Forms, OpenAndClose) {
    static constexpr struct {
        const char *m_Name, *m_Parameter;
    } kForms[] = {
        {"UIBattleEndLosePanel", ""},
        {"UIBattleEndWinPanel", ""},
        {"UIBattleNoticePanel", ""},
        {"UIBoardPanel", ""},
        {"UICloseFightPanel", ""},
        {"UIClothesPanel", ""},
        {"UICourtPanel", ""},
        {"UICreateRoleNamePanel", ""},
        {"UIFightGameStart", ""},
        {"UIFightGameStart02", ""},
        {"UIFighterPanel", ""},
        {"UIInteractiveProgressPanel", "1|301|0|0"},
        {"UILevelPanel", ""},
        {"UIMonsterAttackWavePanel", "401|2|5"},
        {"UIShowMajorMonsterTagPanel", "402|MONSTER_LION|2.5"},
        {"UIStoryPanel", "1|101"},
        {"UITogetherPanel", ""},
        {"UIWeaponsPanel", ""},
    };
    Game game{Options{}};
    World& world = game.GetWorld();
    const auto step = [&](int frames) {
        while (frames-- > 0) game.Step(1 / 60.0f, {1280, 720});
    };
    for (int frame = 0; frame < 600 && !world.Find("UITitlePanel"); ++frame) step(1);
    TakeLog();
    Lua& lua = *world.Get<Scripts>().GetLua();
    lua.Run(
        "ProcedureLevel.level, ProcedureLevel.result = 1001, {seconds = 155, combo = 58, falls = 2}"
        " ProcedureLevel.panel = {SetActive = function() end}"
        " BGEvent.RegistEvent(GameEvent.UIEvent.EVENT_UI_STORY_OVER, function() storyIsOver = true end)",
        "test");
    for (const auto& [name, parameter] : kForms) {
        GameEntry::UI->CallLuaShowUI(name, std::string(parameter));
        step(10);
        EXPECT_TRUE(world.Find(name)) << name;
        GameEntry::UI->CallLuaHideUI(name);
        EXPECT_FALSE(world.Find(name)) << name;
        EXPECT_EQ(TakeLog(), "") << name;
    }

    // Hidden while it loads, it never comes.
    GameEntry::UI->CallLuaShowUI("UICloseFightPanel", {});
    GameEntry::UI->CallLuaHideUI("UICloseFightPanel");
    step(3);
    EXPECT_FALSE(world.Find("UICloseFightPanel"));

    // One that fails as it opens does not stay, though it cannot close as it should either.
    lua.Run(
        "notice = require 'UI.Forms.UIBattleNoticePanel' open = notice.OnOpen "
        "notice.OnOpen = function() error('nothing to say') end",
        "test");
    EXPECT_ANY_THROW(GameEntry::UI->CallLuaShowUI("UIBattleNoticePanel", {}));
    EXPECT_FALSE(world.Find("UIBattleNoticePanel"));
    lua.Run("notice.OnOpen = open", "test");

    // What a victory brings it brings once.
    lua.Run("ProcedureLevel.isDecided = false", "test");
    GameEntry::UI->CallLuaShowUI("UIBattleEndWinPanel", {});
    step(3);
    EXPECT_TRUE(world.Find("UIBattleEndWinPanel"));
    EXPECT_FALSE(world.Find("Gift"));
    GameEntry::UI->CallLuaHideUI("UIBattleEndWinPanel");

    // A story tells when it is over, one that begins anew has all of its time, and who is talked to meanwhile
    // does not end it.
    GameEntry::UI->CallLuaShowUI("UIStoryPanel", std::string("1|101"));
    step(100);
    GameEntry::UI->CallLuaShowUI("UIStoryPanel", std::string("1|101"));
    step(50);
    GameEntry::UI->CallLuaShowUI("UIStoryPanel", std::string("2|6003"));
    step(50);
    EXPECT_FALSE(lua.Run("return storyIsOver == true", "test").ToBool());
    step(200);
    EXPECT_TRUE(lua.Run("return storyIsOver == true", "test").ToBool());
    EXPECT_FALSE(world.Find("UIStoryPanel"));
    EXPECT_EQ(TakeLog(), "");
}

// A layout's rules say what becomes of the others, here while the board is open and after it.
TEST(Forms, MakeRoomAndGiveItBack) {
    Game game{Options{}};
    World& world = game.GetWorld();
    const auto step = [&](int frames) {
        while (frames-- > 0) game.Step(1 / 60.0f, {1280, 720});
    };
    for (int frame = 0; frame < 600 && !world.Find("UITitlePanel"); ++frame) step(1);
    TakeLog();
    Lua& lua = *world.Get<Scripts>().GetLua();
    lua.Run(
        "local loaded = LuaUtil.ProcessAfterFinishLoadAssetSuccess "
        "LuaUtil.ProcessAfterFinishLoadAssetSuccess = function(layout, serial) "
        "  local rules, isBoard = layout:Get('UIProperty'), layout.Name:find('UIBoardPanel') ~= nil "
        "  for _, rule in ipairs({'IsHideAllActiveUIWithShow', 'IsCloseBrotherUIWithShow', "
        "'IsCloseShowLastUI'}) "
        "  do rules[rule] = isBoard and rule:find(wanted) ~= nil end "
        "  loaded(layout, serial) "
        "end",
        "test");
    const auto isSeen = [&](const char* form) {
        const Ptr<Object> screen = world.Find(form);
        return screen && screen->IsActive();
    };
    for (const auto& [rule, isBack] :
         {std::pair("IsHide", true), std::pair("IsClose", true), std::pair("IsCloseBrother", false)}) {
        lua.Run("wanted = '" + std::string(rule) + "'", "test");
        for (const char* form : {"UICourtPanel", "UIBoardPanel"}) {
            GameEntry::UI->CallLuaShowUI(form, {});
            step(3);
        }
        EXPECT_FALSE(isSeen("UICourtPanel")) << rule;
        GameEntry::UI->CallLuaHideUI("UIBoardPanel");
        step(3);
        EXPECT_EQ(isSeen("UICourtPanel"), isBack) << rule;
        GameEntry::UI->CallLuaHideUI("UICourtPanel");
    }
    EXPECT_EQ(TakeLog(), "");
}

// A script shows a figure in a form, and dresses it when it has come.
TEST(Forms, ShowFigures) {
    Game game{Options{}};
    World& world = game.GetWorld();
    for (int frame = 0; frame < 600 && !world.Find("UITitlePanel"); ++frame)
        game.Step(1 / 60.0f, {1280, 720});
    TakeLog();
    Lua& lua = *world.Get<Scripts>().GetLua();
    lua.Run(
        "id = GameEntry.Character:ShowUIModel('Assets/Asset/Prefabs/CharacterPrefab/Hero.template',"
        " GameEntry.UI.Object, 2, 'Lan', function(figure, who) shown = who .. figure.Scale.x end)",
        "test");
    for (int frame = 0; frame < 60; ++frame) game.Step(1 / 60.0f, {1280, 720});
    EXPECT_EQ(lua.Run("return shown", "test").ToText(), "Lan2.0");
    EXPECT_TRUE(lua.Run("return GameEntry.Character:HideUIModel(id)", "test").ToBool());
    EXPECT_EQ(TakeLog(), "");
}

}  // namespace
}  // namespace game
