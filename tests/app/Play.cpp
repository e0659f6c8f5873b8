/*
 * Plays real levels at thirty frames a second and checks what became of the fighters, the forms,
 * the saved progress or the log. Making a Play seeds the random numbers, starts the level and
 * switches the automatic fight on; tests that steer by themselves switch it off by an event. They
 * step until the level runs, send script orders, events or keys, step again and look. GameEntry,
 * BGEvent, the random numbers and the log are shared, so tests take the log before they later
 * expect it empty. The last three need no game and try only Input and InputFile.
 */
#include <gtest/gtest.h>
#include <unistd.h>

#include "Play.h"
#include "ai/AIFSM.h"
#include "app/InputFile.h"
#include "base/Files.h"
#include "base/Log.h"
#include "character/Character.h"
#include "character/CharacterManager.h"
#include "combat/SkillController.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "config/UILanguage.h"
#include "scene/CameraComponent.h"
#include "scene/SceneDataManager.h"
#include "script/Scripts.h"
#include "ui/UIPanelComponent.h"
#include "widget/Label.h"
#include "widget/Screen.h"

namespace game {
namespace {

TEST(Play, TheFirstLevelIsWonByItselfAndTheSameAgain) {
    TakeLog();
    std::vector<double> course;
    {
        // The block ends this game before the second one is made, for both work through the same
        // GameEntry and GameRandom. Up to 12000 frames, 400 seconds, are allowed for the win.
        Play play(1001, 7);
        while (course.size() < 30 * 400 && !play.IsWon()) course.push_back(play.Step());
        EXPECT_TRUE(play.IsWon());
        EXPECT_GT(course.size(), 30u * 40) << "it is no fight when it ends at once";
        for (const auto& [id, skill] : GameEntry::Character->GetMainPlayer()->GetSkills()->GetAllSkills())
            EXPECT_GE(skill->CurPoint, 0) << id << " was used more often than it may be";
    }
    Play again(1001, 7);
    // Step mixes the places and life of all fighters into one number, so the first unequal one
    // tells the frame where the two courses part. Only the first 1800 frames, one minute, are
    // compared.
    for (size_t frame = 0; frame < std::min<size_t>(course.size(), 30 * 60); ++frame)
        ASSERT_EQ(again.Step(), course[frame]) << frame;
    EXPECT_EQ(TakeLog(), "");
}

// Whoever a script sends may be gone by then, and travels as nil.
TEST(Play, NoEventWithoutItsObjectEndsTheGame) {
    Play play(1101, 7);
    for (int frame = 0; frame < 30 * 6; ++frame) play.Step();
    ASSERT_TRUE(GameEntry::Character->GetMainPlayer());
    TakeLog();
    // Sends each event of these two families with no values at all. LogErrors is given the event's
    // name, so that the log tells which one went wrong, and the loop goes on with the next.
    for (const EventGroup& group : GameEventGroups())
        for (const EnumName& event : group.m_Events)
            if (std::string_view(event.m_Name).starts_with("EVENT_FIGHT_") ||
                std::string_view(event.m_Name).starts_with("EVENT_UI_COMBO_"))
                LogErrors(event.m_Name, [&] { BGEvent.SendValue(static_cast<uint32_t>(event.m_Value), {}); });
    // An error is expected here: it proves that the empty events reached their listeners.
    EXPECT_NE(TakeLog().find("EVENT_UI_COMBO_EXITCOMBO: Skill is missing"), std::string::npos);
    for (int frame = 0; frame < 30; ++frame) play.Step();
}

TEST(Play, TheTinkerWithAllSkillsPlaysByHimselfToo) {
    const std::filesystem::path preferences =
        std::filesystem::temp_directory_path() / ("sorvendal-tinker-" + std::to_string(getpid()));
    // Has to be written before Play is made, whose constructor starts the game with this path.
    WriteFile(preferences, "int\tProgress.Fighter\t2\n" + RememberLevels(5));
    Play play(1003, 7, preferences);
    EXPECT_TRUE(play.Wins(180)) << "waits for foes to step back into the reach of a skill";
    std::filesystem::remove(preferences);
}

TEST(Play, TheStreetGoesOnAtOnceForWhoShootsItsCratesFromAfar) {
    const std::filesystem::path preferences =
        std::filesystem::temp_directory_path() / ("sorvendal-crates-" + std::to_string(getpid()));
    WriteFile(preferences, "int\tProgress.Fighter\t2\n" + RememberLevels(3));
    Play play(1001, 7, preferences);
    const auto hasFoe = [] { return bool(GameEntry::Character->GetCharacterByLabel(101)); };
    // The first foe may take nine seconds, 270 frames; the loop ends as soon as one with label 101
    // is there.
    for (int frame = 0; frame < 30 * 9 && !hasFoe(); ++frame) play.Step();
    EXPECT_TRUE(hasFoe());
    std::filesystem::remove(preferences);
}

// A blessing goes on with him, whoever played by himself goes on doing so, and a fall ends the climb.
TEST(Play, TheTowerIsClimbedFloorByFloor) {
    TakeLog();
    const std::filesystem::path preferences =
        std::filesystem::temp_directory_path() / ("sorvendal-tower-" + std::to_string(getpid()));
    WriteFile(preferences, RememberLevels(4) + "int\tNeverAsk.TOWER_COST\t1\n");
    Play play(1401, 7, preferences);
    World& world = play.m_Game->GetWorld();
    // Steps until the form is there, at most 150 seconds; the fighting this takes is left to the
    // automatic fight.
    const auto waitFor = [&](const char* form) {
        for (int frame = 0; frame < 30 * 150 && !world.Find(form); ++frame) play.Step();
        return bool(world.Find(form));
    };
    ASSERT_TRUE(waitFor("UITowerPanel"));
    // The first Escape must open the question and the second close it, so that Enter below answers
    // the tower's form and not the question.
    for (const bool isAsked : {true, false}) {  // though he never wants to be asked, elsewhere
        world.GetInput().Press(Key::Escape);
        for (int frame = 0; frame < 20; ++frame) play.Step();
        world.GetInput().Release(Key::Escape);
        EXPECT_EQ(bool(world.Find("UIQuestionPanel")), isAsked);
    }
    world.GetInput().Press(Key::Enter);
    for (int frame = 0; frame < 90; ++frame) play.Step();
    ASSERT_FALSE(world.Find("UITowerPanel"));
    Lua& lua = *world.Get<Scripts>().GetLua();
    const auto count = [&](const char* what) {
        return lua.Run(std::string("return ") + what, "test").As<int64_t>();
    };
    // Enter has led on to the second floor with one blessing. Dying there leaves a record of 1,
    // not 2.
    EXPECT_EQ(count("Tower.GetFloor()"), 2);
    EXPECT_EQ(count("#Tower.GetBlessings(1)"), 1);
    EXPECT_TRUE(GameEntry::SceneData->AutoFight);
    const Ptr<Character> lan = GameEntry::Character->GetMainPlayer();
    lan->GetProperty().SetCurHP(0);
    lan->JudgeIsDie();
    EXPECT_TRUE(waitFor("UITowerEndPanel"));
    EXPECT_EQ(count("Tower.GetRecord()"), 1);
    EXPECT_EQ(TakeLog(), "");
    std::filesystem::remove(preferences);
}

TEST(Play, ThePauseDoesNotKeepTheTowersShadowAway) {
    constexpr int32_t kShadow = 341;
    Play play(1405, 7);
    const auto step = [&](int frames) {
        while (frames-- > 0) play.Step();
    };
    for (int frame = 0; frame < 30 * 10 && !GameEntry::SceneData->IsGameStart; ++frame) play.Step();
    step(15);
    // The first press opens the pause, the second ends it. ASSERT stops the test if either fails,
    // since the three seconds below would then pass in the wrong state.
    for (const bool isPaused : {true, false}) {
        play.m_Game->GetWorld().GetInput().Press(Key::Escape);
        step(2);
        play.m_Game->GetWorld().GetInput().Release(Key::Escape);
        step(15);
        ASSERT_EQ(bool(play.m_Game->GetWorld().Find("UIPausePanel")), isPaused);
    }
    step(30 * 3);
    EXPECT_TRUE(GameEntry::Character->GetCharacterByLabel(kShadow));
}

TEST(Play, TheTowersShadowComesBeforeTheWall) {
    Play play(1405, 7);
    const auto findShadow = [] { return GameEntry::Character->GetCharacterByLabel(341); };
    for (int frame = 0; frame < 30 * 15 && !findShadow(); ++frame) {
        play.Step();
        // Lan is put back to x 4.5 after every step, whatever the automatic fight did with him, so
        // the shadow's place is judged against a fixed one. The pointer is tested because the
        // player may not be there in the first frames.
        if (const Ptr<Character> lan = GameEntry::Character->GetMainPlayer())
            lan->GetObject().SetPosition({4.5f, 0, 0});
    }
    ASSERT_TRUE(findShadow());
    EXPECT_LT(findShadow()->GetPosition().x, 9);
}

// He wants to be level with Lan before he fires, and runs against the jar.
TEST(Play, AJarBetweenThemDoesNotHoldTheTowersShadowForEver) {
    constexpr int32_t kShadow = 341, kStrikes = 1, kEvades = 2;
    const std::filesystem::path preferences =
        std::filesystem::temp_directory_path() / ("sorvendal-shadow-" + std::to_string(getpid()));
    WriteFile(preferences, RememberLevels(6));  // both have a cannon
    Play play(1405, 7, preferences);
    BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_AUTO_BATTLE, false);
    const auto findShadow = [] { return GameEntry::Character->GetCharacterByLabel(kShadow); };
    for (int frame = 0; frame < 30 * 15 && !findShadow(); ++frame) play.Step();
    ASSERT_TRUE(findShadow());
    Character& lan = *GameEntry::Character->GetMainPlayer();
    Character& shadow = *findShadow();
    for (int burst = 0; burst < 5; ++burst) {  // now and then he begins with his fists
        // Two seconds of evading part the bursts. Then both are put back to the same places, 0.2
        // apart in x and 1.35 in z, so every burst begins alike whatever the last one did.
        shadow.GetAIFSM()->ChangeState(kEvades);
        for (int frame = 0; frame < 60; ++frame) play.Step();
        lan.GetObject().SetPosition({-3.1f, 1.1f, 2.35f});
        shadow.GetObject().SetPosition({-2.9f, 0, 1});
        shadow.GetAIFSM()->ChangeState(kStrikes);
        // Taken anew for each burst, as life lost earlier is not given back here. The loop ends at
        // the first change, and the check below wants it to be a loss.
        const double life = lan.GetProperty().GetCurHP();
        for (int frame = 0; frame < 30 * 8 && lan.GetProperty().GetCurHP() == life; ++frame) play.Step();
        EXPECT_LT(lan.GetProperty().GetCurHP(), life) << burst;
    }
    std::filesystem::remove(preferences);
}

TEST(Play, QiuHasHerDuelWithWhoRunsAtHerAtOnce) {
    Play play(1004, 7);
    BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_AUTO_BATTLE, false);
    Input& input = play.m_Game->GetWorld().GetInput();
    input.Press(Key::D);
    for (int frame = 0; frame < 15; ++frame) play.Step();
    const Ptr<Character> lan = GameEntry::Character->GetMainPlayer();
    for (int frame = 0; frame < 30 * 30 && lan->GetProperty().GetHPRatio() == 1; ++frame) {
        // Three frames down and seven up ask for three blows a second, each by a new press instead
        // of one long one.
        frame % 10 < 3 ? input.Press(Key::J) : input.Release(Key::J);
        play.Step();
    }
    EXPECT_LT(lan->GetProperty().GetHPRatio(), 1);
}

