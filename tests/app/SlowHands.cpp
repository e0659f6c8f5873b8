/*
 * Plays whole levels with a few simple habits in place of skill, and measures how long the player
 * is left with nothing happening. A hand function looks at the game and sets keys or touches for
 * the coming frame; Step then runs that frame and brings the waiting time up to date. Taps take
 * their rhythm from the frame counter, so a hand has to be called once before each Step. The first
 * test repeats this until the level ends or the time is up; the second gives its own input to see
 * when the pointing finger comes and goes.
 */
#include <gtest/gtest.h>
#include <unistd.h>

#include "Play.h"
#include "base/Files.h"
#include "base/Log.h"
#include "scene/CameraComponent.h"
#include "scene/SceneDataManager.h"
#include "widget/Screen.h"

namespace game {
namespace {

// A level, played by somebody who is slow, or new to it. He sees what the screen shows.
class SlowPlay : public Play {
public:
    // Remember is evaluated before the base is built, so the saved progress is on disk when Play
    // gets its path. The event has to wait for the body, when Play has been built.
    explicit SlowPlay(int level, int fighter = 1) : Play(level, 7, Remember(level, fighter)) {
        BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_AUTO_BATTLE, false);
    }
    ~SlowPlay() { std::filesystem::remove(s_Preferences); }

    // While nothing happens m_Since stands still and the difference grows. With signs at frames
    // 300 and 450 only, it reaches 149 frames at frame 449, which GetLongestWait gives as 4
    // seconds.
    void Step() {
        Play::Step();
        ++m_Frame;
        // IsHurt has to stand first: it also stores the life for the next comparison, and behind
        // another condition that is true it would be skipped and compare with an old value.
        if (IsHurt() || IsTold() || !FindFoes().empty() || HasEnded()) m_Since = m_Frame;
        m_LongestWait = std::max(m_LongestWait, m_Frame - m_Since);
    }
    // The end is fixed before the first step and rounded to whole frames: 0.1 seconds are 3
    // frames, 0.5 are 15.
    void Run(float seconds) {
        for (const int end = m_Frame + std::lround(seconds * kFrames); m_Frame < end;) Step();
    }
    bool HasEnded() { return IsWon() || IsShown("UIBattleEndLosePanel"); }
    int GetSeconds() const { return m_Frame / kFrames; }
    // The longest time without a blow on him, a foe in sight, or a sign.
    int GetLongestWait() const { return m_LongestWait / kFrames; }

    // ---- what he sees ----
    bool IsShown(const char* name) { return bool(GetWorld().Find(name)); }
    bool IsToldToGo() { return IsShown("UIFightGo"); }
    // The panel can be there while its finger is hidden, so the child decides. What comes back is
    // the panel, and its position is taken as the place pointed at.
    Ptr<Object> FindFinger() {
        const Ptr<Object> form = GetWorld().Find("UITargetIndicatorPanel");
        return form && form->FindChild("Finger")->IsActive() ? form : nullptr;
    }
    // The button is looked up only when a finger is shown, and it must exist then.
    bool IsFingerOn(const char* button) {
        const Ptr<Object> finger = FindFinger();
        return finger && Length(finger->GetPosition() - GetWorld().Find(button)->GetPosition()) < 0.05f;
    }
    // The dead and the invisible do not count, so a street with only bodies in it is an empty one.
    // The point lies one unit above the feet and serves both for the view test and as the place to
    // tap.
    std::vector<Vec3> FindFoes() {
        std::vector<Vec3> places;
        for (const Ref<Character>& one : GameEntry::Character->GetAllCharacters()) {
            if (!one || !one->IsVisible() || one->IsInState(CHARACTER_STATE::CS_DIE)) continue;
            const Vec3 body = one->GetPosition() + Vec3{0, 1, 0};
            if (one->GetCharacterData()->CampType == CampType::Enemy && GameEntry::Camera->IsInView(body))
                places.push_back(body);
        }
        return places;
    }

