#include <gtest/gtest.h>

#include "app/Game.h"
#include "app/Options.h"
#include "base/Log.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "script/Scripts.h"
#include "ui/UIPanelComponent.h"
#include "widget/Screen.h"

namespace game {
namespace {

// On the title, where all scripts are loaded.
struct Forms : testing::Test {
    Game m_Game{Options{}};
    World& m_World = m_Game.GetWorld();

    Forms() {
        for (int frame = 0; frame < 600 && !m_World.Find("UITitlePanel"); ++frame) Step(1);
        TakeLog();
    }
    void Step(int frames) {
        while (frames-- > 0) m_Game.Step(1 / 60.0f, {1280, 720});
    }
    Value Run(const std::string& code) { return m_World.Get<Scripts>().GetLua()->Run(code, "test"); }
    // As if the first level was fought.
    void Fight() {
        Run("ProcedureLevel.level, ProcedureLevel.result = 1001, {seconds = 155, combo = 58, falls = 2}"
            " ProcedureLevel.panel = {SetActive = function() end} ProcedureLevel.current = ProcedureLevel");
    }
};

TEST_F(Forms, OpenWhoeverLostThemBefore) {
    GameEntry::UI->CallLuaShowUI("UIBoardPanel", {});
    GameEntry::UI->RemoveAllBeingLoadedUI();
    Step(10);
    EXPECT_FALSE(m_World.Find("UIBoardPanel"));
    GameEntry::UI->CallLuaShowUI("UIBoardPanel", {});
    Step(10);
    EXPECT_TRUE(m_World.Find("UIBoardPanel"));
    GameEntry::UI->CallLuaHideUI("UIBoardPanel");
    Step(10);

    Run("package.loaded['UI.Forms.UIBoardPanel'] = nil"
        " package.preload['UI.Forms.UIBoardPanel'] = function() error('there is none') end");
    EXPECT_ANY_THROW(GameEntry::UI->CallLuaShowUI("UIBoardPanel", {}));
    EXPECT_FALSE(m_World.Find("UIBoardPanel")) << "nobody could close it";
}

// Every form opens by its name with what the game tells it, and goes again.
TEST_F(Forms, OpenAndClose) {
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
    Fight();
    for (const auto& [name, parameter] : kForms) {
        GameEntry::UI->CallLuaShowUI(name, std::string(parameter));
        Step(10);
        EXPECT_TRUE(m_World.Find(name)) << name;
        GameEntry::UI->CallLuaHideUI(name);
        EXPECT_FALSE(m_World.Find(name)) << name;
        EXPECT_EQ(TakeLog(), "") << name;
    }
}

TEST_F(Forms, TellWhichPartTheyLack) {
    GameEntry::UI->CallLuaShowUI("UIBoardPanel", {});
    Step(10);
    const auto ask = [&](const std::string& part) {
        Run("require('UI.Forms').Get('UIBoardPanel'):Part(" + part + ")");
    };
    ask("'Panel/Title', 'Label'");
    EXPECT_ANY_THROW(ask("'Panel/Title', 'Lable'"));
    EXPECT_ANY_THROW(ask("'Panel/Titel', 'Label'"));
}

TEST_F(Forms, WhatIsHiddenInTimeOrFailsDoesNotStay) {
    GameEntry::UI->CallLuaShowUI("UICloseFightPanel", {});
    GameEntry::UI->CallLuaHideUI("UICloseFightPanel");  // while it loads
    Step(3);
    EXPECT_FALSE(m_World.Find("UICloseFightPanel"));

    // Nor can this one close as it should.
    GameEntry::UI->CallLuaShowUI("UIBattleNoticePanel", {});
    Step(3);
    GameEntry::UI->CallLuaHideUI("UIBattleNoticePanel");
    Run("require('UI.Forms.UIBattleNoticePanel').OnOpen = function() error('nothing to say') end");
    EXPECT_ANY_THROW(GameEntry::UI->CallLuaShowUI("UIBattleNoticePanel", {}));
    EXPECT_FALSE(m_World.Find("UIBattleNoticePanel"));
}

TEST_F(Forms, OneThatCannotCloseKeepsNoOtherOpenAndNoLevelFromBeginning) {
    Run("for _, name in ipairs({'UIBoardPanel', 'UIClimbPanel', 'UIBattleNoticePanel'}) do"
        " require('UI.Forms').Show(name)"
        " require('UI.Forms.' .. name).OnClose = function() error(name .. ' stays') end end");
    Step(10);
    BGEvent.SendEvent(EVENT_SCENE_LOADNEXTLEVEL, "ProcedureLevel|1001|0");
    GameEntry::UI->CallLuaShowUI("UICourtPanel", {});  // as a level's script may do, to its last frame
    for (int frame = 0; frame < 600 && !m_World.Find("UIMainBattlePanel"); ++frame) Step(1);
    EXPECT_TRUE(m_World.Find("UIMainBattlePanel"));
    for (const char* name : {"UIBoardPanel", "UIClimbPanel", "UIBattleNoticePanel", "UICourtPanel"})
        EXPECT_FALSE(m_World.Find(name)) << name;
    TakeLog();
}

TEST_F(Forms, AVictoryBringsItsPresentsOnce) {
    Fight();
    for (const bool isFirst : {true, false}) {
        Run("ProcedureLevel.isDecided = false");
        GameEntry::UI->CallLuaShowUI("UIBattleEndWinPanel", {});
        Step(10);
        EXPECT_TRUE(m_World.Find("UIBattleEndWinPanel"));
        EXPECT_EQ(static_cast<bool>(m_World.Find("Gifts")), isFirst);
        GameEntry::UI->CallLuaHideUI("UIBattleEndWinPanel");
    }
    EXPECT_EQ(TakeLog(), "");
}

// His thumb lies on a button of the fight when the card opens over it. A notice also stops the game's time.
TEST_F(Forms, ACardIsNotTappedAwayUnseen) {
    Fight();
    for (const auto& [form, button] :
         {std::pair{"UIBattleEndLosePanel", "Again"}, {"UIBattleNoticePanel", "Go"}}) {
        GameEntry::UI->CallLuaShowUI(form, {});
        const auto isTouched = [&] {
            Screen& screen = m_World.Get<Screen>();
            const Ptr<Object> wanted = m_World.Find(form)->FindChild(std::string("Panel/") + button);
            return screen.HitTest(screen.PlaceOf(*wanted) * Vec2{}) == wanted;
        };
        Step(30);
        EXPECT_FALSE(isTouched()) << form;
        Step(30);
        EXPECT_TRUE(isTouched()) << form;
        GameEntry::UI->CallLuaHideUI(form);
    }
}

// One that begins anew has all of its time, and who is talked to meanwhile does not end it.
TEST_F(Forms, AStoryTellsWhenItIsOver) {
    Run("BGEvent.RegistEvent(GameEvent.UIEvent.EVENT_UI_STORY_OVER, function() storyIsOver = true end)");
    const auto show = [&](const char* story, int frames) {
        GameEntry::UI->CallLuaShowUI("UIStoryPanel", std::string(story));
        Step(frames);
    };
    show("1|101", 100);
    show("1|101", 50);
    show("2|6003", 50);
    EXPECT_FALSE(Run("return storyIsOver"));
    Step(200);
    EXPECT_TRUE(Run("return storyIsOver"));
    EXPECT_FALSE(m_World.Find("UIStoryPanel"));
    EXPECT_EQ(TakeLog(), "");
}

// A layout's rules say what becomes of the others, here while the board is open and after it.
TEST_F(Forms, MakeRoomAndGiveItBack) {
    Run("local loaded = LuaUtil.ProcessAfterFinishLoadAssetSuccess "
        "LuaUtil.ProcessAfterFinishLoadAssetSuccess = function(layout, serial) "
        "  local rules = layout:Get('UIProperty') "
        "  local isRuling = layout.Name:find('UIBoardPanel') or layout.Name:find('UILevelPanel') "
        "  for _, rule in ipairs({'IsHideAllActiveUIWithShow', 'IsCloseBrotherUIWithShow', "
        "'IsCloseShowLastUI'}) "
        "  do rules[rule] = isRuling ~= nil and rule:find(wanted) ~= nil end "
        "  loaded(layout, serial) "
        "end");
    const auto isSeen = [&](const char* form) {
        const Ptr<Object> screen = m_World.Find(form);
        return screen && screen->IsActive();
    };
    for (const auto& [rule, isBack] :
         {std::pair("IsHide", true), std::pair("IsClose", true), std::pair("IsCloseBrother", false)}) {
        Run("wanted = '" + std::string(rule) + "'");
        for (const char* form : {"UICourtPanel", "UIBoardPanel"}) {
            GameEntry::UI->CallLuaShowUI(form, {});
            Step(3);
        }
        EXPECT_FALSE(isSeen("UICourtPanel")) << rule;
        GameEntry::UI->CallLuaHideUI("UIBoardPanel");
        Step(3);
        EXPECT_EQ(isSeen("UICourtPanel"), isBack) << rule;
        GameEntry::UI->CallLuaHideUI("UICourtPanel");
    }

    // One upon the other, and the middle one may go first.
    const auto stack = [&](const char* rule) {
        Run("wanted = '" + std::string(rule) + "'");
        for (const char* form : {"UICourtPanel", "UIBoardPanel", "UILevelPanel"}) {
            GameEntry::UI->CallLuaShowUI(form, {});
            Step(3);
        }
        EXPECT_FALSE(isSeen("UICourtPanel") || isSeen("UIBoardPanel")) << rule;
    };
    const auto close = [&](const char* form) {
        GameEntry::UI->CallLuaHideUI(form);
        Step(3);
    };
    stack("IsHide");
    close("UIBoardPanel");
    EXPECT_FALSE(isSeen("UICourtPanel"));
    close("UILevelPanel");
    EXPECT_TRUE(isSeen("UICourtPanel"));
    close("UICourtPanel");
    stack("IsClose");
    close("UILevelPanel");
    EXPECT_TRUE(isSeen("UIBoardPanel"));
    EXPECT_FALSE(isSeen("UICourtPanel"));
    close("UIBoardPanel");
    EXPECT_TRUE(isSeen("UICourtPanel"));
    close("UICourtPanel");
    EXPECT_EQ(TakeLog(), "");
}

// In whatever order a pause and forms that hold the fight come and go, it runs again after the last one, and
// as fast as its script has said meanwhile.
TEST_F(Forms, TheLastOneThatHoldsTheFightLetsItGo) {
    const auto getSpeed = [&] { return Run("return GameEntry.Base.GameSpeed").As<double>(); };
    const std::vector<std::string> holders = {"UICreateRoleNamePanel", "UIBattleNoticePanel", "the pause"};
    const auto set = [&](const std::string& holder, bool isOpen) {
        if (holder == "the pause")
            Run(std::string("require('UI.Forms').") + (isOpen ? "Hold" : "Release") + "('the pause')");
        else if (isOpen) GameEntry::UI->CallLuaShowUI(holder, {});
        else GameEntry::UI->CallLuaHideUI(holder);
        Step(3);
    };
    Run("GameEntry.Base.GameSpeed = 0.5");
    std::vector<size_t> order = {0, 1, 2};
    do {
        for (const std::string& holder : holders) set(holder, true);
        for (const size_t i : order) {
            EXPECT_EQ(getSpeed(), 0) << holders[i];
            set(holders[i], false);
        }
        EXPECT_EQ(getSpeed(), 0.5);
    } while (std::ranges::next_permutation(order).found);

    set("UIBattleNoticePanel", true);
    Run("GameEntry.Base.GameSpeed = 0.75");
    Step(2);
    EXPECT_EQ(getSpeed(), 0);
    set("UIBattleNoticePanel", false);
    EXPECT_EQ(getSpeed(), 0.75);
    Run("GameEntry.Base.GameSpeed = 1");
    EXPECT_EQ(TakeLog(), "");
}

TEST_F(Forms, ACampaignMayHaveMoreLevelsThanTheLayoutHasTiles) {
    Run("local levels = require('Progress').LEVELS for i = 7, 10 do levels[i] = levels[1] end");
    GameEntry::UI->CallLuaShowUI("UILevelPanel", {});
    Step(10);
    EXPECT_TRUE(m_World.Find("Level10"));
    GameEntry::UI->CallLuaHideUI("UILevelPanel");
    EXPECT_EQ(TakeLog(), "");
}

// A script shows a figure in a form, and dresses it when it has come.
TEST_F(Forms, ShowFigures) {
    Run("id = GameEntry.Character:ShowUIModel('Assets/Asset/Prefabs/CharacterPrefab/Hero.template',"
        " GameEntry.UI.Object, 2, 'Lan', function(figure, who) shown = who .. figure.Scale.x end)");
    Step(60);
    EXPECT_EQ(Run("return shown").ToText(), "Lan2.0");
    EXPECT_TRUE(Run("return GameEntry.Character:HideUIModel(id)").ToBool());
    EXPECT_EQ(TakeLog(), "");
}

}  // namespace
}  // namespace game