TEST(Play, LanComesToQiuHoweverFarFromHerTheFightEnds) {
    Play play(1004, 7);
    BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_AUTO_BATTLE, false);
    const auto step = [&](int frames) {
        while (frames-- > 0) play.Step();
    };
    step(30 * 7);
    const Ptr<Character> lan = GameEntry::Character->GetMainPlayer();
    const Ptr<Character> qiu = GameEntry::Character->GetCharacterByLabel(201);
    ASSERT_TRUE(lan && qiu);
    // No step lies between the orders, so they are given within one frame. Both fighters are set
    // 17.6 apart anew before each, in case an order has moved them.
    for (const char* order : {"302$$$$$$", "63$201$0$$$$", "305$900$$$$$"}) {
        lan->GetObject().SetPosition({-8.8f, 0, 0});
        qiu->GetObject().SetPosition({8.8f, 0, 0});
        GameEntry::SceneData->ExecuteScript(order);
    }
    step(30 * 4);
    EXPECT_LT(Length(lan->GetPosition() - qiu->GetPosition()), 3);
}

// Each may stand where the other goes, and Lan may come late.
TEST(Play, LanStrikesTheLionsGongWhereverBothStoodBefore) {
    constexpr int32_t kLastNote = 1012;
    const struct {
        Vec3 m_Lan, m_Lion;
        bool m_Jumps;
    } cases[] = {{{0, 0, 0}, {1.4f, 0, 0}, false},
                 {{0, 0, 0}, {1.4f, 0, 0}, true},
                 {{0.8f, 0, -1.2f}, {3, 0, -1.2f}, true},
                 {{3.1f, 0, 0.2f}, {-2.2f, 0, 1.5f}, false}};
    Play play(1006, 7);
    BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_AUTO_BATTLE, false);
    const auto step = [&](int frames) {
        while (frames-- > 0) play.Step();
    };
    step(30 * 7);
    const Ptr<Character> lan = GameEntry::Character->GetMainPlayer();
    const Ptr<Character> lion = GameEntry::Character->GetCharacterByLabel(201);
    ASSERT_TRUE(lan && lion);
    const auto strikes = [&] {
        const Ptr<Skill> skill = lan->GetSkills()->GetCurrentSkill();
        return lan->IsInState(CHARACTER_STATE::CS_SKILL) && skill && skill->GetSkillID() == kLastNote;
    };
    // All cases share one level, so each begins with the same order and a second to settle. Lan
    // starts to the lion's left in the first three, by 1.4 or 2.2, and 5.3 to his right in the
    // last, so in no case does he already stand where the checks want him.
    for (const auto& [place, lionsPlace, jumps] : cases) {
        GameEntry::SceneData->ExecuteScript("302$$$$$$");
        step(30);
        lan->GetObject().SetPosition(place);
        lion->GetObject().SetPosition(lionsPlace);
        if (jumps) GameEntry::SceneData->ExecuteScript("7$0$201$0$$$");
        GameEntry::SceneData->ExecuteScript("305$804$$$$$");
        // Ends on the very frame the skill shows, so the places checked below are those of its
        // beginning: Lan between 1.2 and 2.2 to the lion's right.
        for (int frame = 0; frame < 30 * 9 && !strikes(); ++frame) play.Step();
        EXPECT_TRUE(strikes());
        EXPECT_GT(lan->GetPosition().x - lion->GetPosition().x, 1.2f) << "it hangs behind his back";
        EXPECT_LT(lan->GetPosition().x - lion->GetPosition().x, 2.2f) << "it has come to him";
    }
}