    // ---- what he does ----
    void Hold(Key key, bool isHeld) { isHeld ? GetInput().Press(key) : GetInput().Release(key); }
    // Goes down at frame 0 of each 18 and up at frame 3. It must be called on both frames, or the
    // key stays as it was.
    void Tap(Key key) {
        if (IsTime(0)) GetInput().Press(key);
        if (IsTime(3)) GetInput().Release(key);
    }
    // Lifts where it went down: a foe may have moved in the three frames between, and the touch
    // would otherwise end elsewhere.
    void Touch(Vec2 at) {
        if (IsTime(0)) GetInput().Add({Touch::Change::Down, 0, m_At = at});
        if (IsTime(3)) GetInput().Add({Touch::Change::Up, 0, m_At});
    }
    // Multiplying by the zero vector carries the widget's own origin over to the screen.
    Vec2 PlaceOf(const Object& widget) { return GetWorld().Get<Screen>().PlaceOf(widget) * Vec2{}; }
    World& GetWorld() { return m_Game->GetWorld(); }
    Input& GetInput() { return GetWorld().GetInput(); }

private:
    static constexpr int kFrames = 30;  // a second
    // The process number keeps apart test programs that run at the same time.
    inline static const std::filesystem::path s_Preferences =
        std::filesystem::temp_directory_path() / ("sorvendal-slow-" + std::to_string(getpid()));

    // Who comes to a level has won those before it, and the second fighter comes after the third.
    static const std::filesystem::path& Remember(int level, int fighter) {
        // Level 1004 with the first fighter gives 3 levels won, 1001 gives none. The second
        // fighter has at least 3, whatever the level.
        const int won = std::max(level - 1001, fighter == 1 ? 0 : 3);
        WriteFile(s_Preferences,
                  "int\tProgress.Fighter\t" + std::to_string(fighter) + "\n" + RememberLevels(won));
        return s_Preferences;
    }
    // Once in 0.6 seconds.
    bool IsTime(int frame) const { return m_Frame % 18 == frame; }
    // Panels with a story or the end of a fight count as signs too, so the time they stand there
    // is no waiting.
    bool IsTold() {
        return IsToldToGo() || FindFinger() || IsShown("FoesLeft") || IsShown("FoesRight") ||
               IsShown("UIStoryPanel") || IsShown("UICloseFightPanel");
    }
    // Reads and stores in one go: from 100 to 80 it is true, and at the next call, still at 80,
    // false. Call it once a frame. Without a hero the life is 0, so one who vanishes counts as
    // hurt once.
    bool IsHurt() {
        const Ptr<Character> hero = GameEntry::Character->GetMainPlayer();
        const float life = hero ? hero->GetProperty().GetCurHP() : 0;
        return life < std::exchange(m_Life, life);
    }

