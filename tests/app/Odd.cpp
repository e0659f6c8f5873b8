/*
 * Drives a whole game at sixty frames a second into unusual situations and checks how the next
 * level starts. The fixture stores six won levels, starts the game with them, waits for the title
 * and takes the log, so that the tests can ask for an empty one later. One test empties the spawn
 * places of a shared table; the other describes level 1101 as text, performs random acts in other
 * levels and expects the same text again.
 */
#include <gtest/gtest.h>
#include <unistd.h>

#include <random>
#include <sstream>

#include "Play.h"
#include "app/Game.h"
#include "app/Options.h"
#include "base/Files.h"
#include "base/Log.h"
#include "character/Character.h"
#include "character/CharacterManager.h"
#include "combat/SkillController.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "config/tables/SceneTables.h"
#include "engine/Input.h"
#include "engine/picture/Camera.h"
#include "scene/CameraComponent.h"
#include "scene/SceneDataManager.h"
#include "schema/ConfigModel/LevelConfigInfo.h"
#include "script/Scripts.h"
#include "ui/UIPanelComponent.h"
#include "ui/UITipManager.h"

namespace game {
namespace {

// The game of somebody who has won everything.
struct OddOrders : testing::Test {
    OddOrders() {
        // Must come before the game is made, which gets only the path. RememberLevels(6) stores 3
        // for each level from 1001 to 1006, the same levels the random rounds draw from.
        WriteFile(m_Preferences, RememberLevels(6));
        Options options;
        options.m_Preferences = m_Preferences;
        m_Game.emplace(options);
        WaitFor("UITitlePanel");
        TakeLog();
    }
    ~OddOrders() override { std::filesystem::remove(m_Preferences); }

    void Step(int frames) {
        while (frames-- > 0) m_Game->Step(1 / 60.0f, {1280, 720});
    }
    // Asks before every step, so a condition that already holds costs no frame. It gives up after
    // 1500 frames, 25 seconds of play, and the test then fails but goes on.
    template <class F>
    void WaitUntil(const F& happened) {
        for (int frame = 0; frame < 1500 && !happened(); ++frame) Step(1);
        EXPECT_TRUE(happened());
    }
    void WaitFor(const char* object) {
        WaitUntil([&] { return static_cast<bool>(m_Game->GetWorld().Find(object)); });
    }
    void Tap(Key key) {
        GetInput().Press(key);
        Step(1);
        GetInput().Release(key);
    }
    Input& GetInput() { return m_Game->GetWorld().GetInput(); }
    void Run(const std::string& script) { m_Game->GetWorld().Get<Scripts>().GetLua()->Run(script, "test"); }
    static Ptr<Character> GetPlayer() { return GameEntry::Character->GetMainPlayer(); }

    void Enter(int level) {
        Run("ProcedureLevel.Start(" + std::to_string(level) + ")");
        WaitUntil([&] {
            // The old level may still be the current one for a while, hence the comparison of the
            // number. The player is waited for too, since callers use him at once.
            const auto* row = GameEntry::SceneData->GetCurrentLevelData();
            return row && row->LEVEL_ID == level && GetPlayer() && GameEntry::SceneData->IsGameStart;
        });
    }

    static void Describe(const Object& object, std::string& text) {
        text += object.GetName() + (object.IsActiveSelf() ? "\n" : " is hidden\n");
        if (const Ptr<Camera> camera = object.Get<Camera>())
            text += "its camera: " + std::to_string(camera->IsEnabled()) + " " +
                    std::to_string(camera->GetDepth()) + " " + std::to_string(camera->GetLayers()) + " " +
                    std::to_string(camera->GetFieldOfView()) + "\n";
        // These objects get their own line, but nothing below them is written, as it may differ
        // from one look to the next.
        for (const char* changing : {"HUD", "Damage", "Items", "UITipsDialogPanel"})
            if (object.GetName() == changing) return;
        for (const Object* child : object.GetChildren()) Describe(*child, text);
    }
    // How the training court stands after a while, and whether one can act there.
    std::string LookAtCourt() {
        Enter(1101);
        Step(400);
        std::string text;
        Describe(GameEntry::UI->GetObject(), text);
        Describe(GameEntry::Camera->GetObject(), text);
        const SceneDataManager& level = *GameEntry::SceneData;
        for (const bool flag : {level.PauseGame, level.IsStopInput, level.IsStopAllAI, level.IsStopPlayerAI,
                                level.IsStopMonsterAI, level.IsStopAI_InCamera})
            text += flag ? "stopped\n" : "free\n";
        text += "speed " + std::to_string(m_Game->GetWorld().GetClock().m_Speed) + "\n";
        // Forty steps are two thirds of a second; more than half a unit to the right counts as
        // running. Input that stayed blocked would thus show even if no flag told of it.
        const float from = GetPlayer()->GetPosition().x;
        GetInput().Press(Key::D);
        Step(40);
        GetInput().Release(Key::D);
        return text + (GetPlayer()->GetPosition().x > from + 0.5f ? "he runs" : "he stands");
    }