TEST(Play, WhoLooksAwayTurnsToTheBossWhoLands) {
    const std::pair<int, const char*> arrivals[] = {
        {1001, "305$1400$$$$$"}, {1002, "305$900$$$$$"}, {1003, "305$1000$$$$$"}};
    for (const auto& [level, arrival] : arrivals) {
        Play play(level, 7);
        BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_AUTO_BATTLE, false);
        for (int frame = 0; frame < 30 * 7; ++frame) play.Step();
        const Ptr<Character> lan = GameEntry::Character->GetMainPlayer();
        for (const char* order : {"302$$$$$$", "93$$$$$$", "64$0$0$$$$", arrival})
            GameEntry::SceneData->ExecuteScript(order);
        for (int frame = 0; frame < 30 * 3; ++frame) play.Step();
        const Ptr<Character> boss = GameEntry::Character->GetCharacterByLabel(201);
        // Only a boss to his right makes Right a meaningful answer; with one on the left the next
        // check would prove nothing.
        ASSERT_TRUE(boss && boss->GetPosition().x > lan->GetPosition().x) << level;
        EXPECT_EQ(lan->GetCharacterDirection(), CharacterDirection::Right) << level;
    }
}

TEST(Play, DevelopersWinByCommand) {
    TakeLog();
    Play play(1001, 7);
    for (int frame = 0; frame < 60; ++frame) play.Step();
    BGEvent.SendEvent(EVENT_SYS_GM_TRIGGER, std::string("Trigger.Instruction(\"win\")"));
    EXPECT_TRUE(play.Wins(1));
    Lua& lua = *play.m_Game->GetWorld().Get<Scripts>().GetLua();
    const auto countWon = [&] {
        return lua.Run("return require('Progress').GetWon()", "test").As<int64_t>();
    };
    EXPECT_EQ(countWon(), 1);
    GameEntry::UI->CallSendGMMsg("WinLevels(6,3)");
    EXPECT_EQ(countWon(), 6);
    // One cannot be parsed, the other asks for Lose; neither may leave a line in the log.
    for (const char* wrong : {"WinLevels(", "Lose()"}) GameEntry::UI->CallSendGMMsg(wrong);
    EXPECT_EQ(TakeLog(), "");
}