    int m_Frame = 0, m_Since = 0, m_LongestWait = 0;
    float m_Life = 0;
    Vec2 m_At;
};

// ---- hands ----

void TapAndRunAtGo(SlowPlay& play) {
    play.Tap(Key::J);
    // Called with false as well, which lets the key go as soon as the sign is gone.
    play.Hold(Key::D, play.IsToldToGo());
}
// A is held just when D is not, as both follow the same sign; he is never pulled both ways.
void StayAtTheLeftWall(SlowPlay& play) {
    TapAndRunAtGo(play);
    play.Hold(Key::A, !play.IsToldToGo());
}
void HoldTheStickToTheRight(SlowPlay& play) {
    play.Tap(Key::J);
    play.Hold(Key::D, true);
}
void OnlyRun(SlowPlay& play) { play.Hold(Key::D, true); }
void OnlyLookOn(SlowPlay&) {}

// Does what a finger shows, and otherwise taps on foes.
void TapOnFoes(SlowPlay& play) {
    play.Hold(Key::D, play.IsToldToGo());
    // A finger comes before any foe, and the return keeps to one touch a frame.
    if (const Ptr<Object> finger = play.FindFinger()) return play.Touch(play.PlaceOf(*finger));
    const std::vector<Vec3> foes = play.FindFoes();
    if (foes.empty()) return;
    const Vec3 at = GameEntry::Camera->GetMainCamera()->WorldToScreen(foes[0]);
    play.Touch({at.x, at.y});
}

TEST(SlowHands, NobodyStandsInAnEmptyStreet) {
    constexpr int kLongest = 900, kWait = 20;  // seconds
    struct Case {
        const char* m_Name;
        void (*m_Hand)(SlowPlay&);
        // Empty unless given, so most hands play with the first fighter only. The table makes 15
        // games with him and 2 with the other.
        std::vector<int> m_Levels, m_LevelsOfTheOther = {};
    };
    const Case cases[] = {
        {"taps, and runs at Go", TapAndRunAtGo, {1001, 1002, 1003, 1004, 1005, 1006}, {1004, 1006}},
        {"stays at the left wall", StayAtTheLeftWall, {1001, 1002, 1003, 1005}},
        {"holds the stick", HoldTheStickToTheRight, {1005, 1006}},
        {"taps on foes", TapOnFoes, {1001}},
        {"only runs", OnlyRun, {1004}},
        {"only looks on", OnlyLookOn, {1002}},
    };
    for (const Case& each : cases)
        for (const int fighter : {1, 2})
            for (const int level : fighter == 1 ? each.m_Levels : each.m_LevelsOfTheOther) {
                // Drops what was logged before, so that the check at the end speaks of this game
                // alone.
                TakeLog();
                SlowPlay play(level, fighter);
                while (!play.HasEnded() && play.GetSeconds() < kLongest) {
                    each.m_Hand(play);
                    play.Step();
                }
                const std::string name = std::string(each.m_Name) + ", " + std::to_string(level);
                EXPECT_TRUE(play.HasEnded()) << name;
                // Losing is allowed elsewhere, as long as the level ends. Only this hand has to
                // win 1006, with either fighter.
                const bool mustWin = level == 1006 && each.m_Hand == TapAndRunAtGo;
                EXPECT_TRUE(play.IsWon() || !mustWin) << "falls often, but sees the last film";
                // Compares whole seconds: 599 idle frames count as 19 and pass, 600 count as 20
                // and fail.
                EXPECT_LT(play.GetLongestWait(), kWait) << name;
                EXPECT_EQ(TakeLog(), "") << name;
            }
}

TEST(SlowHands, ALessonReturnsUntilItIsLearnt) {
    SlowPlay play(1001);
    const auto waitForFinger = [&](const char* button, int longest) {
        // Counts in whole seconds, so the wait can be up to a second shorter than asked: begun at
        // frame 89 with 2, it ends at frame 120.
        for (const int end = play.GetSeconds() + longest;
             play.GetSeconds() < end && !play.IsFingerOn(button);)
            play.Step();
        return play.IsFingerOn(button);
    };
    ASSERT_TRUE(waitForFinger("MovePanel", 10));
    play.Hold(Key::A, true);
    play.Run(2);
    play.Hold(Key::A, false);
    // Time for the finger to go and return. The wait after it accepts a finger that is there
    // already.
    play.Run(20);
    EXPECT_TRUE(waitForFinger("MovePanel", 6)) << "he has run the wrong way";
    play.Hold(Key::D, true);
    play.Run(1);
    play.Hold(Key::D, false);
    EXPECT_FALSE(play.IsFingerOn("MovePanel"));

    GameEntry::SceneData->ExecuteScript("29$0$2031$$$$");  // all his energy
    GameEntry::SceneData->ExecuteScript("83$skill5$tap$12$$$");
    ASSERT_TRUE(waitForFinger("Skill_Finisher", 2));
    const auto press = [&](Key key) {
        play.Hold(key, true);
        play.Run(0.1f);
        play.Hold(key, false);
    };
    // K takes him off the ground, and six frames after its release N comes too early. The same N a
    // second later has to count, which shows that only the deed ends the lesson, not the key.
    press(Key::K);
    play.Run(0.2f);
    press(Key::N);
    play.Run(0.5f);
    EXPECT_TRUE(play.IsFingerOn("Skill_Finisher")) << "in the air nothing came of it";
    play.Run(1);
    press(Key::N);
    play.Run(0.2f);
    EXPECT_FALSE(play.IsFingerOn("Skill_Finisher"));
}

}  // namespace
}  // namespace game
