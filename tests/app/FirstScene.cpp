#include <gtest/gtest.h>

#include "app/Game.h"
#include "app/Options.h"
#include "base/Log.h"
#include "base/Random.h"

namespace game {
namespace {

// Where the hero and an imp stand after so many frames, from the first one on.
std::vector<Vec3> Play(int frames) {
    GameRandom.Seed(7);
    Options options;
    options.m_Input = CONTENT "fight.input";
    options.m_Level = 1001;
    Game game(options);
    std::vector<Vec3> places;
    while (frames-- > 0) {
        game.Step(1 / 30.0f, {1280, 720});
        places.push_back(game.GetWorld().Find("Hero")->GetPosition());
        places.push_back(game.GetWorld().Find("Imp")->GetPosition());
    }
    return places;
}

TEST(FirstScene, TheHeroRunsUntilAWallStopsHimAndTheSameAgain) {
    TakeLog();
    const std::vector<Vec3> places = Play(300);
    const Vec3 start = places.front(), end = places[places.size() - 2];
    EXPECT_GT(end.x, start.x + 3);
    EXPECT_LT(end.x, 11.1f);
    EXPECT_NEAR(end.y, 0, 0.05f);
    EXPECT_EQ(TakeLog(), "");
    EXPECT_EQ(Play(300), places);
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