TEST(Play, EffectsAreThereBeforeALevelBegins) {
    Play play(1001, 7);
    EXPECT_TRUE(play.Run("return GameEntry.SceneData:IsHavePreLoadInfo('Assets/Asset/Prefabs/EffectPrefab/"
                         "CommonEffect/Effect_Common_Dust.template')")
                    .ToBool());
}

TEST(Play, WhoOnlyRunsOnStaysInThePicture) {
    Play play(1001, 7);
    BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_AUTO_BATTLE, false);
    play.m_Game->GetWorld().GetInput().Press(Key::D);
    for (int frame = 0; frame < 30 * 45; ++frame) play.Step();
    EXPECT_TRUE(GameEntry::Camera->IsInView(GameEntry::Character->GetMainPlayer()->GetPosition()));
}

TEST(Play, ButtonsLetAFoeShineThroughWhoStandsBelowThem) {
    Play play(1101, 7);
    BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_AUTO_BATTLE, false);
    // The frame count is compared with a float, so 1.5 seconds make 45 frames. They give the panel
    // time to fade before its alpha is read.
    const auto look = [&](float seconds) {
        for (int frame = 0; frame < 30 * seconds; ++frame) play.Step();
        return play
            .Run("return World:Find('UIMainBattlePanel'):FindChild('BottomRightAnchor'):Get('Panel').Alpha")
            .ToDouble();
    };
    EXPECT_EQ(look(2), 1);
    GameEntry::SceneData->ExecuteScript("74$150$M1$0$0$1$0&0|5.8|0");
    // Holds the foe where the order put him; otherwise he could walk out from under the buttons.
    GameEntry::SceneData->IsStopAllAI = true;
    EXPECT_LT(look(1.5f), 0.6);
    GameEntry::Character->GetCharacterByLabel(150)->GetObject().SetPosition(
        GameEntry::Character->GetMainPlayer()->GetPosition() + Vec3{1, 0, 0});
    EXPECT_EQ(look(1.5f), 1);
}

