/*
 * Plays timed presses of buttons into a fresh fight and checks which skills come of them, in what
 * order and for how long. Set turns a button into the input or event it stands for, Play sends a
 * list of presses frame by frame, and Casts writes down the skills it hears of. Tests that must
 * look between two presses build a Fight themselves and send buttons or raw keys by hand. Either
 * way the fight runs for half a second before the first press, so that the player stands ready.
 */
#include "base/Temporarily.h"
#include "combat/SkillController.h"
#include "combat/WeaponComponent.h"
#include "config/tables/SkillTables.h"
#include "fight/Attacks.h"

// Buttons that are pressed one upon another.
namespace game {
namespace {

// Skills go by their own positive ids, so the other buttons take values that no such id has. The
// fist still goes through game::Press like a skill; roll, jump and scene are sent as events.
constexpr int32_t kFist = -1, kRoll = -2, kJump = -3, kScene = 0;  // a scene takes the controls from him

// Times are in seconds from the start of the play. The default hold of 0.08 s lasts about five
// frames, which makes it a tap.
struct Press {
    double m_At;
    int32_t m_Button;
    double m_For = 0.08;
};

struct PressesTest : testing::Test {
    // The skills that he uses, one after the other.
    struct Casts final : Live {
        // A skill that follows itself is written once: casts of 1001, 1001 and 1003 read "1001
        // 1003". Tests that count repeats of one skill must therefore look at something else.
        std::string m_Ids;
        int32_t m_Last = 0;
        void OnCast(Ptr<Skill> skill) {
            if (std::exchange(m_Last, skill->GetSkillID()) == m_Last) return;
            m_Ids += (m_Ids.empty() ? "" : " ") + std::to_string(m_Last);
        }
    };
    // Roll and jump happen at the press, so their release sends nothing. The other buttons have
    // both a down and an up, and a scene lasts from one to the other.
    static void Set(int32_t button, bool isDown) {
        if (button == kScene) BGEvent.SendEvent(EVENT_FIGHT_GAME_STOPINPUT, isDown);
        else if (button != kRoll && button != kJump) game::Press(button, isDown);
        else if (isDown)
            BGEvent.SendEvent(button == kRoll ? EVENT_FIGHT_UIINPUT_PLAYERDODGE
                                              : EVENT_FIGHT_UIINPUT_PLAYERJUMP);
    }
    // Plays them for three seconds; watch is called in each frame with the time.
    template <class F>
    std::string Play(const std::vector<Press>& presses, const F& watch) {
        Fight fight;
        CharacterPlayer& player = fight.SpawnPlayer({});
        // The listener is registered after this run, so that nothing from the first half second
        // gets into the ids.
        fight.Run(0.5);
        Casts casts;
        BGEvent.RegistEvent(EVENT_FIGHT_UIINPUT_ATTACK_SKILL, On(&Casts::OnCast, &casts));
        constexpr double kFrame = 1 / 60.0;
        for (double time = 0; time < 3; time += kFrame) {
            // Strength is filled up before each frame, so no cast in a play fails for want of it.
            player.GetProperty().SetCurMP(100);
            // Presses that fall in the same frame are sent in the order of the list. The cases
            // "fist and skill at once" and "skill and fist at once" differ in nothing else.
            for (const Press& press : presses) {
                // The window includes its start but not its end, and the next one begins where it
                // stops, so a moment falls in one frame alone. A press at 0.22 s goes out in the
                // frame that begins at 13 / 60 = 0.217 s.
                const auto isNow = [&](double at) { return at >= time && at < time + kFrame; };
                if (isNow(press.m_At)) Set(press.m_Button, true);
                if (isNow(press.m_At + press.m_For)) Set(press.m_Button, false);
            }
            fight.Step();
            // The watcher runs after the step and so sees what the presses of this frame have
            // done, while the time is that of the frame's start.
            watch(player, time);
        }
        return casts.m_Ids;
    }
};

// How long a button is down matters as much as when it is pressed. The 1003 that is pressed 0.1 s
// into a roll is up again at 0.18 s and lost, but held until 1.1 s it is cast once the roll lets
// it. Of two skills that would wait, 1009 takes the place of 1002, while a second press of the
// running 1002 does not push out the waiting 1004.
TEST_F(PressesTest, EachDoesWhatItMeans) {
    const struct {
        const char* m_What;
        std::vector<Press> m_Presses;
        const char* m_Casts;
    } cases[] = {
        {"a fist ends with its last tap",
         {{0, kFist}, {0.22, kFist}, {0.44, kFist}, {0.58, 1003}},
         "1001 1003"},
        {"a held fist goes on after a skill", {{0, kFist, 2.9}, {0.5, 1002}}, "1001 1002 1001"},
        {"what waits gives way to the finisher", {{0, 1004}, {0.1, 1002}, {0.25, 1009}}, "1004 1009"},
        {"a second press leaves what waits", {{0, 1002}, {0.12, 1004}, {0.22, 1002}}, "1002 1004"},
        {"who waits is not asked again after a scene", {{0, 1004}, {0.1, 1002}, {0.3, kScene, 1}}, "1004"},
        {"late in a roll", {{0, kRoll}, {0.35, 1003}}, "1003"},
        {"early in a roll", {{0, kRoll}, {0.1, 1003}}, ""},
        {"held from early in a roll on", {{0, kRoll}, {0.1, 1003, 1}}, "1003"},
        {"again in a roll, then a jump", {{0, 1003}, {0, kRoll}, {0.2, 1003}, {0.3, kJump}}, ""},
        {"fist and skill at once", {{0, kFist}, {0, 1002}}, "1002"},
        {"skill and fist at once", {{0, 1002}, {0, kFist}}, "1002"},
        {"two skills at once", {{0, 1004}, {0, 1003}}, "1004 1003"},
        {"fist and jump at once", {{0, kFist}, {0, kJump}}, "1005"},
        {"jump and fist at once", {{0, kJump}, {0, kFist}}, "1005"},
    };
    for (const auto& [what, presses, casts] : cases)
        EXPECT_EQ(Play(presses, [](CharacterPlayer&, double) {}), casts) << what;
}

// Measures how long 1002 stays in its first stage, which should follow the hold of its own button.
// In the last case that button is up at 0.18 s, while 1004 still runs, so the charge must be short
// though it begins later.
TEST_F(PressesTest, AChargeIsItsOwnButtons) {
    const struct {
        const char* m_What;
        std::vector<Press> m_Presses;
        double m_Least, m_Most;
    } cases[] = {
        {"a tap", {{0, 1002}}, 0, 0.4},
        {"held", {{0, 1002, 1.2}}, 1.1, 1.3},
        {"held while others are tapped", {{0, 1002, 1.2}, {0.4, 1004}, {0.7, kFist}}, 1.1, 1.3},
        {"tapped while another skill ran", {{0, 1004}, {0.1, 1002}}, 0, 0.4},
    };
    for (const auto& [what, presses, least, most] : cases) {
        // Frames of 1 / 60 s are added up, so a hold of 1.2 s gives about 72 of them. The bounds
        // leave a tenth of a second on both sides.
        double charge = 0;
        Play(presses, [&](CharacterPlayer& player, double) {
            const Ptr<Skill> skill = player.GetSkills()->GetCurrentSkill();
            // The state alone is not enough, since 1004 brings him into CS_SKILL too and its time
            // must not be counted.
            if (player.IsInState(CHARACTER_STATE::CS_SKILL) && skill && skill->GetSkillID() == 1002 &&
                skill->GetLastSkillStage() == 1)
                charge += 1 / 60.0;
        });
        EXPECT_GE(charge, least) << what;
        EXPECT_LE(charge, most) << what;
    }
}

TEST_F(PressesTest, NothingWaitsForStrengthOrTheEndOfARide) {
    for (const bool rides : {false, true}) {
        Fight fight;
        CharacterPlayer& player = fight.SpawnPlayer({});
        fight.Run(0.5);
        Set(1004, true);
        fight.Run(0.1);
        Set(1002, true);
        Set(1002, false);
        // Makes sure that 1002 does wait behind 1004. Without this the zero at the end would prove
        // nothing.
        EXPECT_EQ(player.GetNextSkillId(), 1002);
        if (rides)
            player.GetAI().SendStateMessage(CHARACTER_STATE::CS_GoIntoVehicle, {"2", "12221", "12221"});
        else player.GetProperty().SetCurMP(0);
        // Two seconds leave 1004 time to end. By then the waiting skill must be dropped, not kept
        // until there is strength again or the ride is over.
        fight.Run(2);
        EXPECT_EQ(player.GetNextSkillId(), 0) << rides;
    }
}

// Also in the frame in which the blow before it ends.
TEST_F(PressesTest, ASkillAfterABlowComesWheneverItIsPressed) {
    // The second press moves on by one frame each time, from 0.2 s to 0.2 + 9 / 60 = 0.35 s, so
    // that one of the ten meets the end of the blow.
    for (int frame = 0; frame < 10; ++frame)
        EXPECT_EQ(Play({{0, kFist}, {0.2 + frame / 60.0, 1004}}, [](CharacterPlayer&, double) {}),
                  "1001 1004")
            << frame;
}

TEST_F(PressesTest, ASkillComesAgainWithATapAtItsEnd) {
    // Casts are counted by CurPoint, since the ids would show two casts of 1003 as one. It falls
    // from 2 to 1 with the first and to 0 with the second; the least value is kept in case it
    // rises again.
    int32_t left = 2;
    Play({{0, 1003}, {0.2, 1003}}, [&](CharacterPlayer& player, double) {
        player.GetSkills()->ResetAllSkillCD();
        left = std::min(left, player.GetSkills()->GetSkill(1003)->CurPoint);
    });
    EXPECT_EQ(left, 0);
}

TEST_F(PressesTest, ASkillThatRepeatsDoesSoWhileItsButtonIsHeld) {
    // This writes into the table that other tests read too, so the test has to put it back at its
    // end.
    const auto setRepeats = [](bool repeats) {
        DataConfigSkillInfoInfoList::Singleton().GetSkillConfigByID(1003)->Skill_Update = repeats;
    };
    // m_Left is the least CurPoint that is seen: 1 after a single cast, 0 after two. With m_Cools
    // false the cooldown is cleared in each frame, so that the held button alone decides about the
    // second cast.
    const struct {
        const char* m_What;
        std::vector<Press> m_Presses;
        bool m_Cools;
        int32_t m_Left;
    } cases[] = {
        {"held", {{0, 1003, 2}}, false, 0},
        {"until it cools", {{0, 1003, 2}}, true, 1},
        {"pressed anew while it cools", {{0, 1003}, {0.22, kRoll}, {0.43, 1003, 0.4}}, true, 0},
    };
    for (const auto& [what, presses, cools, left] : cases) {
        int32_t least = 2;
        Play(presses, [&](CharacterPlayer& player, double) {
            // Play makes its Fight itself, so the row is set from the watcher, after the Fight is
            // there. In the first case the press at 0 goes out one frame before that.
            setRepeats(true);
            if (!cools) player.GetSkills()->ResetAllSkillCD();
            least = std::min(least, player.GetSkills()->GetSkill(1003)->CurPoint);
        });
        EXPECT_EQ(least, left) << what;
    }
    // EXPECT_EQ goes on after a mismatch, so the row is put back then too.
    setRepeats(false);
}

TEST_F(PressesTest, ScriptsLearnThatAButtonIsHeldAlsoOnceItsSkillIsOver) {
    Fight fight;
    CharacterPlayer& player = fight.SpawnPlayer({});
    fight.Run(0.5);
    Set(1003, true);
    fight.Run(1);
    // Shows that the skill is over. Otherwise the next check could hold just because it still
    // runs.
    EXPECT_TRUE(player.IsInState(CHARACTER_STATE::CS_IDLE));
    EXPECT_TRUE(player.IsPressSkill());
    Set(1003, false);
    EXPECT_FALSE(player.IsPressSkill());
}

TEST_F(PressesTest, AHeldKeyGoesOnAfterASceneAndAFall) {
    Fight fight;
    CharacterPlayer& player = fight.SpawnPlayer({});
    fight.Run(0.5);
    // The key goes down here and is not pressed again, so the later strikes can come from nothing
    // but its being held.
    fight.GetWorld().GetInput().Press(Key::J);
    const auto isStriking = [&] { return player.IsInState(CHARACTER_STATE::CS_SKILL); };
    EXPECT_TRUE(fight.RunUntil(isStriking, 0.5));
    Set(kScene, true);
    // Long enough for the blow that was under way to end, so that the check below sees whether a
    // new one has begun.
    fight.Run(1.5);
    EXPECT_FALSE(isStriking());
    Set(kScene, false);
    EXPECT_TRUE(fight.RunUntil(isStriking, 0.5)) << "after a scene";
    player.GetAI().SendStateMessage(CHARACTER_STATE::CS_DIE);
    fight.Run(1);
    player.ReLive(true);
    EXPECT_TRUE(fight.RunUntil(isStriking, 5)) << "after a fall";
}

// The player, with a cannon.
CharacterPlayer& SpawnGunner(Fight& fight) {
    constexpr int32_t kCannon = 5102;
    CharacterPlayer& player = fight.SpawnPlayer({});
    const Shared<WeaponInfos> slots = new WeaponInfos;
    slots->SetMainWeaponInfo(1, kCannon, 1, 1, 0);
    slots->CurrentUsingPos = 1;
    player.GetCharacterData()->SetWeaponInfos(slots.Get());
    // AddWeapon is given the slot's number alone, so the slots are filled and handed to the
    // character before it.
    GameEntry::Weapon->AddWeapon(1);
    fight.Run(0.5);
    return player;
}

TEST_F(PressesTest, WhatARollKeepsBackIsForgottenOnceItsButtonIsUp) {
    Fight fight;
    CharacterPlayer& player = SpawnGunner(fight);
    Casts casts;
    BGEvent.RegistEvent(EVENT_FIGHT_UIINPUT_ATTACK_SKILL, On(&Casts::OnCast, &casts));
    Set(1004, true);
    Set(kRoll, true);
    // No frame has passed since the roll was sent: he must be in it at once, or 1004 would not be
    // kept back.
    ASSERT_TRUE(player.IsInState(CHARACTER_STATE::CS_Dodge));
    fight.GetWorld().GetInput().Press(Key::H);
    fight.Run(0.1);
    // Now two buttons have been pressed in the roll and one of them is let go. Only 1004 may be
    // forgotten; 1102, which lies on the held key, comes when the roll is over.
    Set(1004, false);
    fight.Run(0.7);
    EXPECT_EQ(casts.m_Ids, "1102") << "though he holds the weapon's";
}

TEST_F(PressesTest, AKeyThatIsPressedInAPauseCountsAsItEnds) {
    for (const Key key : {Key::J, Key::H}) {
        Fight fight;
        CharacterPlayer& player = SpawnGunner(fight);
        World& world = fight.GetWorld();
        world.SetSpeed(0);
        // One step with speed 0 comes first, so that the key goes down when the pause has already
        // begun.
        fight.Step();
        world.GetInput().Press(key);
        for (int frame = 0; frame < 10; ++frame) fight.Step();
        world.SetSpeed(1);
        const auto isStriking = [&] { return player.IsInState(CHARACTER_STATE::CS_SKILL); };
        // Asked before another step is made, so it tells of the ten frames in the pause and not of
        // the first one after it.
        EXPECT_FALSE(isStriking());
        EXPECT_TRUE(fight.RunUntil(isStriking, 0.3)) << (key == Key::J ? "J" : "H");
    }
}

TEST_F(PressesTest, WhateverLiesOnAButtonIsCast) {
    enum { kCommon = 1, kOfAButton = 3 };  // Skill_Type
    // The result must be given a name. It puts the old kind back when it dies, which for an
    // unnamed one would be at the end of the same statement.
    const auto as = [](int32_t skill, int32_t kind) {
        return Temporarily(DataConfigSkillInfoInfoList::Singleton().GetSkillConfigByID(skill)->Skill_Type,
                           kind);
    };
    const auto nothing = [](CharacterPlayer&, double) {};
    {
        // The braces end this change before the next begins, so that one skill at a time has
        // another kind.
        const auto kind = as(1004, kCommon);
        EXPECT_EQ(Play({{0, 1004}, {1, kFist}}, nothing), "1004 1001");
    }
    {
        const auto kind = as(1005, kOfAButton);
        EXPECT_EQ(Play({{0, kJump}, {0, kFist}}, nothing), "1005");
    }
    const auto kind = as(1102, kOfAButton);
    Fight fight;
    CharacterPlayer& player = SpawnGunner(fight);
    const double full = player.GetProperty().GetCurAmmu();
    fight.GetWorld().GetInput().Press(Key::H);
    fight.Run(0.1);
    EXPECT_TRUE(player.IsInState(CHARACTER_STATE::CS_SKILL));
    fight.Run(1.5);
    // The state shows just that the skill began; the lost ammunition shows that the cannon was
    // fired.
    EXPECT_LT(player.GetProperty().GetCurAmmu(), full);
}

TEST_F(PressesTest, ATapWhileHeLiesBeatenIsForgottenAsHeGetsUp) {
    for (const Key key : {Key::J, Key::H}) {
        Fight fight;
        CharacterPlayer& player = SpawnGunner(fight);
        player.GetAI().SendStateMessage(CHARACTER_STATE::CS_DIE);
        // He is down before the key is touched. The tap then comes and goes while he lies there, a
        // full second before he is revived.
        fight.Run(0.5);
        fight.GetWorld().GetInput().Press(key);
        fight.Run(0.05);
        fight.GetWorld().GetInput().Release(key);
        fight.Run(1);
        player.ReLive(true);
        // This waits the whole five seconds, so a tap that was kept would have time to show itself
        // after he is up.
        EXPECT_FALSE(fight.RunUntil([&] { return player.IsInState(CHARACTER_STATE::CS_SKILL); }, 5))
            << (key == Key::J ? "J" : "H");
    }
}

TEST_F(PressesTest, AWeaponThatIsTakenWhileItsKeyIsHeldIsLetGo) {
    Fight fight;
    CharacterPlayer& player = SpawnGunner(fight);
    const auto isFiring = [&] { return player.IsInState(CHARACTER_STATE::CS_SKILL); };
    fight.GetWorld().GetInput().Press(Key::H);
    ASSERT_TRUE(fight.RunUntil(isFiring, 0.5));
    // The weapon goes while its key is down, and the key comes up while there is no weapon to hear
    // of it. If that release were missed, the cannon would fire by itself as soon as he has it
    // again.
    player.GetCharacterData()->SetCurrUseMainWeapon(0);
    fight.Run(1);
    fight.GetWorld().GetInput().Release(Key::H);
    fight.Run(0.1);
    player.GetCharacterData()->SetCurrUseMainWeapon(1);
    EXPECT_FALSE(fight.RunUntil(isFiring, 1)) << "though he has it again";
}

// A tap counts when it comes up to 0.2 s early, also at the end of a chain.
TEST_F(PressesTest, AChainBeginsAnewWithATapAtItsEnd) {
    // Ten taps, from 0 to 0.9 s, lead him through the whole chain. The first play finds out when
    // it ends, so that no length of a blow is written here.
    std::vector<Press> taps;
    for (int i = 0; i < 10; ++i) taps.push_back({0.1 * i, kFist, 0.05});
    double end = 0;
    const auto watch = [&](CharacterPlayer& player, double time) {
        // Keeps the last frame in which he strikes. A second play starts again at time 0 and
        // overwrites it, so it need not be cleared.
        if (player.IsInState(CHARACTER_STATE::CS_SKILL)) end = time;
    };
    Play(taps, watch);
    const double first = end;
    // The extra tap lies 0.1 s before the end that was measured, well within the 0.2 s. A new blow
    // must then carry the end more than 0.2 s further.
    taps.push_back({first - 0.1, kFist, 0.05});
    Play(taps, watch);
    EXPECT_GT(end, first + 0.2);
}

}  // namespace
}  // namespace game
