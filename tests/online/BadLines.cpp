// A line that breaks off for a while leaves nothing behind.

#include <map>

#include "Joined.h"
#include "base/Random.h"

namespace game {
namespace {

constexpr double kEvery = 14;  // seconds from one break to the next
constexpr Key kWays[] = {Key::A, Key::D, Key::W, Key::S};

struct Broken : Joined {
    // Each round of kEvery seconds begins with so many seconds of break. With 3, the line is down
    // from 0 to 3, from 14 to 17 and so on.
    const double m_Length;
    Random m_Random{5};

    explicit Broken(double length) : Joined({0, kEvery, length}), m_Length(length) {}
    Input& GetInput() { return m_Game->GetWorld().GetInput(); }
    void StopRunning() {
        for (const Key way : kWays) GetInput().Release(way);
    }
    // He runs on among foes that strike at who stands on the server.
    void RunThroughBreak() {
        while (std::fmod(m_Now, kEvery) >= m_Length) Step();
        // Every 40 frames he turns to another way, so the break catches him in several runs. The
        // keys stay pressed until they are released.
        for (int frame = 0; std::fmod(m_Now, kEvery) < m_Length; ++frame, Step()) {
            if (frame % 40 != 0) continue;
            StopRunning();
            GetInput().Press(kWays[m_Random.Int(0, 4)]);
        }
        StopRunning();
        // Gives the line time to come back and the game to catch up before anything is compared.
        for (const double end = m_Now + 2.2; m_Now < end;) Step();
        Reaches([] { return GameEntry::Character->GetMainPlayer()->IsInState(CHARACTER_STATE::CS_IDLE); });
    }
    // From where the server has it.
    float GetError(const Character& fighter) const {
        // The fighter must be known to the server, since the result is used without a check.
        const auto* there = m_Battle->Find(static_cast<uint64_t>(fighter.GetCharacterData()->CharacterID));
        const Vec3 way = fighter.GetPosition() - there->m_Place;
        // Height is left out, so a difference between the two grounds does not count.
        return Length({way.x, 0, way.z});
    }
};

TEST(BadLines, AfterABreakAllAreWhereTheOthersSeeThem) {
    for (const double length : {1, 3, 8}) {
        Broken broken(length);
        for (int i = 0; i < 5; ++i) {
            broken.RunThroughBreak();
            EXPECT_LT(broken.GetError(*GameEntry::Character->GetMainPlayer()), 0.1f) << length;
            for (const Ref<Character>& foe : GameEntry::Character->GetAllMonsters()) {
                const auto* there =
                    broken.m_Battle->Find(static_cast<uint64_t>(foe->GetCharacterData()->CharacterID));
                EXPECT_EQ(Truncate(foe->GetProperty().GetCurHP()), there->m_Life) << length;
                EXPECT_LT(broken.GetError(*foe), 1) << length;  // it may be on its way
            }
        }
    }
}

TEST(BadLines, NoFoeStrikesFromWhereItWas) {
    Broken broken(3);
    std::map<int64_t, int> striking;  // frames
    int strikes = 0;
    // A minute holds four whole rounds of 14 seconds, each with its break.
    for (const double end = broken.m_Now + 60; broken.m_Now < end; broken.Step())
        for (const Ref<Character>& foe : GameEntry::Character->GetAllMonsters()) {
            int& frames = striking[foe->GetCharacterData()->CharacterID];
            frames = foe->IsInState(CHARACTER_STATE::CS_SKILL) ? frames + 1 : 0;
            // Looks once at each strike, in its tenth frame in a row. Leaving the state sets the
            // count back to 0.
            if (frames != 10) continue;
            ++strikes;
            EXPECT_LT(broken.GetError(*foe), 0.1f) << broken.m_Now;
        }
    // Without any strikes the check above would pass unseen.
    EXPECT_GT(strikes, 5);
}

}  // namespace
}  // namespace game