TEST(Play, TheCartHasABellThatThrowsWhoStandsNear) {
    Play play(1101, 7);
    BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_AUTO_BATTLE, false);
    const auto step = [&](int frames) {
        while (frames-- > 0) play.Step();
    };
    step(60);
    SceneDataManager& level = *GameEntry::SceneData;
    level.ExecuteScript("100$1$12221$18$1$$5");
    level.ExecuteScript("74$150$M1$0$0$1$0&0|3.4|0");
    step(30);
    const Ptr<Character> lan = GameEntry::Character->GetMainPlayer();
    const Ref<Character> imp = GameEntry::Character->GetCharacterByLabel(150);
    ASSERT_TRUE(imp);
    Input& input = play.m_Game->GetWorld().GetInput();
    const float from = lan->GetPosition().x;
    input.Press(Key::D);
    input.Press(Key::U);
    step(10);
    // After a third of a second the imp must fly and the skill be cooling down. After a whole
    // second Lan must have come more than 4 units, which shows that the bell does not stop the
    // cart.
    EXPECT_TRUE(imp->IsInAir());
    EXPECT_TRUE(lan->GetSkills()->GetSkill(1011)->IsInCD());
    step(20);
    EXPECT_GT(lan->GetPosition().x, from + 4) << "it rolls on meanwhile";
    level.ExecuteScript("100$0$$$$$");
    step(2);
    EXPECT_FALSE(lan->IsInVehicle);
    const Ptr<Object> touched = play.m_Game->GetWorld().Get<Screen>().HitTest({1164, 118});
    EXPECT_EQ(touched ? touched->GetName() : "", "Fist") << "the bell's place is the fist's again";
}

