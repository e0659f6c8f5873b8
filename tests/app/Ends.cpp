#include <gtest/gtest.h>
#include <unistd.h>

#include "Play.h"
#include "base/Files.h"
#include "base/Log.h"
#include "buff/BuffManager.h"
#include "scene/SceneDataManager.h"
#include "widget/Label.h"
#include "widget/Widget.h"

namespace game {
namespace {

// How levels end, for somebody who has won those before.
struct Ends : testing::Test {
    ~Ends() override { std::filesystem::remove(m_Preferences); }

    Play& Begin(int level) {
        WriteFile(m_Preferences, RememberLevels(level - 1001));
        m_Play.emplace(level, 7, m_Preferences);
        return *m_Play;
    }
    template <class F>
    void PlayUntil(const F& happened) {
        for (int frame = 0; frame < 30 * 600 && !happened(); ++frame) m_Play->Step();
        ASSERT_TRUE(happened());
    }
    int64_t GetStars(int level) {
        return m_Play->Run("return require('Progress').GetStars(" + std::to_string(level) + ") or -1")
            .As<int64_t>();
    }

    std::filesystem::path m_Preferences =
        std::filesystem::temp_directory_path() / ("sorvendal-ends-" + std::to_string(getpid()));
    std::optional<Play> m_Play;
};

// Who leaves in the closing film keeps his stars, and the card shows the same ones, however long that film
// is.
TEST_F(Ends, EachLevelIsWonOnceAndForAllBeforeItsClosingFilm) {
    TakeLog();
    for (const int level : {1001, 1002, 1003, 1004, 1005, 1006}) {
        Play& play = Begin(level);
        PlayUntil([&] { return GetStars(level) >= 0; });
        ASSERT_FALSE(play.IsWon()) << level << " has no film";
        const auto result = [&] {
            return std::string(
                play.Run("local r = ProcedureLevel.current.result return r.seconds .. '|' .. r.combo")
                    .ToText());
        };
        const std::string decided = result();
        const int64_t stars = GetStars(level);
        PlayUntil([&] { return play.IsWon(); });
        EXPECT_EQ(result(), decided) << level;
        EXPECT_EQ(GetStars(level), stars) << level;
        EXPECT_EQ(TakeLog(), "") << level;
    }
}

// Who leaves before the card is told by the next one what he has got.
TEST_F(Ends, EachPresentIsToldOnce) {
    const auto take = [&] {
        return std::string(
            m_Play
                ->Run("local names = '' for _, present in ipairs(require('Presents').Take()) do"
                      " names = names .. present.name .. ' ' end return names")
                .ToText());
    };
    Begin(1001).Run("ProcedureLevel:Decide()");
    m_Play.emplace(1002, 7, m_Preferences).Run("ProcedureLevel:Decide()");
    const std::string told = take();
    EXPECT_NE(told.find("GLOVE_EMBER"), std::string::npos) << told;
    EXPECT_NE(told.find("PASSIVE_SHELL"), std::string::npos) << told;
    EXPECT_EQ(take(), "");
}

// His koi heals him then, which counts as a hit.
TEST_F(Ends, WhoHasWonNearlyBeatenIsSeenWithoutHisShell) {
    constexpr int32_t kShell = 4011;
    Play& play = Begin(1006);
    PlayUntil([] { return GameEntry::SceneData->IsGameStart; });
    BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_AUTO_BATTLE, false);
    const Ptr<Character> lan = GameEntry::Character->GetMainPlayer();
    lan->GetProperty().SetCurHP(lan->GetProperty().GetMaxHP() * 0.2);
    GameEntry::SceneData->ExecuteScript("303$$$$$$");
    for (int frame = 0; frame < 30 * 9; ++frame) {
        play.Step();
        ASSERT_FALSE(lan->GetBuffs().IsHaveBuff(kShell)) << "after " << frame / 30 << " s";
    }
    EXPECT_GT(lan->GetProperty().GetHPRatio(), 0.21) << "nobody has healed him";
}

TEST_F(Ends, ASecondOrderLeavesTheCardAsItIs) {
    Play& play = Begin(1001);
    PlayUntil([&] { return GameEntry::Character->GetMainPlayer() != nullptr; });
    for (int order = 0; order < 2; ++order) {
        GameEntry::SceneData->ExecuteScript("91$1$$$$$");
        for (int frame = 0; frame < 30; ++frame) play.Step();
        ASSERT_TRUE(play.IsWon());
        EXPECT_TRUE(play.m_Game->GetWorld().Find("Gifts")->IsActive()) << order;
    }
}

TEST_F(Ends, ASecondOrderLeavesTheTowersBlessingsAsTheyAre) {
    Play& play = Begin(1401);
    PlayUntil([&] { return GameEntry::Character->GetMainPlayer() != nullptr; });
    std::string offers[2];
    for (std::string& offer : offers) {
        GameEntry::SceneData->ExecuteScript("91$1$$$$$");
        for (int frame = 0; frame < 30; ++frame) play.Step();
        const Ptr<Object> form = play.m_Game->GetWorld().Find("UITowerPanel");
        ASSERT_TRUE(form);
        for (const char* card : {"Card1", "Card2", "Card3"})
            offer +=
                form->FindChild("Panel")->FindChild(card)->FindChild("Name")->Get<Label>()->GetText() + " ";
    }
    EXPECT_EQ(offers[0], offers[1]);
}

// Whoever lacks power for a skill is told so with each press.
TEST_F(Ends, NoToastLiesAcrossTheTowersBandOrItsCard) {
    const World& world = Begin(1401).m_Game->GetWorld();
    const auto press = [] { BGEvent.SendEvent(EVENT_UI_SHOW_UITIP, std::string("Not enough power")); };
    const auto findToast = [&]() -> const Object* {
        const Ptr<Object> panel = world.Find("UITipsPanel");
        if (!panel) return nullptr;
        const auto& toasts = panel->FindChild("Main/Grid")->GetChildren();
        const auto shown = std::ranges::find_if(toasts, [](const Object* one) { return one->IsActive(); });
        return shown == toasts.end() ? nullptr : *shown;
    };
    PlayUntil([&] { return world.Find("UITowerRulePanel"); });
    for (int frame = 0; frame < 15; ++frame) m_Play->Step();  // the band grows
    press();
    PlayUntil(findToast);
    while (const Object* toast = findToast()) {
        const Rect band = GetBounds(*world.Find("UITowerRulePanel"), nullptr);
        ASSERT_TRUE(band.And(GetBounds(*toast, nullptr)).IsEmpty());
        m_Play->Step();
    }
    GameEntry::SceneData->ExecuteScript("303$0$$$$$");  // it is won
    for (int frame = 0; frame < 30; ++frame) {
        press();
        m_Play->Step();
        EXPECT_FALSE(findToast());
    }
}

TEST_F(Ends, NoToastLiesAcrossTheCardOfADefeat) {
    const World& world = Begin(1401).m_Game->GetWorld();
    PlayUntil([] { return GameEntry::Character->GetMainPlayer() != nullptr; });
    BGEvent.SendEvent(EVENT_UI_SHOW_UITIP, std::string("Not enough power"));
    PlayUntil([&] { return world.Find("Toast1"); });
    m_Play->Run("ProcedureTower:Lose()");
    EXPECT_FALSE(world.Find("Toast1"));
}

// A phone's "back" does the same. What was meant for the pause, as the card came, leaves it there.
TEST_F(Ends, EscapeLeadsHomeFromEachCard) {
    for (const auto& [card, end] :
         {std::pair("UIBattleEndLosePanel", "ProcedureLevel:Lose()"),
          {"UIBattleEndWinPanel", "GameEntry.SceneData:ExecuteScript('91$1$$$$$')"}}) {
        Play& play = Begin(1002);
        const World& world = play.m_Game->GetWorld();
        const auto escape = [&](int frames) {
            BGEvent.SendEvent(EVENT_SYS_KEYCODE_ESCAPE, {});
            while (frames-- > 0) play.Step();
        };
        PlayUntil([] { return GameEntry::Character->GetMainPlayer() != nullptr; });
        play.Run(end);
        PlayUntil([&] { return world.Find(card); });
        escape(30);
        EXPECT_TRUE(world.Find(card));
        play.Run("UITipManager.Singleton():OpenDialogTips(UITipShowInfo('', '', '', '', print))");
        escape(30);
        EXPECT_TRUE(world.Find(card)) << "a dialog lay over it";
        escape(90);
        EXPECT_TRUE(world.Find("UITownPanel")) << card;
    }
}

// Who has fallen too often just before is not asked "Again?" any more.
TEST_F(Ends, OfTwoBossesBothMustFallAndThenNothingIsLost) {
    constexpr int32_t kRedBell = 201, kBrute = 202;
    Play& play = Begin(1005);
    const auto beat = [&](int32_t label) {
        GameEntry::SceneData->ExecuteScript("99$" + std::to_string(label) + "$$$$$");
        for (int frame = 0; frame < 15; ++frame) play.Step();
    };
    PlayUntil([] { return GameEntry::Character->GetCharacterByLabel(kRedBell); });
    BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_AUTO_BATTLE, false);
    beat(kRedBell);
    EXPECT_EQ(GetStars(1005), -1);
    play.Run("ProcedureLevel.result.falls = 9");
    const Ptr<Character> lan = GameEntry::Character->GetMainPlayer();
    lan->GetProperty().SetCurHP(0);
    lan->JudgeIsDie();
    beat(kBrute);
    EXPECT_GE(GetStars(1005), 0);
    PlayUntil([&] { return play.IsWon(); });
    EXPECT_FALSE(play.m_Game->GetWorld().Find("UIBattleEndLosePanel"));
}

}  // namespace
}  // namespace game
