#include <gtest/gtest.h>

#include "app/Game.h"
#include "app/InputFile.h"
#include "app/Options.h"
#include "base/Log.h"
#include "base/Random.h"
#include "character/Character.h"
#include "character/CharacterManager.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"

namespace game {
namespace {

// The first level, played by its own fighter.
struct Play {
    explicit Play(uint64_t seed) {
        GameRandom.Seed(seed);
        Options options;
        options.m_Level = 1001;
        m_Game.emplace(options);
        BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_AUTO_BATTLE, true);
    }
    // A number that two courses of play hardly share.
    double Step() {
        m_Game->Step(1 / 30.0f, {1280, 720});
        double sum = 0;
        for (const Ref<Character>& fighter : GameEntry::Character->GetAllCharacters())
            sum = sum * 0.7 + fighter->GetPosition().x + fighter->GetProperty().GetCurHP();
        return sum;
    }
    bool IsWon() { return m_Game->GetWorld().Find("UIBattleEndWinPanel"); }

    std::optional<Game> m_Game;
};

TEST(Play, TheFirstLevelIsWonByItselfAndTheSameAgain) {
    TakeLog();
    std::vector<double> course;
    {
        Play play(7);
        while (course.size() < 30 * 400 && !play.IsWon()) course.push_back(play.Step());
        EXPECT_TRUE(play.IsWon());
        EXPECT_GT(course.size(), 30u * 40) << "it is no fight when it ends at once";
    }
    Play again(7);
    for (size_t frame = 0; frame < std::min<size_t>(course.size(), 30 * 60); ++frame)
        ASSERT_EQ(again.Step(), course[frame]) << frame;
    EXPECT_EQ(TakeLog(), "");
}

TEST(InputFile, RefusesALineWithItsNumber) {
    for (const char* bad : {"press", "1 push D", "1 press Dee", "1 touch 0 5"}) {
        try {
            InputFile("# first\n" + std::string(bad), "test");
            ADD_FAILURE() << bad;
        } catch (const std::exception& error) {
            EXPECT_EQ(error.what(), "test:2: cannot read '" + std::string(bad) + "'");
        }
    }
}

}  // namespace
}  // namespace game