TEST(Play, ALessonOfTheTrainingCourtEndsWhenHeWantsAnother) {
    constexpr int32_t kLessons = 356, kPupil = 901;
    Play play(1101, 7);
    BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_AUTO_BATTLE, false);
    for (int frame = 0; frame < 30 * 20; ++frame) play.Step();
    EXPECT_TRUE(GameEntry::Character->GetCharacterByLabel(kPupil)) << "nobody comes to who only waits";

    play.Run("require('UI.Forms').Hide('UIStoryPanel')");
    BGEvent.SendEvent(EVENT_FIGHT_BROKENSCENEUNIT, kLessons);
    Input& input = play.m_Game->GetWorld().GetInput();
    for (int frame = 0; frame < 30 * 95; ++frame) {  // his blows carry him along the signs
        // J is down for 3 frames of every 18, which asks for a blow each 0.6 seconds.
        frame % 18 < 3 ? input.Press(Key::J) : input.Release(Key::J);
        play.Step();
        // Gives 0 when the form is closed or has no story; otherwise the story's number, which has
        // to stay within 234 to 244.
        const int64_t story =
            play.Run("local form = require('UI.Forms').Get('UIStoryPanel') return form and form.story or 0")
                .As<int64_t>();
        ASSERT_TRUE(story == 0 || (234 <= story && story <= 244)) << "after " << frame / 30 << " s " << story;
    }
}

TEST(Play, ALeverOfTheTrainingCourtBringsARival) {
    constexpr int32_t kLever = 340, kRival = 341, kSign = 351;
    Play play(1101, 7);
    BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_AUTO_BATTLE, false);
    const auto step = [&](int frames) {
        while (frames-- > 0) play.Step();
    };
    step(60);
    BGEvent.SendEvent(EVENT_FIGHT_BROKENSCENEUNIT, kLever);
    step(30);
    // This reference turns false by itself when the character is gone: the dead rival is still
    // there after one second and gone after three.
    const Ref<Character> rival = GameEntry::Character->GetCharacterByLabel(kRival);
    ASSERT_TRUE(rival);
    rival->GetProperty().SetCurHP(0);
    rival->JudgeIsDie();
    step(30);
    EXPECT_TRUE(rival);
    step(60);
    EXPECT_FALSE(rival);

    BGEvent.SendEvent(EVENT_FIGHT_BROKENSCENEUNIT, kLever);
    step(30);
    EXPECT_TRUE(GameEntry::Character->GetCharacterByLabel(kRival));
    BGEvent.SendEvent(EVENT_FIGHT_BROKENSCENEUNIT, kSign);
    step(90);
    EXPECT_FALSE(GameEntry::Character->GetCharacterByLabel(kRival))
        << "he goes when something else is chosen";
}