    std::filesystem::path m_Preferences =
        std::filesystem::temp_directory_path() / ("sorvendal-odd-" + std::to_string(getpid()));
    std::optional<Game> m_Game;
};

TEST_F(OddOrders, AMapWithoutAPlaceForThePlayerBeginsInItsMiddle) {
    // A reference into the table itself, which outlives the level, so the old places are kept and
    // put back at the end. The checks between are EXPECT, which do not leave the test before that.
    auto& places = DataConfigSceneDataList::Singleton().GetSceneData(1001)->PlayerSpawnPostion;
    const auto before = std::exchange(places, {});
    Enter(1001);
    EXPECT_NEAR(GetPlayer()->GetPosition().x, 0, 0.1f);
    EXPECT_EQ(TakeLog(), "") << "his pet stands beside him";
    places = before;
}

// Whatever goes on when a level ends, the next one begins as if it were the first.
TEST_F(OddOrders, ALevelLeavesNothingToTheNext) {
    const auto script = [](const char* text) {
        return [text] { GameEntry::SceneData->ExecuteScript(text); };
    };
    const std::vector<std::pair<const char*, std::function<void()>>> acts = {
        {"a film", script("3$1$$$$$")},
        {"its end", script("3$0$$$$$")},
        {"a story", [] { GameEntry::UI->CallLuaShowUI("UIStoryPanel", std::string("1|101")); }},
        {"Escape", [&] { Tap(Key::Escape); }},
        {"Enter", [&] { Tap(Key::Enter); }},
        {"the finisher",
         [&] {
             GetPlayer()->GetProperty().SetCurMP(100);
             SkillController& skills = *GetPlayer()->GetSkills();
             skills.ReleaseSkill(skills.GetSkill(1009));
         }},
        {"slow motion", script("92$0.3$1$$$$")},
        {"haste", script("310$2$$$$$")},
        {"darkness", script("1$1$$$$$")},
        {"an earthquake", script("34$1$3$$$$")},
        {"no names", script("101$0$0$$$$")},
        {"a wave", script("401$1$3$0$$$")},
        {"a rest", script("97$1$$$$$")},
        {"a narrow view", script("67$20$$$$$")},
        {"victory", script("91$1$$$$$")},
        {"death",
         [&] {
             GetPlayer()->GetProperty().SetCurHP(0);
             GetPlayer()->JudgeIsDie();
         }},
        {"a question",
         [] {
             UITipShowInfo info;
             info.m_ButtonsArray = {"Yes", "No"}, info.m_Duration = 3;
             UITipManager::Singleton()->OpenDialogTips(info);
         }},
        {"an aim", [&] { GetInput().Press(Key::O); }},
    };
    const std::string first = LookAtCourt();
    // The engine's sequence is fixed by the standard, and a plain remainder keeps it so; a
    // distribution may differ between libraries. Adding an act or a draw shifts all later rounds.
    std::mt19937 random(1);
    const auto draw = [&](size_t count) { return static_cast<int>(random() % count); };
    for (int round = 0; round < 12; ++round) {
        std::string story;
        Enter(1001 + draw(6));
        Step(draw(300));
        // Counts down to zero inclusive, so a draw of 2 means three acts, and a round has one to
        // six.
        for (int i = draw(6); i >= 0; --i) {
            const auto& [name, act] = acts[static_cast<size_t>(draw(acts.size()))];
            story += std::string(name) + ", ";
            act();
            Step(draw(3) == 0 ? draw(120) : draw(12));
        }
        if (draw(2) == 0) {
            Run("Town.GoHome()");
            WaitFor("UITownPanel");
        }
        // The aim presses O and leaves it down; still held, it would reach into the look at the
        // court.
        GetInput().Release(Key::O);
        EXPECT_EQ(LookAtCourt(), first) << story;
        EXPECT_EQ(TakeLog(), "") << story;
    }
}

}  // namespace
}  // namespace game
