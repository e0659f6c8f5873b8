// A whole game that joins a battle, as with --join.

#include <gtest/gtest.h>

#include "BattleServer.h"
#include "Bot.h"
#include "app/Game.h"
#include "app/Options.h"
#include "base/Log.h"
#include "character/Character.h"
#include "character/CharacterManager.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"

namespace game {
namespace {

struct Ear : Live {
    std::string m_Tip;
    void OnTip(const std::string& text) { m_Tip = text; }
};

TEST(Join, OthersAreThereAndACutLineLeadsBackToTheTitle) {
    std::optional<server::BattleServer> battle(0);
    Options options;
    options.m_Developer = true;
    options.m_Join = "127.0.0.1:" + std::to_string(battle->GetPort());
    Game game(options);
    std::optional<server::Bot> bot;
    double now = 0;
    const auto reaches = [&](const auto& happened) {
        for (const double end = now + 60; now < end && !happened(); now += 1 / 60.0) {
            if (battle) battle->Update(now);
            if (bot) bot->Update(now);
            game.Step(1 / 60.0f, {1280, 720});
        }
        return happened();
    };
    CharacterManager* fighters = nullptr;
    ASSERT_TRUE(reaches([&] { return (fighters = GameEntry::Character) && fighters->GetMainPlayer(); }));
    bot.emplace("ben", battle->GetPort());
    const auto ben = [&] { return fighters->GetCharacterByCharacterID(static_cast<int64_t>(bot->GetId())); };
    EXPECT_TRUE(reaches([&] { return ben() && !fighters->GetAllMonsters().empty(); }));
    EXPECT_EQ(ben()->GetCharacterData()->CharacterName, "ben");
    EXPECT_TRUE(ben()->IsNetCharacter());

    Ear ear;
    BGEvent.RegistEvent(EVENT_UI_SHOW_UITIP, On(&Ear::OnTip, &ear));
    bot.reset();
    EXPECT_TRUE(reaches(
        [&] { return fighters->GetAllCharacters().size() == fighters->GetAllMonsters().size() + 1; }));
    battle.reset();
    EXPECT_TRUE(reaches([&] { return game.GetWorld().Find("UITitlePanel") && !ear.m_Tip.empty(); }));
    EXPECT_EQ(TakeLog(), "");
}

}  // namespace
}  // namespace game
