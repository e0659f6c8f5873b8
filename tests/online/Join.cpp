// A whole game that joins a battle, as with --join.

#include <gtest/gtest.h>

#include <algorithm>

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

// A game that has joined a battle in this program.
struct Joined {
    std::optional<server::BattleServer> m_Battle;
    std::optional<server::Bot> m_Bot;
    std::optional<Game> m_Game;
    double m_Now = 0;

    explicit Joined(const server::Line& line = {}) {
        m_Battle.emplace(0, line);
        Options options;
        options.m_Developer = true;
        options.m_Join = "127.0.0.1:" + std::to_string(m_Battle->GetPort());
        m_Game.emplace(options);
        EXPECT_TRUE(Reaches([] { return GameEntry::Character && GameEntry::Character->GetMainPlayer(); }));
        m_Bot.emplace("ben", m_Battle->GetPort());
        EXPECT_TRUE(Reaches([&] { return GetBen() && !GameEntry::Character->GetAllMonsters().empty(); }));
    }
    Ptr<Character> GetBen() const {
        return GameEntry::Character->GetCharacterByCharacterID(static_cast<int64_t>(m_Bot->GetId()));
    }
    void Step() {
        m_Now += 1 / 60.0;
        if (m_Battle) m_Battle->Update(m_Now);
        if (m_Bot) m_Bot->Update(m_Now);
        m_Game->Step(1 / 60.0f, {1280, 720});
    }
    template <class F>
    bool Reaches(const F& happened) {
        for (const double end = m_Now + 60; m_Now < end && !happened();) Step();
        return happened();
    }
};

TEST(Join, OthersAreThereAndACutLineLeadsBackToTheTitle) {
    Joined joined;
    EXPECT_EQ(joined.GetBen()->GetCharacterData()->CharacterName, "ben");
    EXPECT_TRUE(joined.GetBen()->IsNetCharacter());

    Ear ear;
    BGEvent.RegistEvent(EVENT_UI_SHOW_UITIP, On(&Ear::OnTip, &ear));
    joined.m_Bot.reset();
    const CharacterManager& fighters = *GameEntry::Character;
    EXPECT_TRUE(joined.Reaches(
        [&] { return fighters.GetAllCharacters().size() == fighters.GetAllMonsters().size() + 1; }));
    joined.m_Battle.reset();
    EXPECT_TRUE(
        joined.Reaches([&] { return joined.m_Game->GetWorld().Find("UITitlePanel") && !ear.m_Tip.empty(); }));
    EXPECT_EQ(TakeLog(), "");
}

TEST(Join, ThePlayerBeatsMonstersFallsAndComesBack) {
    Joined joined;
    joined.m_Bot.reset();
    Input& input = joined.m_Game->GetWorld().GetInput();
    const CharacterManager& fighters = *GameEntry::Character;
    int frame = 0;
    const auto isFallen = [](const Ref<Character>& foe) {
        return foe && foe->IsInState(CHARACTER_STATE::CS_DIE);
    };
    EXPECT_TRUE(joined.Reaches([&] {  // with the fist alone
        if (++frame % 14 == 0) input.Press(Key::J);
        if (frame % 14 == 4) input.Release(Key::J);
        return std::ranges::any_of(fighters.GetAllMonsters(), isFallen);
    }));
    input.Release(Key::J);
    Character& me = *fighters.GetMainPlayer();
    const auto isLying = [&] { return me.IsInState(CHARACTER_STATE::CS_DIE); };
    EXPECT_TRUE(joined.Reaches(isLying));
    EXPECT_EQ(me.GetProperty().GetCurHP(), 0);
    EXPECT_TRUE(joined.Reaches([&] { return !isLying() && me.GetProperty().GetCurHP() > 0; }));
    EXPECT_EQ(TakeLog(), "");
}

// News come late, and now and then not at all for a while: who runs does so all the same, without leaps.
TEST(Join, OthersRunSmoothlyOverABadLine) {
    Joined joined({0.1, 2, 0.2});
    Vec3 last = joined.GetBen()->GetPosition();
    float fastest = 0;
    int running = 0, longestRun = 0;  // frames
    for (int i = 0; i < 60 * 10; ++i) {
        joined.Step();
        const Vec3 place = joined.GetBen()->GetPosition();
        const float speed = Distance(place, std::exchange(last, place)) * 60;
        fastest = std::max(fastest, speed);
        running = speed > 3 ? running + 1 : 0;
        longestRun = std::max(longestRun, running);
    }
    EXPECT_LT(fastest, 8.5f);  // he runs 4 metres a second, and twice as fast where he has to catch up
    EXPECT_GT(longestRun, 45);
}

}  // namespace
}  // namespace game