TEST(Play, NamesOverThingsFollowTheLanguage) {
    Play play(1101, 7);
    for (int frame = 0; frame < 60; ++frame) play.Step();
    const Ptr<Object> name = play.m_Game->GetWorld().Find("DropHud");
    ASSERT_TRUE(name);
    const Label& label = *name->FindChild("Label")->Get<Label>();
    const std::string before = label.GetText();
    // The language is static and outlives this test, so English is put back below; EXPECT lets the
    // test get there even when the text fails to change.
    UILanguage::m_LanguageType = LanguageType::SimplifiedChinese;
    play.Step();
    EXPECT_NE(label.GetText(), before);
    UILanguage::m_LanguageType = LanguageType::English;
    play.Step();
    EXPECT_EQ(label.GetText(), before);
}

TEST(Play, ABeatenBossLeavesAChestThatFliesToThePlayer) {
    // Declared before the game and so destroyed after it, because BGEvent is given a pointer to
    // it.
    struct Heard : Live {
        void OnArrival(int32_t) { ++m_Chests; }
        int m_Chests = 0;
    } heard;
    Play play(1101, 7);
    BGEvent.RegistEvent(EVENT_GOLD_EFFECT_FLY_OVER, On(&Heard::OnArrival, &heard));
    const auto beat = [&](const char* spawn) {
        GameEntry::SceneData->ExecuteScript(spawn);
        for (int frame = 0; frame < 30; ++frame) play.Step();
        GameEntry::SceneData->ExecuteScript("99$150$$$$$");
        for (int frame = 0; frame < 30 * 7; ++frame) play.Step();
        // Hands back the count and sets it to zero, so each beating is counted alone.
        return std::exchange(heard.m_Chests, 0);
    };
    for (int frame = 0; frame < 60; ++frame) play.Step();
    TakeLog();
    // The second and third orders each differ from the first in one field: B1 with 1 leaves a
    // chest, B1 with 0 does not, nor does M1 with 1.
    EXPECT_EQ(beat("74$150$B1$0$0$1$0&0|2.5|0"), 1);
    EXPECT_EQ(beat("74$150$B1$0$0$0$0&0|2.5|0"), 0) << "a friend";
    EXPECT_EQ(beat("74$150$M1$0$0$1$0&0|2.5|0"), 0);
    EXPECT_EQ(TakeLog(), "");
}

TEST(Input, WhoLeavesTheWindowHoldsNothing) {
    Input input;
    // A has been taken into a frame already, S is still waiting for one; losing the focus has to
    // drop both.
    input.Press(Key::A);
    input.BeginFrame();
    input.Press(Key::S);
    input.LoseFocus();
    input.BeginFrame();
    EXPECT_FALSE(input.IsHeld(Key::A));
    EXPECT_FALSE(input.IsHeld(Key::S));
}

TEST(InputFile, AFingerIsLiftedWhereItWasWhateverKeysArePressed) {
    InputFile file("1 touch 0 40 20\n2 press D\n3 lift 0", "test");
    Input input;
    // Plays all three lines at once. Touch and lift make two touches, the key between them none.
    // The lift names no place and takes the finger's last, with y counted from the other edge: 720
    // - 20 = 700.
    file.Play(3, {1280, 720}, input);
    input.BeginFrame();
    ASSERT_EQ(input.GetTouches().size(), 2u);
    EXPECT_EQ(input.GetTouches()[1].m_At, (Vec2{40, 700}));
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
